/*
 * Turns the messages of a window into short texts that tests can compare. A message first goes
 * through Describe and into the shared log, under the name of the window, and then to the handler
 * that a test may set, whose answer is passed back.
 */
#pragma once

#include "platform/window/NySystemWindow.h"

#include <string>
#include <utility>

// A window that writes down what it is told, in a log that it may share with others.
class ProbeWindow : public NySystemWindow {
public:
    using Kind = NyWindowMessage::Kind;

    // The lambda keeps this, and the base is built before the name, the log and the handler, so
    // the receiver must not be called while the base is being constructed.
    ProbeWindow(NyDesktop& ofDesktop, std::string& sharedLog, std::string windowName, Area first)
        : NySystemWindow(ofDesktop, [this](const NyWindowMessage& message) { return Receive(message); })
        , name(std::move(windowName))
        , log(sharedLog)
    {
        SetBounds(first);
    }

    const std::string name;
    // The default takes no message, which leaves the desktop to do what it does with untaken ones.
    Receiver handler = [](const NyWindowMessage&) { return false; };
    bool logsMoves = false; // and leaving
    bool logsPaints = false;

private:
    bool Receive(const NyWindowMessage& message)
    {
        // An empty text means that the message is not logged. Writing comes before the handler,
        // which may destroy this window.
        if (const std::string text = Describe(message); !text.empty())
            log += name + " " + text + "; ";
        // Runs a copy, because the handler may replace itself or delete the window while it runs.
        // No member may be touched after this call.
        return Receiver(handler)(message);
    }

    static std::string Text(Point point) { return std::to_string(point.x) + "," + std::to_string(point.y); }
    // Origin, then size: an area at 1,1 that is 399 wide and 5 high reads "1,1 399,5".
    static std::string Text(Area area)
    {
        return Text(area.Origin()) + " " + Text(Point{area.width, area.height});
    }

    std::string Describe(const NyWindowMessage& message) const
    {
        switch (message.kind) {
        case Kind::ButtonDown:
            return "down " + Text(message.position);
        case Kind::ButtonUp:
            return "up";
        case Kind::DoubleClick:
            return "double";
        case Kind::PointerMove:
            return logsMoves ? "move " + Text(message.position) : "";
        case Kind::PointerLeave:
            return logsMoves ? "leave" : "";
        case Kind::Wheel:
            return "wheel " + std::to_string(message.wheel);
        case Kind::CaptureLost:
            return "capture lost";
        case Kind::KeyDown:
            return "key " + std::to_string(message.key);
        case Kind::KeyUp:
            return "";
        case Kind::Character:
            return "character " + std::to_string(message.character);
        case Kind::FocusGained:
            return "gained";
        case Kind::FocusLost:
            // The cast holds only as long as the other window is a ProbeWindow too, so a test must
            // not mix in other kinds.
            return (message.dismisses ? "dismissed" : "lost")
                + (message.other ? " to " + static_cast<ProbeWindow*>(message.other)->name : "");
        case Kind::Paint:
            return logsPaints ? "paint " + Text(message.area) : "";
        case Kind::Resized:
            return "resized " + Text(Point{message.area.width, message.area.height});
        case Kind::CloseRequest:
            return "close";
        case Kind::Hidden:
            return "hidden";
        // Leaves the switch for the code below it, which needs a loop over the paths.
        case Kind::FilesDropped:
            break;
        }
        std::string text = "files at " + Text(message.position);
        for (const std::string& path : message.paths)
            text += " <" + path + ">";
        return text;
    }

    // Belongs to the test and must outlive the window.
    std::string& log;
};
