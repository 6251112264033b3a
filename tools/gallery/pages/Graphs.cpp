/*
 * Shows bar and line graphs, bar meters, vector editors and the analyser in four modes. Graphs and
 * axes take many of their values and renderers by pointer, so the window keeps these objects for
 * them. The analyser pages share one template: it makes a band of six tracks, sets the mode of the
 * first and adds a container that shows it. A timer in that container then lets the band play and
 * refreshes the view.
 */
#include "controls/buttons/NyButton.h"
#include "editor/analyzer/NyAnalyzerView.h"
#include "graphs/NyBarGraph.h"
#include "graphs/NyBarMeter.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/NyLineGraph.h"
#include "graphs/NyStaticAxis.h"
#include "graphs/NyVector2DEditor.h"
#include "tests/support/MadeUpBand.h"
#include "tools/gallery/GalleryPage.h"

namespace {

const GalleryPage graphEditor("Graph editor", [](GalleryWindow& window) {
    auto& row = window.AddLayout<NyLayoutHorizontal>();
    const auto addEditor = [&](const NyString& id) -> NyGraphEditor& {
        auto& editor = window.Add<NyGraphEditor>(id);
        editor.geometry.minClientSize = {360, 240};
        row.Add(editor);
        return editor;
    };

    auto& bars = window.Keep<NyBarGraph>();
    bars.values =
        window.Keep<std::vector<float>>(std::vector{1.0f, 0.5f, -0.3f, 0.25f, 0.8f, -0.9f, 0.1f, 0.4f});
    // The count is given apart from the values and has to match the eight numbers above.
    bars.count = &window.Keep<int>(8);
    bars.valueRange = {-1, 1};
    NyGraphEditor& steps = addEditor("Bars");
    // The axes repeat the ranges of the graph: 0 to 8 for eight bars, and -100 to 100 percent for
    // values from -1 to 1.
    steps.bottomAxis.renderer = &window.Keep<NyAxisRendererIntegers>(0, 8, 1);
    steps.leftAxis.renderer = &window.Keep<NyAxisRendererPercents>(-100, 100, 25);
    steps.AddGraph(bars);

    NyGraphEditor& plain = addEditor("Markers");
    plain.options.rightLabels = plain.options.coordinatesHint = true;
    for (const bool isOverlay : {false, true}) {
        auto& marker = window.Keep<NyLineGraphVertical>();
        // The first marker is plain and stands at 0.3. The second is a red, emphasized overlay at
        // 0.7.
        marker.value = &window.Keep<double>(isOverlay ? 0.7 : 0.3);
        marker.colorIndex = isOverlay ? NyStdColor::Red : NyStdColor::Shape;
        marker.overlay = marker.emphasized = isOverlay;
        plain.AddGraph(marker);
    }
});

const GalleryPage barMeters("Bar meters", [](GalleryWindow& window) {
    auto& well = window.Add<NyControl>("Well");
    window.SetClientControl(&well);
    // Makes one meter as a child of the well but leaves it to the caller to put it into a layout.
    const auto addMeter = [&](int pitch, bool isHorizontal) -> NyBarMeter& {
        // Each meter gets its own range, kept by the window because the meter is given its
        // address.
        auto& range = window.Keep<NyBarMeter::Range3Colors>();
        range.colorIndexes[1] = NyStdColor::Green;
        range.high.Set(0.85);
        auto& meter =
            well.Add<NyBarMeter>("", NyBarMeter::TextCell{isHorizontal, NyStdFont::Small, {32, 16}});
        meter.geometry.minClientSize = isHorizontal ? NySize{240, 24} : NySize{24, 160};
        // The text cell shows the pitch, so that the meters can be told apart.
        meter.GetTextButton()->SetContent(Text(NyString::FromInt64(pitch)));
        meter.segmentPitch = pitch;
        meter.ranges.Append(&range);
        return meter;
    };

    const auto& percents = window.Keep<NyAxisRendererPercents>(0, 100, 25);
    // The same three pitches come again below for the horizontal meters, so each pitch can be seen
    // in both directions.
    for (const int pitch : {2, 4, 8})
        well.AddLayout<NyLayoutLeft>().Add(addMeter(pitch, false));
    auto& axis = well.Add<NyStaticAxis>("", &percents);
    axis.geometry.minClientSize.x = 36;
    well.AddLayout<NyLayoutLeft>().Add(axis);
    for (const int pitch : {2, 4, 8})
        well.AddLayout<NyLayoutTop>().Add(addMeter(pitch, true));
});

const GalleryPage vectorEditor("Vector editor", [](GalleryWindow& window) {
    auto& row = window.AddLayout<NyLayoutTop>();
    // Both editors start with the same vector, 3 and 4, and differ only in yUp.
    for (const bool yUp : {false, true}) {
        auto& editor = window.Add<NyVector2DEditor>("", NyVector2DEditor::Vector{3, 4});
        editor.yUp = yUp;
        row.Add(editor);
    }
});

// The analyser of the first of six tracks, which have been playing for a while when it is first seen.
class Analyser : public NyContainer {
public:
    // Takes the band by reference, so the caller has to keep it alive for as long as this control.
    Analyser(NyControl* parent, MadeUpBand& playing)
        : NyContainer(parent)
        , band(playing)
        , view(Add<NyAnalyzerView>(band[0]))
    {
        geometry.minClientSize = {788, 338};
        SetClientControl(&view);
        StartTimer(Period);
    }

private:
    // Used both as the timer interval and as the time played at each later tick. Keeping it one
    // constant lets the band advance in step with the timer.
    static constexpr int Period = 50;

    void OnTimer() override
    {
        // std::exchange returns the old value, so the first tick plays 5000 and each later one 50.
        // The first tick thus covers as much as a hundred later ones and gives the view a past to
        // show.
        band.Play(std::exchange(hasBegun, true) ? Period : 5000);
        // Comes after Play, so that the view can show what has just been played.
        view.Refresh();
    }

    // Has to stay declared before view: members are initialised in the order of their declaration,
    // and view is made from band[0].
    MadeUpBand& band;
    NyAnalyzerView& view;
    bool hasBegun = false;
};

// The mode is a template argument so that each instance is a plain function that takes just the
// window, as a page needs it.
template <QuellmereAudioEffectPlugin::Mode mode>
void ShowAnalyser(GalleryWindow& window)
{
    auto& band = window.Keep<MadeUpBand>(6);
    // Set on track 0, the one that Analyser shows.
    band[0].SetMode(mode);
    window.SetClientControl(&window.Add<Analyser>(band));
}

const GalleryPage spectrum("Analyser spectrum", ShowAnalyser<QuellmereAudioEffectPlugin::Spectrum>);
const GalleryPage sonogram("Analyser sonogram", ShowAnalyser<QuellmereAudioEffectPlugin::Sonogram>);
const GalleryPage collisions("Analyser collisions", ShowAnalyser<QuellmereAudioEffectPlugin::Collisions>);
const GalleryPage loudness("Analyser loudness", ShowAnalyser<QuellmereAudioEffectPlugin::Loudness>);

} // namespace
