/*
 * Changes settings through the functions of PluginConfiguration and looks at the files that
 * result, or writes the files and looks at what the functions return. One file holds what all
 * products share, the other what belongs to this one. The later tests cover files that are damaged
 * or can't be opened, and several threads and processes that write at once.
 */
#include "plugin/PluginConfiguration.h"

#include "io/xml/NyXmlItem.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

using namespace PluginConfiguration;

namespace {

class PluginConfigurationTest : public testing::Test {
protected:
    SettingsFolder folder;

    const std::string ofAllProducts = "Veltrane/NyPluginConfiguration.xml";
    const std::string ofThisProduct = "Veltrane/tests_plugin/GlobalConfiguration.xml";
};

} // namespace

TEST_F(PluginConfigurationTest, SettingsAreKeptInTheirFiles)
{
    EXPECT_FALSE(Surround.IsOn());
    EXPECT_TRUE(Confirmations.IsOn());
    EXPECT_TRUE(AutomationCompatibility.IsOn());
    // The argument is what comes back as long as no mode is stored; after SetEditorMode it no
    // longer matters.
    EXPECT_EQ(GetEditorMode(EditorMode::Buttons), EditorMode::Buttons);
    EXPECT_EQ(GetDefaultSize("Quellmere"), std::nullopt);
    EXPECT_FALSE(std::filesystem::exists(folder / "Veltrane")) << "reading leaves no trace";

    Surround.Set(true);
    Confirmations.Set(false);
    AutomationCompatibility.Set(false);
    SetEditorMode(EditorMode::Knobs);
    SetDefaultSize("Quellmere", Size{900, 500});
    EXPECT_TRUE(Surround.IsOn());
    EXPECT_FALSE(Confirmations.IsOn());
    EXPECT_FALSE(AutomationCompatibility.IsOn());
    EXPECT_EQ(GetEditorMode(EditorMode::Buttons), EditorMode::Knobs);
    EXPECT_EQ(GetDefaultSize("Quellmere"), (Size{900, 500}));

    NyXmlItem root;
    root.LoadFromFile(folder.Path(ofAllProducts));
    EXPECT_EQ(root.name, "Configuration");
    EXPECT_EQ(root.GetAttribute("Surround", ""), "1");
    root.LoadFromFile(folder.Path(ofThisProduct));
    EXPECT_EQ(root.GetAttribute("EditorMode", ""), "Knobs");
    // The name of the product is part of the attribute's name, so one file can hold sizes for
    // several names.
    EXPECT_EQ(root.GetAttribute("DefaultSizeQuellmere", ""), "900,500");

    SetDefaultSize("Quellmere", std::nullopt);
    EXPECT_EQ(GetDefaultSize("Quellmere"), std::nullopt);
}

TEST_F(PluginConfigurationTest, TheMakerHasNoServerUntilTheFileNamesOne)
{
    EXPECT_EQ(GetMaker().GetPageAddress("/a"), "");
    folder.Write(ofAllProducts, "<Configuration Server='h' MailAddress='m' CheckMultiplier='-1'/>");
    EXPECT_EQ(GetMaker().GetPageAddress("/a"), "h/a");
    EXPECT_EQ(GetMaker().mailAddress, "m");
    EXPECT_EQ(GetMaker().checkMultiplier, 0xFFFFFFFF);
    // The file is written anew between the calls, so an answer kept from the first reading would
    // fail here. The port joins the server after a colon, and only if it is named.
    folder.Write(ofAllProducts, "<Configuration Server='h' ServerPort='81'/>");
    EXPECT_EQ(GetMaker().GetPageAddress("/a"), "h:81/a");
}

TEST_F(PluginConfigurationTest, DefaultSettingsReplaceOlderOnes)
{
    NyXmlItem settings("settings");
    EXPECT_FALSE(GetDefaultSettings(settings));
    settings.AddSubItem("Controllers");
    SetDefaultSettings(settings);
    settings.SetAttribute("Bypass", 1);
    SetDefaultSettings(settings);

    NyXmlItem loaded;
    ASSERT_TRUE(GetDefaultSettings(loaded));
    EXPECT_EQ(loaded.GetAttribute("Bypass", ""), "1");
    // Had the second call added to the first one's settings, there would be two Controllers here.
    EXPECT_EQ(loaded.children.Count(), 1);
}

TEST_F(PluginConfigurationTest, ADamagedFileIsKeptAside)
{
    const std::string damaged[] = {"<Configuration Surround=", "", std::string(100, '\0')};
    for (const std::string& contents : damaged) {
        folder.Write(ofAllProducts, contents);
        EXPECT_TRUE(Confirmations.IsOn());
        EXPECT_EQ(folder.Read(ofAllProducts), contents) << "reading changes nothing";
        // Reading falls back on the defaults, but writing has to replace the damaged file and
        // therefore moves it aside first. A name that is taken gets a number, so the third file
        // ends in .damaged-3 and the first is still there.
        Surround.Set(true);
        EXPECT_TRUE(Surround.IsOn());
    }
    EXPECT_EQ(folder.Read(ofAllProducts + ".damaged"), damaged[0]);
    EXPECT_EQ(folder.Read(ofAllProducts + ".damaged-3"), damaged[2]);
}

TEST_F(PluginConfigurationTest, AFileThatCannotBeOpenedStaysAsItIs)
{
    std::filesystem::create_directories(folder / ofAllProducts);
    EXPECT_TRUE(Confirmations.IsOn());
    // Reading can do with defaults, but a change that can't be stored must be reported to the
    // caller.
    EXPECT_THROW(Surround.Set(true), NyException);
    EXPECT_TRUE(std::filesystem::is_directory(folder / ofAllProducts));
}

TEST_F(PluginConfigurationTest, ChangesOfManyInstancesAllSurvive)
{
    const auto runInstances = [](int first) {
        // The destructors of the threads join them, so runInstances returns when both are done.
        std::vector<std::jthread> instances;
        for (int i = first; i < first + 2; ++i) {
            instances.emplace_back([i] {
                for (int size = 1; size <= 25; ++size) {
                    SetDefaultSize(NyString::FromInt64(i), Size{size, size});
                    EXPECT_EQ(GetDefaultSize(NyString::FromInt64(i)), (Size{size, size}));
                }
            });
        }
    };
    // The fork comes before this test starts its threads, because the child gets only the thread
    // that calls it. The child writes sizes 2 and 3 while the parent writes 0 and 1, all into the
    // same file.
    const pid_t otherProcess = fork();
    if (otherProcess == 0) {
        runInstances(2);
        // Failed expectations of the child are unknown to the parent, so they travel in the exit
        // status. _exit also skips the destructor of the fixture, which is the parent's to run.
        _exit(HasFailure());
    }
    runInstances(0);
    int status = -1;
    waitpid(otherProcess, &status, 0);
    EXPECT_EQ(status, 0);
    // A writer that put back an older copy of the file would undo another's change, and one of the
    // four would have a size below 25.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(GetDefaultSize(NyString::FromInt64(i)), (Size{25, 25}));
}
