/*
 * Lays out rows of level bars between a column of names and one of values, and lets a reset or a
 * choice of channels reach all rows at once. Each Item enters itself in the owner's list when
 * constructed and leaves it when destroyed, and the owner walks that list. A derived row has to
 * call BuildBars before its name or its bars are used. AxisBase reserves the same two columns,
 * which puts a scale in line with the bars.
 */
#include "editor/analyzer/NyPeakMeter.h"

#include "controls/buttons/NyButton.h"
#include "controls/menus/NyMenu.h"
#include "core/Negligible.h"
#include "core/text/NyStringFormatter.h"
#include "editor/analyzer/NyCutLabel.h"
#include "graphs/NyBarMeter.h"
#include "graphs/NyStaticAxis.h"
#include "gui/layouts/Layouts.h"
#include "richtext/NySTML.h"

namespace {

constexpr int DecibelsPerLabel = 6;
constexpr int BarHeight = 16;

template <class Layout>
NyStatic& AddColumn(NyControl& row, const NyString& id, int width)
{
    auto& column = row.Add<NyCutLabel>(id);
    column.geometry.minClientSize.x = width;
    row.AddLayout<Layout>().Add(column);
    return column;
}

} // namespace

NyPeakMeter::AxisdBLogarithmic& NyPeakMeter::CreateAxis(NyControl& parent)
{
    return parent.Add<AxisdBLogarithmic>(Scale, DecibelsPerLabel, NyAxisSettings{.mirrored = true});
}

void NyPeakMeter::SetChannelCount(int count)
{
    channelCount = count;
    // Keeps the window inside the new count. If a row showed 2 channels and the first was 4, a
    // count of 5 would move it to 3, and a count of 1 to 0. The count is set first because
    // SetFirstChannel checks against it.
    SetFirstChannel(std::max(0, std::min(firstChannel, count - MaxShownChannels)));
    for (Item* const item : items)
        item->UpdateChannelLayout();
}

void NyPeakMeter::BuildChannelMenu(NyMenu& menu) const
{
    const int shown = GetShownChannels();
    // One item for each position of the window: 4 channels shown 2 at a time give the first
    // channels 0, 1 and 2. The value of an item counts from 0, its text from 1.
    for (int first = 0; channelCount > shown && first + shown <= channelCount; ++first) {
        NyString text = Translate("Show channels ") + NyString::FromInt64(first + 1);
        for (int channel = first + 1; channel < first + shown; ++channel)
            text = FormatText("{0} & {1}", text, channel + 1);
        // The text joins the channels with an ampersand, which has to be escaped in STML.
        menu.AddItem(
            EscapeSTML(text), first == firstChannel ? NyStdIcon::CheckBoxOn : NyStdIcon::CheckBoxOff, first);
    }
}

void NyPeakMeter::SetFirstChannel(int channel)
{
    if (channel < 0 || channel >= channelCount)
        return;
    firstChannel = channel;
    for (Item* const item : items)
        item->GetMeter().firstChannel = channel;
}

void NyPeakMeter::ResetAll()
{
    for (Item* const item : items)
        item->ResetValues();
}

NyPeakMeter::Item::Item(NyControl* parent, const NyString& id, NyPeakMeter& set, NyTrackPointer meteredTrack)
    : NyContainer(parent, id)
    , track(std::move(meteredTrack))
    , owner(set)
{
    placing.ratio.y = 0;
    owner.items.push_back(this);
}

NyPeakMeter::Item::~Item()
{
    std::erase(owner.items, this);
}

void NyPeakMeter::Item::BuildBars(int count)
{
    nameLabel = &AddColumn<NyLayoutLeft>(*this, "name", NameWidth);
    auto& column = AddLayout<NyLayoutVertical>();
    for (int channel = 0; channel < count; ++channel) {
        auto& bar = Add<NyBarMeter>(FormatText("Channel{0}", channel),
            NyBarMeter::TextCell{
                .isAtSide = true, .font = NyStdFont::Large1, .size = {ValueWidth, BarHeight}});
        bar.valueRange = Scale;
        bar.NotifyEvent.Connect(this, &Item::OnValueClicked);
        bar.RightClickEvent.Connect(this, &Item::ShowContextMenu);
        column.Add(bar);
        bars.push_back(&bar);
    }
    // GetMeter is purely virtual in Item, so the constructor of a derived row calls BuildBars, not
    // Item's own. A row made later also takes over the channel window that the others show.
    GetMeter().firstChannel = owner.firstChannel;
    ShowName();
    UpdateChannelLayout();
}

void NyPeakMeter::Item::UpdateChannelLayout()
{
    // Bars are hidden and not removed, so that a larger count can bring them back.
    for (int channel = 0; channel < std::ssize(bars); ++channel)
        bars[channel]->SetVisible(channel < owner.GetShownChannels());
}

void NyPeakMeter::Item::ShowName()
{
    nameLabel->SetContent(NyContentHandle::FromString(GetShownName(*track)));
}

void NyPeakMeter::Item::UpdateDisplay()
{
    for (int channel = 0; channel < std::ssize(bars); ++channel) {
        bars[channel]->Actualise();
        NyButton& label = *bars[channel]->GetTextButton();
        const NyString text = GetValueText(GetValue(channel));
        // An unchanged text is left alone, which saves drawing the label again.
        if (text != label.GetContentHandle()->GetText()) {
            label.GetContentHandle().Edit().SetText(text);
            label.Invalidate();
        }
    }
}

NyString NyPeakMeter::Item::GetValueText(double value) const
{
    // Comes first because the logarithm of 0 is not finite.
    if (std::abs(value) < Negligible)
        return "silence";
    // An amplitude of 0.5 gives about -6.02 dB and takes the first format; 0.1 gives -20 dB and
    // takes the second.
    const double decibels = 20 * std::log10(std::abs(value));
    return FormatText(std::abs(decibels) < 10 ? NyString("{0;.2}") : NyString("{0;.1}"), decibels);
}

void NyPeakMeter::Item::ResetValues()
{
    GetMeter().ResetValues();
    UpdateDisplay();
}

void NyPeakMeter::Item::OnValueClicked()
{
    if (GetInputModifiers() & NyModifier::Ctrl)
        ResetValues();
    else
        owner.ResetAll();
}

void NyPeakMeter::Item::ShowContextMenu()
{
    // Held as a member, so that the menu outlives this call; the next click replaces it.
    contextMenu = std::make_unique<NyMenu>(this);
    BuildContextMenu(*contextMenu);
    for (int i = 0; i < contextMenu->GetItemCount(); ++i) {
        NyMenuItem& item = contextMenu->GetItem(i);
        item.OnChosen.Connect(this, [this, value = item.value] { OnContextMenuItem(value); });
    }
    if (contextMenu->GetItemCount() > 0)
        contextMenu->Show(this);
}

NyPeakMeter::AxisBase::AxisBase(NyControl* parent)
    : NyContainer(parent)
{
    AddColumn<NyLayoutLeft>(*this, "name", NameWidth);
    AddColumn<NyLayoutRight>(*this, "Content", ValueWidth).SetFont(NyStdFont::Small);
}

NyPeakMeter::AxisdBLogarithmic::AxisdBLogarithmic(
    NyControl* parent, const NyInterval& decibels, int step, const NyAxisSettings& settings)
    : AxisBase(parent)
    , renderer(decibels.low, decibels.high, step, false)
{
    auto& axis = Add<NyStaticAxis>("dB", &renderer);
    axis.settings = settings;
    // The axis gets the space left between the two columns.
    SetClientControl(&axis);
}
