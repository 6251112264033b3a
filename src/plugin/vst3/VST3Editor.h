#pragma once

#include "plugin/vst3/NyAudioPluginVST3Adapter.h"

// A view of the editor, as a VST 3 host sees it. Hosts make and drop views just to ask, so one costs nothing.
// All show the same editor: the one that was attached last has it.
class NyAudioPluginVST3Adapter::NyEditor final : public Steinberg::IPlugView {
public:
    using ViewRect = Steinberg::ViewRect;

    // It starts with one reference, and holds one of the adapter.
    explicit NyEditor(NyAudioPluginVST3Adapter& ofAdapter);

    tresult queryInterface(const char* id, void** object) override;
    std::uint32_t addRef() override { return ++references; }
    std::uint32_t release() override;

    tresult isPlatformTypeSupported(const char* type) override;
    tresult setFrame(Steinberg::IPlugFrame* newFrame) override;
    tresult attached(void* parent, const char*) override;
    tresult removed() override;

    tresult getSize(ViewRect* rect) override;
    tresult onSize(ViewRect* rect) override;
    tresult canResize() override { return Steinberg::kResultTrue; }
    tresult checkSizeConstraint(ViewRect* rect) override;

    tresult onKeyDown(char16_t key, std::int16_t keyCode, std::int16_t) override;
    tresult onKeyUp(char16_t key, std::int16_t keyCode, std::int16_t) override;
    tresult onWheel(float) override { return Steinberg::kResultFalse; }
    tresult onFocus(Steinberg::TBool) override { return Steinberg::kResultFalse; }

private:
    class Timer;

    ~NyEditor();
    EditorBridge& Editor() const { return adapter.plugin->editor; }
    bool HasEditor() const { return adapter.attachedView == this; }
    void StartTimer();
    void StopTimer();
    void OnTimer();
    tresult PassKey(const char* entrance, const HostKey& key);

    std::atomic<std::uint32_t> references = 1;
    NyAudioPluginVST3Adapter& adapter;
    Steinberg::IPlugFrame* frame = nullptr; // called only while the view is attached
    Steinberg::Reference<Steinberg::Linux::IRunLoop> runLoop;
    Steinberg::Reference<Timer> timer;
};
