/*
 * Shows a content in a viewer that takes the client area of a window with an Ok button. More
 * controls can join the button in its row.
 */
#include "controls/messages/NyViewerWindow.h"

#include "controls/scrolling/NyViewer.h"
#include "core/NyException.h"
#include "gui/layouts/NyLayout.h"

NyViewerWindow::NyViewerWindow(NyControl* owner, const NyString& id, const NyContentHandle& content,
    const NyString& title, NyCaptionType captionType)
    : NyWindow(owner, id, title.IsEmpty() ? Translate("Information") : title, captionType)
    , viewer(Add<NyViewer>("viewer", content))
    , buttons(NyDialogButtonBar::CreateOkCancel(*this, false))
{
    viewer.SetControlType(NyControlType::NoBackground);
    SetClientControl(&viewer);
}

void NyViewerWindow::AddBeforeOk(NyControl& control)
{
    // The layout appends, so the button is taken out and put back last. Adding A and then B gives
    // A, B, Ok.
    buttons.layout->Remove(*buttons.first);
    buttons.layout->Add(control);
    buttons.layout->Add(*buttons.first);
}
