#include "dialogs/WindowServices.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/presets/PresetLabels.h"

NyWindowServices MakeWindowServices(std::function<std::unique_ptr<NyStyle>()> makeStyle)
{
    SetTextQuestion(AskForPresetName);
    return {
        .makeStyle = std::move(makeStyle),
        .ask = [](const NyString& question,
                   NyControl& owner) { return ShowQuestionMessage(question, &owner, true); },
    };
}
