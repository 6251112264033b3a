/*
 * Shows colour controls and the style dialog in two kinds of page. A page that takes a
 * GalleryWindow fills that window, while one that takes an owner opens a modal dialog itself. Such
 * a dialog can be a local or a temporary, as ShowModal has to return before it is destroyed.
 */
#include "dialogs/colours/NyColorButton.h"
#include "dialogs/colours/NyColorEditor.h"
#include "dialogs/styles/NyBaseStyleConfiguration.h"
#include "gui/windows/NyWindows.h"
#include "tools/gallery/GalleryPage.h"

namespace {

const GalleryPage colorButtons("Colour buttons", [](GalleryWindow& window) {
    auto& row = window.AddLayout<NyLayoutTop>();
    const auto addButton = [&](std::uint32_t argb) -> NyButton& {
        auto& button = window.Add<NyColorSelectButton>("", NyColor::FromARGB(argb));
        button.geometry.minClientSize.x = 64;
        row.Add(button);
        return button;
    };
    addButton(0xFFC04020);
    // The top byte is alpha: 00 makes this colour fully transparent, while the other two are
    // opaque with FF.
    addButton(0x002080C0).SetShowBackground(false);
    addButton(0xFF40A040).SetEnabled(false);
});

const GalleryPage colorEditor("Colour editor", [](NyControl* owner) {
    NyColorEditor editor(nullptr, "GalleryColor", NyColor::FromARGB(0xFFC06030));
    editor.AddOkCancelButtons();
    editor.CreateWindow(owner, "Colour editor", NyCaptionType::Normal);
    editor.SetControlType(NyControlType::Window);
    editor.ShowModal();
});

const GalleryPage styles("Style configuration", [](NyControl* owner) {
    // The cast is not checked at run time, so the default style has to derive from NyBaseStyle.
    auto& style = static_cast<NyBaseStyle&>(NyWindows::Get().GetDefaultStyle());
    style.Configure(owner);
    NyBaseStyleConfiguration(owner, style).ShowModal();
});

} // namespace
