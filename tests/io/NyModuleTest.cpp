/*
 * Checks that a module lives exactly as long as somebody holds it, that its services and texts are
 * found by name, and that a library can be loaded and unloaded without a trace. TestModule is
 * registered through moduleClass, created by the first NyModuleHold and destroyed with the last,
 * which modulesAlive makes visible. The traces are counted through /proc and mallinfo2, so the
 * tests need Linux and glibc.
 */
#include "io/NyModule.h"

#include "core/files/Paths.h"
#include "core/threads/NyLock.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/ScopedVariable.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <atomic>
#include <malloc.h>
#include <thread>
#include <vector>

namespace fs = std::filesystem;

// The caller owns the returned services. When the module cannot be created the result is null and
// the given lock is not taken over.
extern "C" NyServices* NyLibraryDLLInitialize(NySynchronizer* libraryLock);

namespace {

constexpr int LogoSize = 4140;

std::atomic<int> modulesAlive = 0;

class TestModule : public NyModule {
public:
    TestModule()
    {
        // Throws before counting, because the destructor does not run for an object whose
        // constructor has failed.
        if (fails)
            throw NyException("No.");
        docFolder = "Guide";
        ++modulesAlive;
    }
    ~TestModule() override { --modulesAlive; }

    NyString registered;
    static inline bool fails = false;

private:
    void RegisterAllPlugins(const NyString& text) override { registered = text; }
};
const NyModuleClass<TestModule> moduleClass;

long CountEntries(const char* folder)
{
    // A default iterator marks the end. Counting the open files includes the one used for reading
    // the folder, which cancels out between two counts.
    return std::distance(fs::directory_iterator(folder), {});
}

std::size_t CountAllocatedBytes()
{
    // Large blocks are mapped outside the heap and are missing from uordblks, so both numbers are
    // needed.
    return mallinfo2().uordblks + mallinfo2().hblkhd;
}

bool IsMapped(const std::string& file)
{
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);) {
        if (line.ends_with(file))
            return true;
    }
    return false;
}

void LoadUseAndUnload()
{
    NyDynamicLibrary library(FromSystemPath(MODULE_LIBRARY));
    const auto use = reinterpret_cast<int (*)()>(library.GetFunction("UseLibrary"));
    ASSERT_NE(use, nullptr);
    ASSERT_EQ(use(), LogoSize);
    // Declared after the library and therefore released before it is unloaded.
    const NyModuleHold hold;
    // The library's services can be used only after this introduction; without it AccessService
    // throws.
    NyModule::Get().DLLLoaded(library);
    ASSERT_EQ(library.AccessService("sizeofresource", NyCallbackArguments("logo")), LogoSize);
    ASSERT_EQ(use(), LogoSize);
    ASSERT_EQ(library.AccessService("Missing", NyCallbackArguments()), -1);
}

} // namespace

TEST(NyModule, ALibraryLeavesNothingBehind)
{
    const auto run = [](int rounds) {
        for (int i = 0; i < rounds; ++i) {
            LoadUseAndUnload();
            EXPECT_FALSE(IsMapped(MODULE_LIBRARY));
        }
    };
    run(10); // the heap's own lists fill at first
    const long threads = CountEntries("/proc/self/task");
    const long openFiles = CountEntries("/proc/self/fd");
    const std::size_t memory = CountAllocatedBytes();

    constexpr int Rounds = 200;
    constexpr std::size_t SmallestBlock = 32; // lost in each round, it would show
    run(Rounds);
    EXPECT_EQ(CountEntries("/proc/self/task"), threads);
    EXPECT_EQ(CountEntries("/proc/self/fd"), openFiles);
    // Allows for less than 200 * 32 = 6400 bytes of growth, so small variations do not fail the
    // test.
    EXPECT_LT(CountAllocatedBytes(), memory + Rounds * SmallestBlock);
}

TEST(NyModule, ThereIsOneWhileSomebodyHoldsIt)
{
    std::vector<std::thread> hosts;
    for (int i = 0; i < 4; ++i) {
        hosts.emplace_back([] {
            for (int round = 0; round < 300; ++round) {
                // Two holds in each of four threads let creation and destruction meet again and
                // again. Whoever holds the module must find exactly one.
                const NyModuleHold entryPoint;
                const NyModuleHold adapter;
                ASSERT_EQ(modulesAlive, 1);
                ASSERT_FALSE(NyModule::Get().name.IsEmpty());
            }
        });
    }
    for (std::thread& host : hosts)
        host.join();
    EXPECT_EQ(modulesAlive, 0);
}

TEST(NyModule, ALibraryWithoutAModuleKeepsItsOwnLock)
{
    NyLock lockOfAnother;
    TestModule::fails = true;
    EXPECT_EQ(NyLibraryDLLInitialize(&lockOfAnother), nullptr);
    TestModule::fails = false;
    EXPECT_NE(&LibraryLock(), &lockOfAnother);

    // Once the module can be created, the library takes over the lock of its host. The lock is
    // declared first and so outlives the services.
    const std::unique_ptr<NyServices> services(NyLibraryDLLInitialize(&lockOfAnother));
    EXPECT_EQ(&LibraryLock(), &lockOfAnother);
}

TEST(NyModule, ServicesAndTextsAreFoundByName)
{
    const TemporaryFolder folder;
    folder.Write("Veltrane/Data/Guide/Presets.txt", "Line\r\n\x01two");
    // Has to be set before the module is held, as its folders are looked up below this path.
    const ScopedVariable config("XDG_CONFIG_HOME", folder / "");
    const NyModuleHold hold;
    const auto& module = static_cast<const TestModule&>(NyModule::Get());

    // Line ends become a plain line feed and the control character is dropped; a missing text is
    // empty and no error.
    EXPECT_EQ(module.LoadDocumentation("Presets"), "Line\ntwo");
    EXPECT_EQ(module.LoadDocumentation("Missing"), "");
    EXPECT_EQ(NyModule::GetOwnDataPath(), folder.Path("Veltrane/tests_io"));
    EXPECT_TRUE(fs::is_directory(folder / "Veltrane/tests_io"));

    // Names of services are matched without regard to case.
    EXPECT_EQ(module.AccessService("nyREGISTERallPlugins", NyCallbackArguments("all")), 0);
    EXPECT_EQ(module.registered, "all");
    EXPECT_THROW(
        NyDynamicLibrary(FromSystemPath(MODULE_LIBRARY)).AccessService("SizeOfResource", NyCallbackArguments()), NyException)
        << "nobody has introduced the library";
}
