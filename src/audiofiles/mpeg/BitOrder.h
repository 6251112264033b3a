#pragma once

// Which bit of a number comes first, and which place in a byte is filled first.
enum class BitOrder { HighestFirst, LowestFirst };

// The place, counted from the lowest, of the bit that comes at an index among so many.
constexpr int GetBitPlace(BitOrder order, int index, int count)
{
    return order == BitOrder::HighestFirst ? count - 1 - index : index;
}
