/*
 * Keeps user settings in two XML files, one shared by all products and one for this product.
 * Getters load the file on each call and fall back to a default or an empty result; setters go
 * through ConfigurationFile::Change, which loads, edits and saves under locks. No setting is
 * cached, so a change by another instance shows at the next call.
 */
#include "plugin/PluginConfiguration.h"

#include "core/files/NyFileLock.h"
#include "core/files/Paths.h"
#include "core/threads/NyLock.h"
#include "io/xml/NyXmlItem.h"

namespace {

constexpr ConfigurationFile ofAllProducts(NyFile::SystemPathKind::UserData, "NyPluginConfiguration.xml");
constexpr ConfigurationFile ofThisProduct(NyFile::SystemPathKind::OwnData, "GlobalConfiguration.xml");

constexpr char EditorModeKey[] = "EditorMode";
constexpr char DefaultSizeKey[] = "DefaultSize";
constexpr char DefaultSettingsKey[] = "DefaultSettings";

} // namespace

NyString ConfigurationFile::GetPath() const
{
    return CombinePath(NyFile::GetSystemPath(folder), NyString::FromConstant(name));
}

void ConfigurationFile::Read(NyXmlItem& root) const
{
    try {
        root.LoadFromFile(GetPath());
    } catch (const NyException&) {
        // Drops whatever a failed load may have left, so callers see an empty root and use their
        // defaults.
        root.Clear();
    }
}

void ConfigurationFile::Change(const std::function<void(NyXmlItem& root)>& change) const
{
    // One lock for all ConfigurationFile objects in this process. The file lock below does the
    // same between processes.
    static constinit NyLock lock;
    const NyLockGuard guard(lock);
    const NyString path = GetPath();
    // The folder has to exist before the lock file can be made in it.
    NyFile::CreatePath(GetPathDirectory(path));
    std::optional<NyFileLock> otherProcesses;
    try {
        // With links followed, processes that reach the same file by different paths agree on one
        // lock file.
        otherProcesses.emplace(NyFile::FollowLinks(path) + ".lock");
    } catch (const NyException&) {
        // It is better to go on without it than not to save at all.
    }
    NyXmlItem root;
    // Loaded only once the locks are held, so that the save below does not undo what another
    // writer has just stored.
    root.LoadToChange(path);
    change(root);
    // Set after the change, so that a root that started out empty gets its name as well.
    root.name = "Configuration";
    root.SaveToFile(path, NyXmlLayout::Compact);
}

namespace PluginConfiguration {

// Initialised at compile time, so code that runs during static initialisation can already use
// these. Each refers to one of the files above, which live as long as the program.
constinit const Switch Surround(ofAllProducts, "Surround", false);
constinit const Switch Confirmations(ofAllProducts, "ConfirmationEnabled", true);
constinit const Switch TabletMode(ofAllProducts, "TabletMode", false);
constinit const Switch OnlinePresetExchange(ofAllProducts, "OnlinePresetExchange", false);
constinit const Switch AutomationCompatibility(ofThisProduct, "AutomationCompatibilityMode", true);

bool Switch::IsOn() const
{
    NyXmlItem root;
    file.Read(root);
    // The default takes the form of stored text, so both go through the same conversion. Any
    // number but 0 means on.
    const NyString text = root.GetAttribute(NyString::FromConstant(key), defaultValue ? "1" : "0");
    return NyStringUtils::TextToInt64(text) != 0;
}

void Switch::Set(bool isOn) const
{
    file.Change([&](NyXmlItem& root) { root.SetAttribute(NyString::FromConstant(key), isOn ? 1 : 0); });
}

void Switch::WriteIfMissing() const
{
    const NyString attribute = NyString::FromConstant(key);
    NyXmlItem root;
    file.Read(root);
    // In the usual case the key is there, and this ends without taking the locks or writing the
    // file.
    if (root.HasAttribute(attribute))
        return;
    file.Change([&](NyXmlItem& current) { // where another process may have set it meanwhile
        if (!current.HasAttribute(attribute))
            current.SetAttribute(attribute, defaultValue ? 1 : 0);
    });
}

EditorMode GetEditorMode(EditorMode defaultMode)
{
    NyXmlItem root;
    ofThisProduct.Read(root);
    if (!root.HasAttribute(EditorModeKey))
        return defaultMode;
    return ParseIdentifier<EditorMode>(root.GetAttribute());
}

void SetEditorMode(EditorMode mode)
{
    ofThisProduct.Change([&](NyXmlItem& root) { root.SetAttribute(EditorModeKey, GetIdentifier(mode)); });
}

std::optional<Size> GetDefaultSize(const NyString& product)
{
    NyXmlItem root;
    ofThisProduct.Read(root);
    const Size size = ParseVector2D<int>(root.GetAttribute(DefaultSizeKey + product, {}));
    // Both sides must be positive; a stored size such as 800 by 0 counts as none.
    return size.x > 0 && size.y > 0 ? std::optional(size) : std::nullopt;
}

void SetDefaultSize(const NyString& product, std::optional<Size> size)
{
    ofThisProduct.Change([&](NyXmlItem& root) {
        // Without a size the key goes away, and GetDefaultSize finds nothing stored for this
        // product.
        if (size)
            root.SetAttribute(DefaultSizeKey + product, size->ToString());
        else
            root.DeleteAttribute(DefaultSizeKey + product);
    });
}

bool GetDefaultSettings(NyXmlItem& settings)
{
    NyXmlItem root;
    ofThisProduct.Read(root);
    const NyXmlItem* stored = root.FindSubItem(DefaultSettingsKey);
    // Without a stored state, the caller's settings stay untouched.
    if (stored)
        settings.CopyFrom(*stored);
    return stored != nullptr;
}

void SetDefaultSettings(const NyXmlItem& settings)
{
    ofThisProduct.Change([&](NyXmlItem& root) {
        NyXmlItem& stored = root.GetOrAddSubItem(DefaultSettingsKey);
        stored.CopyFrom(settings);
        // Set after the copy, because GetDefaultSettings looks the item up by this name, whatever
        // name the copied settings had.
        stored.name = DefaultSettingsKey;
    });
}

NyString Maker::GetPageAddress(const NyString& path) const
{
    // Checked first, or a port alone would yield something like ":8080/path".
    if (server.IsEmpty())
        return {};
    return port == 0 ? server + path : FormatText("{0}:{1}{2}", server, port, path);
}

Maker GetMaker()
{
    NyXmlItem root;
    ofAllProducts.Read(root);
    // Numbers are stored as text, and a missing key is converted from empty text.
    const auto number = [&](const NyString& key) {
        return NyStringUtils::TextToInt64(root.GetAttribute(key, {}));
    };
    return {
        .server = root.GetAttribute("Server", {}),
        .port = static_cast<std::uint16_t>(number("ServerPort")),
        .webAddress = root.GetAttribute("WebAddress", {}),
        .mailAddress = root.GetAttribute("MailAddress", {}),
        .checkMultiplier = static_cast<std::uint32_t>(number("CheckMultiplier")),
    };
}

} // namespace PluginConfiguration
