/*
 * Gives tests a temporary folder, runs command-line programs in it to make sound files, and turns
 * what NyAudioSample loads into plain values for comparison. The helpers name files relative to
 * that folder, so Run enters it before each command.
 */
#pragma once

#include "audiofiles/NyAudioSample.h"
#include "core/NyException.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

// A folder in which programs that others wrote make files, and read them for comparison.
class AudioFilesTest : public testing::Test {
protected:
    // Input comes from /dev/null so that no program waits for an answer, and all output goes to a
    // log that is shown when the command fails.
    void Run(const std::string& command) const
    {
        const std::string line =
            "cd " + (folder / ".").string() + " && (" + command + ") </dev/null >log 2>&1";
        EXPECT_EQ(std::system(line.c_str()), 0) << command << '\n' << folder.Read("log");
    }

    // A second of tones, noise and clicks, different on each channel.
    void MakeSound(const std::string& name, int rate, int channels, const std::string& options = {}) const
    {
        // The backslashes reach ffmpeg, where they keep the commas inside mod and lt from ending
        // the filter.
        std::string signals;
        for (int i = 1; i <= channels; ++i)
            signals += (i > 1 ? "|" : "") + std::string("0.2*sin(2*PI*(300+900*t)*t)+0.1*sin(1000*t*")
                + std::to_string(i) + ")+(random(0)-0.5)*(0.02+0.9*lt(mod(t\\,0.21)\\,0.004))";
        Run("ffmpeg -y -f lavfi -i 'aevalsrc=" + signals + ":d=1:s=" + std::to_string(rate) + "' " + options
            + ' ' + name);
    }

    NyAudioSample Load(const std::string& name) const
    {
        NyAudioSample sample;
        sample.LoadFile(folder.Path(name), NyAudioSample::ExtensibleWav::Read);
        return sample;
    }

    // Only NyException is turned into text; any other exception leaves the function, so that a
    // test can notice it.
    std::string ErrorOfLoading(const std::string& name) const
    {
        try {
            NyAudioSample().LoadFile(folder.Path(name));
            return "no error";
        } catch (const NyException& error) {
            return error.message.ToUTF8String();
        }
    }

    // Takes the bytes in the machine's own order and drops an incomplete number at the end.
    template <class Number>
    std::vector<Number> ReadNumbers(const std::string& name) const
    {
        const std::string bytes = folder.Read(name);
        const auto* const numbers = reinterpret_cast<const Number*>(bytes.data());
        return {numbers, numbers + bytes.size() / sizeof(Number)};
    }

    static std::vector<float> Interleave(const NyAudioSample& sample)
    {
        std::vector<float> values;
        for (int i = 0; i < sample.SampleCount(); ++i) {
            for (int channel = 0; channel < sample.ChannelCount(); ++channel)
                values.push_back(sample.Channel(channel)[i]);
        }
        return values;
    }

    TemporaryFolder folder;
};
