#include "controls/messages/NyViewerWindow.h"

#include "controls/buttons/NyButton.h"
#include "controls/scrolling/NyViewer.h"
#include "core/NyException.h"

NyViewerWindow::NyViewerWindow(NyControl* owner, const NyString& id, const NyContentHandle& content,
    const NyString& title, NyCaptionType captionType)
    : NyWindow(owner, id, title.IsEmpty() ? Translate("Information") : title, captionType)
    , viewer(Add<NyViewer>("viewer", content))
{
    viewer.SetControlType(NyControlType::NoBackground);
    SetClientControl(&viewer);
    NyDialogButtonBar::CreateOkCancel(*this, false);
}
