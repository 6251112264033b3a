#include "core/NyRandom.h"

#include <gtest/gtest.h>

// Stored presets and noise depend on the sequence.
TEST(NyRandom, KeepsItsSequence)
{
    NyRandomSequence<unsigned> random(0);
    for (const unsigned expected : {38u, 7719u, 21238u, 2437u, 8855u, 11797u})
        EXPECT_EQ(random.Next() >> 16 & 0x7FFF, expected);
}
