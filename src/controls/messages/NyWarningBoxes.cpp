/*
 * Shows warnings as modal boxes. The constructor registers a receiver that hands each text to
 * Post, which queues a job on the desktop instead of opening a box inside the caller's code. The
 * job picks the ordinary message window or PlainBox, which draws its picture once and afterwards
 * only copies it to a system window. The destructor takes back both the receiver and the waiting
 * jobs, since both hold a pointer to this object.
 */
#include "controls/messages/NyWarningBoxes.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "core/NyException.h"
#include "graphics/NyDrawer.h"
#include "gui/windows/NyWindows.h"
#include "platform/window/NyDesktop.h"
#include "platform/window/NySystemWindow.h"

namespace {

constexpr char Title[] = "Warning";

// The first family that opens ends the search, so the order is the preference. The exception
// leaves only when all of them have failed.
void OpenCommonFont(NyFont& font)
{
    for (const char* family : {"DejaVu Sans", "Noto Sans", "Liberation Sans", "Roboto", "Cantarell"}) {
        try {
            return font.Open(NyString::FromConstant(family), false, false, true);
        } catch (const NyException&) { // then the next one
        }
    }
    throw NyException("Font {0} was not found in the system.", "DejaVu Sans");
}

// The text above an Ok button. It needs nothing but a font.
class PlainBox {
public:
    PlainBox(NyDesktop& desktop, const NyString& text)
        : window(desktop, [this](const NyWindowMessage& message) { return Receive(message); })
    {
        Draw(text);
        const NyWindowArea room = desktop.WorkArea();
        window.SetTitle(Title);
        // Centered in the work area: a picture 460 wide in an area 1920 wide starts (1920 - 460) /
        // 2 = 730 from its left edge.
        window.SetBounds({room.x + (room.width - picture.Width()) / 2,
            room.y + (room.height - picture.Height()) / 2, picture.Width(), picture.Height()});
    }

    void Run()
    {
        if (window.ShowAbove(nullptr, NySystemWindow::Role::Dialog))
            window.RunModal();
    }

private:
    void Draw(const NyString& text)
    {
        constexpr int Margin = 20;
        constexpr int FontSize = 13;
        constexpr int TextWidth = 420;
        constexpr NySize ButtonSize{80, 28};
        constexpr NyColor Paper = NyColor::FromRGB(240, 240, 240);
        constexpr NyColor Ink = NyColor::FromRGB(16, 16, 16);

        NyFont font;
        OpenCommonFont(font);
        font.SetSize(FontSize, 0);
        // The height is measured before anything is placed, as the button, and through it the
        // picture, are positioned below the text.
        const int textHeight = NyTextLayout(text, font, TextWidth, NyTextFlags::Left).TotalHeight();
        const NyRect textRect = RectAt({Margin, Margin}, {TextWidth, textHeight});
        button = RectAt({Margin + (TextWidth - ButtonSize.x) / 2, textRect.bottom + Margin}, ButtonSize);
        picture.Create({textRect.right + Margin, button.bottom + Margin});

        NyDrawer drawer(picture);
        drawer.FillRectangle(picture.Bounds(), Paper, NyColorOp::Copy);
        drawer.Rectangle(picture.Bounds(), Ink, NyColorOp::Copy);
        drawer.AlignedTextOut(font, textRect, text, NyTextFlags::Left, Ink, NyColorOp::Alphablend);
        drawer.Rectangle(button, Ink, NyColorOp::Copy);
        drawer.AlignedTextOut(
            font, button, "Ok", NyTextFlags::Center | NyTextFlags::Middle, Ink, NyColorOp::Alphablend);
    }

    bool Receive(const NyWindowMessage& message)
    {
        using enum NyWindowMessage::Kind;
        if (message.kind == Paint) {
            window.Present(reinterpret_cast<const std::uint32_t*>(picture.Pixels()), picture.Width(),
                {0, 0, picture.Width(), picture.Height()});
        }
        const bool isClicked =
            message.kind == ButtonUp && button.Contains({message.position.x, message.position.y});
        const bool isHit =
            message.kind == KeyDown && (message.key == NyKey::Enter || message.key == NyKey::Escape);
        // The box has no result, so a release on the button, both keys and a request to close all
        // end it alike.
        if (isClicked || isHit || message.kind == CloseRequest)
            window.EndModal();
        return true;
    }

    // The picture and the button stand before the window, so they exist before its callback can
    // read them and outlive it.
    NyBitmap picture;
    NyRect button;
    NySystemWindow window;
};

void ShowBox(NyDesktop& desktop, const NyString& text)
{
    // Decided when the job runs, not when the warning was raised. If there is neither a window
    // manager nor a connection, the text is dropped without a box.
    if (NyWindows::Find())
        ShowErrorMessage(text, nullptr, Translate(Title));
    else if (desktop.Connect())
        PlainBox(desktop, text).Run();
}

} // namespace

NyWarningBoxes::NyWarningBoxes(NyDesktop& usedDesktop)
    : desktop(usedDesktop)
{
    SetWarningReceiver(&receiver);
}

NyWarningBoxes::~NyWarningBoxes()
{
    // The receiver goes first, so that no new job can be queued after the old ones are dropped.
    SetWarningReceiver(nullptr);
    desktop.DropJobs(this);
}

void NyWarningBoxes::Post(const NyString& text)
{
    // The text is captured by value because the job runs after the caller's reference may have
    // ended.
    const auto show = [this, text] { GuardEntrance("ShowWarningMessage", [&] { ShowBox(desktop, text); }); };
    desktop.Call(this, show, NyDesktop::When::NextTurn, 0);
}
