/*
 * Checks that naming a preset file does not read it yet: presets appended later still appear, a
 * list once read is kept, and a damaged file gives an empty list.
 */
#include "presets/FactoryPresets.h"

#include "tests/presets/PresetsTest.h"

#include <fstream>

TEST_F(PresetsTest, FactoryPresetsAreReadWhenFirstAskedFor)
{
    const NyString path = PresetsFile::Get("Test").path;
    FactoryPresets presets;
    presets.LoadFactoryPresetFile(path);
    Append(1);
    Append(2);
    ASSERT_EQ(presets.Get().Count(), 2);
    EXPECT_EQ(presets.Get()[1]->GetRequiredAttribute("name"), "2");

    std::ofstream(path.ToUTF8String()) << "<Testpresets><preset/><<";
    EXPECT_EQ(presets.Get().Count(), 2);
    presets.LoadFactoryPresetFile(path);
    EXPECT_TRUE(presets.Get().IsEmpty());
}
