#pragma once

#include "core/NyVector2D.h"
#include "core/files/NyFile.h"
#include "core/text/NyIdentifiers.h"

#include <optional>

class NyXmlItem;

// A file that keeps what belongs to the user rather than to one plug-in. It is read anew each time: every
// instance, in any process, may have changed it.
class ConfigurationFile {
public:
    constexpr ConfigurationFile(NyFile::SystemPathKind fileFolder, const char* fileName)
        : folder(fileFolder)
        , name(fileName)
    {
    }

    // Empty when there is no file or none that can be read.
    void Read(NyXmlItem& root) const;
    // One that cannot be read is kept beside the new one.
    void Change(const std::function<void(NyXmlItem& root)>& change) const;

private:
    NyString GetPath() const;

    NyFile::SystemPathKind folder;
    const char* name;
};

// The settings of the user.
namespace PluginConfiguration {

class Switch {
public:
    constexpr Switch(const ConfigurationFile& settingsFile, const char* attribute, bool initially)
        : file(settingsFile)
        , key(attribute)
        , defaultValue(initially)
    {
    }

    bool IsOn() const;
    void Set(bool isOn) const;
    // So that the user finds the key in the file.
    void WriteIfMissing() const;

private:
    const ConfigurationFile& file;
    const char* key;
    bool defaultValue;
};

extern const Switch Surround;      // new plug-ins offer groups of eight channels
extern const Switch Confirmations; // before something is lost
extern const Switch TabletMode;
extern const Switch OnlinePresetExchange;
extern const Switch AutomationCompatibility; // hosts see the parameters in the order of all versions

enum class EditorMode { Sliders, Knobs, Buttons };
EditorMode GetEditorMode(EditorMode defaultMode);
void SetEditorMode(EditorMode mode);

// The size in which a product's editor opens. Nothing stands for the product's own.
using Size = NyVector2DT<int>;
std::optional<Size> GetDefaultSize(const NyString& product);
void SetDefaultSize(const NyString& product, std::optional<Size> size);

// The state in which new plug-ins start. False when there is none.
bool GetDefaultSettings(NyXmlItem& settings);
void SetDefaultSettings(const NyXmlItem& settings);

// How to reach the maker. All of it is empty as shipped, and then nothing connects anywhere.
struct Maker {
    // "host/path" or "host:port/path" for a path that starts with '/'. Empty without a server.
    NyString GetPageAddress(const NyString& path) const;

    NyString server = {};              // key "Server": a host name or a dotted address
    std::uint16_t port = 0;            // "ServerPort"; 0 is the standard one
    NyString webAddress = {};          // "WebAddress"
    NyString mailAddress = {};         // "MailAddress"
    std::uint32_t checkMultiplier = 0; // "CheckMultiplier", for MakeSubmissionCheck
};
Maker GetMaker();

} // namespace PluginConfiguration

template <>
inline constexpr std::string_view NyIdentifiersOf<PluginConfiguration::EditorMode>[] {
    "Sliders", "Knobs", "Buttons"
};
