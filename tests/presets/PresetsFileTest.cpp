/*
 * Puts the presets file into situations that could lose data: threads and processes saving at
 * once, links, kills, a full disk, damaged contents and an older file to take over. Append adds
 * one preset per call, and Values or the raw bytes show what has become of the file. Other
 * processes are made with fork, so they work in the same test folder; the parent learns about them
 * from their exit status or from shared memory.
 */
#include "tests/presets/PresetsTest.h"

#include <atomic>
#include <csignal>
#include <filesystem>
#include <numeric>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using testing::ElementsAre;

namespace {

// The child leaves by _exit, so it neither goes on with the tests nor flushes buffers and runs
// exit handlers copied from the parent. A failed EXPECT in the child does not reach the parent
// unless body passes it on in an exit status of its own.
template <class Body>
pid_t RunProcess(Body body)
{
    const pid_t child = fork();
    if (child != 0)
        return child;
    body();
    _exit(0);
}

// The status is 0 after a normal exit with code 0 and differs after a signal or another code.
// Starting with -1 makes a failed waitpid count as a failure too.
bool HasSucceeded(pid_t process)
{
    int status = -1;
    waitpid(process, &status, 0);
    return status == 0;
}

} // namespace

TEST_F(PresetsTest, NothingIsLostAmongThreadsAndProcesses)
{
    constexpr int Count = 50;
    const auto append = [](int first) {
        for (int i = 0; i < Count; ++i)
            Append(first + i);
    };
    // The forks come before the thread is started: a child gets just the thread that called fork,
    // and a lock held by another one would stay locked in it.
    const pid_t processes[] = {RunProcess([&] { append(0); }), RunProcess([&] { append(Count); })};
    {
        const std::jthread thread([&] { append(2 * Count); });
        append(3 * Count);
    }
    for (const pid_t process : processes)
        EXPECT_TRUE(HasSucceeded(process));

    // Four writers with 50 values each cover 0 to 199. A lost save would make the list shorter, a
    // doubled one longer.
    std::vector<int> values = Values();
    std::ranges::sort(values);
    std::vector<int> expected(4 * Count);
    std::iota(expected.begin(), expected.end(), 0);
    EXPECT_EQ(values, expected);
}

TEST_F(PresetsTest, AFileMayBeALink)
{
    // As older versions kept it, and the user went on with it.
    const std::string shared = "Testpresets.xml";
    folder.Write(shared, "<r><preset name='1' value='5'/></r>");
    std::filesystem::create_directory(folder / "Veltrane");
    // The target of a link is relative to the link's own folder, so this leads one level up to the
    // shared file.
    std::filesystem::create_symlink("../" + shared, folder / FileName);
    EXPECT_THAT(Values(), ElementsAre(5));

    // A process with other settings links to it too.
    constexpr int Count = 50;
    const auto append = [] {
        for (int i = 0; i < Count; ++i)
            Append(i);
    };
    std::filesystem::create_directories(folder / "other/Veltrane");
    std::filesystem::create_symlink(folder / shared, folder / ("other/" + std::string(FileName)));
    // The variable is set in the child, so the parent keeps its settings. The two reach one file
    // by different links and must still not overwrite each other's saves.
    const pid_t process = RunProcess([&] {
        const ScopedVariable settings("XDG_CONFIG_HOME", folder / "other");
        append();
    });
    append();
    EXPECT_TRUE(HasSucceeded(process));
    // Twice 50 and the one from the start make 101, as equal names do not replace each other.
    EXPECT_EQ(Values().size(), 2 * Count + 1);

    // A root that is not closed counts as damage. The new file has to arrive at the target of the
    // link; a file in place of the link would part the two processes.
    folder.Write(shared, "<r>");
    testing::internal::CaptureStderr();
    Append(7);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr(shared + ".damaged"));
    EXPECT_THAT(folder.Read(shared), testing::HasSubstr("name=\"7\"")) << "the other process sees it too";
}

TEST_F(PresetsTest, AKilledProcessLosesNothingThatWasSaved)
{
    // Ordinary memory is copied by fork, so the counter lies in a shared mapping, where the parent
    // can still read it after the kill.
    void* const shared =
        mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    std::atomic<int>& saved = *new (shared) std::atomic<int>(0);
    for (int round = 0; round < 20; ++round) {
        // The counter goes up after the save. A kill between the two leaves one preset more than
        // was counted, which is why saved + 1 is accepted below.
        const pid_t process = RunProcess([&] {
            for (;; ++saved)
                Append(saved);
        });
        // Waits 0 to 19 milliseconds, so that the kill hits different moments.
        usleep(static_cast<useconds_t>(1000 * round));
        kill(process, SIGKILL);
        // The child may still be running when kill returns; the file is read once it is gone.
        waitpid(process, nullptr, 0);

        const std::vector<int> values = Values();
        const int count = static_cast<int>(values.size());
        EXPECT_TRUE(count == saved || count == saved + 1) << count << " of " << saved;
        for (int i = 0; i < count; ++i)
            EXPECT_EQ(values[static_cast<std::size_t>(i)], i);
        // The next round goes on with the number after the last preset, which keeps value i at
        // place i.
        saved = count;
    }
    munmap(shared, sizeof(int));
}

TEST_F(PresetsTest, AFullDiskLeavesTheFileAsItWas)
{
    Append(1);
    const std::string before = folder.Read(FileName);
    const pid_t process = RunProcess([&] {
        // Ten more bytes are too few for a second preset. The limit cannot harm other tests, as it
        // is set in a child.
        const rlimit limit = {before.size() + 10, before.size() + 10};
        // Exceeding the limit raises SIGXFSZ, which would end the process. When it is ignored, the
        // write fails with an error instead.
        signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_THROW(Append(2), NyException);
        EXPECT_THAT(Values(), ElementsAre(1));
        // Passes the result of the checks on, which the _exit(0) in RunProcess would hide.
        _exit(HasFailure());
    });
    EXPECT_TRUE(HasSucceeded(process));
    EXPECT_EQ(folder.Read(FileName), before);
}

TEST_F(PresetsTest, ADamagedFileIsKeptBesideTheNewOne)
{
    Append(1);
    Append(2);
    const std::string whole = folder.Read(FileName);
    const std::string cutOff = whole.substr(0, whole.size() - 5); // all presets are there, but not the end
    // The root ends at once here, so a reader that stops at its end would take this for a file
    // without presets.
    std::string closedEarly = whole;
    closedEarly[whole.find("s>")] = '/'; // <Testpresets> has become <Testpreset/>
    const std::string kept = FileName + std::string(".damaged");
    for (const std::string& damaged : {cutOff, closedEarly}) {
        folder.Write(FileName, damaged);
        EXPECT_FALSE(PresetsFile::Get("Test").Read([](const NyXmlItem&) {}));
        testing::internal::CaptureStderr();
        Append(3);
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Testpresets.xml.damaged"));
        EXPECT_THAT(Values(), ElementsAre(3));
        EXPECT_THAT(folder.Read(FileName), testing::HasSubstr("<Testpresets>"));
        EXPECT_EQ(folder.Read(kept), damaged);
        // The next round has to make its own copy, not find this one.
        std::filesystem::remove(folder / kept);
    }
    std::filesystem::remove(folder / FileName);
    // Values also expects Read to succeed, so a missing file counts as empty and not as damaged.
    EXPECT_THAT(Values(), ElementsAre()) << "the user has deleted them";
}

TEST_F(PresetsTest, ThePresetsOfAnOlderFileAreTakenOver)
{
    const std::string older = "Testpresets.xml";
    folder.Write(older, "<r><preset name='1' value='5'/></r>");
    // While there is no new file, reading does not bring in the older one. The first save does,
    // and puts its own preset before the 5.
    EXPECT_THAT(Values(), ElementsAre());
    Append(2);
    EXPECT_THAT(Values(), ElementsAre(2, 5));
    EXPECT_THAT(folder.Read(FileName), testing::HasSubstr("ExchangeIndex=\"0\""));
    EXPECT_FALSE(std::filesystem::exists(folder / older));

    // The name 2 already belongs to another value, so the 6 is not added. Deleting the older file
    // would lose it, hence the file is kept under another name.
    folder.Write(older, "<r><preset name='2' value='6'/></r>");
    EXPECT_THAT(Values(), ElementsAre(2, 5));
    EXPECT_FALSE(std::filesystem::exists(folder / older));
    EXPECT_THAT(folder.Read(older + ".merged"), testing::HasSubstr("value='6'")) << "it is another preset";

    folder.Write(FileName, "<r><preset name='3' value='7'/></r>"); // as another process does
    folder.Write(older, "<r><preset name='4' value='8'/></r>");
    // With a new file in place, reading is enough to take over the 8.
    EXPECT_THAT(Values(), ElementsAre(7, 8));

    folder.Write("presets.xml", "<r><preset name='1' value='5'/></r>");
    EXPECT_THROW(PresetsFile::Get(""), NyException);
    EXPECT_TRUE(std::filesystem::exists(folder / "presets.xml")) << "the file of another program";
}
