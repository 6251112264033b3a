/*
 * Drives the preset window, the preset buttons with their menu, and the exchange with a server as
 * a user would, by clicks and keys. The fixture writes a small preset file and opens an editor
 * with two sets of preset buttons. The tests then compare what the window shows (Shown), what the
 * file holds (DescribeFile) and which value reached owner. Dialogs run inside the click that opens
 * them, so their answers are queued beforehand with the Then methods and used up in that order.
 */
#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "controls/edits/NyEdit.h"
#include "controls/menus/NyMenu.h"
#include "controls/messages/NyWarningBoxes.h"
#include "controls/trees/NyTreeControl.h"
#include "dialogs/presets/NyNoteWindowWithAttachement.h"
#include "dialogs/presets/OnlineExchange.h"
#include "dialogs/presets/PresetButtons.h"
#include "dialogs/presets/PresetWindow.h"
#include "gui/layouts/Layouts.h"
#include "tests/presets/PresetsTest.h"
#include "tests/support/ExchangeReplies.h"
#include "tests/support/GuiTest.h"

using namespace ExchangeReplies;
using testing::HasSubstr;

namespace {

constexpr char FileName[] = "Veltrane/Testpresets.xml";
constexpr char Stock[] = "<r><Directory Name='F'><preset name='C' value='3'/><Directory/></Directory>"
                         "<preset name='A' value='1' old='x'/><preset name='B' value='2'/></r>";
// The form that DescribeFile gives: a folder is its name with its content in parentheses, a preset
// is name=value. The bare "()" is the folder without a name inside F.
constexpr char StockText[] = "F(C=3 ()) A=1 B=2";

class NamingOwner final : public NumberOwner {
public:
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override
    {
        // Thrown before the name is asked for, so a failing "add" shows its message at once, with
        // no name dialog to answer.
        if (value < 0)
            throw NyException("It cannot be stored.");
        return AskNewPresetName(preset, storing) && NumberOwner::StorePreset(preset, storing);
    }
};

class PresetDialogs : public GuiTest {
protected:
    PresetDialogs()
    {
        home.Write(FileName, Stock);
        AddPresetButtons(manager, *editor);
        menuButton =
            &AddPresetButtons(manager, editor->AddLayout<NyLayoutTop>(), *editor, {.withMenu = true});
        editor->geometry.minClientSize = {400, 100};
        editor->ShowWindow();
    }

    NyControl& PresetsButton() { return Find("Button0", editor.get()); }
    void OpenPresets() { Click(PresetsButton()); }
    // Looked up anew on each call, because the window may have been closed and opened again in
    // between.
    NyTreeControl& Tree() { return Find<NyTreeControl>("tree"); }
    NyListBox& List() { return Find<NyListBox>("listbox"); }
    // Both sides have buttons called "add" and "delete", so the search starts below the side that
    // is meant.
    void ClickBelow(NyControl& side, const NyString& id) { Click(Find(id, &side)); }
    void ClickFolder(int row) { Click(Tree(), CenterOf(Tree().GetItemRect(Tree().GetItemAtIndex(row)))); }
    void ClickEntry(NyListBox& list, int index) { Click(list, CenterOf(list.GetItemRect(index))); }

    // "Default [F] / A [B]": the rows of the tree and those of the list, with what is selected.
    std::string Shown()
    {
        // An empty name leaves two blanks in a row, as in "[Default] F  / [A] B" for the nameless
        // folder. The last blank is cut off, which works for empty lists too, since "/ " is added
        // in any case.
        std::string text;
        const auto add = [&](const NyRowItem& item, bool isSelected) {
            const std::string name = item.GetContent()->GetText().ToUTF8String();
            text += (isSelected ? "[" + name + "]" : name) + " ";
        };
        for (int row = 0; row < Tree().CountRows(); ++row)
            add(*Tree().GetItemAtIndex(row), Tree().GetItemAtIndex(row) == Tree().GetSelected());
        text += "/ ";
        for (int i = 0; i < List().GetItemCount(); ++i)
            add(List().GetItem(i), i == List().GetCurrentIndex());
        return text.substr(0, text.size() - 1);
    }

    void ThenAnswer(bool yes, const std::string& question = {})
    {
        Then([=, this] {
            EXPECT_THAT(TextOf("Info").ToUTF8String(), HasSubstr(question));
            Click(Find(yes ? NyString("Button0") : NyString("Button1")));
        });
    }
    void ThenEnter(const std::u32string& text)
    {
        // An empty text accepts the name that the dialog proposes, such as "Preset 1".
        Then([=, this] { Type(text), Key(NyKey::Enter); });
    }
    void ThenRead(const std::string& message)
    {
        Then([=, this] {
            EXPECT_THAT(TextOf("Info").ToUTF8String(), HasSubstr(message));
            Key(NyKey::Enter);
        });
    }
    void ThenAwaitTheWorker()
    {
        // The step is done once no window titled "Wait please..." is left, so the step queued
        // after it meets the result.
        display.ThenWaitUntil([this] {
            return std::ranges::find(display.Windows(), "Wait please...", &NyMemoryDisplay::Window::title)
                == display.Windows().end();
        });
    }
    void Configure(const LoopbackServer& server)
    {
        home.Write("Veltrane/NyPluginConfiguration.xml",
            "<c Server='127.0.0.1' ServerPort='" + std::to_string(server.port) + "'/>");
    }

    // The order matters: manager refers to owner, and editor, whose buttons work on manager, is
    // destroyed before both.
    NamingOwner owner;
    NyPresetManager manager{owner, "Test"};
    std::unique_ptr<NyWindow> editor = std::make_unique<NyWindow>(nullptr, NyString(), "Editor");
    NyButton* menuButton = nullptr;
};

} // namespace

TEST_F(PresetDialogs, AUserKeepsPresetsInFolders)
{
    std::filesystem::remove(home / FileName);
    OpenPresets();
    EXPECT_EQ(Shown(), "[Default] /");
    EXPECT_FALSE(Find("load").IsEnabled() || Find("rename").IsEnabled());
    EXPECT_FALSE(std::filesystem::exists(home / FileName));

    ThenEnter(U"");
    ClickBelow(Tree(), "add");
    // The blank name is refused and asked for again, so two answers are queued for one rename.
    ThenEnter(U" "), ThenEnter(U"<Live> & \\loud");
    ClickBelow(Tree(), "rename");
    ThenEnter(U"");
    ClickBelow(Tree(), "add");
    EXPECT_EQ(Shown(), "Default <Live> & \\loud [New folder ] /");

    Then([&] { Key(NyKey::Escape); });
    ClickBelow(List(), "add");
    // Storing a preset closes the window, so each pass opens it again; it comes back with the same
    // folder selected.
    for (const int value : {1, 2}) {
        owner.value = value;
        ThenEnter(U"");
        ClickBelow(List(), "add");
        EXPECT_EQ(&TopWindow(), editor.get());
        OpenPresets();
    }
    EXPECT_EQ(Shown(), "Default <Live> & \\loud [New folder ] / Preset 1 [Preset 2]");
    EXPECT_EQ(DescribeFile(), "<Live> & \\loud(New folder (Preset 1=1 Preset 2=2))");

    for (const bool yes : {false, true}) {
        ThenAnswer(yes);
        ClickBelow(List(), "delete");
    }
    EXPECT_EQ(DescribeFile(), "<Live> & \\loud(New folder (Preset 1=1))");
    ThenAnswer(true, "folder \"New folder \"");
    ClickBelow(Tree(), "delete");
    EXPECT_EQ(Shown(), "Default [<Live> & \\loud] /");
    EXPECT_EQ(DescribeFile(), "<Live> & \\loud()");
}

TEST_F(PresetDialogs, PresetsAreLoadedAndReplaced)
{
    // Places count the presets of the top folder before those in folders: A is 0, B is 1 and C is
    // 2, although F comes first in the file.
    manager.currentPreset = PresetPlace{2};
    OpenPresets();
    EXPECT_EQ(Shown(), "Default [F]  / [C]") << "with a folder that has no name";
    EXPECT_THAT(home.Read(FileName), HasSubstr("compressed"));

    // This hits the sign at the left of the root row that folds the tree, not the name of the row.
    Click(Tree(),
        NyPoint{Tree().GetClientRect().left + 8, CenterOf(Tree().GetItemRect(Tree().GetRootItem())).y});
    EXPECT_EQ(Shown(), "[Default] / [A] B") << "the folder was closed over the selection";
    DoubleClick(List(), CenterOf(List().GetItemRect(1)));
    EXPECT_EQ(owner.value, 2);
    EXPECT_EQ(CurrentIndex(manager), 1);
    Key(NyKey::Up), Key(NyKey::Enter);
    EXPECT_EQ(owner.value, 1);

    owner.value = -1;
    // Replacing asks first and then fails, while adding fails without a question. Neither may
    // change the file.
    ThenAnswer(true), ThenRead("It cannot be stored.");
    ClickBelow(List(), "replace");
    ThenRead("It cannot be stored.");
    ClickBelow(List(), "add");
    EXPECT_EQ(DescribeFile(), StockText);

    owner.value = 7;
    ThenAnswer(true, "\"A\"");
    ClickBelow(List(), "replace");
    EXPECT_EQ(DescribeFile(), "F(C=3 ()) A=7 B=2");

    // Without a current preset the window comes back as it was left.
    OpenPresets();
    ClickEntry(List(), 1);
    Click(Find("closebutton"));
    manager.currentPreset = PresetPlace();
    OpenPresets();
    EXPECT_EQ(Shown(), "[Default] / A [B]");
}

TEST_F(PresetDialogs, StepsGoOnBesideADeletedPreset)
{
    std::string namesakes;
    for (int i = 1; i <= 4; ++i)
        namesakes += "<preset name='A' value='" + std::to_string(i) + "'/>";
    home.Write(FileName, "<r>" + namesakes + "</r>");
    OpenPresets();
    DoubleClick(List(), CenterOf(List().GetItemRect(1)));
    EXPECT_EQ(owner.value, 2);
    // The presets share one name, so it cannot tell them apart. Deleting row 0 leaves 2, 3 and 4,
    // and a step from 2 gives 3. Deleting row 1 then removes the current 3, and the next step must
    // give 4 without skipping it.
    for (const auto& [deleted, next] : {std::pair(0, 3), {1, 4}}) {
        ClickEntry(List(), deleted);
        ThenAnswer(true);
        ClickBelow(List(), "delete");
        manager.StepPreset(1);
        EXPECT_EQ(owner.value, next);
    }
}

TEST_F(PresetDialogs, FoldersStayClosedWhileOthersCome)
{
    home.Write(FileName,
        "<r><Directory Name='F'><Directory Name='G'/></Directory><Directory Name='F'><Directory Name='H'/>"
        "</Directory><Directory Name='E'><Directory Name='I'/></Directory></r>");
    OpenPresets();
    // Closed from below, so that folding E in row 5 does not move F in row 3. Two folders are
    // called F, so the closed one cannot be told by its name.
    for (const int row : {5, 3})
        DoubleClick(Tree(), CenterOf(Tree().GetItemRect(Tree().GetItemAtIndex(row))));
    ClickFolder(0);
    ThenEnter(U"");
    ClickBelow(Tree(), "add");
    EXPECT_EQ(Shown(), "Default F G F E [New folder ] /");
}

TEST_F(PresetDialogs, ASecondWindowLosesNothing)
{
    NyPresetManager otherManager(owner, "Test");
    Open();
    PresetWindow stale(otherManager, &window);
    OpenPresets();
    ThenAnswer(true);
    ClickBelow(List(), "delete");
    ClickFolder(1);
    ThenEnter(U"D");
    ClickBelow(List(), "add");

    stale.WindowOptions().autoSaveState = false;
    stale.Show();
    Settle();
    EXPECT_EQ(Shown(), "[Default] F  / [A] B");
    Key(NyKey::Down), Key(NyKey::Enter);
    EXPECT_EQ(owner.value, 2);
    // The window knew B as place 1, but with A deleted B is at 0. A step from 1 would reach D with
    // value 0; from the right place it reaches C with 3.
    otherManager.StepPreset(1);
    EXPECT_EQ(owner.value, 3) << "steps count in the file as it is";

    ClickFolder(1);
    // Folder F has gained D since this window read it, so the deletion is refused although it was
    // confirmed, and the view is brought up to date.
    ThenAnswer(true), ThenRead("changed elsewhere");
    ClickBelow(Tree(), "delete");
    EXPECT_EQ(Shown(), "Default [F]  / [C] D");
    EXPECT_EQ(DescribeFile(), "F(C=3 () D=0) B=2");
}

TEST_F(PresetDialogs, APresetIsSelectedOrLoadedOnlyWhereTheUserClicks)
{
    home.Write(FileName,
        "<r><preset name='A'/><preset name='B'/><Directory Name='F'><preset name='C'/>"
        "<preset name='D' value='4'/></Directory></r>");
    OpenPresets();
    ClickEntry(List(), 1);
    // Row 1 was selected in the folder just left; the new folder starts at its first preset, not
    // at D in the same row.
    ClickFolder(1);
    EXPECT_EQ(Shown(), "Default [F] / [C] D");

    ClickEntry(List(), 1);
    ClickBelow(List(), "load");
    // This moves D from place 3 to place 0, and the step below must go on from D itself, to E.
    home.Write(FileName,
        "<r><Directory Name='F'><preset name='D' value='4'/><preset name='E' value='5'/></Directory></r>");
    ThenEnter(U"G");
    ClickBelow(Tree(), "rename");
    EXPECT_EQ(Shown(), "Default [G] / [D] E");
    manager.StepPreset(1);
    EXPECT_EQ(owner.value, 5);

    owner.value = 0;
    const NyRect room = List().GetClientRect();
    DoubleClick(List(), NyPoint{room.left + 5, room.bottom - 5});
    EXPECT_EQ(owner.value, 0);
}

TEST_F(PresetDialogs, AFileThatCannotBeReadOrWrittenIsReported)
{
    const std::string damaged = "<r><preset name='A'/>";
    // The closing tag is missing. The window opens empty after the message, and the damaged text
    // must stay on disk.
    home.Write(FileName, damaged);
    ThenRead("could not be read");
    Click(*menuButton);
    EXPECT_EQ(Shown(), "[Default] /");
    EXPECT_EQ(home.Read(FileName), damaged);
    Key(NyKey::Escape);

    home.Write(FileName, Stock);
    // A folder takes the name of the lock file, so the lock cannot be had and the deletion fails
    // after it was confirmed.
    std::filesystem::create_directory(home / (FileName + std::string(".lock")));
    OpenPresets();
    ThenAnswer(true), ThenRead("Testpresets.xml");
    ClickBelow(List(), "delete");
    EXPECT_EQ(Shown(), "[Default] F / [A] B");
    EXPECT_EQ(home.Read(FileName), Stock);
}

TEST_F(PresetDialogs, AFolderTravelsInAFile)
{
    const auto thenChoose = [&](const std::string& name, bool isSaving) {
        Then([=, this] {
            Click(Find("path")), Key('A', NyModifier::Ctrl), Type((home / "").u32string()), Key(NyKey::Enter);
            if (isSaving) {
                Click(Find("filename")), Type(std::filesystem::path(name).u32string());
            } else {
                auto& files = Find<NyListBox>();
                ClickEntry(files, files.FindItemByText(NyString::FromUTF8(name)));
            }
            Click(Find("ok"));
        });
    };
    home.Write(FileName,
        "<r a='1'><Directory Name='F'><preset name='C' value='3'/><Directory Name='G'/></Directory></r>");
    // The first file is cut off; the second is well-formed XML, but its preset does not fit these
    // settings.
    home.Write("cut.nypresets", "<r><preset name='X'/>");
    home.Write("colours.nypresets", "<Directory Name='F'><preset value='FF0000FF'/></Directory>");
    OpenPresets();
    ClickFolder(0);
    thenChoose("all", true);
    ClickBelow(Tree(), "export");
    EXPECT_EQ(home.Read("all.nypresets"), home.Read(FileName));

    ClickFolder(2);
    for (const auto& [refused, message] :
        {std::pair{"cut.nypresets", "is damaged"}, {"colours.nypresets", "presets of another kind"}}) {
        thenChoose(refused, false), ThenRead(message);
        ClickBelow(Tree(), "import");
    }
    // "No" must leave the file as it is. After "yes" G holds one copy of the exported tree, which
    // has a G of its own.
    for (const bool yes : {false, true}) {
        thenChoose("all.nypresets", false), ThenAnswer(yes, "subfolders in folder \"G\"");
        ClickBelow(Tree(), "import");
    }
    EXPECT_EQ(Shown(), "Default F [G] F G /");
    EXPECT_EQ(DescribeFile(), "F(C=3 G(F(C=3 G())))");
}

TEST_F(PresetDialogs, TheButtonsStepAndTheMenuOffersTheTopFolder)
{
    // Without a current preset, stepping back goes to the last one, C with 3; stepping forward
    // from there starts over at A with 1.
    Click(Find("presetprevious"));
    EXPECT_EQ(owner.value, 3);
    Click(Find("Button2"));
    EXPECT_EQ(owner.value, 1);
    owner.value = 0;
    Hold(NyModifier::Ctrl), OpenPresets(), Hold(0);
    EXPECT_NE(owner.value, 0);
    EXPECT_EQ(&TopWindow(), editor.get());

    const auto thenChoose = [&](int entry) { Then([=, this] { ClickEntry(Find<NyMenu>(), entry); }); };
    thenChoose(1);
    Click(*menuButton);
    EXPECT_EQ(owner.value, 2);
    thenChoose(2), ThenEnter(U"");
    Click(*menuButton);
    EXPECT_EQ(DescribeFile(), StockText + std::string(" Preset 1=2"));
    // The preset just stored takes entry 2, so the commands behind the presets have moved by one:
    // 4 now opens the window and 5 leaves nothing open.
    thenChoose(5);
    Click(*menuButton);
    EXPECT_EQ(&TopWindow(), editor.get());
    thenChoose(4);
    Click(*menuButton);
    EXPECT_EQ(Shown(), "[Default] F  / A [B] Preset 1");

    std::string many;
    for (int i = 0; i < 1000; ++i)
        many += "<preset name='A preset with a name'/>";
    Key(NyKey::Escape);
    home.Write(FileName, "<r>" + many + "</r>");
    Click(*menuButton);
    EXPECT_EQ(List().GetItemCount(), 1000) << "the menu would hide its last entries";

    // The window goes with its button, also in the middle of a command.
    Then([&] { editor.reset(); });
    ClickBelow(List(), "add");
    EXPECT_TRUE(display.Windows().empty());
}

TEST_F(PresetDialogs, TheWindowExchangesWhenItIsDue)
{
    std::atomic<int> waiting = 0;
    const auto keepsSilent = [&](int connection) { ++waiting, LoopbackServer::KeepsSilent(connection); };
    // The first two replies serve the first exchange. The silent ones keep the two later exchanges
    // open until one is cancelled and the other loses its editor.
    LoopbackServer server(
        {Offers("<preset name='N' ExchangeIndex='1'/>"), Says("OK"), keepsSilent, keepsSilent});
    // The rewritten file holds no trace of an earlier exchange, which makes the next opening
    // exchange again. The second opening below comes without this and makes no connection.
    const auto makeDue = [&] { home.Write(FileName, "<r><preset name='A' value='1'/></r>"); };
    manager.exchangeAddress = server.GetAddress("/");

    makeDue();
    // The third connection ends this wait, so it stays at the head of the queue during the first
    // exchange, and the click on "cancel" comes when the second one hangs.
    display.ThenWaitUntil([&] { return waiting == 1; }); // the user sits through the first exchange
    OpenPresets();
    EXPECT_EQ(Shown(), "[Default] / [A] N");
    Key(NyKey::Escape);
    OpenPresets();
    Key(NyKey::Escape);

    makeDue();
    Then([&] { Click(Find("cancel")); }), ThenAnswer(true), ThenPass(200);
    OpenPresets();
    EXPECT_EQ(Shown(), "[Default] / [A]");
    Key(NyKey::Escape);

    makeDue();
    display.ThenWaitUntil([&] { return waiting == 2; });
    Then([&] { editor.reset(); });
    OpenPresets();
    EXPECT_TRUE(display.Windows().empty());
    EXPECT_EQ(DescribeFile(), "A=1");
}

TEST_F(PresetDialogs, AnExchangeOnDemandTellsHowItWent)
{
    NyWindow settings(editor.get(), NyString(), "Settings");
    settings.Show();
    const auto exchange = [&](const std::string& message) {
        ThenAwaitTheWorker(), ThenRead(message);
        ExchangeNow(manager, settings);
        EXPECT_TRUE(settings.IsWindowActive());
    };
    std::filesystem::remove(home / FileName);
    exchange("No server has been configured.");
    // The last reply is kept for the exchange after the file is damaged. N counts as new again
    // there, because the old file has been set aside.
    const LoopbackServer server({Offers("<preset name='N' ExchangeIndex='1'/>"), Offers(""),
        Says("", "500 Sorry"), Offers("<preset name='N' ExchangeIndex='1'/>")});
    Configure(server);
    exchange("1 presets have been added.");
    exchange("There are no new presets available.");
    exchange("Could not access the preset exchange server.");

    const NyWarningBoxes boxes(desktop);
    home.Write(FileName, "<r><preset name='A'/>");
    // The report on the damaged file comes before the result of the exchange, so its steps are
    // queued ahead of those in exchange.
    ThenAwaitTheWorker(), ThenRead("It has been kept as");
    exchange("1 presets have been added.");
}

TEST_F(PresetDialogs, TheSettingsAreSubmittedWithTheirAuthor)
{
    LoopbackServer server({Says(""), Says("", "500 Sorry")});
    Configure(server);
    owner.value = 4;
    // A cancelled dialog sends nothing, so the first reply and the first recorded request belong
    // to the submission by Ann.
    Then([&] { Key(NyKey::Escape); });
    SubmitPreset(manager, *editor);

    Then([&] { Type(U"Ann"), Click(Find("note")), Type(U"Hi"), Click(Find("okbutton")); });
    ThenAwaitTheWorker(), ThenRead("Your preset has successfully been submitted.");
    SubmitPreset(manager, *editor);
    Then([&] { Click(Find("okbutton")); });
    ThenAwaitTheWorker(), ThenRead("500 Sorry");
    SubmitPreset(manager, *editor);

    const std::string request = server.Finish().at(0);
    EXPECT_THAT(request, testing::StartsWith("POST /submitnoteprog.php "));
    EXPECT_THAT(request,
        testing::ContainsRegex("subject=TEST%20%28PRESET%29&hash=.*&attachementname=Testpresets2.*%2Exml&"));
    // The preset travels as the last field of the form. Both sides are parsed, so the test does
    // not depend on how the XML is laid out.
    NyXmlItem sent, expected;
    Load(sent, LastFieldOf(request));
    Load(expected,
        "<TESTINGPRESET><preset name='TEST Ann' value='4'/><AUTHOR Name='Ann'>Hi</AUTHOR></TESTINGPRESET>");
    EXPECT_TRUE(sent.HasSameContent(expected)) << LastFieldOf(request);
}
