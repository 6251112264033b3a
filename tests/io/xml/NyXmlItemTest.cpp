/*
 * Builds small trees in memory, changes them through NyXmlItem and compares their one-line Outline
 * with the expected text. Between them the tests fix the rules callers depend on: names match
 * without regard to case, attributes stay sorted, copies are independent, and iterators go on
 * after a removal. Lookups that fail are checked through the message that ErrorOf returns.
 */
#include "core/NyRandom.h"
#include "tests/io/xml/XmlOutline.h"
#include "tests/support/NyStringPrinter.h"

TEST(NyXmlItem, AttributesStaySortedAndKeepTheirFirstName)
{
    NyXmlItem item("item");
    item.SetAttribute("B", 1);
    item.SetAttribute("a", 2);
    // "b" finds the existing "B", so the value changes while the first spelling stays. Sorting
    // ignores case too: by character code "B" would come before "a".
    item.SetAttribute("b", 3);
    EXPECT_EQ(Outline(item), "item a=2 B=3");
    EXPECT_TRUE(item.DeleteAttribute("A"));
    EXPECT_FALSE(item.DeleteAttribute("A"));
    EXPECT_EQ(Outline(item), "item B=3");
}

TEST(NyXmlItem, NumbersHaveOneTextForm)
{
    NyXmlItem item;
    item.SetAttribute("double", 0.1);
    item.SetAttribute("float", 0.1f);
    item.SetAttribute("int", -5);
    item.SetAttribute("int64", std::int64_t{9000000000});
    item.SetAttribute("third", 1 / 3.0);
    item.SetAttribute("uint64", ~std::uint64_t{0});
    // The item has no name, so the outline begins with a space. A float gets six decimals, and the
    // double 1/3 is cut after twelve digits. The largest unsigned value would show as -1 if it
    // were taken as signed.
    EXPECT_EQ(Outline(item),
        " double=0.1 float=0.100000 int=-5 int64=9000000000 third=0.333333333333 "
        "uint64=18446744073709551615");
}

TEST(NyXmlItem, LookupsFindWithoutCaseAndSayWhatIsMissing)
{
    NyXmlItem root("root");
    root.AddSubItem("resource").SetAttribute("id", "One");
    root.AddSubItem("Resource").SetAttribute("id", "Two");
    root.SetAttribute("Key", "value");

    EXPECT_EQ(root.GetAttribute("KEY", "default"), "value");
    EXPECT_EQ(root.GetAttribute("other", "default"), "default");
    // HasAttribute remembers what it found, and GetAttribute without arguments returns it. A
    // failed HasAttribute empties that memory, so the second call throws instead of giving the
    // older value. HasSubItem and GetSubItem work the same way.
    EXPECT_TRUE(root.HasAttribute("key"));
    EXPECT_EQ(root.GetAttribute(), "value");
    EXPECT_FALSE(root.HasAttribute("other"));
    EXPECT_EQ(ErrorOf([&] { root.GetAttribute(); }),
        "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    EXPECT_EQ(
        ErrorOf([&] { root.GetRequiredAttribute("other"); }), "Could not find required attribute (other).");

    // Item name, attribute name and value are all compared without case, so "two" finds the item
    // whose id is "Two".
    EXPECT_EQ(root.FindSubItemByAttribute("RESOURCE", "ID", "two"), root.children[1].get());
    EXPECT_EQ(root.FindSubItemByAttribute("resource", "id", "three"), nullptr);
    // Two items match, and the first is returned without adding a third.
    EXPECT_EQ(&root.GetOrAddSubItem("RESOURCE"), root.children[0].get());
    EXPECT_TRUE(root.HasSubItem("resource"));
    EXPECT_EQ(&root.GetSubItem(), root.children[0].get());
    EXPECT_FALSE(root.HasSubItem("none"));
    EXPECT_EQ(ErrorOf([&] { root.GetSubItem(); }),
        "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    EXPECT_EQ(ErrorOf([&] { root.GetRequiredSubItem("none"); }), "Could not find required subitem (none).");
}

TEST(NyXmlItem, CopyIsDeepAndMayComeFromWithin)
{
    NyXmlItem root("root");
    NyXmlItem& branch = root.AddSubItem("branch");
    branch.text = "text";
    branch.AddSubItem("leaf").SetAttribute("a", 1);

    NyXmlItem other("other");
    other.AddSubItem("old");
    other.CopyFrom(root);
    // Changing the source after the copy shows that the leaf was copied and is not shared: the
    // other tree still has a=1.
    branch.children[0]->SetAttribute("a", 2);
    EXPECT_EQ(Outline(other), "root[branch 'text'[leaf a=1]]");

    // The source contains the target. The copy has to be of the branch as it was before the call,
    // or it would take in its own growing result without end.
    branch.CopySubItems(root);
    EXPECT_EQ(Outline(root), "root[branch 'text'[leaf a=2][branch 'text'[leaf a=2]]]");
    // Here the source lies inside the tree being replaced, so it must be read completely before
    // the old children go.
    root.CopyFrom(branch);
    EXPECT_EQ(Outline(root), "branch 'text'[leaf a=2][branch 'text'[leaf a=2]]");
}

TEST(NyXmlItem, IteratorsWalkInOrderAndSurviveRemoval)
{
    NyXmlItem root("root");
    NyXmlItem& first = root.AddSubItem("a");
    first.AddSubItem("b").AddSubItem("c");
    root.AddSubItem("ab");
    root.AddSubItem("A");

    NyXmlItemIterator exact(root, "a");
    EXPECT_EQ(exact.Next(), &first);
    // The name must match as a whole but without case, so "ab" is passed over and "A" is found.
    EXPECT_EQ(exact.Next(), root.children[2].get());
    EXPECT_EQ(exact.Next(), nullptr);
    EXPECT_EQ(exact.Next(), nullptr);
    EXPECT_EQ(ErrorOf([&] { exact.GetItem(); }), "XML item iterator has not been initialized.");
    NyXmlItemIterator prefix(root, "a");
    int matches = 0;
    while (prefix.NextByPrefix())
        ++matches;
    EXPECT_EQ(matches, 3);

    std::string visited;
    NyXmlItemRecursiveIterator walk(root);
    while (const NyXmlItem* item = walk.Next()) {
        visited += item->name.ToUTF8String() + " ";
        if (item->name == "b")
            walk.RemoveCurrent();
    }
    EXPECT_EQ(visited, "a b ab A ");
    root.DeleteSubItemsNamed("a");
    EXPECT_EQ(Outline(root), "root[ab]");
}

// The expected trees follow from the first numbers of the sequence: their bits 16 to 18 decide.
TEST(NyXmlItem, RandomMixTakesItsChoicesFromTheSharedSequence)
{
    const auto mix = [](unsigned seed) {
        NyXmlItem own("own");
        own.text = "1";
        own.AddSubItem("x").SetAttribute("v", 1);
        own.AddSubItem("x").SetAttribute("v", 1);
        NyXmlItem other("other");
        other.text = "2";
        other.SetAttribute("p", 2);
        other.AddSubItem("x").SetAttribute("v", 2);
        other.AddSubItem("y").AddSubItem("lost");
        other.AddSubItem("X").SetAttribute("v", 3);
        // Restarting right before the mix makes the result depend on the seed alone, whatever used
        // the sequence earlier.
        NyRandom.Restart(seed);
        own.RandomMix(other, true);
        // Whatever the seed, both items named x without regard to case are gone from the other
        // tree, and "y" stays there with its child.
        EXPECT_EQ(Outline(other), "other p=2 '2'[y[lost]]");
        return Outline(own);
    };
    EXPECT_EQ(mix(1), "own '2'[x v=1][X v=3]");
    EXPECT_EQ(mix(2), "own '2'[x v=1][x v=1]");
    // Here "y" is added without its child "lost", and the second x keeps its own name while taking
    // v=3. With seed 1 that item came over with its name, as X.
    EXPECT_EQ(mix(8), "own p=2 '1'[x v=2][x v=3][y]");
}
