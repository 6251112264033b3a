/*
 * Checks the lists: how storage grows and shrinks, which indexes are clamped or refused, what
 * happens when a list is handed to itself, and who owns the objects in an object list. Names are
 * sorted and found without regard to case.
 */
#include "core/NyList.h"

#include "core/NyStringList.h"
#include "tests/support/NyStringPrinter.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(NyList, StorageFollowsTheCountBothWays)
{
    NyList<int> list;
    // Indexed by the count: the capacity is the next power of two, so 5 to 8 elements need 8 and
    // the ninth 16. Removing follows the same table.
    const int capacities[] = {0, 1, 2, 4, 4, 8, 8, 8, 8, 16};
    for (int count = 0; count < 10; ++count) {
        EXPECT_EQ(list.Capacity(), capacities[count]);
        list.Append(count);
    }
    for (int count = 9; count >= 0; --count) {
        list.RemoveAt(0);
        EXPECT_EQ(list.Capacity(), capacities[count]);
    }
}

TEST(NyList, IndexesAreClampedOrRefused)
{
    NyList<int> list{1, 2, 3};
    // Positions for inserting and moving are clamped to the list, whereas removing outside it
    // throws. Truncate with a count above the present one changes nothing, and a negative count
    // empties the list.
    EXPECT_EQ(list.Insert(-5, 0), 0);
    EXPECT_EQ(list.Insert(99, 4), 4);
    list.Move(0, 99);
    EXPECT_THAT(list, ElementsAre(1, 2, 3, 4, 0));
    list.Move(4, 1);
    EXPECT_THAT(list, ElementsAre(1, 0, 2, 3, 4));
    EXPECT_THROW(list.RemoveAt(-1), NyException);
    EXPECT_THROW(list.RemoveAt(5), NyException);
    list.Truncate(9);
    EXPECT_EQ(list.Count(), 5);
    list.Truncate(-3);
    EXPECT_TRUE(list.IsEmpty());
}

TEST(NyList, AListMayBeGivenToItself)
{
    NyStringList list{"a", "b"};
    // The argument refers to an element in the list's own storage, which may move while the list
    // grows. The copy must come from the old value.
    list.Append(list[0]);
    list.AppendCopies(3, list[1]);
    list.Insert(0, list[1]);
    list = *&list;
    list.MoveAllTo(list);
    EXPECT_EQ(list, (NyStringList{"b", "a", "b", "a", "b", "b", "b"}));
}

TEST(NyList, MovingAllHandsOverTheStorage)
{
    NyStringList source{"a", "b", "c"};
    const NyString* storage = source.begin();
    NyStringList target;
    // An empty target takes over the storage itself; one with elements gets the others appended.
    source.MoveAllTo(target);
    EXPECT_EQ(target.begin(), storage);
    EXPECT_EQ(source.Capacity(), 0);

    NyStringList more{"d"};
    more.MoveAllTo(target);
    EXPECT_EQ(target, (NyStringList{"a", "b", "c", "d"}));
}

TEST(NyObjectList, DeletesWhatItOwnsAndHandsOverWhatIsTaken)
{
    struct Item {
        NyString name;
        int* alive;
        Item(NyString itemName, int* counter)
            : name(std::move(itemName))
            , alive(counter)
        {
            ++*alive;
        }
        ~Item() { --*alive; }
    };
    // Declared before the list and the taken item, as their destructors count it down.
    int alive = 0;
    NyObjectList<Item> list;
    for (const char* name : {"b", "C", "a"})
        list.InsertSorted(std::make_unique<Item>(NyString::FromConstant(name), &alive));
    ASSERT_EQ(list.BinarySearch("c"), 2);

    // The order is a, b, C. Taking a keeps it alive, while removing b deletes it, so C and a
    // remain.
    const std::unique_ptr<Item> taken = list.Take(0);
    list.RemoveAt(0);
    EXPECT_EQ(alive, 2);
    list.Clear();
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(taken->name, "a");
}

TEST(NyStringList, ANewNameGoesBeforeItsEquals)
{
    NyStringList list{"ABC", "x"};
    EXPECT_EQ(list.InsertSorted("abc"), 0);
    EXPECT_EQ(list.Find("X"), 2);
    EXPECT_EQ(list.BinarySearch("y"), -1);
    EXPECT_EQ(list.Join(", "), "abc, ABC, x");
}
