#pragma once

#include <utility>

// What a partition leaves to sort: everything up to `leftEnd`, and everything from `rightStart` on.
struct NySortParts {
    int leftEnd;
    int rightStart;
};

// Moves what is greater than the median of three samples behind the rest.
template <class T, class Compare>
NySortParts NyPartition(T* items, int first, int last, Compare& compare)
{
    int middle = first + (last - first) / 2;
    const auto order = [&](int a, int b) {
        if (compare(items[a], items[b]) > 0)
            std::swap(items[a], items[b]);
    };
    order(first, last);
    order(first, middle);
    order(middle, last);

    const auto compareToMiddle = [&](int index) { return compare(items[index], items[middle]); };
    int left = first;
    int right = last;
    while (true) {
        if (left < middle) {
            do
                ++left;
            while (left < middle && compareToMiddle(left) <= 0);
        }
        if (left >= middle) {
            do
                ++left;
            while (left <= last && compareToMiddle(left) <= 0);
        }
        do
            --right;
        while (right > middle && compareToMiddle(right) > 0);
        if (right < left)
            break;
        std::swap(items[left], items[right]);
        if (middle == right)
            middle = left;
    }

    // What equals the median is in its place already.
    ++right;
    if (right > middle) {
        do
            --right;
        while (right > middle && compareToMiddle(right) == 0);
    }
    if (right <= middle) {
        do
            --right;
        while (right > first && compareToMiddle(right) == 0);
    }
    return {right, left};
}

// Sorts items[first] to items[last]; `compare` gives a negative number, 0 or a positive one. Equal elements
// may change places, but a list always comes out in the same order.
template <class T, class Compare>
void NySort(T* items, int first, int last, Compare compare)
{
    constexpr int ShortRange = 8;
    while (last - first >= ShortRange - 1) {
        const auto [leftEnd, rightStart] = NyPartition(items, first, last, compare);
        if (leftEnd - first < last - rightStart) { // the shorter side first: the stack stays small
            NySort(items, first, leftEnd, compare);
            first = rightStart;
        } else {
            NySort(items, rightStart, last, compare);
            last = leftEnd;
        }
    }
    for (; last > first; --last) {
        int greatest = first;
        for (int i = first + 1; i <= last; ++i) {
            if (compare(items[i], items[greatest]) > 0)
                greatest = i;
        }
        std::swap(items[greatest], items[last]);
    }
}
