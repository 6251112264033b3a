#pragma once

#include "core/files/Paths.h"
#include "styles/NyTexturedStyle.h"

// The style with the skin that the build has made, not loaded yet. The program links to quellmere_skin.
inline std::unique_ptr<NyTexturedStyle> MakeSkin(double zoom = 1)
{
    auto style = std::make_unique<NyTexturedStyle>();
    style->SetStyleDirectory(FromSystemPath(SKIN_FOLDER));
    NyXmlItem settings;
    settings.SetAttribute("ResizeX", zoom);
    settings.SetAttribute("ResizeY", zoom);
    style->ApplySettings(settings);
    return style;
}
