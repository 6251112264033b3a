#pragma once

#include "controls/buttons/NyButton.h"
#include "gui/windows/NyWindow.h"

class NyViewer;

// Shows a long content above an Ok button. An empty title stands for "Information".
class NyViewerWindow : public NyWindow {
public:
    NyViewerWindow(NyControl* owner, const NyString& id, const NyContentHandle& content,
        const NyString& title = {}, NyCaptionType captionType = NyCaptionType::Large);

    NyViewer& GetViewer() const { return viewer; }
    // Puts a child into the row of the Ok button.
    void AddBeforeOk(NyControl& control);

private:
    NyViewer& viewer;
    const NyDialogButtonBar buttons;
};
