/*
 * Plays the host to an AudioEffectX: requests go through the C dispatcher, and answers come back
 * as a return value and as text in the caller's buffer. Talkative gives some texts of 1000
 * characters, which the base class has to cut before they reach that buffer. The effect is not
 * deleted by the test but by its own answer to effClose.
 */
#include "platform/vst2/AudioEffectX.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

namespace {

class Talkative final : public AudioEffectX {
public:
    // The 2 is the number of parameters, so index 1 can be automated and index 2 cannot. The
    // destructor writes to the flag, which must therefore outlive the effect.
    explicit Talkative(bool& deletedFlag)
        : AudioEffectX(nullptr, 0, 2)
        , deleted(deletedFlag)
    {
    }
    ~Talkative() override { deleted = true; }

    void process(float**, float**, int) override { }
    void processReplacing(float**, float**, int) override { }
    int processEvents(const VstEvents&) override { return 1; }
    void setParameter(int, float) override { }
    float getParameter(int) override { return 0; }
    std::string getParameterName(int) override { return std::string(1000, 'n'); }
    std::string getParameterDisplay(int) override { return "12 dB"; }
    std::string getParameterLabel(int) override { return {}; }
    int getChunk(void**, bool) override { return 0; }
    int setChunk(const void*, int size, bool) override { return size; }
    bool getInputProperties(int, VstPinProperties&) override { return false; }
    bool getOutputProperties(int, VstPinProperties&) override { return false; }
    bool setSpeakerArrangement(const VstSpeakerArrangement*, const VstSpeakerArrangement*) override
    {
        return false;
    }
    bool getEffectName(std::string& name) override { return name = std::string(1000, 'e'), true; }
    // The comma sets the name before the refusal, and the test expects that none of it reaches the
    // host.
    bool getProductString(std::string& name) override { return name = "refused", false; }
    bool getVendorString(std::string& name) override { return name = std::string(1000, 'v'), true; }
    int canDo(const char*) override { return -1; }

private:
    bool& deleted;
};

std::intptr_t Call(AEffect* effect, std::int32_t opcode, std::int32_t index = 0, void* ptr = nullptr)
{
    return effect->dispatcher(effect, opcode, index, 0, ptr, 0);
}

} // namespace

TEST(AudioEffectX, TextsStayInsideWhatHostsGrant)
{
    bool deleted = false;
    AEffect* effect = (new Talkative(deleted))->getAeffect();
    // Lengths exclude the terminator: 31 characters fill 32 bytes, and 63 fill 64.
    const struct {
        std::int32_t opcode;
        std::size_t length;
        std::intptr_t answer;
    } cases[] = {
        {effGetParamName, 24, 0},
        {effGetParamDisplay, 5, 0},
        {effGetParamLabel, 0, 0},
        {effGetEffectName, 31, 1},
        {effGetVendorString, 63, 1},
        {effGetProductString, 0, 0},
    };
    for (const auto& [opcode, length, answer] : cases) {
        char text[256];
        std::memset(text, '?', sizeof text);
        EXPECT_EQ(Call(effect, opcode, 0, text), answer) << opcode;
        EXPECT_EQ(std::strlen(text), length) << opcode;
        // The terminator is at text[length], so the byte behind it must still hold the filler.
        EXPECT_EQ(text[length + 1], '?') << opcode;
    }
    EXPECT_EQ(Call(effect, effCanBeAutomated, 1), 1);
    EXPECT_EQ(Call(effect, effCanBeAutomated, 2), 0);
    EXPECT_EQ(Call(effect, 4711), 0);
    // This call deletes the effect, so it has to be the last one.
    EXPECT_EQ(Call(effect, effClose), 1);
    EXPECT_TRUE(deleted);
}
