#include "editor/shell/StyleFile.h"

#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "io/NyModule.h"

namespace {

NyString GetPath()
{
    return CombinePath(NyModule::GetOwnDataPath(), "Style.cfg");
}

bool Read(NyXmlItem& settings)
{
    try {
        return settings.LoadFromFile(GetPath()) == NyXmlItem::WholeDocument;
    } catch (const NyException&) {
        return false;
    }
}

} // namespace

void StyleFile::ApplyTo(NyStyle& style)
{
    if (NyXmlItem stored; Read(stored))
        style.ApplySettings(stored);
    else
        ApplyDefaultsTo(style);
}

void StyleFile::ApplyDefaultsTo(NyStyle& style)
{
    NyXmlItem defaults;
    defaults.SetAttribute("Style", "Silver (standard sliders)");
    defaults.SetAttribute("maincolor0", "5072877C");
    defaults.SetAttribute("maincolor1", "407392FF");
    defaults.SetAttribute("maincolor2", "81B7E7DC");
    defaults.SetAttribute("maincolor3", "12A3F1FF");
    style.ApplySettings(defaults);
}

void StyleFile::Save(const NyStyle& style)
{
    NyXmlItem settings("StyleConfiguration");
    style.SaveSettings(settings);
    settings.SaveToFile(GetPath(), NyXmlLayout::Compact);
}

void StyleFile::Delete()
{
    if (const NyString path = GetPath(); NyFile::Exists(path))
        NyFile::Delete(path);
}
