/*
 * Puts the page of the analyzer together and joins it to the effect: the visuals on the left, the
 * tabs above, and below them either the graphs or the meters. A change of tab goes into the
 * effect's mode, and Rebuild then brings tabs, rows, graphs and meters in line with that mode and
 * the current tracks. Calls for the view go through Editor, which passes them on for as long as
 * the view exists.
 */
#include "editor/analyzer/NyAnalyzerView.h"

#include "controls/containers/NyTabSet.h"
#include "editor/analyzer/NyAnalyzerGraphEditor.h"
#include "editor/analyzer/NyLoudnessPage.h"
#include "editor/analyzer/NyVisualsPanel.h"
#include "gui/layouts/Layouts.h"

namespace {

constexpr char TabsHelp[] =
    "<name>View tabs</name> choose what is shown of the tracks. <value>Spectrum</value> draws their levels "
    "by frequency, <value>Sonogram</value> how these change in time, <value>Collisions</value> where tracks "
    "compete, and <value>Loudness</value> how loud each one is.";

// The window may go before the effect lets go of its editor, or after.
class Editor final : public NyAnalyzerEditor {
public:
    explicit Editor(NyAnalyzerView& madeView)
        : view(&madeView)
    {
    }
    // The view was added to the container, but is deleted here if it still exists. If it went with
    // the window, the pointer is null and the delete does nothing.
    ~Editor() override { delete view.Get(); }

    void Refresh() override
    {
        if (view)
            view->Refresh();
    }
    void Reset() override
    {
        if (view)
            view->ResetGraphs();
    }
    // The meters hear of rates and channels from their tracks.
    void ProcessingChanged() override { Refresh(); }

private:
    const NyWatched<NyAnalyzerView> view;
};

} // namespace

NyAnalyzerView::NyAnalyzerView(NyControl* parent, QuellmereAudioEffectPlugin& shownEffect)
    : NyContainer(parent)
    , effect(shownEffect)
    , visuals(Add<NyVisualsPanel>("Visuals", effect))
    , tabs(Add<NyTabSet>("Tabs", true))
    , graphEditor(Add<NyAnalyzerGraphEditor>("Graph", effect))
    , meterPage(Add<NyLoudnessPage>("Meters", effect))
{
    saving.enableSaveState = saving.saveSubControlState = false; // the effect keeps all of it
    AddLayout<NyLayoutLeft>().Add(visuals);
    AddLayout<NyLayoutTop>().Add(tabs);
    auto& pages = AddLayout<NyLayoutSwitch>();
    pages.Add(graphEditor);
    pages.Add(meterPage);

    const auto addTab = [this](const NyString& title, NyControl& page) {
        tabs.AddTab(
            NyContentHandle::FromString(Translate(title), NyContentHandle::OneLine | NyTextFlags::Center),
            &page);
    };
    tabs.SetHelp(Translate(TabsHelp));
    tabs.SetFont(NyStdFont::Large1);
    // The order must match the values of Mode, since OnTabChanged casts the selected tab to it and
    // Rebuild selects the tab by it. Three tabs share one page, which tells them apart by the
    // mode.
    addTab("Spectrum", graphEditor);
    addTab("Sonogram", graphEditor);
    addTab("Collisions", graphEditor);
    addTab("Loudness", meterPage);

    tabs.NotifyEvent.Connect(this, &NyAnalyzerView::OnTabChanged);
    visuals.NotifyEvent.Connect(this, &NyAnalyzerView::RebuildGraphs);
    NyTrackList::Global().changedEvent.Connect(this, &NyAnalyzerView::Rebuild);
    Rebuild();
}

void NyAnalyzerView::Refresh()
{
    visuals.Refresh();
    graphEditor.Refresh();
    meterPage.Refresh();
}

void NyAnalyzerView::ResetGraphs()
{
    graphEditor.ResetGraphs();
}

void NyAnalyzerView::OnTabChanged()
{
    effect.SetMode(static_cast<QuellmereAudioEffectPlugin::Mode>(tabs.GetSelected()));
    Rebuild();
}

// A loaded state may have changed the mode too.
void NyAnalyzerView::Rebuild()
{
    // One list serves all three parts, so they agree on the tracks even if the global list changes
    // meanwhile.
    const NyTrackList::Tracks tracks = NyTrackList::Global().GetTracks();
    tabs.SetSelected(effect.GetMode());
    visuals.RebuildRows(tracks);
    graphEditor.RebuildGraphs(tracks);
    meterPage.RebuildMeters(tracks);
}

// After a change in the visuals the graphs alone follow; the rows and the meters stay as they are.
void NyAnalyzerView::RebuildGraphs()
{
    graphEditor.RebuildGraphs(NyTrackList::Global().GetTracks());
}

std::unique_ptr<NyAnalyzerEditor> CreateAnalyzerEditor(QuellmereAudioEffectPlugin& effect, NyObject& parent)
{
    // Throws std::bad_cast when the parent is not a control.
    auto& container = dynamic_cast<NyControl&>(parent);
    auto& view = container.Add<NyAnalyzerView>(effect);
    container.SetClientControl(&view);
    return std::make_unique<Editor>(view);
}
