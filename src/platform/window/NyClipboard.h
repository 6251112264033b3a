#pragma once

#include <optional>
#include <string>

class NyDesktop;

// What the user has copied, in this program or another. What is put there stays while the desktop is
// connected, and is handed out from any of its loops.
class NyClipboard {
public:
    static constexpr const char* Text = "UTF8_STRING";
    static constexpr const char* Latin1Text = "STRING";

    explicit NyClipboard(NyDesktop& ofDesktop)
        : desktop(ofDesktop)
    {
    }

    // Replaces all that was there. False without a server.
    bool Put(const std::string& format, std::string bytes);
    // Nothing when the owner has no such format or is silent for a second. No handler runs meanwhile.
    std::optional<std::string> Get(const std::string& format);

private:
    NyDesktop& desktop;
};
