/*
 * Checks the folder tree against real folders, links and pipes in a temporary folder, comparing
 * the rows on show and the paths on disk with what should be there. Questions are answered in
 * advance: a reply is lined up before the click that brings up the question, and said keeps the
 * text of the last one read. LimitedRights takes rights from a folder until the end of its block,
 * so what the folder contains is written before that.
 */
#include "tests/dialogs/files/FilesTest.h"

using testing::ElementsAre;
using testing::StartsWith;

namespace {

class NyDirectoryTreeControlTest : public FilesTest {
protected:
    NyDirectoryTreeControl& OpenTree(const NyString& rootPath)
    {
        auto& tree = window.Add<NyDirectoryTreeControl>("Tree", rootPath);
        tree.AddDirectoryButtons();
        return Open(tree, {400, 400});
    }
    void Toggle(NyDirectoryTreeControl& tree, const NyString& path)
    {
        // The folder must exist and its row must be in view, or the double click has nothing to
        // hit.
        DoubleClick(tree, CenterOf(tree.GetItemRect(tree.FindItemByRelativePath(path))));
    }
};

} // namespace

TEST_F(NyDirectoryTreeControlTest, AFolderIsReadWhenItOpensAndForgottenWhenItCloses)
{
    for (const char* file : {"B/file", "a/.hidden/file", "b/file", "file"})
        disk.Write(file);
    auto& tree = OpenTree(disk.Path());
    EXPECT_EQ(Shown(tree), "Root|a|B|b");
    // It is known that "a" has a folder inside, though its children have not been listed yet. "B"
    // holds just a file and is a leaf. Names are sorted without regard to case, capitals first
    // among equals.
    EXPECT_FALSE(tree.GetItemAtIndex(1)->IsLeaf());
    EXPECT_TRUE(tree.GetItemAtIndex(1)->GetListedChildren().IsEmpty());
    EXPECT_TRUE(tree.GetItemAtIndex(2)->IsLeaf());

    Toggle(tree, "a");
    disk.Write("a/new/file");
    Key(NyKey::End);
    EXPECT_EQ(Shown(tree), "Root|a|.hidden|B|b");
    Toggle(tree, "a");
    Toggle(tree, "a");
    EXPECT_EQ(Shown(tree), "Root|a|.hidden|new|B|b");
}

TEST_F(NyDirectoryTreeControlTest, AnUnreadableFolderIsEmptyUntilItIsOpenedAgain)
{
    disk.Write("locked/inner/file");
    {
        const LimitedRights locked(disk, "locked", fs::perms::none);
        auto& tree = OpenTree(disk.Path());
        EXPECT_FALSE(tree.GetItemAtIndex(1)->IsLeaf());
        Toggle(tree, "locked");
        EXPECT_TRUE(tree.GetItemAtIndex(1)->IsLeaf());
    }
    auto& tree = Find<NyDirectoryTreeControl>();
    // An even number of toggles shows "inner" only if the row still counted as open: the first
    // closes it, the second reads the folder again.
    Toggle(tree, "locked");
    Toggle(tree, "locked");
    EXPECT_EQ(Shown(tree), "Root|locked|inner");
}

TEST_F(NyDirectoryTreeControlTest, APathSelectsTheDeepestFolderOnIt)
{
    for (const char* file : {"Mix/Drums/file", "mix/file", "passage/inner/file"})
        disk.Write(file);
    fs::create_directory_symlink(".", disk / "mix/again");
    fs::create_symlink("circle", disk / "circle");
    const LimitedRights passable(disk, "passage", fs::perms(0111));
    auto& tree = OpenTree({});
    EXPECT_EQ(Shown(tree), "Root|/");

    // Exact names win, so "Mix" and "mix" stay apart, but "DRUMS" finds "Drums" for want of a
    // better match. "Mix/never/Drums" stops at "Mix", the last folder that was found. "again"
    // leads back to its own folder and may be entered repeatedly; "circle" leads nowhere.
    // "passage" can be passed through but not listed.
    const std::pair<std::string, std::string> cases[]{{"Mix", "Mix"}, {"mix", "mix"},
        {"Mix/DRUMS", "Mix/Drums"}, {"Mix/never/Drums", "Mix"}, {"mix/again/again", "mix/again/again"},
        {"circle", ""}, {"passage/inner", "passage/inner"}, {"mix/..", "mix"}};
    for (const auto& [asked, reached] : cases) {
        tree.SelectPath(disk.Path(asked));
        EXPECT_EQ(tree.GetSelectedPath(), disk.Path(reached)) << asked;
        EXPECT_FALSE(tree.GetItemRect(tree.GetSelected()).IsEmpty()) << asked;
    }
    EXPECT_EQ(tree.FindItemByRelativePath(disk.Path("never")), nullptr);

    tree.SetRootPath(disk.Path("Mix"));
    tree.SelectPath(disk.Path("mix"));
    EXPECT_EQ(tree.GetSelectedPath(), disk.Path("Mix"));
}

TEST_F(NyDirectoryTreeControlTest, FoldersChooseTheirIconsAndFonts)
{
    disk.Write("top/own/below/.dirsettings", "<any font='BOLD'/>");
    disk.Write("top/own/.dirsettings", "<any font='huge'/>");
    disk.Write("top/damaged/.dirsettings", "no markup");
    disk.Write("top/damaged/.directoryicon", "no picture");
    disk.Write("top/pipes/file");
    // Opening a pipe for reading normally blocks until somebody writes, so a tree that tried to
    // read these would hang.
    mkfifo((disk / "top/pipes/.dirsettings").c_str(), 0600);
    mkfifo((disk / "top/pipes/.directoryicon").c_str(), 0600);
    NyBitmap({5, 5}).SavePNGFile(disk.Path(".directoryicon"));
    NyBitmap({7, 7}).SavePNGFile(disk.Path("top/own/.directoryicon"));
    disk.Write("top/huge/file");
    NyBitmap({1025, 1024}).SavePNGFile(disk.Path("top/huge/.directoryicon"));
    auto& tree = OpenTree(disk.Path("top"));

    // The icon of width 5 lies above the root of the tree and still serves all folders without a
    // usable one. That of "own", 7 wide, passes to "below". An unknown font name gives the normal
    // font, unreadable settings give none.
    const std::tuple<NyString, int, std::optional<NyStdFont>> cases[]{{"own", 7, NyStdFont::Normal},
        {"own/below", 7, NyStdFont::Bold}, {"damaged", 5, std::nullopt}, {"pipes", 5, std::nullopt},
        {"huge", 5, std::nullopt}};
    for (const auto& [path, iconWidth, font] : cases) {
        const NyContentHandle row = tree.FindItemByRelativePath(path)->GetContent();
        EXPECT_EQ(std::get<NyContentData::ImageProvider>(row->image)()->Width(), iconWidth);
        EXPECT_EQ(row->font, font);
    }

    NyDirectoryTreeControl plain(nullptr, {}, disk.Path("top/own"), false);
    const NyContentHandle row = plain.FindItemByRelativePath("below")->GetContent();
    EXPECT_FALSE(row->HasImage() || row->font);
}

// The server that it leads to may not answer.
TEST_F(NyDirectoryTreeControlTest, WhatALinkLeadsToIsLeftAloneUntilItIsOpened)
{
    disk.Write("away/.dirsettings", "<any font='bold'/>");
    disk.Write("top/closed/file");
    fs::create_directory_symlink("../../away", disk / "top/closed/link");
    fs::create_directory_symlink("../away", disk / "top/link");
    auto& tree = OpenTree(disk.Path("top"));
    NyTreeControlItem& link = *tree.GetItemAtIndex(2);
    // "closed" contains nothing but a file and a link. The link counts as a possible folder
    // without being followed, and so does the one in the next row, which turns out to be a leaf
    // once opened.
    EXPECT_FALSE(tree.GetItemAtIndex(1)->IsLeaf());
    EXPECT_FALSE(link.IsLeaf());
    EXPECT_EQ(link.GetContent()->font, std::nullopt);

    Toggle(tree, "link");
    EXPECT_TRUE(link.IsLeaf());
    EXPECT_EQ(link.GetContent()->font, NyStdFont::Bold);

    NyXmlItem state;
    tree.SaveState(state);
    tree.LoadState(state);
    // A saved state does not open a link again, since that would mean going where it leads.
    EXPECT_FALSE(tree.GetItemAtIndex(2)->IsOpen());
}

TEST_F(NyDirectoryTreeControlTest, CreateMakesAllLevelsButNeverLeavesTheRoot)
{
    disk.Write("top/file");
    auto& tree = OpenTree(disk.Path("top"));
    // Blanks around a name are dropped, and a backslash is an ordinary character, so the first
    // case makes two levels. Blanks alone create nothing, and an existing folder is simply
    // selected. A file in the way or a path out of the root brings an error, which takes a second
    // reply.
    const std::tuple<NyString, bool, std::string> cases[]{{" a/b\\c ", true, "top/a/b\\c"},
        {"  ", true, "top"}, {"a", true, "top/a"}, {"file/x", false, "top"}, {"a/../../out", false, "top"}};
    for (const auto& [typed, works, selected] : cases) {
        tree.SelectRelativePath({});
        ThenEnter(typed);
        if (!works)
            ThenAcknowledge();
        Click(Find("create"));
        EXPECT_THAT(said, StartsWith(works ? "Enter new directory name" : "Could not create path"));
        EXPECT_EQ(tree.GetSelectedPath(), disk.Path(selected));
    }
    EXPECT_THAT(OnDisk(), ElementsAre("top", "top/a", "top/a/b\\c", "top/file"));
}

TEST_F(NyDirectoryTreeControlTest, RenameStaysInItsFolderAndReplacesNothing)
{
    disk.Write("Cafe/inner/file");
    fs::create_directory(disk / "empty");
    auto& tree = OpenTree(disk.Path());
    tree.SelectRelativePath("Cafe");
    const auto before = OnDisk();
    // "empty" matters most: the system's rename would silently replace an empty folder. The last
    // name would move the folder into another one.
    for (const NyString& refused : NyStringList{"empty", " ", ".", "..", "empty/moved"}) {
        ThenEnter(refused);
        ThenAcknowledge();
        Click(Find("rename"));
        EXPECT_THAT(said, StartsWith("Could not rename file"));
    }
    EXPECT_EQ(OnDisk(), before);
    EXPECT_EQ(Shown(tree), "Root|Cafe|empty");

    // The item is held across the rename to show that it survives and that its path follows the
    // new name of its parent.
    const auto* const inner = tree.FindItemByRelativePath("Cafe/inner");
    ThenEnter(u" Café ");
    Click(Find("rename"));
    EXPECT_EQ(said, "Rename directory \"Cafe\" to");
    EXPECT_EQ(inner->GetPath(), disk.Path("Café/inner"));
    EXPECT_TRUE(fs::exists(disk / "Café/inner/file"));
}

TEST_F(NyDirectoryTreeControlTest, DeleteTakesWhatWasAskedAboutAndFollowsNoLink)
{
    disk.Write("kept/song");
    disk.Write("old <\xFF>\\/inner/file");
    fs::create_directory_symlink("../kept", disk / "old <\xFF>\\/link");
    fs::create_directory_symlink("kept", disk / "shortcut");
    auto& tree = OpenTree(disk.Path());
    const auto before = OnDisk();
    // The last row is the link "shortcut". Deleting it removes the link alone, and the selection
    // goes to the row before.
    Key(NyKey::End);
    ThenAnswer(false);
    Click(Find("delete"));
    EXPECT_EQ(OnDisk(), before);

    ThenAnswer(true);
    Click(Find("delete"));
    EXPECT_EQ(tree.GetSelectedPath(), disk.Path("old <\xFF>\\"));
    // Changes root and selection while the question is open. The answer must still apply to the
    // folder named in it and not to "kept", which is selected by then. The link inside the deleted
    // folder leads to "kept" too and must go without its target.
    Then([&] { tree.SetRootPath(disk.Path()), tree.SelectRelativePath("kept"); });
    ThenAnswer(true);
    Click(Find("delete"));
    EXPECT_EQ(said, "Are you sure you want to delete directory \"old <\xFF>\\\" and all subdirectories?");
    EXPECT_THAT(OnDisk(), ElementsAre("kept", "kept/song"));
    EXPECT_EQ(Shown(tree), "Root|kept");

    const LimitedRights readOnly(disk, "kept", fs::perms(0555));
    ThenAnswer(true);
    ThenAcknowledge();
    Click(Find("delete"));
    EXPECT_THAT(said, StartsWith("Could not delete file"));
    EXPECT_EQ(Shown(tree), "Root|kept");
}

// A question would find nobody to answer it.
TEST_F(NyDirectoryTreeControlTest, TheButtonsLeadToTheUsersPlacesAndLeaveRootsAlone)
{
    const ScopedVariable userHome("HOME", disk / "");
    home.Write("user-dirs.dirs", "XDG_DOCUMENTS_DIR=\"$HOME/Texts\"\nXDG_DESKTOP_DIR=\"$HOME/Desk\"\n");
    auto& tree = OpenTree({});
    int heard = 0;
    tree.OnSelectionChange.Connect(&tree, [&] { ++heard; });
    // Nothing that could be changed is selected in a tree with an empty root, so this must do
    // nothing. No reply is lined up here.
    Click(Find("create"));

    const std::pair<NyString, NyString> places[]{
        {"1", disk.Path("Texts")}, {"2", disk.Path()}, {"3", disk.Path("Desk")}, {"0", {}}};
    for (const auto& [button, path] : places) {
        Click(Find(button));
        EXPECT_EQ(tree.GetSelectedPath(), path);
        Click(Find("rename"));
        Click(Find("delete"));
    }
    // One change for each of the four places; the refused renames and deletions add none.
    EXPECT_EQ(heard, 4);
    tree.SelectPath("/");
    Click(Find("rename"));

    Click(Find("Drives"));
    Key(NyKey::Escape);
    EXPECT_EQ(tree.GetRootPath(), "");
    Click(Find("Drives"));
    Key(NyKey::Enter);
    EXPECT_EQ(tree.GetRootPath(), "/");
}
