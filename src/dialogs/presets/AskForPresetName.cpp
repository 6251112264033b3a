#include "dialogs/presets/AskForPresetName.h"

#include "controls/messages/NyEditTextDialog.h"
#include "gui/content/NyContentHandle.h"

std::optional<NyString> AskForPresetName(
    const NyString& question, const NyString& proposal, NyObject* control)
{
    NyString name = proposal;
    if (!AskForText(NyContentHandle::FromString(question), name, dynamic_cast<NyControl*>(control)))
        return std::nullopt;
    return name;
}
