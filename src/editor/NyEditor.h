#pragma once

#include "gui/NyControl.h"
#include "plugin/editor/NyPluginEditor.h"

#include <functional>

// The window of a plug-in, which lies inside a window of the host. This class gives it its size and keeps it
// in touch with the host; a derived one fills it.
class NyEditor : public NyControl, public NyPluginEditor {
public:
    ~NyEditor() override;

    // Builds all contents anew, as soon as no handler runs. That ends every menu and dialog.
    void RecreateEditorContents();

    // The size in which the editors of this product open from now on: the present one, or the product's own.
    void StoreEditorSizeAsDefault() const;
    void ResetDefaultSize() const;
    bool IsResizable() const;

    // What has no help of its own is explained by what it lies in.
    void ShowHelp(NyHelpMode mode, NyControl& target) override;

    bool Attach(std::uintptr_t hostWindow) override;
    void Detach() override;
    NyEditorSize GetSize() const override;
    NyEditorSize GetMinimalSize() const override;
    void SuggestSize(NyEditorSize size) override;
    bool HandleKey(const NyWindowMessage& key) override;

protected:
    // The constructor of the final class ends with Build.
    NyEditor(NyAudioPlugin& ofPlugin, NyEditorSize sizeOfProduct);
    void Build();
    // For what deletes controls, one of which may be in its handler now. Ends all menus and dialogs first.
    void CallOutsideHandlers(std::function<void()> job);

    virtual void CreateEditorContents() = 0;
    // Twenty times a second while the editor is open.
    virtual void ProcessUpdate() = 0;

    void UpdateGeometry() override;
    void OnTimer() override;
    void OnHide() override;
    void OnWindowResized(NySize oldSize, NySize newSize) override;
    void OnSystemResize(NySize newSize) override;

private:
    void PrepareEditorWindow();
    void DestroyEditorContents();

    NyAudioPlugin& audioPlugin;
    const NyEditorSize defaultSize;
};
