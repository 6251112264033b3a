#pragma once

#include "analysis/NyCurveShaper.h"
#include "analysis/NyLoudnessMeter.h"
#include "analysis/NyTrackList.h"
#include "core/containers/NyNamedList.h"
#include "effect/NyAudioEffectPlugin.h"
#include "presets/NyPresetManager.h"

#include <array>

// The window of an instance, as far as the instance knows it. All calls come on the GUI thread.
class NyAnalyzerEditor {
public:
    virtual ~NyAnalyzerEditor() = default;
    virtual void Refresh() = 0;           // shows the latest spectra and values
    virtual void Reset() = 0;             // forgets the peaks that the spectra still hold
    virtual void ProcessingChanged() = 0; // there are other channels or another rate
};

// The effect of the product: passes audio through unchanged and shows what is in it, for all instances of the
// process in the window of each.
class QuellmereAudioEffectPlugin final : public NyAudioEffectPlugin {
public:
    enum Parameter { Averaging, Smoothness, Resolution, Gain, Slope, Decay, Deharmonization, ParameterCount };
    // States keep the numbers of modes and views: a new one comes last.
    enum Mode { Spectrum, Sonogram, Collisions, Loudness, ModeCount };
    enum View { Curve, ThirdOctaves, Octaves, ViewCount };

    // Whoever has windows says here how to make one. There is none without.
    using EditorFactory = std::unique_ptr<NyAnalyzerEditor> (*)(
        QuellmereAudioEffectPlugin& effect, NyObject& parent);
    static std::atomic<EditorFactory> editorFactory;

    QuellmereAudioEffectPlugin();
    ~QuellmereAudioEffectPlugin() override;

    void SetupProcessing(int channels, double rate) override;
    void Process(
        const NyTransport& transport, float* const* inputs, float* const* outputs, int count) override;
    int GetTail() const override { return 0; }

    void ParameterChanged(int index) override;
    void ParametersChanged() override;
    void ParametersLoaded() override;

    void CreateGUI(NyObject* parent) override;
    void DestroyGUI(NyObject* parent) override;
    void InitGUI() override;
    void ProcessUpdate() override;
    // The user wants a new start: the window forgets the peaks that it holds.
    void Signal() override
    {
        if (editor)
            editor->Reset();
    }

    // What the views of this instance ask for and how they show it.
    double GetValue(Parameter parameter) const;
    NySpectralAnalyzer::Settings GetSpectrumSettings() const;
    NyCurveShaper::Settings GetCurveSettings() const;

    Mode GetMode() const { return static_cast<Mode>(int{mode}); }
    void SetMode(Mode newMode); // some parameters count in some modes only

    NyAnalyzedTrack& GetTrack() const { return *track; }
    // Which tracks the views of this instance show.
    bool IsShown(const NyAnalyzedTrack& other) const;
    void SetShown(const NyAnalyzedTrack& other, bool isShown);

    // Name, colour and lines of this instance, as a preset keeps them.
    void StoreVisuals(const NyStoreContext& context);
    NyPresetManager& GetVisualPresets() { return visualPresets; }

    NyRelaxed<bool> normalize = true;
    NyRelaxed<int> view = Curve;
    NyRelaxed<int> loudnessMode = NyLoudnessMeter::ShortTerm;

protected:
    void StoreCustom(const NyStoreContext& context) override;

private:
    // A preset of the looks has no name of its own: lists show that of the track in it.
    class NyVisualSettingsPresetBase final : public PresetOwner {
    public:
        explicit NyVisualSettingsPresetBase(QuellmereAudioEffectPlugin& owner)
            : effect(owner)
        {
        }
        NyObject* GetPresetSender() override { return &effect; }
        bool StorePreset(NyXmlItem& preset, const PresetStoring&) override;
        bool LoadPreset(NyXmlItem& preset, NyObject*) override;

    private:
        QuellmereAudioEffectPlugin& effect;
    };

    using FlagsByNameIndex = std::array<bool, NyTrackLooks::IndexCount>;

    void StoreShared(const NyStoreContext& context);
    bool FollowsOthers(const NyStoreContext& context) const;
    void StoreIdentity(const NyStoreContext& context);
    void StoreShown(const NyStoreContext& context);
    FlagsByNameIndex GetShownFlags() const;
    void EnableParametersOfMode();

    std::array<NyPluginParameter, ParameterCount> parameters;
    const std::shared_ptr<NyAnalyzedTrack> track = std::make_shared<NyAnalyzedTrack>();
    std::unique_ptr<NyAnalyzerEditor> editor;
    NyRelaxed<int> mode = Spectrum;
    NyRelaxed<double> shownAveraging = 0.0; // what its control knows: other instances change the value too

    NyVisualSettingsPresetBase visualSettings{*this};
    NyPresetManager visualPresets{visualSettings, "QuellmereVisualSettings"};

    // A state knows tracks by their name indexes. All that are in use get an answer of their own, by their
    // identity; the flags are for those that load their states later. New ones are shown. The audio thread
    // knows nothing of this: whoever saves it does not keep that waiting.
    mutable NyLock shownLock;
    FlagsByNameIndex loadedShown;
    NySortedPairList shownTracks;
};

// The factory of the effect: see NyPluginFactory. Other libraries of the family find it by its name.
extern "C" [[gnu::visibility("default")]] std::intptr_t QuellmereAudioEffectPluginInterface(
    NyPlugin* effect, int opcode, const NyCallbackArguments& arguments);
