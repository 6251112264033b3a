/*
 * Shows a message in a modal window and turns the button that closed it into an answer. The Show
 * functions build the window, fill its buttons, which start blank, and then run it. Those that
 * take a plain text wrap it and call their counterparts. ShowingFailure runs some work and passes
 * the message of a NyException on to ShowErrorMessage.
 */
#include "controls/messages/NyMessageDialogWindow.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "controls/scrolling/NyViewer.h"
#include "core/NyException.h"
#include "gui/layouts/NyLayoutSide.h"
#include "gui/windows/NyWindows.h"

namespace {

// Only the usual title is translated here. One from the caller is used as it is.
NyString TitleOr(const NyString& title, const NyString& usual)
{
    return title.IsEmpty() ? Translate(usual) : title;
}

void SetUp(NyButton& button, const NyString& text, NyStdIcon icon, NyModalValue value)
{
    button.SetContent(NyContentHandle::FromStringAndStdIcon(Translate(text), icon));
    button.modalValue = value;
}

// One that would push the buttons off the screen gets a scroll bar, and its long words are broken.
NyControl& AddMessage(NyControl& window, const NyContentHandle& message)
{
    // On a work area of 1600 by 1000, a message that needs up to 1200 by 750 stays whole. One that
    // is larger in either direction goes into the viewer.
    constexpr double LargestShareOfScreen = 0.75;
    auto& whole = window.Add<NyStatic>("Info", message);
    whole.sizing.plasticAdaptSize = true;
    const NySize needed = whole.FitPlasticAspect({});
    const NyRect screen = window.GetWindowWorkArea();
    if (needed.x <= screen.Width() * LargestShareOfScreen
        && needed.y <= screen.Height() * LargestShareOfScreen)
        return whole;
    // The control is already a child of the window, so it has to go before the viewer takes over
    // its place and its id.
    delete &whole;
    return window.Add<NyViewer>("Info", message);
}

} // namespace

NyMessageDialogWindow::NyMessageDialogWindow(NyControl* owner, const NyString& title, NyContentHandle message,
    const NyContentHandle& image, int buttonCount, int defaultButton)
    : NyControl(nullptr)
{
    CreateWindow(owner, title, NyCaptionType::Large, {}, {GetWindowWorkArea().Width() / 4, 1});
    SetCaptionButtons(0);
    // The message stays until it is answered, also when the user turns to another window.
    WindowOptions().closeOnDeactivate = false;
    WindowOptions().autoSaveState = false;
    WindowOptions().ignoreFillFlags = true;

    auto& picture = Add<NyStatic>("Image", image);
    message.Edit().alignment = NyAlignment::Center;
    // Flags other than OneLine are kept as the caller has set them.
    if (message->textFlags == NyContentHandle::OneLine)
        message.Edit().textFlags = NyTextFlags::Middle;
    NyControl& information = AddMessage(*this, message);
    information.placing.ratio = {100, 100};
    information.placing.border = {10, 10};
    SetClientControl(&information);

    auto& buttonRow = AddLayout<NyLayoutBottom>();
    // A count of 10 makes 8 buttons. GetButton does not check its index, so callers have to stay
    // below the smaller number.
    for (int i = 0; i < std::min(buttonCount, MaxButtons); ++i) {
        auto& button = Add<NyButton>(FormatText("Button{0}", i), NyContentHandle::FromString({}));
        button.modalValue = NyModalValue::Ok;
        buttonRow.Add(button);
        buttons.Append(&button);
    }
    // The index is compared with the buttons that were made, not with the count asked for. With -1
    // no button gets the focus here.
    if (defaultButton >= 0 && defaultButton < buttons.Count()) {
        buttons[defaultButton]->SetDefault();
        buttons[defaultButton]->SetFocus();
    }
    // Added after the button row, so that its controls lie between the buttons and the message.
    extraLayout = &AddLayout<NyLayoutBottom>();
    AddLayout<NyLayoutLeft>().Add(picture);
}

void ShowInformationMessage(const NyContentHandle& message, NyControl* owner, const NyString& title)
{
    const NyCursorOverride usualCursor(std::nullopt);
    NyMessageDialogWindow window(owner, TitleOr(title, "Information"), message,
        NyContentHandle::FromStdBitmap(NyStdBitmap::Notice), 1, 0);
    // Only the content is set, since the button already has the modal value Ok.
    window.GetButton(0).SetContent(NyContentHandle::FromStdIcon(NyStdIcon::Ok));
    window.ShowModal();
}

void ShowErrorMessage(const NyContentHandle& message, NyControl* owner, const NyString& title)
{
    const NyCursorOverride usualCursor(std::nullopt);
    NyMessageDialogWindow window(owner, TitleOr(title, "Error"), message,
        NyContentHandle::FromStdBitmap(NyStdBitmap::Exclamation), 1, 0);
    SetUp(window.GetButton(0), "Close", NyStdIcon::Close, NyModalValue::Ok);
    window.ShowModal();
}

bool ShowQuestionMessage(
    const NyContentHandle& message, NyControl* owner, bool defaultYes, const NyString& title)
{
    const NyCursorOverride usualCursor(std::nullopt);
    // The index of the default button follows the order below, where 0 is "Yes" and 1 is "No".
    NyMessageDialogWindow window(owner, TitleOr(title, "Question"), message,
        NyContentHandle::FromStdBitmap(NyStdBitmap::Question), 2, defaultYes ? 0 : 1);
    SetUp(window.GetButton(0), "Yes", NyStdIcon::Ok, NyModalValue::Yes);
    SetUp(window.GetButton(1), "No", NyStdIcon::Close, NyModalValue::No);
    // Escape would close the window without either button having been chosen.
    window.WindowOptions().closeOnEscape = false;
    return window.ShowModal() == NyModalValue::Yes;
}

void ShowInformationMessage(const NyString& message, NyControl* owner, const NyString& title)
{
    ShowInformationMessage(NyContentHandle::FromString(message), owner, title);
}

void ShowErrorMessage(const NyString& message, NyControl* owner, const NyString& title)
{
    ShowErrorMessage(NyContentHandle::FromString(message), owner, title);
}

bool ShowQuestionMessage(const NyString& message, NyControl* owner, bool defaultYes, const NyString& title)
{
    return ShowQuestionMessage(NyContentHandle::FromString(message), owner, defaultYes, title);
}

bool ShowingFailure(NyControl& owner, const std::function<void()>& work)
{
    const NyWatched watched(&owner);
    // Exceptions of other types are not caught and reach the caller.
    try {
        work();
        return true;
    } catch (const NyException& failure) {
        // When the work has deleted the owner, no message appears, and the caller learns of the
        // failure only by the result.
        if (watched)
            ShowErrorMessage(failure.message, &owner);
        return false;
    }
}
