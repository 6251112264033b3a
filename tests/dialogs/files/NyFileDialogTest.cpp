/*
 * Plays the user of a file dialog who clicks files and folders, types names and paths and answers
 * questions, and then checks whether the dialog was accepted and with which path. Make puts a new
 * dialog into the fixture. Show opens it beside the test, which then acts step by step, whereas
 * ShowModal returns only at the end and needs its steps lined up before. An accepted dialog leaves
 * its folder, file and filter to later ones, so tests with several dialogs either rely on that or
 * fix the folder.
 */
#include "dialogs/files/NyFileDialog.h"

#include "controls/buttons/NyButton.h"
#include "io/xml/NyXmlItem.h"
#include "tests/dialogs/files/FilesTest.h"

namespace {

using Mode = NyFileDialog::Mode;

constexpr char NoFile[] = "You have to select a file.";
constexpr char NotAccessible[] = "Sorry, this directory is not accessible.";

class NyFileDialogTest : public FilesTest {
protected:
    NyFileDialogTest() { Open(); }

    NyFileDialog& Make(Mode mode, const NyFileFilterList& filters, const NyString& rootPath = {},
        const NyFileSelectorOptions& options = {})
    {
        // The new dialog is built before the old one is destroyed. References from List, Tree or
        // Edit end with the old one, so they have to be fetched again.
        dialog = std::make_unique<NyFileDialog>("Files", mode, "Title", filters, rootPath, options);
        return *dialog;
    }
    // Beside the test, which goes on as its user.
    void Show()
    {
        dialog->Show(&window);
        Settle();
    }
    bool IsAccepted() const
    {
        return !dialog->IsWindowVisible() && dialog->GetModalResult() == NyModalValue::Ok;
    }

    NyFileListBox& List() { return Find<NyFileListBox>({}, dialog.get()); }
    NyDirectoryTreeControl& Tree() { return Find<NyDirectoryTreeControl>({}, dialog.get()); }
    NyEdit& Edit(const NyString& id) { return Find<NyEdit>(id, dialog.get()); }
    NyPoint RowOf(const std::string& file)
    {
        return CenterOf(List().GetItemRect(List().FindItem(FromSystemPath(file))));
    }
    void Enter(const NyString& editID, const NyString& text)
    {
        Edit(editID).SetText(text);
        Edit(editID).SetFocus();
        Key(NyKey::Enter);
    }

    const NyFileFilterList waves{{"Waves", {"wav"}}};
    const NyFileFilterList twoKinds{{"Audio", {"flac", "wav"}}, {"Waves", {"wav"}}};
    std::unique_ptr<NyFileDialog> dialog;
};

} // namespace

TEST_F(NyFileDialogTest, OnlyAFileThatCanBeLoadedIsAccepted)
{
    disk.Write("song.wav");
    mkfifo((disk / "pipe.wav").c_str(), 0600);
    fs::create_symlink("/dev/zero", disk / "device.wav");
    fs::create_symlink("circle.wav", disk / "circle.wav");
    fs::create_symlink("song.wav", disk / "link.wav");

    Make(Mode::Open, waves);
    // All steps are lined up before ShowModal and run in this order. The first finds no file
    // selected; then come the folder and three files that are refused: a pipe, a device and a link
    // to itself. Each refusal takes a reply of its own. The last link leads to a regular file and
    // ends the dialog.
    Then([&] { Click(Find("ok")); });
    ThenAcknowledge();
    Then([&] { Enter("path", disk.Path()); });
    for (const char* refused : {"pipe.wav", "device.wav", "circle.wav"}) {
        Then([this, refused] { DoubleClick(List(), RowOf(refused)); });
        ThenAcknowledge();
    }
    Then([&] { DoubleClick(List(), RowOf("link.wav")); });
    EXPECT_EQ(dialog->ShowModal(&window), NyModalValue::Ok);
    EXPECT_EQ(said, NoFile);
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("link.wav"));
}

TEST_F(NyFileDialogTest, ATypedNameGetsItsExtensionOnce)
{
    // The extension is added unless the name has it already, in whatever case: "take.2" becomes
    // "take.2.wav", but "take.WAV" stays. A filter with two extensions, or none at all, adds
    // nothing. A full path is accepted if it lies within the root.
    const std::tuple<NyFileFilterList, NyString, std::string> cases[]{{waves, "take", "take.wav"},
        {waves, "take.wav", "take.wav"}, {waves, "take.WAV", "take.WAV"}, {waves, "take.2", "take.2.wav"},
        {waves, "<a> \\b", "<a> \\b.wav"}, {twoKinds, "take", "take"}, {{}, "take", "take"},
        {waves, "a: b", "a: b.wav"}, {waves, disk.Path("take"), "take.wav"}};
    for (const auto& [filters, typed, file] : cases) {
        Make(Mode::Save, filters, disk.Path());
        Show();
        Enter("filename", typed);
        EXPECT_TRUE(IsAccepted());
        EXPECT_EQ(dialog->GetFilePath(), disk.Path(file));
    }
}

TEST_F(NyFileDialogTest, TheFirstOneStartsInTheHomeFolder)
{
    // Must be set before the dialog is made, which has no remembered folder to start in and falls
    // back on this one.
    const ScopedVariable userHome("HOME", disk / "");
    Make(Mode::Save, waves);
    Show();
    EXPECT_EQ(Edit("path").GetText(), disk.Path());
    Enter("filename", "take");
    EXPECT_TRUE(IsAccepted());
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("take.wav"));
}

TEST_F(NyFileDialogTest, SavingNeedsAFolderAndANameWithinTheRoot)
{
    disk.Write("top/folder.wav/file");
    const NyString top = disk.Path("top");
    // In turn: no folder selected, no name, a name that becomes "folder.wav" and is a folder, a
    // way out of the root, a missing folder, and two full paths outside the root. A leading slash
    // in a file name means the top of the file system, not of the root.
    const std::pair<NyString, NyString> cases[]{{{}, "take"}, {top, ""}, {top, "folder"}, {top, "../take"},
        {top, "missing/take"}, {top, "/folder.wav/take"}, {top, disk.Path("take")}};
    for (const auto& [rootPath, typed] : cases) {
        Make(Mode::Save, waves, rootPath);
        Show();
        if (rootPath.IsEmpty())
            Click(Find("0"));
        ThenAcknowledge();
        Enter("filename", typed);
        // Empties said as well, so that a case without a message cannot pass on the one before.
        EXPECT_EQ(std::exchange(said, {}), NoFile);
        Click(Find("cancel"));
        EXPECT_EQ(dialog->GetModalResult(), NyModalValue::Cancel);
    }
    // A cancelled dialog must not leave a state behind.
    EXPECT_FALSE(NyFile::Exists(dialog->GetStateFilePath()));
}

TEST_F(NyFileDialogTest, AClickedFileIsTheOneThatIsRewrittenAfterAQuestion)
{
    // The extension is hidden only where adding it again gives the same file. "loop" becomes
    // "loop.wav", but "a.wav" would be taken as complete and miss "a.wav.wav", and "LOUD" would
    // become "LOUD.wav".
    const std::pair<std::string, NyString> files[]{
        {"a.wav.wav", "a.wav.wav"}, {"LOUD.WAV", "LOUD.WAV"}, {"loop.wav", "loop"}};
    for (const auto& [file, shown] : files)
        disk.Write(file);
    Make(Mode::Save, waves, disk.Path());
    Show();
    EXPECT_FALSE(Find("filter").IsEnabled());
    for (const auto& [file, shown] : files) {
        Click(List(), RowOf(file));
        // Were the keys still going to the list, Home would select its first file and change the
        // name.
        Key(NyKey::Home);
        EXPECT_EQ(Edit("filename").GetText(), shown);
        ThenAnswer(false);
        Click(Find("ok"));
        EXPECT_EQ(said, "Are you sure you want to rewrite file \"" + (disk / file).native() + "\"?");
    }
    ThenAnswer(true);
    DoubleClick(List(), RowOf("LOUD.WAV"));
    EXPECT_TRUE(IsAccepted());
    EXPECT_EQ(dialog->GetFileName(), "LOUD.WAV");
}

TEST_F(NyFileDialogTest, ATypedPathIsEnteredOrRefused)
{
    const ScopedVariable userHome("HOME", disk / "home");
    for (const char* file : {"home/a\\b/file", "home/a: b/file", "other/file", "locked/file"})
        disk.Write(file);
    const LimitedRights locked(disk, "locked", fs::perms::none);

    struct Case {
        NyString rootPath;
        NyString typed;
        std::optional<NyString> shown;
    };
    const NyString inner = disk.Path("home/a\\b");
    // Without a root, relative paths start from the selected folder, here the home folder, and may
    // leave it. With a root, a leading slash means that root, the shown path is relative to it,
    // and "../other" is refused. An empty third member stands for a refusal, after which the typed
    // text and the selected folder both stay.
    const Case cases[]{{{}, "/", "/"}, {{}, disk.Path("other") + "//./", disk.Path("other")},
        {{}, "a\\b", inner}, {{}, "a: b", disk.Path("home/a: b")}, {{}, "../other", disk.Path("other")},
        {{}, disk.Path("missing"), {}}, {{}, disk.Path("locked"), {}}, {{}, disk.Path("other/file"), {}},
        {disk.Path("home"), "/a\\b", GetFileName(inner)}, {disk.Path("home"), "../other", {}}};
    for (const auto& [rootPath, typed, shown] : cases) {
        SCOPED_TRACE(ToSystemPath(typed));
        Make(Mode::Open, {}, rootPath);
        Show();
        if (rootPath.IsEmpty())
            Click(Find("2"));
        if (!shown)
            ThenAcknowledge();
        Enter("path", typed);
        EXPECT_EQ(std::exchange(said, {}), shown ? "" : NotAccessible);
        EXPECT_EQ(Edit("path").GetText(), shown.value_or(typed));
        EXPECT_EQ(Tree().GetSelectedPath(), shown ? CombinePath(rootPath, *shown) : disk.Path("home"));
    }

    Make(Mode::Open, {});
    ThenAcknowledge();
    dialog->SetDirectory("."); // the host's current folder is none of the user's business
    EXPECT_EQ(said, NotAccessible);
}

TEST_F(NyFileDialogTest, ATypedPathNeedsNoEnter)
{
    for (const char* file : {"old/a.wav", "new/b.wav"})
        disk.Write(file);
    const auto openOldAndType = [this](Mode mode, std::u32string_view path) {
        // The true fixes the folder. Otherwise the "new" remembered from the dialog accepted
        // before would take the place of "old".
        Make(mode, waves, disk.Path()).SetDirectory("old", true);
        Show();
        Click(Edit("path"));
        Key('A', NyModifier::Ctrl);
        Type(path);
    };
    openOldAndType(Mode::Save, U"new");
    Click(Edit("filename"));
    Type(U"take");
    Click(Find("ok"));
    EXPECT_TRUE(IsAccepted());
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("new/take.wav"));

    openOldAndType(Mode::Open, U"missing");
    ThenAcknowledge();
    Click(Find("ok"));
    EXPECT_EQ(said, NotAccessible);
    Click(Edit("path"));
    Key('A', NyModifier::Ctrl);
    Type(U"new");
    // The first click enters the typed folder, where "b.wav" gets selected. The second must not
    // accept that file at once; it takes a separate click.
    DoubleClick(Find("ok"));
    EXPECT_FALSE(IsAccepted()) << "nobody has seen the files there";
    EXPECT_EQ(Shown(List()), "b");
    Click(Find("ok"));
    EXPECT_TRUE(IsAccepted());
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("new/b.wav"));

    openOldAndType(Mode::Open, U"new");
    // A file picked from the list counts as seen, so it wins over the path that was typed but not
    // entered.
    DoubleClick(List(), RowOf("a.wav"));
    EXPECT_TRUE(IsAccepted());
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("old/a.wav"));
}

TEST_F(NyFileDialogTest, TheListAlwaysShowsTheSelectedFolder)
{
    for (const char* file : {"a/upper", "a/b/one", "a/b/two", "locked/secret"})
        disk.Write(file);
    Make(Mode::Open, {}, disk.Path()).SetDirectory("a/b");
    Show();
    Key(NyKey::Down);
    ThenEnter("c");
    Click(Find("rename", &Tree()));
    EXPECT_EQ(List().GetSelectedFilePath(), disk.Path("a/c/two"));
    EXPECT_EQ(Edit("path").GetText(), "a/c");

    // Closing "a" hides the selected "a/c". The selection moves up to "a", and the list follows
    // with the one file there.
    Tree().ToggleOpen(*Tree().FindItemByRelativePath("a"));
    Settle();
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("a/upper"));

    const LimitedRights locked(disk, "locked", fs::perms::none);
    Click(Tree(), CenterOf(Tree().GetItemRect(Tree().GetLastVisibleItem())));
    EXPECT_EQ(Shown(List()), "");
    EXPECT_FALSE(List().IsEnabled());
    // Leaves the locked folder for the row above, which has to fill and enable the list again.
    Key(NyKey::Up);
    EXPECT_EQ(Shown(List()), "upper");
    EXPECT_TRUE(List().IsEnabled());
}

TEST_F(NyFileDialogTest, WithoutATreeItListsTheRootWhichItCreates)
{
    Make(Mode::Open, {}, disk.Path("new/root"));
    ASSERT_TRUE(fs::is_directory(disk / "new/root"));
    // Just making the first dialog has created the root. The file is written before the second
    // one, which has to list it without a tree.
    disk.Write("new/root/file");
    Make(Mode::Open, {}, disk.Path("new/root"), {.showTree = false});
    Show();
    EXPECT_FALSE(Tree().IsVisible() || Edit("path").IsVisible());
    Key(NyKey::Enter);
    EXPECT_TRUE(IsAccepted());
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("new/root/file"));
}

TEST_F(NyFileDialogTest, FolderFileAndFilterComeBackUnlessOthersAreFixed)
{
    const ScopedVariable userHome("HOME", disk / "");
    // A name with a leading blank, markup characters, a backslash, a byte that is not valid UTF-8
    // and a line break, all of which the saved state has to bring back exactly.
    const std::string folder = " <&\\\xFF\n";
    const std::string chosen = folder + "/b\xE9.wav";
    for (const std::string& file : {folder + "/a.flac", folder + "/B\xE9.wav", chosen, folder + "/z.wav"})
        disk.Write(file);
    disk.Write("proposed/a.wav");

    Make(Mode::Open, twoKinds);
    Show();
    Click(Find("2"));
    Click(Tree(), CenterOf(Tree().GetItemRect(Tree().GetItemAtIndex(1))));
    Click(List(), RowOf("b\xE9.wav"));
    EXPECT_EQ(Find<NyButton>("filter").GetContent()->GetText(), "Audio (flac;wav)");
    Click(Find("filter"));
    Key(NyKey::Down);
    Key(NyKey::Enter);
    Click(Find("ok"));
    ASSERT_TRUE(IsAccepted());

    for (const Mode mode : {Mode::Open, Mode::Save}) {
        // Folder and file are mere proposals without the true, so the remembered ones win, in both
        // modes. The second filter is back as well: "a.flac" is missing from the list. Cancelling
        // leaves the memory as it was for the next round.
        Make(mode, twoKinds).SetDirectory(disk.Path("proposed"));
        dialog->SetFileName("a.wav");
        Show();
        EXPECT_EQ(dialog->GetFilePath(), disk.Path(chosen));
        EXPECT_EQ(Shown(List()), "B\xE9|b\xE9|z");
        EXPECT_FALSE(Tree().GetItemRect(Tree().GetSelected()).IsEmpty());
        Click(Find("cancel"));
    }

    Make(Mode::Open, twoKinds).SetDirectory(disk.Path("proposed"), true);
    Show();
    EXPECT_EQ(dialog->GetFilePath(), disk.Path("proposed/a.wav"));
    Click(Find("cancel"));
    // Fixes the file alone, so the folder is still the remembered one.
    Make(Mode::Open, twoKinds).SetFileName("z.wav", true);
    Show();
    EXPECT_EQ(dialog->GetFilePath(), disk.Path(folder + "/z.wav"));
    Click(Find("cancel"));

    // Neither the folder nor the second filter is there any longer.
    fs::remove_all(disk / folder);
    Make(Mode::Open, waves);
    // The refusal of the lost folder comes up as the dialog opens, so its reply stands before the
    // click on cancel.
    ThenAcknowledge();
    Then([&] { Click(Find("cancel")); });
    EXPECT_EQ(dialog->ShowModal(&window), NyModalValue::Cancel);
    EXPECT_EQ(said, NotAccessible);
}
