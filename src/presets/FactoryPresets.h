#pragma once

#include "io/xml/NyXmlItem.h"

// The presets that come with a plug-in: those of a file when it exists, else those of the module's resource
// "nypresets". They are read when first asked for, so that an instance which never asks pays nothing.
class FactoryPresets {
public:
    void LoadFactoryPresetFile(const NyString& filePath);

    // In the order of their document; none when that cannot be read.
    NyList<const NyXmlItem*> Get();

private:
    void Load();

    NyString path;
    NyXmlItem document;
    bool isLoaded = false;
};
