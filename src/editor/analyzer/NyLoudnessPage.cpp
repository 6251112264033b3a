/*
 * Shows one loudness bar per track and keeps the bars in step with the tracks, the chosen mode and
 * the state of the window. RebuildMeters decides which rows exist, MeasureIfOpen which of them are
 * attached to their tracks, and Refresh brings the bars up to the measured values. A meter is fed
 * only between Attach and Detach, which SetMeasuring keeps in pairs. While there are rows in an
 * open window, a timer repeats the check once a second.
 */
#include "editor/analyzer/NyLoudnessPage.h"

#include "controls/menus/NyMenu.h"
#include "controls/values/NySelector.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyTopLevel.h"
#include "values/NyValueList.h"

namespace {

constexpr char PageHelp[] =
    "<name>Loudness meters</name> show each track in loudness units (LU), where <value>0 is -23 "
    "LUFS</value>. A bar is green within 1 LU of that and red above. <reference>Momentary</reference> "
    "measures the last 0.4 seconds, <reference>Short-term</reference> the last 3, and "
    "<reference>Integrated</reference> everything since the reset but its quietest parts."
    "<p><control>Click a number</control> to reset all bars, or <control>Ctrl + click</control> to reset "
    "one.</p>";

constexpr int LookPeriod = 1000; // in milliseconds: whether the window is still open
constexpr double Tolerance = 1;  // in LU: so far from the target the bar is green

// The values in the menu of a meter.
constexpr int FirstModeItem = 100;
// Must stay clear of the mode items, which take FirstModeItem plus the enumerator, because
// OnContextMenuItem takes any other value for a mode.
constexpr int PrefilterItem = 1000;

} // namespace

LoudnessMeterITU1770::LoudnessMeterITU1770(NyControl* parent, NyPeakMeter& set, NyTrackPointer meteredTrack,
    NyLoudnessMeter::Mode mode, bool standalone)
    : Item(parent, {}, set, std::move(meteredTrack))
    , meter(mode, standalone)
{
    BuildBars(1);
    // Both ranges change colour at -1 and 1 LU: a loudness of 0.5 falls into the middle section,
    // which is green.
    for (NyBarMeter::Range3Colors* const range : {&valueRange, &holdRange}) {
        range->thresholds[0] = -Tolerance;
        range->thresholds[1] = Tolerance;
        range->colorIndexes[1] = NyStdColor::Green;
        GetBar(0).ranges.Append(range);
    }
    // The bar starts at the bottom of the scale, at -36; UpdateDisplay moves only its upper end.
    valueRange.low.Set(NyPeakMeter::Scale.low);
    UpdateDisplay();
    SetMeasuring(true);
}

LoudnessMeterITU1770::~LoudnessMeterITU1770()
{
    // The meter is a member, so it has to leave the track before it is destroyed.
    SetMeasuring(false);
}

void LoudnessMeterITU1770::SetMeasuring(bool measures)
{
    // Asking for the present state does nothing, so the timer may call this again and again
    // without attaching the meter twice.
    if (std::exchange(isMeasuring, measures) == measures)
        return;
    if (measures) {
        track->Attach(meter);
    } else {
        track->Detach(meter);
        meter.Free();
    }
}

void LoudnessMeterITU1770::UpdateDisplay()
{
    // Values beyond the scale stop at its ends, -36 and 18. The hold range gets this value as both
    // its ends, which makes it a mark and not a bar.
    const double highest = NyPeakMeter::Scale.Clamp(meter.GetHighest());
    valueRange.high.Set(NyPeakMeter::Scale.Clamp(meter.GetLoudness()));
    holdRange.low.Set(highest);
    holdRange.high.Set(highest);
    holdRange.enabled = meter.GetMode() != NyLoudnessMeter::Integrated;
    Item::UpdateDisplay();
}

void LoudnessMeterITU1770::BuildContextMenu(NyMenu& menu)
{
    // The rows of the page do not stand alone. Their menu stays empty, so ShowContextMenu shows
    // none, and the selector of the page sets their mode.
    if (!meter.standalone)
        return;
    const auto add = [&](const NyString& title, const NyString& description, bool isOn, int value) {
        menu.AddItem(std::make_unique<NyMenuItem>(Translate(title), Translate(description),
            isOn ? NyStdIcon::CheckBoxOn : NyStdIcon::CheckBoxOff, value));
    };
    const auto addMode = [&](const NyString& title, const NyString& description, NyLoudnessMeter::Mode mode) {
        add(title, description, mode == meter.GetMode(), FirstModeItem + mode);
    };
    addMode("Momentary loudness", "Uses 0.4 seconds integration window", NyLoudnessMeter::Momentary);
    addMode("Short-term loudness", "Uses 3 seconds integration window", NyLoudnessMeter::ShortTerm);
    addMode("Integrated loudness", "Infinite integration with gating", NyLoudnessMeter::Integrated);
    menu.AddSeparator();
    add("Prefiltering", "Enables the EBU standard prefiltering", meter.prefilter, PrefilterItem);
}

void LoudnessMeterITU1770::OnContextMenuItem(int value)
{
    if (value == PrefilterItem)
        meter.prefilter = !meter.prefilter;
    else
        meter.SetMode(static_cast<NyLoudnessMeter::Mode>(value - FirstModeItem));
}

NyLoudnessPage::NyLoudnessPage(NyControl* parent, const NyString& id, QuellmereAudioEffectPlugin& shownEffect)
    : NyScroller(parent, id, VerticalBar, NyControlType::Control)
    , effect(shownEffect)
{
    SetHelp(Translate(PageHelp));
    NyContainer& page = GetContainer();
    const NyStringList modes{Translate("Momentary"), Translate("Short-term"), Translate("Integrated")};
    auto& selector =
        page.Add<NySelector>("LoudnessMode", std::make_unique<NyValueList>(&effect.loudnessMode, modes));
    selector.highlightStyle = true;
    // Passes the whole list, since ChooseTracks applies the limit on rows itself.
    selector.NotifyEvent.Connect(this, [this] { RebuildMeters(NyTrackList::Global().GetTracks()); });
    modeSelector = &selector;

    page.AddLayout<NyLayoutTop>().Add(selector);
    page.AddLayout<NyLayoutTop>().Add(NyPeakMeter::CreateAxis(page));
    rowLayout = &page.AddLayout<NyLayoutVertical>();
}

// Where there are too many, the window's own track takes the first row.
std::vector<NyTrackPointer> NyLoudnessPage::ChooseTracks(std::span<const NyTrackPointer> tracks) const
{
    if (effect.GetMode() != QuellmereAudioEffectPlugin::Loudness)
        return {};
    // With 70 tracks and 64 rows, the first 64 are chosen and 6 are the rest. If the window's own
    // track is among those 6, the 64th gives way to it. A rest that is not empty means that 64
    // were chosen, so there is one to remove.
    const auto rest = tracks.subspan(std::min<std::size_t>(tracks.size(), NyPeakMeter::MaxRows));
    std::vector<NyTrackPointer> chosen(tracks.begin(), rest.begin());
    const auto own = std::ranges::find(rest, &effect.GetTrack(), &NyTrackPointer::get);
    if (own != rest.end()) {
        chosen.pop_back();
        chosen.insert(chosen.begin(), *own);
    }
    return chosen;
}

void NyLoudnessPage::RebuildMeters(std::span<const NyTrackPointer> tracks)
{
    const auto mode = static_cast<NyLoudnessMeter::Mode>(int{effect.loudnessMode});
    {
        const NyInvalidationSuspender suspender(*this);
        // A row of the page keeps its mode for life. Rows of another mode go, to be made anew
        // below, while those that already have the right one go on measuring undisturbed.
        std::erase_if(rows, [mode](const auto& row) { return row->GetMeter().GetMode() != mode; });
        FollowTracks(rows, ChooseTracks(tracks), [&](const NyTrackPointer& track) {
            auto row = std::make_unique<LoudnessMeterITU1770>(&GetContainer(), meters, track, mode);
            rowLayout->Add(*row);
            return row;
        });
        // The track of a row that was kept may have another name by now.
        for (const auto& row : rows)
            row->ShowName();
        // A new row measures from its construction, even in a closed window, so the state has to
        // be checked after the rows have changed.
        MeasureIfOpen();
    }
    modeSelector->Actualise();
    Actualise();
}

// The rows themselves stay: the window may close under a dialog that is open over one. Some hosts only hide
// the window that the user closes, and say nothing; the timer finds out.
void NyLoudnessPage::MeasureIfOpen()
{
    // Without rows this is false, which also stops the timer.
    const bool isOpen =
        !rows.empty() && IsWindowVisible() && NyTopLevel::Of(*this).GetSystemWindow()->IsOpen();
    // The timer is touched only when the state changes; a period of 0 stops it.
    if (isOpen != IsTimerRunning())
        StartTimer(isOpen ? LookPeriod : 0);
    for (const auto& row : rows)
        row->SetMeasuring(isOpen || row->GetMeter().GetMode() == NyLoudnessMeter::Integrated);
}

void NyLoudnessPage::Refresh()
{
    // While the timer runs, the check is left to it. Otherwise this call is what notices that the
    // window has opened again.
    if (!IsTimerRunning())
        MeasureIfOpen();
    for (const auto& row : rows)
        row->UpdateDisplay();
}
