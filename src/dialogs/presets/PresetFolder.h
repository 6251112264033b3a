#pragma once

#include "controls/trees/NyTreeControlItem.h"

// A folder of a presets file as an item of a tree, with all its subfolders. It refers to their elements.
class PresetFolder final : public NyTreeControlItem {
public:
    explicit PresetFolder(NyXmlItem& folder);

    // The one of that element, here or below. Null when there is none.
    PresetFolder* FindByObject(const NyXmlItem* folder);

    NyContentHandle GetContent() const override;

    NyXmlItem& item;
};
