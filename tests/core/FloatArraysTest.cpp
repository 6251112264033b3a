/*
 * Checks scaling and clamping of float arrays element by element.
 */
#include "core/FloatArrays.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

TEST(FloatArrays, EveryElementIsReachedAndNoneBehindTheEnd)
{
    // With 41 elements and counts up to 39, at least one lies behind the end. A count of -1 must
    // act like 0.
    for (int count = -1; count < 40; ++count) {
        std::vector<float> scaled(41);
        // The values run from -6 to 6, so both limits of the clamping are met.
        for (int i = 0; i <= 40; ++i)
            scaled[i] = 0.3f * static_cast<float>(i - 20);
        std::vector<float> clamped = scaled;
        const std::vector<float> before = scaled;
        ScaleFloatArray(scaled.data(), count, 0.7f);
        ClampFloatArray(clamped.data(), count, -1, 1);
        for (int i = 0; i <= 40; ++i) {
            EXPECT_EQ(scaled[i], i < count ? before[i] * 0.7f : before[i]);
            EXPECT_EQ(clamped[i], i < count ? std::clamp(before[i], -1.0f, 1.0f) : before[i]);
        }
    }
}
