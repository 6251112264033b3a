/*
 * Shows tab strips with switched pages, and a splitter with four gradient or plain cells. The tab
 * page first makes its three strips and then one panel for each name. Each panel goes into the
 * switch layout and is tied to a tab of the fitted strip.
 */
#include "controls/containers/NyPanelGradient.h"
#include "controls/containers/NySplitter.h"
#include "controls/containers/NyTabSet.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// Puts each strip into a top layout of its own.
NyTabSet& AddStrip(NyControl& window, const NyString& id, bool fitAll)
{
    auto& strip = window.Add<NyTabSet>(id, fitAll);
    window.AddLayout<NyLayoutTop>().Add(strip);
    return strip;
}

const GalleryPage tabs("Tab sets", [](GalleryWindow& window) {
    window.geometry.minClientSize = {360, 80};
    NyTabSet& scrolling = AddStrip(window, "Scrolling", false);
    NyTabSet& plain = AddStrip(window, "Plain", true);
    NyTabSet& fitted = AddStrip(window, "Fitted", true);
    plain.SetControlType(NyControlType::NoBackground);
    // Twelve tabs of 60 come to 720, twice the minimum width of 360. Odd bands start checked and
    // even ones unchecked, and none has a page.
    for (int i = 1; i <= 12; ++i)
        scrolling.AddTab(Text(FormatText("Band {0}", i)), nullptr, window.ScaleX(60))
            .check.emplace(i % 2 == 1);

    auto& pages = window.AddLayout<NyLayoutSwitch>();
    for (const NyString& name : {NyString("Graph"), NyString("Colors"), NyString("Meters")}) {
        auto& page = window.Add<NyPanel>(name);
        page.SetClientControl(&page.Add<NyStatic>("", Text("The page of " + name)));
        pages.Add(page);
        fitted.AddTab(Text(name), &page);
        // No page is passed here, so these tabs are not tied to the panels.
        plain.AddTab(Text(name));
    }
});

const GalleryPage splitters("Splitter and gradients", [](GalleryWindow& window) {
    window.geometry.minClientSize = {360, 200};
    auto& splitter = window.Add<NySplitter>("Splitter");
    window.SetClientControl(&splitter);
    splitter.SetCellCount(2, 2);
    auto& edged = splitter.Add<NyPanelGradient>("", Text("With edges"));
    // Left and top share one tone, right and bottom the other. The two differ only in their
    // factor, 1.5 against 0.5.
    edged.leftEdge = edged.topEdge = NyPanelGradient::Tone{NyStdColor::Blue, 1.5F};
    edged.rightEdge = edged.bottomEdge = NyPanelGradient::Tone{NyStdColor::Blue, 0.5F};
    // The cell controls are added to the splitter and not to the window.
    splitter.SetCellControl(0, 0, &edged);
    splitter.SetCellControl(1, 0, &splitter.Add<NyPanelGradientRed>("", Text("Red")));
    splitter.SetCellControl(0, 1, &splitter.Add<NyPanelGradientBlack>("", Text("Black"), true));
    splitter.SetCellControl(1, 1, &splitter.Add<NyPanel>());
});

} // namespace
