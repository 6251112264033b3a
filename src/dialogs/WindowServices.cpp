#include "dialogs/WindowServices.h"

#include "controls/messages/NyMessageDialogWindow.h"

NyWindowServices MakeWindowServices(std::function<std::unique_ptr<NyStyle>()> makeStyle)
{
    return {
        .makeStyle = std::move(makeStyle),
        .ask = [](const NyString& question,
                   NyControl& owner) { return ShowQuestionMessage(question, &owner, true); },
    };
}
