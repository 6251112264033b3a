#pragma once

#include "presets/NyPresetManager.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gmock/gmock.h>

// An owner with one setting. Its presets have names as long as it has one for them.
class NumberOwner : public PresetOwner, public NyObject {
public:
    NyObject* GetPresetSender() override { return this; }
    bool StorePreset(NyXmlItem& preset, const PresetStoring&) override
    {
        if (!nextName.IsEmpty())
            preset.SetAttribute("name", nextName);
        preset.SetAttribute("value", value);
        return !isGivingUp;
    }
    bool LoadPreset(NyXmlItem& preset, NyObject*) override
    {
        value = static_cast<int>(NyStringUtils::TextToInt64(preset.GetAttribute("value", "-1")));
        return true;
    }

    int value = 0;
    NyString nextName;
    bool isGivingUp = false;
};

// The user's folders lie in a folder of the test.
class PresetsTest : public testing::Test {
protected:
    static constexpr char FileName[] = "Veltrane/Testpresets.xml";

    // The values of all presets in their order.
    static std::vector<int> Values()
    {
        std::vector<int> values;
        EXPECT_TRUE(PresetsFile::Get("Test").Read([&](const NyXmlItem& root) {
            for (const NyXmlItem* preset : CollectPresetItems(root)) {
                NyXmlItem content;
                GetPresetContent(*preset, content);
                values.push_back(
                    static_cast<int>(NyStringUtils::TextToInt64(content.GetRequiredAttribute("value"))));
            }
        }));
        return values;
    }

    static void Append(int value)
    {
        NumberOwner owner;
        owner.value = value;
        owner.nextName = NyString::FromInt64(value);
        NyPresetManager(owner, "Test").AppendPreset();
    }

    SettingsFolder folder;
};
