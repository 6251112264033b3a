#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>

// What all torments share.

constexpr int LongestBlock = 4096;
constexpr int Channels = 2;             // that are played
using Pointers = std::array<float*, 8>; // as many as a plug-in may have; the others are null

using Clock = std::chrono::steady_clock;
using Random = std::minstd_rand;

// Says each kind of failure once.
class Verdict {
public:
    void Expect(bool isRight, const char* expectation)
    {
        if (!isRight && failures++ < 10)
            std::fprintf(stderr, "Expected that %s.\n", expectation);
    }
    bool IsGood() const { return failures == 0; }

private:
    std::atomic<int> failures{0};
};

// Audio of one block, and the pointers to it that the host gives.
class Block {
public:
    void Fill(Random& random)
    {
        constexpr std::array<int, 5> UsualLengths = {0, 1, 64, 1024, LongestBlock};
        const bool isUsual = random() % 2 == 0;
        count = isUsual ? UsualLengths[random() % UsualLengths.size()]
                        : static_cast<int>(random() % (LongestBlock + 1));
        const bool isInPlace = random() % 2 == 0;
        for (std::size_t i = 0; i < Channels; ++i) {
            std::generate_n(
                sent[i].begin(), count, [&] { return static_cast<float>(random() % 2001) - 1000; });
            given[i] = sent[i];
            inputs[i] = random() % 16 ? given[i].data() : nullptr;
            outputs[i] = random() % 16 ? isInPlace ? given[i].data() : received[i].data() : nullptr;
        }
    }
    // The first channel decides whether there is a signal at all.
    bool IsUnchanged(bool invertsRight = false) const
    {
        for (std::size_t i = 0; i < Channels; ++i) {
            const float sign = invertsRight && i == 1 ? -1 : 1;
            const auto isExpected = [sign](float out, float in) { return IsSame(out, sign * in); };
            if (inputs[0] && inputs[i] && outputs[i]
                && !std::equal(outputs[i], outputs[i] + count, sent[i].begin(), isExpected))
                return false;
        }
        return true;
    }

    int count = 0;
    Pointers inputs{};
    Pointers outputs{};

private:
    using Samples = std::array<std::array<float, LongestBlock>, Channels>;

    // Silence leaves as the smallest of signals.
    static bool IsSame(float a, float b) { return std::abs(a - b) < 1e-14f; }

    Samples sent{};
    Samples given{};
    Samples received{};
};

// Of this process: "task" for its threads, "fd" for its descriptors.
inline int CountOwn(const std::string& what)
{
    using Entries = std::filesystem::directory_iterator;
    return static_cast<int>(std::distance(Entries("/proc/self/" + what), Entries()));
}

inline bool IsMapped(const std::string& library)
{
    const std::string file = std::filesystem::path(library).filename();
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);) {
        if (line.ends_with(file))
            return true;
    }
    return false;
}
