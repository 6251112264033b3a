/*
 * Loads states into a plug-in with one gain parameter and checks them by saving again, by reading
 * its records or by processing audio. Load takes XML as text, Save gives it back in the same
 * notation, and SaveState carries it from one plug-in to another in the form a host gets. The
 * tests go from complete states through presets and older notations to surround, broken documents
 * and values out of range. One of them saves on a second thread while audio is running.
 */
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"

#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"
#include "plugin/PluginConfiguration.h"
#include "tests/support/GUIThread.h"
#include "tests/support/GainEffect.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

using Plugin = NyAudioEffectPluginToAudioPluginAdapter;

class PluginStateTest : public testing::Test {
protected:
    SettingsFolder folder;
};

// The length goes along with the bytes, so the state needs no zero at its end.
void Load(NyAudioPlugin& plugin, std::string_view state)
{
    plugin.LoadState({reinterpret_cast<const std::uint8_t*>(state.data()), state.size()});
}

// The document, in a form that is easy to write down here.
std::string Save(NyAudioPlugin& plugin)
{
    NyXmlItem settings("settings");
    plugin.Store({true, settings});
    NyMemoryStream stream;
    settings.WriteDocument(stream, NyXmlLayout::Compact);
    std::string text(stream.GetSharedBuffer().Text());
    // What stands before the root element, such as the XML declaration, is cut off. Line breaks go
    // and double quotes become single ones, so that the text can be compared with a literal.
    // Attributes must therefore stand in a literal in the order in which they are written.
    text.erase(0, text.find("<settings"));
    std::erase(text, '\n');
    std::replace(text.begin(), text.end(), '"', '\'');
    return text;
}

} // namespace

TEST_F(PluginStateTest, OnlyWhatIsUnusualIsWritten)
{
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    const std::string fresh = Save(plugin);
    // MaxLFOBlockSize is written here, but not after the next state, which lacks it: the value of
    // a fresh plug-in is not the one that a missing attribute stands for.
    EXPECT_EQ(fresh,
        "<settings ChannelMode='L+R' CurrentPresetIndex='-1' "
        "MaxLFOBlockSize='32' parameterGain='0' "
        "Version='461312'><PreviousNextPresetController/><Controllers/>"
        "<NoteControllers/></settings>");

    // What a state lacks is read as usual; but these were not usual.
    constexpr char full[] =
        "<settings Bypass='1' ChannelMode='M+S' ControllersEnabled='1' "
        "CurrentPresetIndex='5' NoteControllersEnabled='1' parameterGain='-6' Version='461000'>"
        "<PreviousNextPresetController Channel='3' Controller='130' Enabled='1'/>"
        "<Controllers>"
        "<Controller0 Enabled='1' FullRange='2' ParameterName=''/>"
        "<Controller31 Channel='16' Controller='129' Enabled='1' FullRange='4' Invert='1' MaxValue='0.75' "
        "ParameterName='Gain' Range='0.5' Value='0.123456789012'/></Controllers>"
        "<NoteControllers><NoteController3 Channel='1' Enabled='1' MaxValue='0.5' Mode='Switch (all "
        "octaves)' "
        "Note='50' ParameterName='Gone' Value='0.25'/></NoteControllers></settings>";
    Load(plugin, full);
    EXPECT_EQ(Save(plugin), full);
    // Names are looked up in the plug-in's parameters: Gain is the first, and Gone is none of
    // them. The name itself is kept, so the assignment is saved again as it came.
    EXPECT_EQ(plugin.controllers.records[31].parameterIndex, 0);
    EXPECT_EQ(plugin.controllers.noteRecords[3].parameterIndex, -1);

    // Another plug-in becomes the same, and an old state takes back all that it doesn't name, but for the
    // targets of MIDI.
    Plugin other("Gain", "Veltrane", GainEffect::Factory);
    other.LoadState(plugin.SaveState().Bytes());
    EXPECT_EQ(Save(other), full);
    // Bypass, the gain and the switches of the controllers return to their usual values, while
    // channel mode and preset index stay. The version is part of the state too: 461000 came back
    // as it was loaded, and a state without one leaves 328448.
    Load(other, "<settings/>");
    EXPECT_EQ(Save(other),
        "<settings ChannelMode='M+S' CurrentPresetIndex='5' "
        "parameterGain='0' Version='328448'><PreviousNextPresetController/><Controllers>"
        "<Controller31 Channel='16' Controller='129' FullRange='4' Invert='1' MaxValue='0.75' "
        "ParameterName='Gain' Range='0.5' Value='0.123456789012'/></Controllers>"
        "<NoteControllers><NoteController3 Channel='1' MaxValue='0.5' Mode='Switch (all octaves)' "
        "Note='50' ParameterName='Gone' Value='0.25'/></NoteControllers></settings>");
}

TEST_F(PluginStateTest, AssignmentsThatAreOffAreSavedAndAPresetWithoutMIDILeavesThemAll)
{
    // Controller4 has no Enabled and is off, yet it has a target and must survive the way through
    // SaveState.
    constexpr char assignments[] = "<Controllers><Controller4 Controller='74' FullRange='2' "
                                   "ParameterName='Gain'/><Controller7 Enabled='1' FullRange='2' "
                                   "ParameterName='Gain'/></Controllers><NoteControllers/>";
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    Load(plugin, "<settings>" + std::string(assignments) + "</settings>");
    Plugin restored("Gain", "Veltrane", GainEffect::Factory);
    restored.LoadState(plugin.SaveState().Bytes());
    EXPECT_NE(Save(restored).find(assignments), std::string::npos) << Save(restored);

    // Each preset sets the gain to 3, which shows that it was loaded even where the assignments
    // stay.
    const auto loadPreset = [&](const NyString& list, const NyString& record, int enabled,
                                const NyString& target) {
        NyXmlItem preset("settings");
        preset.SetAttribute("parameterGain", 3);
        NyXmlItem& item = preset.AddSubItem(list).AddSubItem(record);
        item.SetAttribute("Enabled", enabled);
        item.SetAttribute("ParameterName", target);
        plugin.LoadPreset(preset, nullptr);
        EXPECT_NE(Save(plugin).find("parameterGain='3'"), std::string::npos);
    };
    // A record that is off doesn't make this a preset with MIDI, though it names a target.
    loadPreset("Controllers", "Controller4", 0, "Gone");
    loadPreset("Controllers", "Controller4", 1, "");
    EXPECT_NE(Save(plugin).find(assignments), std::string::npos) << Save(plugin);
    // An enabled record with a target does, even if the target is no parameter of this plug-in.
    // The preset then replaces the assignments of both lists: Controller7 goes off although only a
    // note controller is named.
    loadPreset("NoteControllers", "NoteController0", 1, "Gone");
    EXPECT_EQ(plugin.controllers.records[7].enabled.GetNormalised(), 0) << "this one was made with MIDI";
    EXPECT_EQ(plugin.controllers.noteRecords[0].enabled.GetNormalised(), 1);
}

TEST_F(PluginStateTest, StatesOfOtherVersionsKeepTheirMeaning)
{
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    const auto loadNoteController = [&](std::string_view attributes) {
        Load(plugin,
            "<settings><NoteControllers><NoteController0 Enabled='1' " + std::string(attributes)
                + "/></NoteControllers></settings>");
        return NyNoteControllerMode{plugin.controllers.noteRecords[0].mode};
    };
    // A missing mode and an unknown one differ: the first means Logarithmic, the second Linear.
    // Where the attribute Logarithmic is present as well, its 0 overrules the mode Switch.
    EXPECT_EQ(loadNoteController(""), NyNoteControllerMode::Logarithmic);
    EXPECT_EQ(loadNoteController("Mode='ON/OFF'"), NyNoteControllerMode::OnOff);
    EXPECT_EQ(loadNoteController("Mode='Loud'"), NyNoteControllerMode::Linear);
    EXPECT_EQ(loadNoteController("Mode='Switch' Logarithmic='0'"), NyNoteControllerMode::Linear);

    constexpr char surround[] = "<settings EnableSurroundProcessing='1'/>";
    Load(plugin, surround);
    EXPECT_EQ(plugin.ChannelModeInUse(), ChannelMode::LeftAndRight) << "there are only two channels";

    // The setting has to be on before the plug-in is made, which then starts with 8 inputs.
    PluginConfiguration::Surround.Set(true);
    Plugin wide("Gain", "Veltrane", GainEffect::Factory);
    EXPECT_EQ(wide.channels.inputs.Count(), 8);
    Load(wide, surround);
    EXPECT_EQ(wide.ChannelModeInUse(), ChannelMode::Surround);
    // One digit stands for each channel, and channels beyond the end of the text are on: 101
    // becomes 10111111.
    constexpr char withoutSecond[] = "<settings ChannelMode='7.1' SurroundChannelsEnable='101'/>";
    Load(wide, withoutSecond);
    EXPECT_NE(Save(wide).find("SurroundChannelsEnable='10111111'"), std::string::npos);

    // What was saved where surround is off brings it back.
    Load(plugin, withoutSecond);
    // Without this step the plug-in would still be in surround from the state before, and the
    // check below would prove nothing.
    Load(wide, "<settings ChannelMode='L+R'/>");
    wide.LoadState(plugin.SaveState().Bytes());
    EXPECT_EQ(wide.ChannelModeInUse(), ChannelMode::Surround);
    EXPECT_NE(Save(wide).find("SurroundChannelsEnable='10111111'"), std::string::npos);
}

TEST_F(PluginStateTest, SurroundComesBackInHostsThatNameTheirChannelsLater)
{
    PluginConfiguration::Surround.Set(true);
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    // The state arrives while there are only two channels. Its surround mode can't be used yet but
    // has to be remembered until the host reports eight.
    plugin.SetChannelCounts(2, 2);
    Load(plugin, "<settings ChannelMode='7.1' SurroundChannelsEnable='01' parameterGain='20'/>");
    const auto process = [&] {
        // One sample for each of eight channels, processed in place. A gain of 20 dB is a factor
        // of 10 and turns 0.1 into 1.
        float samples[] = {0.1f, 0.1f, 0.1f, 0.1f, 0.1f, 0.1f, 0.1f, 0.1f};
        float* channels[8];
        std::ranges::transform(samples, channels, [](float& sample) { return &sample; });
        plugin.ProcessAudio(channels, channels, 1, true);
        return std::pair(samples[0], samples[1]);
    };
    EXPECT_EQ(process(), std::pair(1.0f, 1.0f)) << "two channels are no surround";
    plugin.SetChannelCounts(8, 8);
    // The first digit of 01 turns the first channel off, so it passes unchanged while the second
    // gets the gain.
    EXPECT_EQ(process(), std::pair(0.1f, 1.0f));
}

TEST_F(PluginStateTest, AStateThatBreaksOffOrSwellsChangesNothing)
{
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    const std::string fresh = Save(plugin);
    const auto loadWith = [&](int count, std::string_view element) {
        std::string state = "<settings parameterGain='20'>";
        for (int i = 0; i < count; ++i)
            state += element;
        Load(plugin, state + "</settings>");
    };
    // The gain stands before the place where the text breaks off. It must not be taken over, so a
    // state has to be read to its end before it changes the plug-in.
    EXPECT_THROW(Load(plugin, "<settings parameterGain='3'><Controllers>"), NyException);
    EXPECT_THROW(loadWith(2'000'000, "<a/>"), NyException);
    EXPECT_EQ(Save(plugin), fresh);

    constexpr int DrawnPoints = 8 * 200 * 150; // of 200 envelopes in each slot
    // The limit on elements must leave room for large states that are genuine: 240,000 points are
    // accepted, 2,000,000 elements are not.
    loadWith(DrawnPoints, "<Point x='0.25' y='0.5' c='0.1' Flags='12'/>");
    // Parameters are counted from 0 to 1 here, and 20 dB is the top of the range.
    EXPECT_EQ(plugin.GetParameter(0), 1);
}

TEST_F(PluginStateTest, ValuesOutsideTheirRangeDoNoHarm)
{
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    // 1e999 is too large for a double, and the block size too large for 32 bits. The note is the
    // lowest 32-bit integer: its distance from the note 127 played below would be 2147483775,
    // which an int can't hold.
    Load(plugin,
        "<settings MaxLFOBlockSize='-99999999999' parameterGain='1e999' ControllersEnabled='1' "
        "NoteControllersEnabled='1'><Controllers><Controller0 Enabled='1' Value='-1e999' MaxValue='nan' "
        "Range='7' FullRange='77' Channel='0' Controller='1' ParameterName='Gain'/></Controllers>"
        "<NoteControllers><NoteController0 Enabled='1' Mode='Switch (all octaves)' Note='-2147483648' "
        "ParameterName='Gain'/></NoteControllers></settings>");
    EXPECT_EQ(plugin.GetParameter(0), 1);
    // A control change of controller 1 and a note on, both with the value 127, reach the plug-in
    // while its assignments hold such values.
    constexpr std::uint8_t controller[] = {0xB0, 1, 127};
    constexpr std::uint8_t note[] = {0x90, 127, 127};
    plugin.ProcessMIDIEvent(0, controller);
    plugin.ProcessMIDIEvent(0, note);
    std::vector<float> samples(600, 0.5f);
    // One vector serves as two channels of 300 samples. Index 299 is the end of the first, where a
    // value that is not finite would still show if it had spread through the block.
    float* channels[] = {samples.data(), samples.data() + 300};
    plugin.ProcessAudio(channels, channels, 300, true);
    EXPECT_TRUE(std::isfinite(samples[299]));
}

TEST_F(PluginStateTest, SavingNeverKeepsABlockFromTheEffect)
{
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    Load(plugin, "<settings parameterGain='20'/>");
    std::atomic<bool> isPlaying = true;
    std::thread saver([&] {
        while (isPlaying)
            EXPECT_NE(Save(plugin).find("parameterGain='20'"), std::string::npos);
    });
    // The audio stays on this thread while the other saves without a pause. A block that was
    // passed through because the state was in use would leave 0.1 in its last sample instead of 1.
    for (int block = 0; block < 3000; ++block) {
        float samples[2][64];
        std::fill_n(samples[0], 128, 0.1f);
        float* channels[] = {samples[0], samples[1]};
        plugin.ProcessAudio(channels, channels, 64, true);
        ASSERT_NEAR(samples[1][63], 1, 1e-6) << block;
    }
    // The flag has to fall before join, which otherwise would wait for a loop that doesn't end.
    isPlaying = false;
    saver.join();
}

TEST_F(PluginStateTest, NumbersAreBroughtIntoTheirRanges)
{
    Plugin plugin("Gain", "Veltrane", GainEffect::Factory);
    Load(plugin,
        "<settings MaxLFOBlockSize='-7'><PreviousNextPresetController Controller='900'/>"
        "<Controllers><Controller0 Enabled='1' Channel='99' Controller='5000' FullRange='77'/></Controllers>"
        "<NoteControllers><NoteController0 Enabled='1' Note='-500'/></NoteControllers></settings>");
    const std::string saved = Save(plugin);
    // Numbers too high or too low go to the nearest end of the range: controllers 900 and 5000
    // become 131, channel 99 becomes 16, FullRange 77 becomes 4 and note -500 becomes 0.
    for (const char* const part : {"<PreviousNextPresetController Controller='131'/>",
             "<Controller0 Channel='16' Controller='131' Enabled='1' FullRange='4'", "Note='0'"})
        EXPECT_NE(saved.find(part), saved.npos) << saved;
    // The block size ends at the value that is left out when saving.
    EXPECT_EQ(saved.find("MaxLFOBlockSize"), saved.npos);
}
