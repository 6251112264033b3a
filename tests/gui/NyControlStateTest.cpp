/*
 * Checks what a window remembers between showings: its place, its switched caption button and its
 * collapsed panels. The state lives in a file whose path follows from the window's id, so two
 * dialogs with the same id, opened one after the other, share it. Some tests let one dialog write
 * the file and another read it, others put their own text there first. The file is read when the
 * window is shown, so it has to be in place by then.
 */
#include "core/files/NyFile.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "tests/gui/Probe.h"
#include "tests/styles/EditedSkin.h"

namespace {

class Dialog : public NyWindow {
public:
    explicit Dialog(const NyString& id = "Main")
        : NyWindow(nullptr, id, "Main")
    {
        SetClientControl(&Add<Filler>(""));
        SetSize({200, 100});
        // The pin is a member with an initialiser, so it already exists when the constructor's
        // body runs.
        pin.savesState = true;
    }

    NyPanel& AddCollapsable(const NyString& id)
    {
        auto& panel = GetClientControl()->Add<NyPanel>(id);
        GetClientControl()->SetID("Client");
        panel.saving.collapsable = true;
        panel.geometry.size = {10, 10};
        return panel;
    }
    NyRect Place() const { return RectAt(geometry.position, geometry.size); }

    NyCaptionButton& pin =
        AddCaptionButton(std::make_unique<NyCaptionButton>("pin", NyContentHandle(), true));
};

class SavedState : public GuiTest {
protected:
    static NyRect OpenWith(const std::string& file)
    {
        Dialog dialog;
        // The temporary stream is closed at the end of this statement, so the text is complete on
        // disk before ShowWindow reads it. It also replaces whatever an earlier dialog left there.
        std::ofstream(ToSystemPath(dialog.GetStateFilePath())) << file;
        dialog.ShowWindow();
        return dialog.Place();
    }
    static int CountFiles() { return NyFile::FindFiles(NyModule::GetOwnDataPath(), {.files = true}).Count(); }

    // The dialog's own 200 by 100 pixels in the middle of a screen of 1920 by 1080, which is where
    // it opens when the file gives no usable place.
    const NyRect centred{859, 489, 1058, 588};
};

TEST_F(SavedState, AWindowComesBackAsItWasLeftThoughSomeIdsAreNoNames)
{
    const NyRect place{30, 40, 429, 339};
    {
        Dialog dialog;
        for (const NyString& id : NyStringList{"two words", "", "Group"})
            dialog.AddCollapsable(id).SetCollapsed(true);
        dialog.pin.switched.Set(true);
        dialog.ShowWindow();
        dialog.SetWindowRect(place);
        dialog.Hide();
    }
    Dialog dialog;
    // An id with a space cannot serve as a name in the file, so this panel opens expanded. It must
    // not spoil the entries of the others either.
    const NyPanel& unnamed = dialog.AddCollapsable("two words");
    const NyPanel& group = dialog.AddCollapsable("Group");
    dialog.ShowWindow();
    EXPECT_EQ(dialog.Place(), place);
    EXPECT_TRUE(dialog.pin.switched.Get());
    EXPECT_TRUE(group.IsCollapsed());
    EXPECT_FALSE(unnamed.IsCollapsed());
}

TEST_F(SavedState, APlaceIsBroughtOntoTheScreenOrDropped)
{
    const auto at = [](const std::string& x, const std::string& width) {
        return "<ControlState windowposx='" + x + "' windowposy='100' windowsizex='" + width
            + "' windowsizey='300'/>";
    };
    // A place that is partly outside is moved: 400 pixels from 1800 would end at 2199, so they
    // start at 1520 instead. A width of 2000 is cut to the screen's 1920, but 2500 is too much and
    // drops the place altogether, as do a negative width, numbers that overflow and a file that
    // cannot be parsed.
    const std::pair<std::string, NyRect> cases[] = {
        {at("1800", "400"), {1520, 100, 1919, 399}},
        {at("1800", "2000"), {0, 100, 1919, 399}},
        {at("-300", "400"), {0, 100, 399, 399}},
        {"<ControlState maximized='1' windowposx='5'/>", {0, 0, 1919, 1079}},
        {at("1800", "2500"), centred},
        {at("-5000", "400"), centred},
        {at("10", "-400"), centred},
        {at("99999999999999", "99999999999999"), centred},
        {"<Other windowposx='5' windowposy='5'/>", centred},
        {"<ControlState windowposx='5' windowposy='5'><Cut", centred},
        {std::string("\x89PNG\0\xFF<", 7), centred},
        {"", centred},
    };
    for (const auto& [file, expected] : cases)
        EXPECT_EQ(OpenWith(file), expected) << file;
    // Five pixels from 1915 end exactly at the edge. The window cannot be that narrow, so it has
    // to grow to the left.
    EXPECT_EQ(OpenWith(at("1915", "5")).right, 1919) << "It has become larger than it was.";
}

TEST_F(SavedState, AWindowStaysOnItsScreen)
{
    // The second monitor spans 800 to 2719 and 2000 to 3079. It touches the first nowhere, and the
    // second place below fills its last corner exactly.
    display.monitors = {
        {{0, 0, 800, 600}, {0, 0, 800, 600}}, {{800, 2000, 1920, 1080}, {800, 2000, 1920, 1080}}};
    for (const NyRect& place :
        {NyRect{900, 2100, 1499, 2499}, {2000, 2700, 2719, 3079}, {300, 100, 699, 399}}) {
        {
            // This dialog ends with its block, so the next one can know the place only from the
            // file.
            Dialog dialog;
            dialog.ShowWindow();
            dialog.SetWindowRect(place);
        }
        Dialog dialog;
        dialog.ShowWindow();
        EXPECT_EQ(dialog.Place(), place);
    }
}

TEST_F(SavedState, OnlyWhatTheUserHasChangedOfASizeOutlivesAnotherZoom)
{
    auto& style = static_cast<NyTexturedStyle&>(windows.GetDefaultStyle());
    const auto zoom = [&](const std::string& factor) {
        EditSkin(style, "<s ResizeX='" + factor + "' ResizeY='" + factor + "'/>");
        windows.RelayoutWindowsOfStyle();
    };
    const auto open = [&](auto&& then) {
        NyWindow dialog(nullptr, "Main", "Main");
        dialog.SetClientControl(&dialog.Add<Filler>(""));
        dialog.geometry.minClientSize = {300, 100};
        dialog.ShowWindow();
        // The size is noted before the callback runs, so a change made there shows only in the
        // next call.
        const NySize size = dialog.geometry.size;
        then(dialog);
        return size;
    };
    const auto leave = [](NyWindow&) {};
    const NySize usual = open(leave);
    zoom("2");
    // The file was written at the smaller zoom, but a size the user never touched must not be held
    // to it.
    EXPECT_GT(open(leave).x, usual.x);
    zoom("1");
    open([&](NyWindow& dialog) {
        EXPECT_EQ(dialog.geometry.size, usual);
        zoom("2");
        zoom("1");
        EXPECT_EQ(dialog.geometry.size, usual) << "while it was open";
    });
    // Changes only the width, to 1000 pixels from 10 to 1009. The height stays as computed and is
    // not to be treated as the user's choice.
    open([](NyWindow& dialog) { dialog.SetWindowRect({10, 10, 1009, 10 + dialog.geometry.size.y - 1}); });
    EXPECT_EQ(open(leave), (NySize{1000, usual.y}));
}

TEST_F(SavedState, OnlyAWindowThatGrowsBothWaysIsMaximisedAndItHasAPlaceToGoBackTo)
{
    class Row : public Filler {
    public:
        using Filler::Filler;
        NyFill GetFillFlags() const override { return {true, false}; }
    };
    for (const bool growsBothWays : {true, false}) {
        NyRect usual;
        for (const char* file : {"", "<ControlState maximized='1' windowposx='0' windowposy='0'/>"}) {
            Dialog dialog;
            if (!growsBothWays)
                dialog.SetClientControl(&dialog.Add<Row>(""));
            std::ofstream(ToSystemPath(dialog.GetStateFilePath())) << file;
            dialog.ShowWindow();
            // The first round has an empty file and supplies the usual place for the second.
            if (usual.IsEmpty())
                usual = dialog.Place();
            EXPECT_EQ(dialog.IsMaximized(), growsBothWays && *file);
            // A double click on the caption restores the maximised window, and must do nothing to
            // one that grows in a single direction. The remaining case is left alone, since the
            // click would maximise it.
            if (!growsBothWays || *file)
                DoubleClick(Find("CaptionPanel", &dialog), NyPoint{5, 5});
            EXPECT_EQ(dialog.Place(), usual);
        }
    }
}

TEST_F(SavedState, NoFileIsWrittenWithoutAPlainIdWithoutAShowingOrAfterARefusal)
{
    for (const NyString& id : NyStringList{"", "../Outside", "a/b"}) {
        Dialog dialog(id);
        dialog.ShowWindow();
        EXPECT_EQ(dialog.GetStateFilePath(), "");
    }
    Dialog dialog;
    dialog.WindowOptions().saveStateOnlyOnOk = true;
    dialog.HideWindow();
    for (const NyModalValue result : {NyModalValue::Cancel, NyModalValue::Ok}) {
        // Counted before each showing: the first time after hiding a window that was never shown,
        // the second after Cancel.
        EXPECT_EQ(CountFiles(), 0);
        // Queued beforehand because ShowModal does not return until the dialog ends.
        Then([&] { dialog.EndModal(result); });
        dialog.ShowModal();
    }
    EXPECT_EQ(CountFiles(), 1);
}

} // namespace
