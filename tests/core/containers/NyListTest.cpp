/*
 * Checks the list, its owning and text variants, and two small helpers. The broad tests compare
 * against a model: random changes go to a list and a std::vector alike, and random sorts are
 * compared with std::sort. The others pin down single rules, such as how capacity follows the
 * count, what happens to an index out of range, and who owns an item after it is taken. Several
 * hand a list something that lies in its own storage, where an early release would leave a
 * dangling reference.
 */
#include "core/containers/NyList.h"

#include "core/containers/NyCellTable.h"
#include "core/containers/NyPointerHolder.h"
#include "core/text/NyStringList.h"
#include "tests/support/NyStringPrinter.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <climits>
#include <random>
#include <string>
#include <vector>

using testing::ElementsAre;

namespace {

// Changes a list and a vector of these values in the same ways.
template <class T>
void CompareWithVector(const std::vector<T>& values)
{
    NyList<T> list;
    std::vector<T> expected;
    // The fixed seed repeats the same steps in each run, so the step number in a failure message
    // is enough to find it again.
    std::mt19937 random(1);
    for (int step = 0; step < 5000; ++step) {
        const T& item = values[random() % values.size()];
        const int count = list.Count();
        // The index may equal the count, which is valid for inserting at the end; the cases that
        // need an existing item check for it first.
        const int index = static_cast<int>(random() % static_cast<unsigned>(count + 1));
        const auto place = expected.begin() + index;
        switch (random() % 6) {
        case 0:
        case 1:
            list.Insert(index, item);
            expected.insert(place, item);
            break;
        case 2:
            list.AppendCopies(2, item);
            expected.insert(expected.end(), 2, item);
            break;
        case 3:
            if (index < count) {
                ASSERT_EQ(list.Take(index), *place);
                expected.erase(place);
            }
            break;
        case 4:
            // Cutting only in the upper half keeps more than half of the items, so the list can
            // still grow long over the steps.
            if (index > count / 2) {
                list.Truncate(index);
                expected.erase(place, expected.end());
            }
            break;
        case 5:
            if (index < count) {
                list.Move(index, 0);
                // Brings one item to the front and shifts the ones before it: with index 2, a b c
                // becomes c a b, as Move(2, 0) must do.
                std::rotate(expected.begin(), place, place + 1);
            }
            break;
        }
        ASSERT_TRUE(std::equal(list.begin(), list.end(), expected.begin(), expected.end()))
            << "step " << step;
    }
}

} // namespace

TEST(NyList, ChangesLikeAVectorWhateverItHolds)
{
    CompareWithVector<int>({1, 2, 3});
    CompareWithVector<NyString>({"a", u"a text in a buffer"});
    const auto object = std::make_shared<int>(1);
    CompareWithVector<std::shared_ptr<int>>({object, nullptr});
    // The list, the vector and the argument are gone by now, so a higher count would mean that the
    // list left a copy undestroyed.
    EXPECT_EQ(object.use_count(), 1);
}

TEST(NyList, StorageFollowsTheCountBothWays)
{
    NyList<int> list;
    // Indexed by the number of items held: 5 items need room for 8, and the ninth raises it to 16.
    // The second loop reads the same table backwards, so removal must shrink the storage at the
    // same counts.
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
    // Insert returns the index really used: -5 becomes 0, and 99 becomes 4, the end of the four
    // items then present. RemoveAt does not clamp but throws, even for 5, which equals the count.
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
    // The argument refers into the list's own storage, which growing replaces, so the value has to
    // outlive the old block. The steps give a b a, then a b a b b b, then b in front; assigning or
    // moving the list to itself must change nothing.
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
    source.MoveAllTo(target);
    // An equal address shows that an empty target takes over the block itself instead of copying
    // items. A target that has items keeps them in front and gets the new ones behind.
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
    int alive = 0;
    NyObjectList<Item> list;
    for (const char* name : {"b", "C", "a"})
        list.InsertSorted(std::make_unique<Item>(NyString::FromConstant(name), &alive));
    // Sorting ignores case, so the order is a, b, C and "c" is found at 2.
    ASSERT_EQ(list.BinarySearch("c"), 2);

    // The taken item now belongs to the caller. Removing "b" leaves two alive, and clearing the
    // list leaves just this one.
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
    // "abc" equals "ABC" without case and goes in front of it, so a later Find for either spelling
    // gives 0 and "x" moves to 2.
    EXPECT_EQ(list.InsertSorted("abc"), 0);
    EXPECT_EQ(list.Find("Abc"), 0);
    EXPECT_EQ(list.Find("X"), 2);
    EXPECT_EQ(list.Find("y"), -1);
    EXPECT_EQ(list.BinarySearch("y"), -1);
    EXPECT_EQ(list.Join(", "), "abc, ABC, x");
    list = {"x", "B", "a"};
    list.Sort();
    EXPECT_EQ(list, (NyStringList{"a", "B", "x"}));
}

TEST(NyList, SortsWhateverTheOrderAndTheNumberOfEquals)
{
    const auto compare = [](int a, int b) { return a < b ? -1 : a > b; };
    std::mt19937 random(1);
    for (int round = 0; round < 3000; ++round) {
        const int count = static_cast<int>(random() % 60);
        const int values = 1 + static_cast<int>(random() % 50);
        NyList<int> list;
        for (int i = 0; i < count; ++i)
            list.Append(static_cast<int>(random()) % values);
        std::vector<int> expected(list.begin(), list.end());
        const int first = count / 4;
        std::sort(expected.begin() + first, expected.end());
        // Both bounds are inclusive. An empty list gives 0 and -1, which must sort nothing, and
        // the first quarter has to stay as it was, since the whole list is compared.
        list.Sort(first, count - 1, compare);
        ASSERT_TRUE(std::equal(list.begin(), list.end(), expected.begin())) << "round " << round;
    }
}

TEST(NyList, SortingByAKeyKeepsTheOrderOfEquals)
{
    struct Adapter {
        int order;
        char id;
    };
    // The extreme keys would overflow if they were compared by subtraction. 'b' and 'd' share key
    // 1 and must keep that order.
    Adapter adapters[] = {{3, 'a'}, {1, 'b'}, {2, 'c'}, {1, 'd'}, {INT_MIN, 'e'}, {INT_MAX, 'f'}};
    NyList<Adapter*> list;
    for (Adapter& adapter : adapters)
        list.Append(&adapter);
    list.SortBy(&Adapter::order);
    std::string ids;
    for (const Adapter* adapter : list)
        ids += adapter->id;
    EXPECT_EQ(ids, "ebdcaf");
}

TEST(NyList, ATreeMayTakeThePlaceOfItsParent)
{
    struct Node {
        NyString name;
        NyList<Node> children;
    };
    NyList<Node> nodes{{"a", {{"b", {{"c", {}}}}}}};
    // The source lives inside the item that the assignment destroys, so its content must be
    // secured before the old items go. The move below has the same need.
    nodes = nodes[0].children;
    EXPECT_EQ(nodes[0].name, "b");
    nodes = std::move(nodes[0].children);
    EXPECT_EQ(nodes[0].name, "c");
}

TEST(NyCellTable, KeepsWhatStillFits)
{
    NyCellTable<int> table;
    table.Resize(2, 2);
    for (const int i : {0, 1, 2, 3})
        table.At(i % 2, i / 2) = i + 1;
    // Cells are addressed by column and row: column 0 holds 1 and 3, column 1 holds 2 and 4.
    // Dropping column 1 and adding it again must give 0 and not the old 2.
    table.Resize(1, 3);
    EXPECT_EQ(table.At(0, 0), 1);
    EXPECT_EQ(table.At(0, 1), 3);
    EXPECT_EQ(table.At(0, 2), 0);
    table.Resize(2, 1);
    EXPECT_EQ(table.At(1, 0), 0);
}

TEST(NyPointerHolder, DeletesOnlyWhatItOwns)
{
    const auto shared = std::make_shared<int>(1);
    NyPointerHolder<std::shared_ptr<int>> holder;
    holder.Own(std::make_unique<std::shared_ptr<int>>(shared));
    holder.Own(std::make_unique<std::shared_ptr<int>>(shared));
    // One count is the local pointer and one the object held, so owning the second object has
    // deleted the first.
    EXPECT_EQ(shared.use_count(), 2);
    holder.Reset();
    EXPECT_FALSE(holder);

    std::shared_ptr<int> other = shared;
    holder.Borrow(&other);
    holder.Reset();
    // Reset deletes and forgets an owned object, but a borrowed one stays set.
    EXPECT_EQ(holder.Get(), &other);
}
