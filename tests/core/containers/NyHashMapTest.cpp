/*
 * Checks the hash map with text keys, which match without regard to case, and with number keys,
 * whose walk follows the buckets.
 */
#include "core/containers/NyHashMap.h"

#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

TEST(NyHashMap, FindsEveryKeyAmongManyWithoutCase)
{
    NyStringMap<int> numbers;
    for (int i = 0; i < 500; ++i)
        numbers.Insert("Band " + NyString::FromInt64(i), i);
    ASSERT_EQ(numbers.Count(), 500);
    for (int i = 0; i < 500; ++i) {
        const int* found = numbers.Find("BAND " + NyString::FromInt64(i));
        ASSERT_TRUE(found) << i;
        EXPECT_EQ(*found, i);
    }
    EXPECT_FALSE(numbers.Find("Band 500"));
    numbers.Clear();
    EXPECT_FALSE(numbers.Find("Band 1"));
}

TEST(NyHashMap, NumbersAreKeysTooAndComeInBucketOrder)
{
    NyHashMap<int, std::unique_ptr<std::string>, 8> names;
    for (const int key : {17, -1, 9, 1, 2})
        names.Insert(key, std::make_unique<std::string>(std::to_string(key)));
    EXPECT_EQ(**names.Find(-1), "-1");

    std::string order;
    names.ForEach([&](const auto& entry) { order += *entry.value + " "; });
    // With 8 buckets, 17, 9 and 1 share remainder 1 and come out newest first, then 2 from the
    // next bucket, and -1 last.
    EXPECT_EQ(order, "1 9 17 2 -1 ");
}
