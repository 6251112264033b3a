/*
 * Gives the preset tests an owner to save from, a fixture with a settings folder, and short texts
 * that stand for whole trees. Append takes a NumberOwner through a NyPresetManager into the file
 * of the kind Test, and Values and DescribeFile read that file back through PresetsFile. The free
 * functions are inline because several test files include this header.
 */
#pragma once

#include "io/streams/NyMemoryStream.h"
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
    // Without a nextName the name attribute is left as it came. The value is written even when the
    // owner gives up; the result alone tells.
    bool StorePreset(NyXmlItem& preset, const PresetStoring&) override
    {
        if (!nextName.IsEmpty())
            preset.SetAttribute("name", nextName);
        preset.SetAttribute("value", value);
        return !isGivingUp;
    }
    bool LoadPreset(NyXmlItem& preset, NyObject*) override
    {
        // A preset without a value loads as -1, which cannot be mistaken for a stored 0.
        value = static_cast<int>(NyStringUtils::TextToInt64(preset.GetAttribute("value", "-1")));
        return true;
    }

    int value = 0;
    NyString nextName;
    bool isGivingUp = false;
};

// LoadCompressed reads plain documents too, so tests can pass XML written by hand.
inline void Load(NyXmlItem& item, std::string_view document)
{
    NyMemoryStream stream;
    stream.AttachConstant(document.data(), document.size());
    item.LoadCompressed(stream);
}

inline int CurrentIndex(const NyPresetManager& manager)
{
    return PresetPlace(manager.currentPreset).index;
}

// "A=1 F(B=2)": each preset with its value, each folder with what it holds. A mark follows after '#'.
inline std::string Describe(const NyXmlItem& folder)
{
    std::string text;
    for (const auto& item : folder.children) {
        text += (text.empty() ? "" : " ") + item->GetAttribute("name", {}).ToUTF8String();
        // Unpacks a compressed preset, so that both forms give the same text; one that cannot be
        // unpacked throws.
        NyXmlItem content;
        GetPresetContent(*item, content);
        text += IsFolderItem(*item) ? "(" + Describe(*item) + ")"
                                    : "=" + content.GetAttribute("value", {}).ToUTF8String();
        // GetAttribute without a name returns the attribute that HasAttribute has just found, so
        // no other lookup may come between them. Name A, value 1 and mark 4 give "A=1#4".
        if (item->HasAttribute("ExchangeIndex"))
            text += "#" + item->GetAttribute().ToUTF8String();
    }
    return text;
}

inline std::string DescribeFile()
{
    // Remains when Read does not call the function.
    std::string text = "unreadable";
    PresetsFile::Get("Test").Read([&](const NyXmlItem& root) { text = Describe(root); });
    return text;
}

// The user's folders lie in a folder of the test.
class PresetsTest : public testing::Test {
protected:
    static constexpr char FileName[] = "Veltrane/Testpresets.xml";

    // The values of all presets in their order.
    static std::vector<int> Values()
    {
        std::vector<int> values;
        EXPECT_TRUE(PresetsFile::Get("Test").Read([&](const NyXmlItem& root) {
            // Presets in folders come after those beside the folders, which can differ from the
            // order in the file.
            for (const NyXmlItem* preset : CollectPresetItems(root)) {
                NyXmlItem content;
                GetPresetContent(*preset, content);
                values.push_back(
                    static_cast<int>(NyStringUtils::TextToInt64(content.GetRequiredAttribute("value"))));
            }
        }));
        return values;
    }

    // The value doubles as the name, so each saved preset can be told apart. Owner and manager are
    // new for each call, and callers in several threads or processes share just the file.
    static void Append(int value)
    {
        NumberOwner owner;
        owner.value = value;
        owner.nextName = NyString::FromInt64(value);
        NyPresetManager(owner, "Test").AppendPreset();
    }

    // The fixture is built anew for each test, and this folder with it.
    SettingsFolder folder;
};
