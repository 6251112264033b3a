/*
 * Checks searching, making, renaming, deleting and replacing files, loading libraries and starting
 * programs, mostly on real files in a temporary folder. Results are compared with what the system
 * itself reports, through find, std::filesystem or a small script. Tests that could harm the
 * machine or disturb others run in a child process: one sees the temporary folder as its root, and
 * those that start programs have a process of their own. Failures are mostly compared by their
 * message, with an empty text standing for success.
 */
#include "core/files/NyFile.h"

#include "core/NyException.h"
#include "core/files/NyDynamicLibrary.h"
#include "core/files/NyFileReplacement.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/OwnProcess.h"
#include "tests/support/SettingsFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <cstdio>
#include <dlfcn.h>
#include <fcntl.h>
#include <optional>
#include <pwd.h>
#include <sched.h>
#include <set>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// Returns the message of a NyException, or an empty text if the action went through. Other
// exceptions pass on to the test.
template <class Action>
NyString FailureOf(Action action)
{
    try {
        action();
    } catch (const NyException& e) {
        return e.message;
    }
    return {};
}

std::set<std::string> FindWithSystem(const fs::path& folder)
{
    // The paths are ended by zero bytes instead of line ends, because a file name may contain a
    // line break. The folder itself is left out.
    std::FILE* output = popen(("find '" + folder.native() + "' -mindepth 1 -print0").c_str(), "r");
    std::set<std::string> paths;
    std::string path;
    for (int c = std::fgetc(output); c != EOF; c = std::fgetc(output)) {
        if (c != 0)
            path.push_back(static_cast<char>(c));
        else
            paths.insert(std::exchange(path, {}));
    }
    pclose(output);
    return paths;
}

// Travels from the child to its parent as an exit code.
enum class Answer { Right, Wrong, NoRoot };

// Runs the test in a process that sees nothing of the disk but the folder.
template <class Test>
Answer RunWithRoot(const fs::path& folder, Test test)
{
    // Changing the root affects a whole process and cannot simply be undone, so it happens in a
    // child.
    const pid_t child = fork();
    if (child == 0) {
        // Without the privilege to change the root, a user namespace of its own gives the process
        // that right, where the system allows it.
        const bool isRoot =
            chroot(folder.c_str()) == 0 || (unshare(CLONE_NEWUSER) == 0 && chroot(folder.c_str()) == 0);
        // Changing the root leaves the working folder where it was, outside the new root, so the
        // chdir is part of the isolation.
        const Answer answer = !isRoot || chdir("/") != 0 ? Answer::NoRoot
            : test()                                     ? Answer::Right
                                                         : Answer::Wrong;
        // Leaves without the exit handlers and buffered output that the child has copied from the
        // test program.
        _exit(static_cast<int>(answer));
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A child that was ended by a signal gave no answer and counts as wrong.
    return WIFEXITED(status) ? static_cast<Answer>(WEXITSTATUS(status)) : Answer::Wrong;
}

} // namespace

TEST(NyFile, ASearchFindsWhatTheSystemFinds)
{
    const TemporaryFolder folder;
    // Some names are not valid UTF-8, and others hold a backslash or a line break. Each must
    // survive the way into an NyString and back to the same bytes.
    for (const char* name : {"b.wav", "A.WAV", "c.mp3", ".hidden", "sub/d.wav", "sub/deep/e",
             "caf\xE9/\xFF.wav", "back\\slash/f", "\xF0\x9F\x98\x80", "two\nlines"})
        folder.Write(name);

    std::set<std::string> found;
    for (const NyString& path :
        NyFile::FindFiles(folder.Path(), {.folders = true, .files = true, .recursive = true}))
        found.insert(ToSystemPath(path));
    EXPECT_EQ(found, FindWithSystem(folder / ""));

    const NyFileFilterList audio = {{"Audio", {"flac", "wav"}}};
    const NyFileFilterList all = {{"Audio", {"wav"}}, {"All", {}}};
    // Extensions match without case, and without recursion sub/d.wav is not seen.
    EXPECT_EQ(
        NyFile::FindFiles(folder.Path(), {.files = true, .relativeTo = folder.Path(), .filter = &audio}),
        (NyStringList{"A.WAV", "b.wav"}));
    // The callback keeps the search out of "deep". Paths are relative to the folder given, not to
    // the one where the search starts.
    EXPECT_EQ(NyFile::FindFiles(folder.Path("sub"),
                  {.files = true,
                      .recursive = true,
                      .relativeTo = folder.Path(),
                      .filter = &all,
                      .enters = [](const NyString& path) { return GetFileName(path) != "deep"; }}),
        (NyStringList{"sub/d.wav"}));
    // A search may start at a file, which is then the one candidate and still has to pass the
    // filter.
    EXPECT_EQ(NyFile::FindFiles(folder.Path("c.mp3"), {.files = true, .filter = &audio}), NyStringList());
    EXPECT_EQ(NyFile::FindFiles(folder.Path("A.WAV"), {.files = true, .filter = &audio}),
        (NyStringList{folder.Path("A.WAV")}));
    EXPECT_EQ(NyFile::FindFiles("", {.folders = true}), (NyStringList{"/"}));
    EXPECT_THROW(NyFileEnumerator(folder.Path("missing"), true, true), NyException);
}

TEST(NyFile, ASearchEntersEachFolderOnce)
{
    const TemporaryFolder folder;
    folder.Write("a/file");
    // One link leads back up and the other gives a second way into "a". A search that did not
    // remember where it had been would go round or count the file twice.
    fs::create_directory_symlink(folder / "", folder / "a/up");
    fs::create_directory_symlink(folder / "a", folder / "again");
    EXPECT_EQ(NyFile::FindFiles(folder.Path(), {.files = true, .recursive = true}).Count(), 1);
}

TEST(NyFile, ASearchGoesOnWhenAFolderGoes)
{
    const TemporaryFolder folder;
    folder.Write("a/file");
    folder.Write("b/file");
    // Removes the first subfolder just before it is entered, yet allows entering it. The search
    // must take the vanished folder as empty and still find the file in the other one.
    const auto removeTheFirst = [&, isFirst = true](const NyString& path) mutable {
        if (path != folder.Path() && std::exchange(isFirst, false))
            fs::remove_all(ToSystemPath(path));
        return true;
    };
    EXPECT_EQ(NyFile::FindFiles(folder.Path(), {.files = true, .recursive = true, .enters = removeTheFirst})
                  .Count(),
        1);
}

TEST(NyFile, LinksLeadAwayAndMountPointsUnlessTheyAreLocalDisks)
{
    const TemporaryFolder folder;
    folder.Write("folder/file");
    fs::create_symlink("missing", folder / "link");
    const auto findThoseThatLeadAway = [](const NyString& path) {
        NyStringList names;
        NyFileEnumerator entries(path, true, true);
        for (NyFileEnumerator::Entry entry; entries.Next(entry);) {
            if (entries.LeadsAway(entry))
                names.Append(entry.name);
        }
        return names;
    };
    EXPECT_EQ(findThoseThatLeadAway(folder.Path()), (NyStringList{"link"}));
    // /proc is a mounted file system and leads away, while /dev/shm, usually a mount as well, must
    // not count as such.
    EXPECT_THAT(findThoseThatLeadAway("/"), testing::Contains(NyString("proc")));
    EXPECT_THAT(findThoseThatLeadAway("/dev"), testing::Not(testing::Contains(NyString("shm"))));
    EXPECT_TRUE(findThoseThatLeadAway("").IsEmpty());
}

TEST(NyFile, FoldersAndFilesAreMade)
{
    const TemporaryFolder folder;
    NyFile::CreatePath(folder.Path("a/b/c"));
    // Making a path that exists is no error, but a file in the way is.
    NyFile::CreatePath(folder.Path("a/b/c"));
    EXPECT_TRUE(NyFile::DirectoryExists(folder.Path("a/b/c")));
    folder.Write("file", "1");
    EXPECT_THROW(NyFile::CreatePath(folder.Path("file/x")), NyException);
    EXPECT_THROW(NyFile::CreateDirectory(folder.Path("file")), NyException);

    EXPECT_TRUE(NyFile::Exists("") && NyFile::DirectoryExists("Q:"));
    EXPECT_FALSE(NyFile::Exists(folder.Path("x")) || NyFile::DirectoryExists(folder.Path("file")));
}

TEST(NyFile, RenamingNeverReplaces)
{
    const TemporaryFolder folder;
    folder.Write("old", "1");
    folder.Write("taken", "2");
    EXPECT_EQ(FailureOf([&] { NyFile::Rename(folder.Path("old"), folder.Path("taken")); }),
        "Could not rename file \"" + folder.Path("old") + "\" to \"" + folder.Path("taken")
            + "\". File exists");
    // Both files must still have their own content after the refusal: "1" and "2".
    EXPECT_EQ(folder.Read("old") + folder.Read("taken"), "12");

    NyFile::Rename(folder.Path("old"), folder.Path("caf\xC3\xA9"));
    NyFile::Rename(folder.Path("caf\xC3\xA9"), folder.Path("cafe"));
    EXPECT_EQ(folder.Read("cafe"), "1") << "an accent makes another name";
}

TEST(NyFile, DeletingATreeStaysInTheTree)
{
    const TemporaryFolder folder;
    folder.Write("other/kept", "1");
    folder.Write("tree/deep/\xFF\\x");
    folder.Write("tree/protected");
    // A file without write permission must not stop the deletion of the tree.
    fs::permissions(folder / "tree/protected", fs::perms::owner_read);
    fs::create_directory_symlink(folder / "other", folder / "tree/link");
    fs::create_directory_symlink(folder / "other", folder / "link");

    // These end in a dot entry or in a link with doubled slashes, and each must be refused before
    // anything is removed.
    for (const char* path : {"tree/..", "tree/.", "link//", "other/."})
        EXPECT_NE(
            FailureOf([&] { NyFile::DeleteTree(folder.Path() + "/" + NyString::FromCString(path)); }), "");
    EXPECT_EQ(FailureOf([] { NyFile::DeleteTree("C:"); }), "Could not remove directory \"C:\".");

    // With true as second argument the folder is emptied but stays.
    NyFile::DeleteTree(folder.Path("tree"), true);
    EXPECT_TRUE(fs::is_empty(folder / "tree"));
    NyFile::DeleteTree(folder.Path("tree"));
    // Even with a slash at the end, the link itself is removed and the folder it leads to keeps
    // its file.
    NyFile::DeleteTree(folder.Path("link") + "/");
    EXPECT_FALSE(fs::exists(folder / "tree") || fs::is_symlink(folder / "link"));
    EXPECT_EQ(folder.Read("other/kept"), "1");
}

TEST(NyFile, RootsAreNeverDeleted)
{
    const TemporaryFolder folder;
    folder.Write("a/file");
    // The child sees the temporary folder as the whole disk, so if a root were deleted after all,
    // only that folder would suffer.
    const Answer answer = RunWithRoot(folder / "", [] {
        for (const NyString& root :
            {NyString(""), NyString("/"), NyString("//"), NyString("C:"), NyString("C:/")}) {
            if (FailureOf([&] { NyFile::DeleteTree(root); }).IsEmpty())
                return false;
        }
        return NyFile::Exists("/a/file");
    });
    // Without a root of its own the test would have to try this on the real disk, so it is
    // skipped.
    if (answer == Answer::NoRoot)
        GTEST_SKIP() << "this machine allows no root of one's own";
    EXPECT_EQ(answer, Answer::Right);
}

TEST(NyFile, SystemFoldersFollowTheDesktop)
{
    using enum NyFile::SystemPathKind;
    const TemporaryFolder folder;
    // Holds an escaped quote, the $HOME variable and a slash at the end: the desktop line must be
    // read as /home/ann/My "desk", and the documents line loses its last slash.
    folder.Write("config/user-dirs.dirs",
        "# made by hand\nXDG_DESKTOP_DIR=\"$HOME/My \\\"desk\\\"\"\nXDG_DOCUMENTS_DIR=\"/data/Docs/\"\n");
    const ScopedVariable home("HOME", "/home/ann/");
    {
        const ScopedVariable config("XDG_CONFIG_HOME", folder / "config");
        EXPECT_EQ(NyFile::GetSystemPath(UserData), folder.Path("config/Veltrane"));
        EXPECT_EQ(NyFile::GetSystemPath(UserDesktop), "/home/ann/My \"desk\"");
        EXPECT_EQ(NyFile::GetSystemPath(UserDocuments), "/data/Docs");
    }
    // An empty variable counts as not set, so the settings go to .config in the home folder, where
    // the file written above is not found.
    const ScopedVariable config("XDG_CONFIG_HOME", "");
    const ScopedVariable temporary("TMPDIR", "/var/tmp/");
    EXPECT_EQ(NyFile::GetSystemPath(UserData), "/home/ann/.config/Veltrane");
    EXPECT_EQ(NyFile::GetSystemPath(Documents), "/home/ann");
    EXPECT_EQ(NyFile::GetSystemPath(Temp), "/var/tmp");

    const passwd* const user = getpwuid(getuid());
    const NyString inDatabase = FromSystemPath(user ? user->pw_dir : "/"); // a container may have none
    // An empty or relative HOME is passed over, and the user database decides.
    for (const char* const useless : {"", "some/where"}) {
        const ScopedVariable homeless("HOME", useless);
        EXPECT_EQ(NyFile::GetSystemPath(User), inDatabase);
    }
}

TEST(NyDynamicLibrary, ABundledLibraryFindsItsDataAndUnloads)
{
    const TemporaryFolder folder;
    fs::create_symlink(BUNDLED_LIBRARY, folder / "link.so"); // as hosts of the older standard see it
    std::array<char, 4096> path{};
    {
        const fs::path usualFolder = fs::current_path();
        // Makes "./link.so" valid just for loading. The second call comes after the working folder
        // has changed back, so a path worked out from the relative name would lead nowhere.
        fs::current_path(folder / "");
        const NyDynamicLibrary library("./link.so");
        EXPECT_EQ(library.GetFunction("Missing"), nullptr);
        void* function = library.GetFunction("GetBundledDataPath");
        ASSERT_NE(function, nullptr);
        const auto getPath = reinterpret_cast<void (*)(char*, std::size_t)>(function);
        getPath(path.data(), path.size());
        fs::current_path(usualFolder);
        getPath(path.data(), path.size());
    }
    // The data lies beside the real library and not beside the link, so the link has to be
    // followed.
    EXPECT_EQ(fs::path(path.data()),
        fs::canonical(BUNDLED_LIBRARY).parent_path().parent_path() / "Resources" / "Veltrane");
    // RTLD_NOLOAD loads nothing and gives a handle only if the library is still in memory.
    EXPECT_EQ(dlopen(BUNDLED_LIBRARY, RTLD_NOW | RTLD_NOLOAD), nullptr) << "something holds the library";

    EXPECT_EQ(FailureOf([&] { NyDynamicLibrary(folder.Path("none.so")).GetFunction("x"); }),
        "Dynamic link library has not been loaded.");
}

TEST(NyFileReplacement, TheTargetIsOldOrNewButNeverHalf)
{
    const TemporaryFolder folder;
    folder.Write("real/settings", "old");
    fs::permissions(folder / "real/settings", fs::perms(0440));
    fs::create_symlink("real/settings", folder / "link");
    const auto write = [&](const NyFileReplacement& replacement) {
        const fs::path path = ToSystemPath(replacement.GetPath());
        // The file at the path is then a new one, so Commit must go by the path, and the
        // permissions have to come from the old target.
        fs::remove(path); // as a stream does that creates its file anew
        std::ofstream(path) << "new";
    };

    {
        // Never committed, so the target keeps its content when the replacement goes.
        const NyFileReplacement replacement(folder.Path("link"));
        write(replacement);
        EXPECT_EQ(folder.Read("link"), "old");
    }
    {
        NyFileReplacement replacement(folder.Path("link"));
        NyFile::Delete(replacement.GetPath());
        EXPECT_THROW(replacement.Commit(), NyException);
    }
    EXPECT_EQ(folder.Read("link"), "old");

    NyFileReplacement replacement(folder.Path("link"));
    write(replacement);
    replacement.Commit();
    // The link must stay a link: the content and the mode 0440 belong to the file behind it.
    EXPECT_TRUE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(folder.Read("real/settings"), "new");
    EXPECT_EQ(fs::status(folder / "real/settings").permissions(), fs::perms(0440));

    NyFileReplacement fresh(folder.Path("fresh"));
    write(fresh);
    fresh.Commit();
    EXPECT_EQ(folder.Read("fresh"), "new");
    // The four are the folder "real", its settings, the link and "fresh", so no temporary file
    // remains.
    EXPECT_EQ(FindWithSystem(folder / "").size(), 4u) << "nothing is left over";
    EXPECT_THROW(NyFileReplacement("/dev/null"), NyException);
    EXPECT_THROW(NyFileReplacement(folder.Path("none/x")), NyException);
}

TEST(NyFileReplacement, WhatKilledProcessesLeaveInTheSettingsGoesAfterADay)
{
    const SettingsFolder folder;
    // Only old files with two numbers in their name and within the settings folder go. The others
    // are too new, named otherwise, or in a folder whose name merely begins alike.
    const struct {
        std::string file;
        bool isOld;
        bool stays;
    } cases[]{{"Veltrane/.veltrane-12-3", true, false}, {"Veltrane/Quellmere/.veltrane-1-20", true, false},
        {"Veltrane/.veltrane-12-4", false, true}, {"Veltrane/.veltrane-notes", true, true},
        {"Veltranes/.veltrane-12-3", true, true}};
    for (const auto& [file, isOld, stays] : cases) {
        folder.Write(file);
        // An hour past the day, so the age limit is clearly exceeded.
        if (isOld)
            fs::last_write_time(folder / file, fs::file_time_type::clock::now() - std::chrono::hours(25));
    }
    for (const auto& [file, isOld, stays] : cases) {
        // Merely making a replacement in the same folder sets off the clearing; nothing is
        // committed.
        NyFileReplacement(GetPathDirectory(folder.Path(file)) + "/saved");
        EXPECT_EQ(fs::exists(folder / file), stays) << file;
    }
}

TEST(ProgramsDeathTest, RunWithTheirArgumentsAndLeaveNothingBehind)
{
    // Waiting for any child further down would otherwise meet children of other tests.
    RunInAProcessOfItsOwn([] {
        const TemporaryFolder folder;
        const NyString out = folder.Path("\xC3\xBC \xE5\x98\x8D");
        sigset_t all;
        sigset_t before;
        sigfillset(&all);
        // A started program inherits the blocked signals unless they are reset, and could then not
        // be ended in the usual way.
        pthread_sigmask(SIG_SETMASK, &all, &before); // as in the library's own threads
        const int openFile = open("/dev/null", O_RDONLY);
        // The first argument after the script is $0, here the number of the open file. The text is
        // written only if no signal is blocked and that file was not inherited, so the file read
        // below proves both.
        const NyString script = "grep -q 'SigBlk:.0*$' /proc/self/status && ! [ -e /proc/$$/fd/$0 ] "
                                "&& printf %s \"$2\" > \"$1\"; exit 7";
        EXPECT_EQ(
            NyFile::Execute("sh", {"-c", script, FormatText("{0}", openFile), out, "a  b;c"}, "", true), 7);
        pthread_sigmask(SIG_SETMASK, &before, nullptr);
        EXPECT_EQ(folder.Read("\xC3\xBC \xE5\x98\x8D"), "a  b;c");

        // Without waiting, the exit code cannot be known and the result is 0 for a successful
        // start.
        EXPECT_EQ(NyFile::Execute("sh", {"-c", "exit 7"}, "", false), 0);
        // -1 means that there is no child at all, neither running nor ended and uncollected.
        EXPECT_EQ(waitpid(-1, nullptr, WNOHANG | __WALL), -1) << "a child is left";
        for (const bool wait : {false, true})
            EXPECT_EQ(FailureOf([&] { NyFile::Execute("/none", {}, "", wait); }),
                "Could not execute file \"/none\". No such file or directory");
    });
}

TEST(ProgramsDeathTest, AddressesReachTheOpenerWhole)
{
    RunInAProcessOfItsOwn([] {
        const TemporaryFolder folder;
        // Stands in for the desktop's opener and records what it is given. Writing to "new" and
        // renaming it makes "log" appear complete, so the waiting test never reads half of it.
        folder.Write("xdg-open", R"(#!/bin/sh
cd "${0%/*}"
cut -d' ' -f5 /proc/$$/stat > group
printf '%s\n' "$1" > new
mv new log
)");
        fs::permissions(folder / "xdg-open", fs::perms(0755));
        folder.Write("note.txt");
        // Placed first in the search path, so that it is found before an opener of the system.
        const ScopedVariable path("PATH", (folder / "").native() + ":" + std::getenv("PATH"));
        const auto opened = [&](bool started) {
            // The opener runs on its own, so its log is awaited for up to 1000 times 5 ms, or 5
            // seconds. Removing it afterwards lets the next call wait for a new one.
            for (int i = 0; started && i < 1000 && !fs::exists(folder / "log"); ++i)
                usleep(5000);
            const std::string address = folder.Read("log");
            fs::remove(folder / "log");
            return address;
        };

        EXPECT_EQ(opened(NyFile::ExecuteWWW("example.org/a b")), "http://example.org/a b\n");
        // The fifth field of the process state is the process group, which must differ from the
        // caller's.
        EXPECT_NE(folder.Read("group"), std::to_string(getpgrp()) + "\n") << "it would go with the host";
        EXPECT_EQ(opened(NyFile::ExecuteWWW("ftp://x")), "ftp://x\n");
        EXPECT_EQ(opened(NyFile::ExecuteWWW("/help/index.html")), "/help/index.html\n");
        // The subject is encoded byte by byte from UTF-8, so the accented letter becomes %C3%A9;
        // an unencoded & or # would cut the subject short.
        EXPECT_EQ(opened(NyFile::ExecuteMail("a@b.org", u"Q&A #1 \u00E9")),
            "mailto:a@b.org?subject=Q%26A%20%231%20%C3%A9\n");
        // A document cannot be run itself and is handed to the opener by its full path.
        EXPECT_EQ(opened(NyFile::Execute(folder.Path("note.txt"), {}, "", true) == 0),
            (folder / "note.txt").native() + "\n");
        EXPECT_FALSE(NyFile::ExecuteWWW(""));
    });
}

TEST(NyFile, ATreeIsDeletedWhateverItsName)
{
    const TemporaryFolder folder;
    // The backslash is part of the folder's name here; taken as a separator, it would lead to "b"
    // inside "a", which does not exist.
    folder.Write("a\\b/file");
    NyFile::DeleteTree(folder.Path("a\\b"));
    EXPECT_FALSE(std::filesystem::exists(folder / "a\\b"));
}
