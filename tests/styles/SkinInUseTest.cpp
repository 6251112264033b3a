/*
 * Puts an open window full of controls through zooms, absurd measures and broken packs, and checks
 * that it can still be laid out and painted. The fixture builds the window anew for each test.
 * Save turns a resource pack into bytes, and Use feeds bytes to the live style, reloads it and
 * lays the windows out again. Within a test all rounds share that one style, so a round begins
 * with whatever the round before has left in it.
 */
#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/NyTabSet.h"
#include "controls/edits/NyEdit.h"
#include "controls/lists/NyListBox.h"
#include "controls/menus/NyMenuBar.h"
#include "controls/trees/NyTreeControl.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "gui/layouts/Layouts.h"
#include "tests/styles/EditedSkin.h"
#include "tests/support/GuiTest.h"
#include "values/NyValueNumber.h"

#include <random>

namespace {

// A window with one control of each kind, one below the other.
class SkinInUse : public GuiTest {
protected:
    // Open comes last, so the first layout already sees every row.
    SkinInUse()
    {
        const NyContentHandle text = NyContentHandle::FromString("Text");
        AddRow<NyMenuBar>().AddItem(text);
        AddRow<NyTabSet>(true).AddTab(text);
        AddRow<NyButton>(text);
        AddRow<NyCheckBox>(text, 1);
        AddRow<NyEdit>("Text");
        AddRow<NyTracker>(MakeValue());
        AddRow<NyKnob>(MakeValue()).SetLabelContent(NyContentHandle::FromString("Deharmonize"));
        AddRow<NyRotator>(MakeValue());
        AddRow<NySwitcher>(MakeValue());
        AddRow<NyProgressBar>();
        auto& list = AddRow<NyListBox>();
        list.itemChecks = true;
        list.SetCaption("List", NyCaptionType::Small);
        for (int i = 0; i < 5; ++i)
            list.NewItem(text);
        AddRow<NyTreeControl>().CreateDefaultRoot().NewChild(text);
        Open();
    }

    template <class Control>
    Control& AddRow(auto&&... arguments)
    {
        auto& control = window.Add<Control>("", std::forward<decltype(arguments)>(arguments)...);
        window.AddLayout<NyLayoutTop>().Add(control);
        return control;
    }

    static std::unique_ptr<NyValue> MakeValue() { return std::make_unique<NyValueNumber<int>>(3, 0, 9); }

    // False when the style refuses the pack.
    bool Use(const std::string& pack)
    {
        NyMemoryStream stream;
        stream.AttachConstant(pack.data(), pack.size());
        // A refusal arrives as an exception that ends the lambda early. The false given to
        // GuardEntrance is then the answer.
        const bool isLoaded = GuardEntrance("Use", false, [&] {
            style.LoadDefinition(stream);
            style.Load(&windows);
            return true;
        });
        // Done after a refusal too: the windows must still lay out and paint with what the style
        // holds then.
        windows.RelayoutWindowsOfStyle();
        Settle();
        return isLoaded;
    }

    static std::string Save(const NyResourcePack& pack)
    {
        NyMemoryStream stream;
        pack.Save(stream);
        return std::string(stream.GetSharedBuffer().Text());
    }

    // The cast is unchecked. It relies on GuiTest making its styles with MakeSkin.
    NyTexturedStyle& style = static_cast<NyTexturedStyle&>(windows.GetDefaultStyle());
    // The flag is 0 unless it is given, so runs with the same seed damage the same places.
    std::mt19937 random{static_cast<unsigned>(GTEST_FLAG_GET(random_seed))};
};

// A default size above the least one takes room that nobody has measured.
TEST_F(SkinInUse, NoControlIsCutAtAnyZoom)
{
    for (int percent = 80; percent <= 200; percent += 10) {
        NyXmlItem settings;
        settings.SetAttribute("ResizeX", percent / 100.0);
        settings.SetAttribute("ResizeY", percent / 100.0);
        style.ApplySettings(settings);
        style.Load(&windows);
        // Without this the size from the previous zoom would carry over into the new layout.
        window.geometry.size = {};
        windows.RelayoutWindowsOfStyle();
        for (const NyControl* control : window.GetChildren())
            EXPECT_EQ(control->geometry.clipRect, control->GetLocalRect())
                << percent << "%, type " << int(control->GetControlType());
        const auto& knob = Find<NyKnob>();
        EXPECT_EQ(knob.geometry.minSize.x, style.GetDefaultSize(knob).x) << "its value would leave the dial";
    }
}

TEST_F(SkinInUse, OutlivesAbsurdNumbers)
{
    const NyStringList numbers{"0", "-1", "-99999999999", "2147483647", "1e999", "nan", ""};
    for (int round = 0; round < 30; ++round) {
        const auto skin = MakeSkin();
        NyXmlItem& root = skin->GetResources().directory;
        NyXmlItemRecursiveIterator items(root);
        // The walk stops at "resources", so the offsets and sizes of the stored pictures and fonts
        // stay true. Only measures and other settings before it are spoilt.
        for (NyXmlItem* item = &root; item && item->name != "resources"; item = items.Next()) {
            for (int i = 0; i < item->attributes.Count(); ++i) {
                const NyString name = item->attributes.Name(i);
                // An id names a picture, and a wrong one is a reason to refuse the skin. About one
                // in forty of the other attributes gets a bad number.
                if (name != "id" && random() % 40 == 0)
                    item->SetAttribute(name, numbers[random() % numbers.Count()]);
            }
        }
        EXPECT_TRUE(Use(Save(skin->GetResources()))) << round;
    }
}

TEST_F(SkinInUse, OutlivesCutAndFlippedPacks)
{
    const NyResourcePack& pack = style.GetResources();
    const std::string whole = Save(pack);
    // Headers are where a flipped bit does harm: that of the pack, and those of its pictures and fonts.
    std::vector<std::size_t> headers{0};
    // Offsets count from the start of the data, which ends the saved pack. With 1000 bytes in all
    // and 900 of data, offset 40 lies at 100 + 40 = 140. They are gathered before the rounds
    // because Use changes the style that pack refers to.
    for (const auto& entry : pack.directory.GetRequiredSubItem("resources").children)
        headers.push_back(whole.size() - pack.data.Size()
            + NyStringUtils::TextToInt64(entry->GetRequiredAttribute("offset")));

    int loaded = 0;
    for (int round = 0; round < 40; ++round) {
        // The remainder is less than the full size, so at least one byte is missing. Even rounds
        // cut within the first 100 bytes, odd ones anywhere.
        EXPECT_FALSE(Use(whole.substr(0, random() % (round % 2 ? whole.size() : 100))));
        std::string flipped = whole;
        for (int i = 0; i < 4; ++i)
            flipped[headers[random() % headers.size()] + random() % 18] ^=
                static_cast<char>(1 << random() % 8);
        loaded += Use(flipped);
    }
    // Both outcomes must occur: no success would mean that the rounds never got past loading, and
    // 40 that the flips had hit nothing that is checked.
    EXPECT_GT(loaded, 0);
    EXPECT_LT(loaded, 40);
}

} // namespace
