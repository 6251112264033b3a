/*
 * Drives a file list and its rename and delete buttons against real files. OpenList puts the list
 * into a window, and the tests then compare the rows shown with what is on disk. Answers to
 * dialogs (ThenEnter, ThenAnswer, ThenAcknowledge) are queued before the click that opens them, in
 * the order in which they will be needed.
 */
#include "tests/dialogs/files/FilesTest.h"

using testing::ElementsAre;
using testing::StartsWith;

namespace {

class NyFileListBoxTest : public FilesTest {
protected:
    NyFileListBox& OpenList(const NyFileFilterList& filters)
    {
        auto& list = window.Add<NyFileListBox>("List");
        list.AddFileButtons();
        list.SetDirectory(disk.Path(), filters);
        return Open(list, {300, 300});
    }

    const NyFileFilterList waves{{"Waves", {"wav"}}};
};

} // namespace

TEST_F(NyFileListBoxTest, ListsWhatTheFiltersAccept)
{
    // The lone byte \xE9 is not valid UTF-8, and "Folder.wav/file" makes a folder whose own name
    // ends like a wave file.
    for (const char* file :
        {"b.wav", "B.WAV", "a b.wav", "a.wav", ".wav", "<i>\\\xE9.flac", "Folder.wav/file"})
        disk.Write(file);
    mkfifo((disk / "pipe").c_str(), 0600);
    fs::create_symlink("circle", disk / "circle");

    // A filter with a single extension hides it in the rows, while none or two leave the full
    // names.
    const std::tuple<NyFileFilterList, bool, std::string> cases[]{
        {{}, false, ".wav|<i>\\\xE9.flac|a b.wav|a.wav|B.WAV|b.wav|circle|pipe"},
        {{{"Audio", {"flac", "wav"}}}, false, ".wav|<i>\\\xE9.flac|a b.wav|a.wav|B.WAV|b.wav"},
        {waves, false, ".wav|a|a b|B|b"}, {{{"Lossless", {"flac"}}}, true, "<i>\\\xE9|Folder.wav"}};
    for (const auto& [filters, withFolders, expected] : cases) {
        NyFileListBox list(nullptr, {}, withFolders);
        list.SetDirectory(disk.Path(), filters);
        EXPECT_EQ(Shown(list), expected);
        list.SelectOnly(list.GetItemCount() - 1);
        EXPECT_EQ(list.GetSelectedFilePath().IsEmpty(), withFolders);
    }

    auto& list = OpenList(waves);
    EXPECT_EQ(
        list.GetFont().GetTextWidth(FromSystemPath("\\\xE9")), list.GetFont().GetTextWidth(u"\\\uFFFD"));
    // The hidden extension still counts: "b.wav" finds row 4 rather than "B" in row 3, and
    // "A.WAV", without an exact match, falls back to row 1.
    EXPECT_EQ(list.FindItem("b.wav"), 4);
    EXPECT_EQ(list.FindItem("A.WAV"), 1);
    EXPECT_THROW(list.SetDirectory(disk.Path("missing")), NyException);
    EXPECT_EQ(Shown(list), "");
    Click(Find("rename"));
    Click(Find("delete"));
}

TEST_F(NyFileListBoxTest, RenameKeepsTheExtensionAndTheOrderAndReplacesNothing)
{
    disk.Write("Cafe.WAV", "renamed");
    disk.Write("Mix.wav", "other");
    fs::create_directory(disk / "below");
    auto& list = OpenList(waves);
    const auto before = OnDisk();
    // The folder "below" exists, so "below/moved" would succeed as a move if the text were taken
    // as a path.
    for (const NyString& refused : NyStringList{"Mix", "  ", "..", "below/moved"}) {
        ThenEnter(refused);
        ThenAcknowledge();
        Click(Find("rename"));
        EXPECT_THAT(said, StartsWith("Could not rename file"));
    }
    EXPECT_EQ(OnDisk(), before);

    // Each case renames the file that the previous one left. The ".2" of "Take 1.2" must not pass
    // for an extension.
    const std::tuple<NyString, std::string, std::string> cases[]{{"Cafe", "Cafe.WAV", "Cafe|Mix"},
        {u"Café", "Café.wav", "Café|Mix"}, {" Take 1.2 ", "Take 1.2.wav", "Mix|Take 1.2"},
        {"L\\R.wav", "L\\R.wav", "L\\R|Mix"}, {"mix", "mix.wav", "Mix|mix"}};
    for (const auto& [typed, file, shown] : cases) {
        ThenEnter(typed);
        Click(Find("rename"));
        EXPECT_EQ(disk.Read(file), "renamed");
        EXPECT_EQ(Shown(list), shown);
        EXPECT_EQ(list.GetSelectedFilePath(), disk.Path(file));
    }
    EXPECT_EQ(disk.Read("Mix.wav"), "other");
}

TEST_F(NyFileListBoxTest, DeleteRemovesALinkItselfAndKeepsTheRowOfWhatStays)
{
    disk.Write("song.wav");
    fs::create_symlink("song.wav", disk / "link.wav");
    auto& list = OpenList(waves);
    ThenAnswer(false);
    Click(Find("delete"));
    EXPECT_EQ(Shown(list), "link|song");
    ThenAnswer(true);
    Click(Find("delete"));
    EXPECT_EQ(said, "Are you sure you want to delete file \"link\"?");

    // Removing an entry needs write permission on the folder, so deleting "song" fails after it
    // was confirmed.
    const LimitedRights readOnly(disk, "", fs::perms(0555));
    ThenAnswer(true);
    ThenAcknowledge();
    Click(Find("delete"));
    EXPECT_THAT(said, StartsWith("Could not delete file"));
    EXPECT_EQ(Shown(list), "song");
    EXPECT_THAT(OnDisk(), ElementsAre("song.wav"));
}
