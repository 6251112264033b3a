/*
 * Checks how a preset manager finds, loads, adds and picks presets from a file that the fixture
 * keeps in a test folder. Most tests write the file, let a manager step, and compare the value
 * that its owner took from the loaded preset. StoreCurrentIndex carries the current place from one
 * manager to another, as between two sessions. Other tests replace the owner to refuse a preset,
 * ask for a name, or hold a lock.
 */
#include "core/NyRandom.h"
#include "presets/PresetStepThread.h"
#include "tests/presets/PresetsTest.h"
#include "tests/support/Allocations.h"

TEST_F(PresetsTest, StepsLeadRoundInBothDirections)
{
    NumberOwner owner;
    NyPresetManager manager(owner, "Test");
    // Without presets there is nothing to load, and the step must not divide by their count.
    EXPECT_FALSE(manager.StepPreset(1));
    for (const int value : {0, 1, 2})
        Append(value);

    // With three presets, 7 + 1 leaves the remainder 2, and 0 - 5 leads back to 1. -1 means that
    // nothing is current yet, so a step of 1 loads the first. In the last case the sum,
    // 2147483648, does not fit an int; its remainder is 2.
    const struct {
        int current;
        int step;
        int loaded;
    } cases[] = {{2, 1, 0}, {0, -1, 2}, {-1, 1, 0}, {7, 1, 2}, {0, -400, 0}, {0, -5, 1}, {0x7FFFFFFF, 1, 2}};
    for (const auto& [current, step, loaded] : cases) {
        manager.currentPreset = PresetPlace{current};
        EXPECT_TRUE(manager.StepPreset(step));
        EXPECT_EQ(owner.value, loaded) << current << " " << step;
        EXPECT_EQ(CurrentIndex(manager), loaded);
    }

    // A fixed start makes the random choice repeatable. The 2 below belongs to this start and
    // changes with the generator.
    NyRandom.Restart(0);
    EXPECT_TRUE(manager.LoadRandomPreset());
    EXPECT_EQ(owner.value, 2);
}

TEST_F(PresetsTest, StepsGoOnFromThePresetThatWasLoaded)
{
    const auto preset = [](const std::string& name, int value) {
        return "<preset name='" + name + "' value='" + std::to_string(value) + "'/>";
    };
    const std::string a = preset("A", 1), b = preset("B", 2), c = preset("C", 3);
    const std::string folder1 = "<Directory Name='F'>" + a + b + c + "</Directory>";
    const std::string folder2 = "<Directory Name='G'>" + preset("A", 4) + preset("B", 5) + "</Directory>";
    const std::string red = "<preset value='1'/>", green = "<preset value='2'/>",
                      blue = "<preset value='3'/>";
    // The place is found again by name and folder: B in G is stepped back from to value 4,
    // although another B now stands before it. If the folder was renamed, the name is enough. If
    // the preset is gone, its neighbours count: with B removed, 1 leads to C and -1 to A.
    const struct {
        std::string before;
        int first; // the step of a new instance, which leads to the current preset
        std::string now;
        int next;
        int loaded;
    } cases[] = {
        {a + b + c, 1, a + b + c, 1, 2},
        {a + b + c, -1, a + b + c, -1, 2},
        {a + b + c, 2, preset("N", 9) + a + b + c, 1, 3},
        {a + b + c, 2, a + c, 1, 3},
        {a + b + c, 2, a + c, -1, 1},
        {folder1 + folder2, -1, folder2, -1, 4},
        {folder2 + folder1, 2, a + b + folder2 + folder1, -1, 4},
        {folder1, 2, "<Directory Name='new name'>" + a + b + c + "</Directory>", 1, 3},
        {red + green + blue, 2, red + blue, 1, 3},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.before + " has become " + each.now);
        folder.Write(FileName, "<r>" + each.before + "</r>");
        NumberOwner owner;
        // Two managers stand for two runs of the program. All that passes between them is the
        // state.
        NyPresetManager session(owner, "Test"), laterSession(owner, "Test");
        NyXmlItem state;
        session.StepPreset(each.first);
        // true writes the place into the state; false, further down, reads it back.
        session.StoreCurrentIndex({true, state});

        folder.Write(FileName, "<r>" + each.now + "</r>");
        laterSession.StoreCurrentIndex({false, state});
        laterSession.StepPreset(each.next);
        EXPECT_EQ(owner.value, each.loaded);
    }
}

TEST_F(PresetsTest, OnlyStepsMoveTheCurrentPreset)
{
    // As owners do that keep the place in their settings.
    struct Owner : NumberOwner {
        bool LoadPreset(NyXmlItem& preset, NyObject* control) override
        {
            // The preset brings an index of its own, 7 or 8, which is read in the middle of the
            // step. The manager has to set its place afterwards, or the step would end there
            // instead of at 0.
            manager.StoreCurrentIndex({false, preset});
            return NumberOwner::LoadPreset(preset, control);
        }
        NyPresetManager manager{*this, "Test"};
    } owner;
    folder.Write(FileName, "<r><preset CurrentPresetIndex='7'/><preset CurrentPresetIndex='8'/></r>");
    EXPECT_TRUE(owner.manager.StepPreset(1));
    EXPECT_EQ(CurrentIndex(owner.manager), 0);
    // The random choice loads a preset too, but must leave the place for the next step alone.
    EXPECT_EQ(owner.manager.RandomizeFromPresets(), 2);
    EXPECT_EQ(CurrentIndex(owner.manager), 0);
}

TEST_F(PresetsTest, ADamagedPresetDoesNotBlockTheWay)
{
    folder.Write(FileName, "<r><preset name='A' compressed='1'>00</preset><preset name='B' value='4'/></r>");
    NumberOwner owner;
    NyPresetManager manager(owner, "Test");
    try {
        manager.StepPreset(1);
        ADD_FAILURE() << "It was loaded.";
    } catch (const NyException& failure) {
        EXPECT_THAT(failure.message.ToUTF8String(), testing::EndsWith("The preset is damaged."));
    }
    EXPECT_EQ(owner.value, 0);
    // The failed step has still moved on to A, so this one reaches B. Otherwise each step would
    // meet the damaged preset again.
    EXPECT_TRUE(manager.StepPreset(1));
    EXPECT_EQ(owner.value, 4);
}

TEST_F(PresetsTest, AddedPresetsHaveTheNameThatTheUserChose)
{
    struct NamedOwner : NumberOwner {
        bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override
        {
            return AskNewPresetName(preset, storing) && NumberOwner::StorePreset(preset, storing);
        }
    };
    // Static, so that the lambda below can use them without a capture.
    static NyList<std::optional<NyString>> answers;
    static NyString proposed;
    // An empty name and a blank are asked about again, so the first AppendPreset uses up three
    // answers. The second gets nullopt, which stands for a cancelled question.
    answers = {NyString(), NyString(" "), NyString("Mine"), std::nullopt};
    SetTextQuestion([](const NyString&, const NyString& proposal, NyObject*) {
        proposed = proposal;
        return answers.Take(0);
    });

    NamedOwner owner;
    NyPresetManager manager(owner, "Test");
    manager.AppendPreset();
    EXPECT_EQ(proposed, "Preset 1");
    EXPECT_THAT(folder.Read(FileName), testing::HasSubstr("<preset compressed=\"1\" name=\"Mine\">"));
    const std::string before = folder.Read(FileName);
    manager.AppendPreset();
    EXPECT_EQ(folder.Read(FileName), before) << "the user gave up";
    // The question outlasts this test's objects, so it is taken back. Without one, the proposed
    // name is used: 4 presets in the folder give "Preset 5".
    SetTextQuestion(nullptr);

    NyXmlItem preset;
    EXPECT_TRUE(AskNewPresetName(preset, {.presetsInFolder = 4}));
    EXPECT_TRUE(AskNewPresetName(preset, {.isReplacing = true}));
    EXPECT_EQ(preset.GetAttribute("name", {}), "Preset 5") << "a replaced preset keeps its name";
}

TEST_F(PresetsTest, ListsShowPresetsThatHaveAName)
{
    NumberOwner owner;
    NyXmlItem preset;
    // A preset without the attribute is not listed at all, while one with an empty name gets a
    // substitute text.
    EXPECT_FALSE(owner.DisplayPreset(preset, nullptr));
    for (const auto& [name, shown] :
        {std::pair<NyString, NyString>("", "Unnamed preset"), {"Mine", "Mine"}}) {
        preset.SetAttribute("Name", name);
        EXPECT_EQ(owner.DisplayPreset(preset, nullptr)->text, shown);
    }
}

TEST_F(PresetsTest, ListenersHearOfLoadedPresets)
{
    struct Refusing : NumberOwner {
        bool LoadPreset(NyXmlItem&, NyObject*) override { return false; }
    };
    Append(1);
    NumberOwner taking;
    Refusing refusing;
    NyPresetManager managers[] = {NyPresetManager(taking, "Test"), NyPresetManager(refusing, "Test")};
    NyList<NyObject*> senders;
    for (NyPresetManager& manager : managers) {
        manager.PresetLoadedEvent.Connect(
            &manager, [&](const NyOnNotifyParams& params) { senders.Append(params.sender); });
        // The step succeeds even if the owner refuses the preset, but then no event may follow.
        EXPECT_TRUE(manager.StepPreset(0));
    }
    EXPECT_TRUE(senders.IsEmpty());
    // Events are delivered later, not during the step, so the list is still empty before this
    // call. The sender is the owner and not the manager.
    NyEventProcessor::Global().ProcessEvents();
    EXPECT_EQ(senders, NyList<NyObject*>{&taking});
}

TEST_F(PresetsTest, RandomSettingsComeFromTheReservedFolders)
{
    const auto presets = [](int count) {
        std::string text;
        for (int i = 0; i < count; ++i)
            text += "<preset name='" + std::to_string(i) + "' value='" + std::to_string(i) + "'/>";
        return text;
    };
    const auto in = [](const std::string& name, const std::string& content) {
        return "<Directory Name='" + name + "'>" + content + "</Directory>";
    };
    // A reserved folder takes the place of the general choice: with one preset in "randomizer",
    // the five outside do not count and the result is 0, as for a file with a single preset. This
    // row also shows that the case of the name does not matter.
    const struct {
        std::string content;
        std::set<int> results;
    } cases[] = {
        {presets(1), {0}},
        {presets(2) + in("f", presets(8)), {10}},
        {presets(5) + in("randomizer", presets(1)), {0}},
        {presets(5) + in("f", in("Randomizer", presets(2))), {7}},
        {presets(5) + in("Randomizer Multi", presets(3)), {9}},
        {in("Randomizer", presets(4)) + in("Randomizer Multi", ""), {0, 4}},
    };
    for (const auto& [content, results] : cases) {
        folder.Write(FileName, "<r>" + content + "</r>");
        NumberOwner owner;
        NyPresetManager manager(owner, "Test");
        std::set<int> found;
        // Many tries, because the last row has two possible results, 0 and 4, and both have to
        // turn up.
        for (int i = 0; i < 50; ++i) {
            // Values of presets start at 0, so -1 shows that none was loaded. That has to go
            // together with a result of 0.
            owner.value = -1;
            const int result = manager.RandomizeFromPresets();
            EXPECT_EQ(owner.value >= 0, result > 0);
            found.insert(result);
        }
        EXPECT_EQ(found, results) << content;
    }
}

TEST_F(PresetsTest, StepsOfTheAudioThreadAreTakenElsewhere)
{
    struct WaitingOwner : NumberOwner {
        bool LoadPreset(NyXmlItem& preset, NyObject* control) override
        {
            const NyLockGuard guard(settings);
            NumberOwner::LoadPreset(preset, control);
            // Signals while settings is still held, so the test has to take that lock as well
            // before it reads the value.
            loaded.Unlock();
            return true;
        }
        NyLock settings;
        NySemaphore loaded;
    };
    for (const int value : {0, 1, 2})
        Append(value);
    WaitingOwner owner;
    NyPresetManager manager(owner, "Test");
    PresetStepThread steps(manager);
    {
        // Held as by an audio block in progress. LoadPreset needs the same lock, so a request that
        // loaded the preset by itself would get stuck here; it may only wake the other thread.
        const NyLockGuard audioBlock(owner.settings);
        const AllocationCounter allocations;
        steps.RequestStep(-1);
        EXPECT_EQ(allocations.Count(), 0);
    }
    EXPECT_TRUE(owner.loaded.Lock(10000));
    // Declared after steps and so released before steps is destroyed, which leaves its thread free
    // to finish.
    const NyLockGuard guard(owner.settings);
    EXPECT_EQ(owner.value, 2);
}
