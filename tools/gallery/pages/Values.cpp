/*
 * Shows the value controls on one page, each beside a label. Small factories make the value
 * objects, and AddRow moves them into a new control, labels it and returns it, so that the page
 * can set what is special about it. Apart from the progress bar, which follows the first tracker,
 * no control depends on another.
 */
#include "controls/containers/AddLabeledControl.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NyRotator.h"
#include "controls/values/NySelector.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"
#include "gui/NyPanel.h"
#include "tools/gallery/GalleryPage.h"
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"

namespace {

// The limits are 20 and 20000, so the argument is in plain hertz; the unit is only referred to by
// its address.
auto Frequency(double hertz)
{
    return std::make_unique<NyValueNumber<double>>(hertz, 20.0, 20000.0, &NyUnit::Frequency);
}

// Takes a part and not a percentage: 0.2 stands for 20 percent, and 20 would be far beyond the
// upper limit of 1.
auto Percent(double part)
{
    return std::make_unique<NyValueNumber<double>>(part, 0.0, 1.0, &NyUnit::Percent);
}

// Makes a new list on each call, so that controls with the same shapes do not share their choice.
auto Shape()
{
    return std::make_unique<NyValueList>(1, NyStringList{"Sine", "Triangle", "Saw", "Noise"});
}

// Kind has to be named by the caller, the value types are deduced. This lets one function serve a
// knob with one value, an interval with two and a progress bar with two plain numbers.
template <class Kind, class... Values>
Kind& AddRow(NyControl& form, const NyString& label, Values... values)
{
    // The values are mostly unique pointers, so they are moved on.
    Kind& control = form.Add<Kind>("", std::move(values)...);
    AddLabeledControl(form, Text(label), control);
    return control;
}

const GalleryPage values("Value controls", [](GalleryWindow& window) {
    window.geometry.minClientSize.x = 340;
    auto& dials = window.Add<NyContainer>();
    // Six columns hold three dials with their labels in one row. The layout has to exist before
    // the first AddRow puts something into it.
    dials.AddLayout<NyLayoutGrid>(6);
    AddRow<NyKnob>(dials, "Knob", Frequency(1000));
    AddRow<NyKnob>(dials, "Disabled", Percent(0.2)).SetEnabled(false);
    AddRow<NyRotator>(dials, "Rotator", Percent(0.8));
    // Labels and controls form two columns, and the dials above them span both. This comes before
    // the rows of the window, which go into this grid.
    window.AddLayout<NyLayoutGrid>(2).Add(dials, 2);
    auto& tracker = AddRow<NyTracker>(window, "Tracker", Percent(0.4));
    auto& progress = AddRow<NyProgressBar>(window, "Progress", 0.0, 1.0);
    progress.SetPosition(0.4);
    // Connects the two for later changes only, so the bar gets its first position by hand above.
    // Both ranges run from 0 to 1, hence 0.4 puts them at the same place.
    tracker.NotifyEvent.Connect(&window, [&] { progress.SetPosition(tracker.GetValue()->GetNormalised()); });
    AddRow<NyTracker>(window, "Interval", Percent(0.2), Percent(0.7)).showValueBox = false;
    AddRow<NyTracker>(window, "Disabled", Percent(0.6)).SetEnabled(false);
    AddRow<NyValueButton>(window, "Value button", Frequency(440));
    AddRow<NyValueButton>(window, "With a menu", Shape());
    AddRow<NyValueButton>(window, "Cycling", Shape()).cycleMode = true;
    AddRow<NySwitcher>(window, "Switcher", Shape());
    AddRow<NySelector>(window, "Selector", Shape());
    AddRow<NySelector>(window, "Highlighted", Shape()).highlightStyle = true;
    auto& vertical = AddRow<NySelector>(window, "Vertical", Shape());
    vertical.vertical = vertical.alwaysBackground = true;
});

} // namespace
