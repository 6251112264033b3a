/*
 * Lets the user pick a step of a value in one of two ways. Show first sorts the step names into
 * families. When these are worth columns, it runs a modal window of buttons and calls back before
 * it returns. Otherwise it fills a menu that stays open as a member, and calls back once that menu
 * is hidden.
 */
#include "controls/menus/NyValueMenu.h"

#include "controls/buttons/NyButton.h"
#include "controls/menus/NyMenu.h"
#include "controls/menus/NyWindowMenu.h"
#include "gui/layouts/NyLayoutSide.h"
#include "values/NyValue.h"

namespace {

// The steps of a value by their families. That of a step is the first word of its name, if that begins with
// a letter.
class Families {
public:
    explicit Families(const NyValue& value)
    {
        for (int step = 0; step < value.GetStepCount(); ++step)
            names.Append(FamilyOf(value.GetTextOfStep(step)));
    }

    // The loop measures the current run of neighbours of one family and stops as soon as a run has
    // five. Five sines in a row among 20 steps are enough, while 19 steps are too few whatever
    // their names.
    bool AreWorthShowing() const
    {
        constexpr int FewestSteps = 20;
        constexpr int FewestInFamily = 5;
        int members = 1;
        for (int step = 1; step < names.Count() && members < FewestInFamily; ++step)
            members = ContinuesFamily(step) ? members + 1 : 1;
        return names.Count() >= FewestSteps && members == FewestInFamily;
    }

    // Each family has a column. Single steps between two of them share one.
    bool StartsColumn(int step) const
    {
        // The first step must start a column, since the caller has none to add its button to
        // before.
        if (step == 0)
            return true;
        if (ContinuesFamily(step))
            return false;
        return step == 1 || ContinuesFamily(step - 1)
            || (step + 1 < names.Count() && IsLikePrevious(step + 1));
    }

private:
    // "Sine 1" gives "Sine", and "Noise" stays whole. "12 dB" gives an empty name, which never
    // continues a family.
    static NyString FamilyOf(const NyString& name)
    {
        const char16_t first = name.IsEmpty() ? 0 : name.ToLower()[0];
        if (first < u'a' || first > u'z')
            return {};
        const int blank = name.Find(u' ');
        return blank < 0 ? name : name.Mid(0, blank);
    }
    bool IsLikePrevious(int step) const
    {
        return NyStringUtils::CompareNoCase(names[step], names[step - 1]) == 0;
    }
    bool ContinuesFamily(int step) const { return !names[step].IsEmpty() && IsLikePrevious(step); }

    NyList<NyString> names;
};

// Negative when none was chosen.
int ChooseByButtons(NyControl& owner, const NyValue& value, const Families& families)
{
    // Step 3 closes the window with 103, and the subtraction at the end gives 3 back. Standard
    // results below 100 come out negative.
    constexpr int ResultOfFirstStep = 100; // beyond the standard ones
    NyWindowMenu window(owner.GetID() + "Menu");
    NyLayout* column = nullptr;
    for (int step = 0; step < value.GetStepCount(); ++step) {
        if (families.StartsColumn(step))
            column = &window.AddLayout<NyLayoutLeft>();
        auto& button = window.Add<NyButton>(NyString::FromInt64(step), GetContentOfStep(value, step));
        button.modalValue = static_cast<NyModalValue>(ResultOfFirstStep + step);
        column->Add(button);
        if (step == value.GetStepIndex())
            button.SetFocus();
    }
    return static_cast<int>(window.ShowModalAtPointer(&owner)) - ResultOfFirstStep;
}

} // namespace

NyValueMenu::NyValueMenu() = default;

NyValueMenu::~NyValueMenu() = default;

void NyValueMenu::Show(NyControl& owner, const NyValue& value, std::function<void(int step)> onChosen)
{
    if (const Families families(value); families.AreWorthShowing()) {
        // The owner may be deleted while the modal window runs, and this object with it. So after
        // the wait only locals and parameters are used.
        const NyWatched<> watchedOwner = &owner;
        const int step = ChooseByButtons(owner, value, families);
        if (step >= 0 && watchedOwner)
            onChosen(step);
        return;
    }

    menu = std::make_unique<NyMenu>();
    for (int step = 0; step < value.GetStepCount(); ++step)
        menu->AddItem(GetContentOfStep(value, step), step);
    menu->SelectItem(value.GetStepIndex());
    // Show returns while the menu is open, so the lambda holds its own copy of onChosen. A menu
    // that is hidden without a choice reports nothing.
    menu->HiddenEvent.Connect(this, [this, onChosen] {
        if (menu->GetChosenItem())
            onChosen(menu->GetChosenValue());
    });
    menu->Show(&owner);
}
