/*
 * Gathers the functions that windows call for help, questions, style configuration and saving into
 * one table. Apart from the style's maker, which the caller hands in, the entries are fixed here.
 */
#include "dialogs/WindowServices.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/help/HelpActions.h"
#include "dialogs/presets/AskForPresetName.h"
#include "dialogs/styles/ConfigureStyle.h"

NyWindowServices MakeWindowServices(std::function<std::unique_ptr<NyStyle>()> makeStyle)
{
    // This takes effect outside the returned table, as soon as the function is called.
    SetTextQuestion(AskForPresetName);
    return {
        .makeStyle = std::move(makeStyle),
        .showHelp = ShowHelpWindow,
        .ask = [](const NyString& question,
                   NyControl& owner) { return ShowQuestionMessage(question, &owner, true); },
        .configureStyle = ConfigureStyle,
        .saveDocumentation = SaveDocumentation,
        .saveScreenshot = SaveScreenshot,
    };
}
