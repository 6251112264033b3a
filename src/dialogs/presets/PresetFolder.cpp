#include "dialogs/presets/PresetFolder.h"

#include "core/NyException.h"
#include "presets/PresetTree.h"

PresetFolder::PresetFolder(NyXmlItem& folder)
    : NyTreeControlItem(NyContentHandle::FromString(folder.GetAttribute(PresetXml::FolderName, {})))
    , item(folder)
{
    for (NyXmlItemIterator subfolders(folder, PresetXml::Folder); subfolders.Next();)
        NewChild<PresetFolder>(subfolders.GetItem());
}

PresetFolder* PresetFolder::FindByObject(const NyXmlItem* folder)
{
    if (&item == folder)
        return this;
    for (const auto& child : GetChildren()) {
        if (PresetFolder* const found = static_cast<PresetFolder&>(*child).FindByObject(folder))
            return found;
    }
    return nullptr;
}

NyContentHandle PresetFolder::GetContent() const
{
    if (GetParent())
        return content;
    NyContentHandle top = NyContentHandle::FromString(Translate("Default"));
    top.Edit().font = NyStdFont::Italic;
    return top;
}
