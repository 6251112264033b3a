/*
 * Picks the window by the dynamic type of the style and shows it modally.
 */
#include "dialogs/styles/ConfigureStyle.h"

#include "dialogs/styles/NyTexturedStyleConfiguration.h"

namespace {

bool Run(NyBaseStyleConfiguration&& window)
{
    window.ShowModal();
    return window.HasChanged();
}

} // namespace

bool ConfigureStyle(NyStyle& style, NyControl* owner)
{
    // Tested first, because a textured style is also an NyBaseStyle and would match below.
    if (auto* const textured = dynamic_cast<NyTexturedStyle*>(&style))
        return Run(NyTexturedStyleConfiguration(owner, *textured));
    if (auto* const plain = dynamic_cast<NyBaseStyle*>(&style))
        return Run(NyBaseStyleConfiguration(owner, *plain));
    return false;
}
