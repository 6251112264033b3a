/*
 * Draws a graph for each track in the view that the effect's mode asks for, and keeps the tool bar
 * and the axes in step with it. RebuildGraphs matches the graphs to the tracks and the mode.
 * Refresh copies the settings into display, which the graphs share by reference, and marks a
 * refresh as due; Paint then updates the curves, once for each mark. The spectrum graphs live
 * through changes of mode, while the others are dropped and made anew.
 */
#include "editor/analyzer/NyAnalyzerGraphEditor.h"

#include "controls/buttons/NyButton.h"
#include "controls/values/NySelector.h"
#include "editor/analyzer/NySonogramGraph.h"
#include "editor/analyzer/NySpectrumGraph.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyWindows.h"
#include "platform/window/NyDesktop.h"
#include "values/NyValueList.h"
#include "values/UnitTexts.h"

namespace {

constexpr char GraphHelp[] =
    "<name>Graph</name> shows each checked track in its color, from low frequencies on the left to high "
    "ones on the right. In <reference>Spectrum</reference> a higher curve means a higher level. In the "
    "other views a denser color does: <reference>Sonogram</reference> has the present at the bottom, and in "
    "<reference>Collisions</reference> the black stripe at the bottom shows where two tracks are strong at "
    "once.";
constexpr char PauseHelp[] =
    "<name><img icon=pause> Pause button</name> stops the analyzer temporarily. It holds the graphs of all "
    "windows. Loading a preset or another set of settings ends it.";
constexpr char NormalizeHelp[] =
    "<name><img icon=up> Normalize button</name> controls the normalization, which makes the loudest "
    "frequency reach 0dB.";
constexpr char SuperResolutionHelp[] =
    "<name><img icon=process> Super-resolution button</name> activates a special processing algorithm, "
    "which provides high resolution even in low frequency spectrum. Using standard FFT algorithms you can "
    "increase FFT size to get better bass resolution, but which also slows down response. Super-resolution "
    "mode performs complicated processing, which keeps quick response in high frequencies as they are "
    "naturally quicker, but also highly enhances bass spectrum resolution. It may require much more CPU "
    "power.Note that this parameter is shared between all instances of the plugin, so when you change this "
    "value in one of them, others will be changed as well.";
constexpr char ViewHelp[] =
    "<name>View type</name> controls the way the spectrum is displayed. By default a smooth curve is "
    "presented. This view provides the best resolution and detail, but other modes (1/3 octave, 1 octave) "
    "may be easier to read.";

constexpr int DecibelsPerLabel = 10;

// The horizontal axis counts in decimal logarithms.
NyInterval GetLogFrequencies()
{
    // 20 Hz to 20 kHz become about 1.3 to 4.3.
    return {
        std::log10(NySpectralAnalyzer::LowestFrequency), std::log10(NySpectralAnalyzer::HighestFrequency)};
}

NyString FormatPointText(const NyGraphEditor& editor, NyVector2DT<double> point)
{
    // The axis holds logarithms, so an x of 3 is 1000 Hz.
    const double frequency = std::pow(10, point.x);
    const NyString text = FormatFrequency(frequency) + "\n" + FormatPitch(frequency);
    return editor.options.leftLabels ? text + "\n" + editor.FormatY(point.y) : text;
}

NyButton& AddToolbarButton(
    NyControl& editor, const NyString& name, NyStdIcon icon, NyRelaxed<bool>& flag, const NyString& help)
{
    auto& button = editor.Add<NyButton>(name, NyContentHandle::FromStringAndStdIcon(Translate(name), icon));
    button.SetShowBackground(false);
    button.SetFont(NyStdFont::Bold);
    button.switchable = true;
    button.BindSwitchedValue(&flag);
    button.SetHelp(Translate(help));
    return button;
}

} // namespace

NyAnalyzerGraphEditor::NyAnalyzerGraphEditor(NyControl* parent, const NyString& id, Effect& shownEffect)
    : NyGraphEditor(parent, id)
    , effect(shownEffect)
    , frequencyAxis(GetLogFrequencies().low, GetLogFrequencies().high)
    , levelAxis(display.floor, 0, DecibelsPerLabel, true)
{
    bottomAxis.range = GetLogFrequencies();
    bottomAxis.renderer = &frequencyAxis;
    leftAxis.range = {display.floor, 0};
    SetFormatX(FormatAxisFrequencyLog);
    SetFormatY(FormatAxisDecibels);
    SetFormatPoint(FormatPointText);
    options.coordinatesHint = true;
    SetHelp(Translate(GraphHelp));
    // The tool bar has to exist before EnterMode, which calls ShowPauseButton and so needs
    // pauseButton.
    BuildToolBar();
    EnterMode(effect.GetMode());
}

void NyAnalyzerGraphEditor::BuildToolBar()
{
    NyTrackList& all = NyTrackList::Global();
    auto& row = AddLayout<NyLayoutTop>();
    toolBar = &row;

    // Pause and super-resolution are bound to flags in the global track list, which the editors
    // share; normalize and the view are bound to this effect.
    pauseButton = &AddToolbarButton(*this, "Pause", NyStdIcon::Pause, all.paused, PauseHelp);
    row.Add(*pauseButton);
    row.Add(AddToolbarButton(*this, "Normalize", NyStdIcon::Up, effect.normalize, NormalizeHelp));
    row.Add(AddToolbarButton(
        *this, "Super-resolution", NyStdIcon::Process, all.superResolution, SuperResolutionHelp));

    const NyStringList views{Translate("Normal"), Translate("1/3 oct"), Translate("1 oct")};
    auto& view = Add<NySelector>("View", std::make_unique<NyValueList>(&effect.view, views));
    view.highlightStyle = true;
    view.SetHelp(Translate(ViewHelp));
    row.Add(view);
}

void NyAnalyzerGraphEditor::RebuildGraphs(std::span<const NyTrackPointer> tracks)
{
    // Goes first, since the steps below may destroy graphs that the base class was given by
    // reference.
    RemoveAllGraphs();
    if (mode != effect.GetMode())
        EnterMode(effect.GetMode());
    ReadSettings();
    // Done in every mode, even for loudness, where no graph is added: tracks that stay keep their
    // peaks, and the graphs of tracks that left are let go.
    FollowTracks(spectra, tracks,
        [this](const NyTrackPointer& track) { return std::make_unique<NySpectrumGraph>(display, track); });
    if (mode == Effect::Loudness)
        return;

    if (mode != Effect::Spectrum)
        FollowTracks(otherGraphs, tracks, [this](const NyTrackPointer& track) { return MakeGraph(track); });
    for (const auto& graph : GetGraphs()) {
        graph->SetLooks(graph->track->GetLooks());
        // Must be set before LayoutCollisionBands, which picks the bands by it.
        graph->shown = effect.IsShown(*graph->track);
        AddGraph(*graph);
    }
    if (collisionGraph) {
        LayoutCollisionBands();
        AddGraph(*collisionGraph);
    }
    isRefreshDue = true;
}

// Only the spectra have levels on their vertical axis.
void NyAnalyzerGraphEditor::EnterMode(Effect::Mode newMode)
{
    mode = newMode;
    // These graphs are of the class that the old mode asked for, and FollowTracks would keep them
    // for tracks that stay.
    otherGraphs.clear();
    collisionGraph = mode == Effect::Collisions ? std::make_unique<NyCollisionGraph>(display) : nullptr;

    const bool hasLevels = mode == Effect::Spectrum;
    options.zoomY = options.leftLabels = hasLevels;
    leftAxis.renderer = hasLevels ? &levelAxis : &blankAxis;
    ShowPauseButton();
    Relayout();
}

// The button that ends a pause stays for as long as there is one.
void NyAnalyzerGraphEditor::ShowPauseButton()
{
    pauseButton->SetVisible(mode != Effect::Sonogram || NyTrackList::Global().paused);
}

std::unique_ptr<NyAnalyzerGraph> NyAnalyzerGraphEditor::MakeGraph(const NyTrackPointer& track)
{
    if (mode == Effect::Sonogram)
        return std::make_unique<NySonogramGraph>(display, track);
    return std::make_unique<NyMicroSonogramGraph>(display, track);
}

void NyAnalyzerGraphEditor::LayoutCollisionBands()
{
    std::vector<NyMicroSonogramGraph*> bands;
    for (const auto& graph : otherGraphs) {
        // The cast holds because collisionGraph exists in the collisions mode alone, where
        // MakeGraph makes this class, and EnterMode has cleared what another mode left.
        if (graph->shown)
            bands.push_back(static_cast<NyMicroSonogramGraph*>(graph.get()));
    }
    collisionGraph->Compare(bands);
}

void NyAnalyzerGraphEditor::Refresh()
{
    // Stands ahead of the return, so that the buttons keep up with changes made elsewhere even
    // when no graph is refreshed.
    ShowSwitches();
    ReadSettings();
    if (NyTrackList::Global().disabled || mode == Effect::Loudness)
        return;
    isRefreshDue = true;
    InvalidateRect(GetArea());
}

void NyAnalyzerGraphEditor::ResetGraphs()
{
    ForgetPeaks();
    // An average would bring the peaks back, also those that nobody has looked at yet.
    for (const auto& graph : spectra) {
        graph->track->spectrum.Update(display.spectrum);
        graph->track->spectrum.ResetSummaries();
    }
    Refresh();
}

void NyAnalyzerGraphEditor::ForgetPeaks()
{
    for (const auto& graph : spectra)
        graph->Reset();
}

void NyAnalyzerGraphEditor::ReadSettings()
{
    // Copied before the new settings overwrite it. The shape is left out of the comparison: peaks
    // are held before shaping, so they stay valid when it changes.
    const auto analysis = std::pair(display.spectrum, display.deharmonization);
    display.spectrum = effect.GetSpectrumSettings();
    display.shape = effect.GetCurveSettings();
    display.deharmonization = effect.GetValue(Effect::Deharmonization);
    ReadDecay(analysis != std::pair(display.spectrum, display.deharmonization));
    display.normalize = effect.normalize;
    ApplyGraphRange();
}

// Only the spectra hold peaks. In a pause these stand still, until the user has the signal analysed
// otherwise.
void NyAnalyzerGraphEditor::ReadDecay(bool isAnalysisNew)
{
    const double decay = effect.GetValue(Effect::Decay);
    // In a pause a decay of 0.9 is replaced by 1, and the peaks stand still. A decay of 0 holds
    // nothing and with 1 they stand anyway, so both are used as they are.
    const bool standsStill = NyTrackList::Global().paused && decay > 0 && decay < 1;
    if (standsStill && isAnalysisNew)
        ForgetPeaks();
    if (mode == Effect::Spectrum)
        display.decay = standsStill ? 1 : decay;
    else
        display.decay = 0;
}

// Peaks fall with each picture. Those that nobody has seen falling are of long ago.
void NyAnalyzerGraphEditor::ForgetUnseenPeaks()
{
    constexpr int LongestGap = 1000; // in milliseconds
    const std::int64_t now = NyWindows::Get().GetSystem().GetDesktop().Now();
    // If the last update was at 5000 and this one is at 6200, the gap of 1200 counts as away; at
    // 5040 it would not.
    const bool wasAway = now - std::exchange(spectraTime, now) > LongestGap;
    for (const auto& graph : spectra) {
        // HasGoneOn stands first so that each graph notes its count even when there was no gap.
        // Behind wasAway it would be skipped, and later take old samples for new sound. A track
        // that got no sound keeps its peaks.
        if (graph->HasGoneOn() && wasAway && effect.GetValue(Effect::Decay) < 1)
            graph->Reset();
    }
}

void NyAnalyzerGraphEditor::ApplyGraphRange()
{
    const double floor = effect.GetValue(Effect::Resolution);
    if (floor == display.floor)
        return;
    // The heights of the curves, the axis and its labels all depend on the floor, so they have to
    // change together.
    display.floor = leftAxis.range.low = floor;
    levelAxis.SetRange(floor, 0, DecibelsPerLabel, true);
    Invalidate();
}

void NyAnalyzerGraphEditor::ShowSwitches()
{
    const NyTrackList& all = NyTrackList::Global();
    const std::array<int, 4> switches{all.paused, effect.normalize, all.superResolution, effect.view};
    // Stores the new states in the same step, so the controls are brought up to date only when one
    // has changed since the last call.
    if (std::exchange(shownSwitches, switches) != switches)
        toolBar->GetControls().ActualiseAll();
    ShowPauseButton();
}

void NyAnalyzerGraphEditor::Paint(NyDrawer& drawer)
{
    // A painting for another reason finds the flag cleared and draws the same curves again, so the
    // peaks do not fall faster when the window is painted more often.
    if (std::exchange(isRefreshDue, false)) {
        // Has to come before the curves are updated, since that would mix the old peaks into them.
        if (mode == Effect::Spectrum)
            ForgetUnseenPeaks();
        for (const auto& graph : GetGraphs())
            graph->UpdateCurve();
        // Comes after the loop, so that the bands it was given to compare are already up to date.
        if (collisionGraph)
            collisionGraph->UpdateCurve();
    }
    NyGraphEditor::Paint(drawer);
}
