#pragma once

#include "tools/host/EditorWindow.h"
#include "tools/host/Trials.h"

// Does anything to an editor and its menus, on a server that has no other programs. Every event is sent to
// its window by name, and dialogs get no press and no key that confirms: some of them save and delete files.
class RandomUser {
public:
    RandomUser(EditorWindow& hostWindow, HostedPlugin& shownPlugin, Random& source);

    // One small thing.
    void Act();
    // Clicks on the editor's caption until there is one. False when none comes.
    bool OpenMenuOrDialog();

private:
    struct Target {
        xcb_window_t id;
        NyWindowArea bounds; // on the screen
    };

    std::optional<Target> Describe(xcb_window_t id) const;
    std::optional<Target> FindEditor() const;
    std::vector<Target> FindOthers() const;
    bool IsMenu(const Target& target) const;
    int Below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
    NyWindowPoint PointIn(const Target& target)
    {
        return {Below(target.bounds.width), Below(target.bounds.height)};
    }

    void Click(const Target& target, NyWindowPoint point, int button);
    void Drag(const Target& target);
    void PressHarmlessKey(const Target& target);
    void TypeThroughHost();
    void Send(
        const Target& target, std::uint8_t type, int detail, NyWindowPoint point, std::uint16_t state = 0);

    EditorWindow& window;
    NyXcbConnection& server;
    HostedPlugin& plugin;
    Random& random;
    std::uint32_t time = 0;
};

// From the lowest.
std::vector<xcb_window_t> ListChildren(NyXcbConnection& server, xcb_window_t parent);
