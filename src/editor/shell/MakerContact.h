#pragma once

#include "core/text/NyString.h"
#include "plugin/PluginConfiguration.h"

class NyControl;

// The ways in which the user of a product reaches its maker. Each needs its address to be set, and shows its
// windows over the owner.
struct MakerContact {
    bool HasServer() const { return !maker.server.IsEmpty(); }
    void CheckForUpdates() const;
    void ShowContactForm() const; // throws when the note is not taken

    bool HasWebSite() const { return !maker.webAddress.IsEmpty(); }
    void OpenProductPage() const;
    void OpenTutorials() const;

    bool HasMail() const { return !maker.mailAddress.IsEmpty(); }
    void OpenMailSupport() const;

    NyControl& owner;
    NyString product;
    NyString version;
    PluginConfiguration::Maker maker = PluginConfiguration::GetMaker();
};
