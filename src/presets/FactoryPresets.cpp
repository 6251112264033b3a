/*
 * Reads presets lazily: naming a file only marks the document as outdated, and the next Get loads
 * it and returns pointers into it, which a later load makes invalid.
 */
#include "presets/FactoryPresets.h"

#include "core/files/NyFile.h"
#include "io/NyModule.h"

#include <utility>

void FactoryPresets::LoadFactoryPresetFile(const NyString& filePath)
{
    path = filePath;
    isLoaded = false;
}

NyList<const NyXmlItem*> FactoryPresets::Get()
{
    // Set before loading, so that an unreadable file is not tried again at each call.
    if (!std::exchange(isLoaded, true))
        Load();
    NyList<const NyXmlItem*> presets;
    for (NyXmlItemIterator items(document, "preset"); const NyXmlItem* const preset = items.Next();)
        presets.Append(preset);
    return presets;
}

void FactoryPresets::Load()
{
    document.Clear();
    try {
        if (!path.IsEmpty() && !NyFile::IsMissing(path)) {
            // A damaged file gives no presets; the resource does not step in.
            if (document.LoadFromFile(path) != NyXmlItem::WholeDocument)
                document.Clear();
        } else {
            NyMemoryStream resource = NyModule::Get().resources.Find("nypresets").Open();
            document.LoadCompressed(resource);
        }
    } catch (const NyException&) {
        document.Clear();
    }
}
