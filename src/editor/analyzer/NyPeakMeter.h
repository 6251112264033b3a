#pragma once

#include "editor/analyzer/FollowTracks.h"
#include "graphs/NyAxisRenderer.h"
#include "gui/NyPanel.h"

class NyBarMeter;
class NyMenu;
class NyStatic;

// Rows of meters under one scale, a row for each track. It must outlive its rows.
class NyPeakMeter {
public:
    class Item;
    class AxisBase;
    class AxisdBLogarithmic;

    static constexpr int MaxRows = 64;
    static constexpr int MaxShownChannels = NyChannelMeter::MaxChannels;
    // The columns on either side of the bars, in the style's units.
    static constexpr int NameWidth = 100;
    static constexpr int ValueWidth = 80;
    static constexpr NyInterval Scale{-36, 18}; // in dB

    static AxisdBLogarithmic& CreateAxis(NyControl& parent);

    void SetChannelCount(int count);
    int GetShownChannels() const { return std::min(channelCount, MaxShownChannels); }
    // Of more channels than a row shows, the user chooses a window. The menu stays empty when all fit.
    void BuildChannelMenu(NyMenu& menu) const;
    void SetFirstChannel(int channel);

    void ResetAll();

private:
    std::vector<Item*> items;
    int channelCount = MaxShownChannels;
    int firstChannel = 0;
};

// A row: the name of a track, and a bar with its value for each channel. A click on a value resets all rows,
// or with Ctrl this one.
class NyPeakMeter::Item : public NyContainer {
public:
    ~Item() override;

    virtual NyChannelMeter& GetMeter() = 0;
    void ShowName();
    // Shows what was measured last.
    virtual void UpdateDisplay();
    void ResetValues();

    const NyTrackPointer track;

protected:
    Item(NyControl* parent, const NyString& id, NyPeakMeter& set, NyTrackPointer meteredTrack);

    void BuildBars(int count);
    NyBarMeter& GetBar(int channel) const { return *bars[channel]; }

    virtual double GetValue(int channel) const = 0;
    virtual NyString GetValueText(double value) const; // of an amplitude, in dB
    virtual void BuildContextMenu(NyMenu& menu) { owner.BuildChannelMenu(menu); }
    virtual void OnContextMenuItem(int value) { owner.SetFirstChannel(value); }

private:
    friend class NyPeakMeter;
    void UpdateChannelLayout();
    void OnValueClicked();
    void ShowContextMenu();

    NyPeakMeter& owner;
    NyStatic* nameLabel = nullptr;
    std::vector<NyBarMeter*> bars;
    std::unique_ptr<NyMenu> contextMenu;
};

// Keeps free what the names and the values of the rows take, so that a scale between them lies over the bars.
class NyPeakMeter::AxisBase : public NyContainer {
public:
    explicit AxisBase(NyControl* parent);
};

// That scale in decibels.
class NyPeakMeter::AxisdBLogarithmic final : public AxisBase {
public:
    AxisdBLogarithmic(
        NyControl* parent, const NyInterval& decibels, int step, const NyAxisSettings& settings);

private:
    NyAxisRendererVolumedBValues renderer;
};
