/*
 * Checks rectangles, whose edges belong to them, and vectors with their text form.
 */
#include "core/NyRect.h"

#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

TEST(NyRect, EdgesBelongToIt)
{
    const NyRect rect{0, 0, 10, 10};
    EXPECT_TRUE(rect.Contains({0, 10}));
    EXPECT_TRUE(rect.Contains({10, 0}));
    EXPECT_FALSE(rect.Contains({11, 5}));
    EXPECT_FALSE(rect.Contains({5, -1}));
    EXPECT_EQ(rect.Width(), 11);

    NyRect result;
    EXPECT_TRUE(result.IsEmpty());
    EXPECT_EQ(result.Intersect(rect, {5, 5, 20, 20}), (NyRect{5, 5, 10, 10}));
    // The rectangles don't meet, so left 20 lies beyond right 10 and the result is empty. The next
    // line relies on that: uniting with an empty rectangle gives the other one, even when the
    // result is also an argument.
    EXPECT_EQ(result.Intersect(rect, {20, 0, 30, 10}), (NyRect{20, 0, 10, 10}));
    EXPECT_EQ(result.Unite(result, rect), rect);
    EXPECT_EQ(result.Unite(rect, {20, -5, 30, 5}), (NyRect{0, -5, 30, 10}));
}

TEST(NyVector2D, KnowsItsDirectionAndItsText)
{
    const auto unit = NyVector2DT<double>{3, 4}.Normalized();
    EXPECT_DOUBLE_EQ(unit.x, 0.6);
    EXPECT_DOUBLE_EQ(unit.y, 0.8);
    // A vector without length has no direction; it stays zero instead of being divided by zero.
    EXPECT_EQ(NyVector2DT<double>().Normalized(), NyVector2DT<double>());
    EXPECT_EQ((NyVector2DT<int>{800, -450}.ToString()), "800,-450");
    EXPECT_EQ(ParseVector2D<int>("800,-450"), (NyVector2DT<int>{800, -450}));
    EXPECT_EQ(ParseVector2D<double>("0.5;3"), (NyVector2DT<double>{0.5, 3}));
    // A missing second number becomes 0.
    EXPECT_EQ(ParseVector2D<int>("640"), (NyVector2DT<int>{640, 0}));
}
