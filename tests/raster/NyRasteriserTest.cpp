/*
 * Draws small scenes into bitmaps and compares the pixels. Fixed pictures pin down coverages, read
 * back from the alpha that Copy leaves behind, and maps of positions show which source pixel a
 * blit or stretch put where. Visits are counted by adding one to blue with AddAndOverflow. Random
 * polygons are held against plain references computed in the tests, and random calls with wild
 * coordinates must leave the pixels outside the clip alone. The random generators have fixed
 * seeds, so a failing round comes back on the next run.
 */
#include "raster/NyRasteriser.h"

#include "bitmaps/NyAlphaMask.h"
#include "tests/bitmaps/DrawnArea.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <numeric>
#include <optional>
#include <random>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

namespace {

using enum NyColorOp;
using Draw = std::function<void(NyRasteriser&)>;

// Its alpha is 255, and Copy scales that by the coverage, so the alpha of a pixel drawn this way
// is the coverage itself.
constexpr NyColor White = NyColor::FromARGB(0xFFFFFFFF);

// The coverage with which each pixel was drawn last. A dot is a pixel that was left alone.
std::string CoveragesOf(const NyBitmap& bitmap)
{
    std::ostringstream text;
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) {
            const NyColor pixel = bitmap.Row(y)[x];
            text << (x > 0 ? " " : "");
            // A pixel drawn with coverage 0 keeps white in its colour channels, so it differs from
            // an untouched one and prints as 0. The corners of the circle of radius 1 show this.
            if (pixel == NyColor())
                text << '.';
            else
                text << int{pixel.alpha};
        }
        text << '\n';
    }
    return text.str();
}

// Each drawing gets a bitmap of its own, so whatever isn't a dot in the text was put there by this
// one call.
std::string Coverages(NyVector2DT<int> size, const Draw& draw)
{
    NyBitmap bitmap(size);
    NyRasteriser rasteriser(bitmap);
    draw(rasteriser);
    return CoveragesOf(bitmap);
}

// With AddAndOverflow it counts how often a pixel is drawn.
constexpr NyColor One = NyColor::FromARGB(0x00000001);

// A picture whose pixels tell where they are: column in blue, row in green.
NyBitmap MakeMap(int width, int height)
{
    NyBitmap map({width, height});
    for (int y = 0; y < height; ++y) {
        // Red is 1 everywhere, so that the pixel at column 0 of row 0 still differs from an empty
        // one. Columns and rows have to fit into a channel, which ends at 255.
        for (int x = 0; x < width; ++x)
            map.Row(y)[x] = NyColor::FromRGB(1, y, x);
    }
    return map;
}

// Which pixels of the map a row shows: "column,row", or a dot.
std::string PlacesInRow(const NyBitmap& bitmap, int y)
{
    std::ostringstream text;
    for (int x = 0; x < bitmap.Width(); ++x) {
        const NyColor pixel = bitmap.Row(y)[x];
        text << (x > 0 ? " " : "");
        if (pixel.red == 0)
            text << '.';
        else
            text << int{pixel.blue} << ',' << int{pixel.green};
    }
    return text.str();
}

} // namespace

TEST(NyRasteriser, ShapesHaveTheirPixels)
{
    // The expected text has one line per row and a line break after the last row too, exactly as
    // CoveragesOf writes it.
    struct Case {
        const char* name;
        NyVector2DT<int> size;
        Draw draw;
        const char* coverages;
    };
    // In flat lines the two pixels of a column share 255, in steep ones the two pixels of a row.
    // From {0, 0} to {4, 1}, column 1 lies a quarter of the way down and splits into 191 and 64.
    const Case cases[] = {
        {"line", {5, 2},
            [](NyRasteriser& r) {
                r.Line({0, 0}, {4, 1}, White, Copy);
            },
            "255 191 128 64 .\n"
            ". 64 127 191 255\n"},
        {"line drawn backwards", {3, 2},
            [](NyRasteriser& r) {
                r.Line({2, 1}, {0, 0}, White, Copy);
            },
            "255 128 .\n"
            ". 127 255\n"},
        {"line that meets no pixel on its way", {8, 4},
            [](NyRasteriser& r) {
                r.Line({0, 0}, {7, 3}, White, Copy);
            },
            "255 146 36 . . . . .\n"
            ". 109 219 182 73 . . .\n"
            ". . . 73 182 219 109 .\n"
            ". . . . . 36 146 255\n"},
        {"steep line", {2, 5},
            [](NyRasteriser& r) {
                r.Line({1, 0}, {0, 4}, White, Copy);
            },
            ". 255\n"
            "64 191\n"
            "128 127\n"
            "191 64\n"
            "255 .\n"},
        {"diagonal", {3, 3},
            [](NyRasteriser& r) {
                r.Line({0, 2}, {2, 0}, White, Copy);
            },
            ". . 255\n"
            ". 255 .\n"
            "255 . .\n"},
        {"curve piece", {5, 2},
            [](NyRasteriser& r) {
                // Pieces advance in whole pixels from their start: 0, 1 and 2 are drawn, and 3
                // would lie beyond the end at 2.5.
                r.LineDouble({0, 0}, {2.5, 0}, White, Copy);
            },
            "255 255 255 . .\n"
            ". . . . .\n"},
        {"curve piece between pixels", {5, 2},
            [](NyRasteriser& r) {
                // The points 0.5, 1.5, 2.5 and 3.5 each lie half way between two columns and share
                // 255 as 128 and 127. Inner columns are touched twice and Copy keeps the last
                // value, so 127 remains only at the right end.
                r.LineDouble({3.5, 0}, {0.5, 0}, White, Copy);
            },
            "128 128 128 128 127\n"
            ". . . . .\n"},
        {"curve piece that leaves at once", {4, 2},
            [](NyRasteriser& r) {
                // Only the starting pixel lies inside the bitmap; the way to row 10 leaves it with
                // the next step.
                r.LineDouble({3, 1}, {-2, 10}, White, Copy);
            },
            ". . . .\n"
            ". . . 255\n"},
        {"rectangle", {5, 4},
            [](NyRasteriser& r) {
                // The right and bottom edges of a NyRect belong to it: 0 to 4 are five columns,
                // and 0 to 3 are four rows.
                r.Rectangle({0, 0, 4, 3}, White, Copy);
            },
            "255 255 255 255 255\n"
            "255 . . . 255\n"
            "255 . . . 255\n"
            "255 255 255 255 255\n"},
        {"circle of radius 1", {3, 3},
            [](NyRasteriser& r) {
                r.Circle({1, 1}, 1, White, Copy);
            },
            "0 255 0\n"
            "255 . 255\n"
            "0 255 0\n"},
        {"circle of radius 2", {5, 5},
            [](NyRasteriser& r) {
                // A negative radius draws the same circle as a positive one. One row from the
                // centre the edge lies at the root of 3, about 1.732, so the outer pixel gets
                // 0.732 of 255, which is 186, and the inner one the remaining 69.
                r.Circle({2, 2}, -2, White, Copy);
            },
            ". 186 255 186 .\n"
            "186 69 . 69 186\n"
            "255 . . . 255\n"
            "186 69 . 69 186\n"
            ". 186 255 186 .\n"},
        {"part of a circle of radius 4", {5, 5},
            [](NyRasteriser& r) {
                // The centre is the last pixel of the bitmap, so a single quarter remains. One row
                // above it the edge lies at the root of 15, about 3.873, which gives 222 and 33.
                r.Circle({4, 4}, 4, White, Copy);
            },
            ". . 118 222 255\n"
            ". 164 137 33 .\n"
            "118 137 . . .\n"
            "222 33 . . .\n"
            "255 . . . .\n"},
        {"disc of radius 1", {3, 3},
            [](NyRasteriser& r) {
                r.FillCircle({1, 1}, 1, White, Copy);
            },
            "149 255 149\n"
            "255 255 255\n"
            "149 255 149\n"},
        {"disc of radius 3", {7, 7},
            [](NyRasteriser& r) {
                // The soft edge isn't the one of the circle's outline: two rows from the centre a
                // disc has 100 where an outline of radius 3 has 60.
                r.FillCircle({3, 3}, 3, White, Copy);
            },
            ". 100 213 255 213 100 .\n"
            "100 255 255 255 255 255 100\n"
            "213 255 255 255 255 255 213\n"
            "255 255 255 255 255 255 255\n"
            "213 255 255 255 255 255 213\n"
            "100 255 255 255 255 255 100\n"
            ". 100 213 255 213 100 .\n"},
        {"rounded frame", {11, 8},
            [](NyRasteriser& r) {
                // The radius of 99 is cut to 3, half the distance from row 1 to row 7. The corners
                // then have the values of a circle of radius 3: the root of 8 is about 2.828 and
                // gives 211, the root of 5 is about 2.236 and gives 60.
                r.RoundRectangle({1, 1, 10, 7}, 99, White, Copy);
            },
            ". . . . . . . . . . .\n"
            ". . 60 211 255 255 255 255 211 60 .\n"
            ". 60 195 44 . . . . 44 195 60\n"
            ". 211 44 . . . . . . 44 211\n"
            ". 255 . . . . . . . . 255\n"
            ". 211 44 . . . . . . 44 211\n"
            ". 60 195 44 . . . . 44 195 60\n"
            ". . 60 211 255 255 255 255 211 60 .\n"},
        {"rounded panel", {10, 8},
            [](NyRasteriser& r) {
                // The corners are quarters of the disc of radius 3 above, with the same 100 and
                // 213, and the straight parts between them are full.
                r.FillRoundRectangle({0, 0, 9, 7}, 3, White, Copy);
            },
            ". 100 213 255 255 255 255 213 100 .\n"
            "100 255 255 255 255 255 255 255 255 100\n"
            "213 255 255 255 255 255 255 255 255 213\n"
            "255 255 255 255 255 255 255 255 255 255\n"
            "255 255 255 255 255 255 255 255 255 255\n"
            "213 255 255 255 255 255 255 255 255 213\n"
            "100 255 255 255 255 255 255 255 255 100\n"
            ". 100 213 255 255 255 255 213 100 .\n"},
        {"triangle", {6, 5},
            [](NyRasteriser& r) {
                // Corners and edges belong to the polygon, so the tip at {4, 0} is a pixel of its
                // own.
                r.FillPolygon(std::vector<NyRasteriser::Point>{{0, 4}, {4, 4}, {4, 0}}, White, Copy);
            },
            ". . . . 255 .\n"
            ". . . 255 255 .\n"
            ". . 255 255 255 .\n"
            ". 255 255 255 255 .\n"
            "255 255 255 255 255 .\n"},
        {"diamond", {6, 5},
            [](NyRasteriser& r) {
                r.FillPolygon(std::vector<NyRasteriser::Point>{{2, 0}, {4, 2}, {2, 4}, {0, 2}}, White, Copy);
            },
            ". . 255 . . .\n"
            ". 255 255 255 . .\n"
            "255 255 255 255 255 .\n"
            ". 255 255 255 . .\n"
            ". . 255 . . .\n"},
        {"polygon with a step and a notch", {9, 4},
            [](NyRasteriser& r) {
                // The floor of the notch lies on row 2, yet column 5 stays open there and closes
                // only in row 3. The step on row 1, in contrast, is filled from column 0 on.
                r.FillPolygon(std::vector<NyRasteriser::Point>{{0, 1}, {2, 1}, {2, 0}, {4, 0}, {4, 2}, {6, 2},
                                  {6, 0}, {8, 0}, {8, 3}, {0, 3}},
                    White, Copy);
            },
            ". . 255 255 255 . 255 255 255\n"
            "255 255 255 255 255 . 255 255 255\n"
            "255 255 255 255 255 . 255 255 255\n"
            "255 255 255 255 255 255 255 255 255\n"},
        {"flat polygon", {4, 1},
            [](NyRasteriser& r) {
                // A polygon without height fills nothing, not even the row it lies on, and neither
                // does one without corners.
                r.FillPolygon(std::vector<NyRasteriser::Point>{{0, 0}, {3, 0}, {1, 0}}, White, Copy);
                r.FillPolygon({}, White, Copy);
            },
            ". . . .\n"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Coverages(test.size, test.draw), test.coverages) << test.name;
}

TEST(NyRasteriser, DiscsHaveTheAreaOfTheirRadius)
{
    // The expected areas are a little larger than those of the bare radius. For 50 the bare area
    // would be about 7854, and half a pixel more of radius would give about 8012; 7999 lies
    // between the two.
    for (const auto& [radius, area] : {std::pair(50, 7999), std::pair(100, 31703)}) {
        NyBitmap bitmap({210, 210});
        NyRasteriser(bitmap).FillCircle({105, 105}, radius, White, Copy);
        double covered = 0;
        // Pixels at the edge count by their coverage, so one with alpha 51 adds a fifth of a
        // pixel.
        for (int i = 0; i < 210 * 210; ++i)
            covered += bitmap.Pixels()[i].alpha / 255.0;
        EXPECT_NEAR(covered, area, 1);
    }
}

// Operations that read what is there must not see a pixel twice, except where lines join.
TEST(NyRasteriser, ShapesVisitEachPixelOnce)
{
    // The field most is the highest count that any pixel may reach, and the test expects exactly
    // that number.
    const struct {
        const char* name;
        Draw draw;
        int most;
    } cases[] = {
        {"rectangle",
            [](NyRasteriser& r) {
                r.Rectangle({3, 3, 40, 9}, One, AddAndOverflow);
            },
            1},
        {"circle",
            [](NyRasteriser& r) {
                r.Circle({30, 30}, 29, One, AddAndOverflow);
            },
            1},
        {"disc",
            [](NyRasteriser& r) {
                r.FillCircle({30, 30}, 29, One, AddAndOverflow);
            },
            1},
        {"disc of which the edge leaves two pixels in a row",
            [](NyRasteriser& r) {
                r.FillCircle({-8, 30}, 29, One, AddAndOverflow);
            },
            1},
        {"rounded frame",
            [](NyRasteriser& r) {
                r.RoundRectangle({1, 1, 50, 30}, 12, One, AddAndOverflow);
            },
            1},
        {"rounded panel",
            [](NyRasteriser& r) {
                r.FillRoundRectangle({1, 1, 50, 30}, 12, One, AddAndOverflow);
            },
            1},
        {"line",
            [](NyRasteriser& r) {
                r.Line({1, 50}, {60, 3}, One, AddAndOverflow);
            },
            1},
        {"polyline",
            [](NyRasteriser& r) {
                // The corner {20, 5} ends one line and starts another, which makes two visits. The
                // line of no length between them adds none, otherwise the count would be 3.
                r.PolyLine(std::vector<NyRasteriser::Point>{{5, 5}, {20, 5}, {20, 5}, {20, 30}}, One,
                    AddAndOverflow);
            },
            2},
        {"curve piece",
            [](NyRasteriser& r) {
                // All points lie half way between two columns, so neighbouring points share a
                // pixel and it is visited twice.
                r.LineDouble({0.5, 7}, {40.5, 7}, One, AddAndOverflow);
            },
            2},
    };
    for (const auto& test : cases) {
        NyBitmap bitmap({64, 64});
        NyRasteriser rasteriser(bitmap);
        test.draw(rasteriser);
        int most = 0;
        for (int y = 0; y < 64; ++y) {
            for (int x = 0; x < 64; ++x)
                most = std::max<int>(most, bitmap.Row(y)[x].blue);
        }
        EXPECT_EQ(most, test.most) << test.name;
    }
}

TEST(NyRasteriser, LinesGoOnFromTheCurrentPoint)
{
    NyBitmap bitmap({8, 2});
    NyRasteriser rasteriser(bitmap);
    bitmap.currentPoint = {1, 0};
    // With None nothing is drawn and the current point stays at {1, 0}. Had either call moved it,
    // the next LineTo would leave traces in row 1 or other counts in row 0.
    rasteriser.PolyLine(std::vector<NyRasteriser::Point>{{6, 1}, {5, 0}}, One, None);
    rasteriser.LineTo({5, 1}, One, None);
    rasteriser.LineTo({1, 0}, One, AddAndOverflow); // no way to go
    rasteriser.LineTo({3, 0}, One, AddAndOverflow);
    rasteriser.LineTo({4, 0}, One, AddAndOverflow);
    EXPECT_EQ(PlacesInRow(bitmap, 1), ". . . . . . . .");
    // Reads the counts of the columns as the digits of one number: 0, 1, 1, 2, 1, 0, 0, 0 becomes
    // 1121000. Column 3 has a 2 because one line ends there and the next starts there. Column 1
    // has only a 1, since the line to its own starting point drew nothing.
    int visits = 0;
    for (int x = 0; x < 8; ++x)
        visits = 10 * visits + bitmap.Row(0)[x].blue;
    EXPECT_EQ(visits, 1121000);

    bitmap.currentPointDouble = {2, 1};
    // The line to infinity draws nothing but does move the current point. The line from there to
    // {5, 1} is lost as well, yet it brings the point back, so the last line appears from column 5
    // on.
    rasteriser.LineToDouble({std::numeric_limits<double>::infinity(), 1}, White, Copy);
    rasteriser.LineToDouble({5, 1}, White, Copy);
    rasteriser.LineToDouble({7, 1}, White, Copy);
    // Each pixel of the first row takes one character, so eight of them with seven spaces and the
    // line break fill 16; the text of row 1 starts after that.
    EXPECT_EQ(CoveragesOf(bitmap).substr(16), ". . . . . 255 255 255\n");
}

TEST(NyRasteriser, DottedLinesFollowTheGrid)
{
    NyBitmap bitmap({6, 1});
    // The colour depends on the column and not on the distance from the start: even columns take
    // the first colour, odd ones the second, even though the line starts at column 5. Both come
    // out one level lower, 254 and 100, as in a blend at full strength.
    NyRasteriser(bitmap).DottedLine({5, 0}, {1, 0}, NyColor::FromRGB(0, 0, 255), NyColor::FromRGB(0, 0, 101));
    std::vector<int> blue;
    for (int x = 0; x < 6; ++x)
        blue.push_back(bitmap.Row(0)[x].blue);
    EXPECT_EQ(blue, (std::vector<int>{0, 100, 254, 100, 254, 100}));
}

TEST(NyRasteriser, BlitsShowTheRightPixels)
{
    const NyBitmap map = MakeMap(7, 5);
    // Only the given row is compared. In the text "2,3" stands for column 2 and row 3 of the map.
    const struct {
        const char* name;
        NyRect clip;
        Draw draw;
        int row;
        const char* places;
    } cases[] = {
        {"source starts late", {0, 0, 9, 9},
            [&](NyRasteriser& r) {
                // The source begins at column -3, so target columns 0 to 2 have nothing to show
                // and column 3 gets column 0 of the map.
                r.BitBlt({0, 0, 9, 9}, map, {-3, 1}, 255, Copy);
            },
            0, ". . . 0,1 1,1 2,1 3,1 4,1 5,1 6,1"},
        {"clip cuts both ends", {4, 0, 6, 9},
            [&](NyRasteriser& r) {
                // Cutting on the left has to move the source along: the first visible column is 4,
                // two after the left edge of the target, and so it shows column 2 of the map.
                r.BitBltCopy({2, 1, 9, 9}, map, {0, 0});
            },
            2, ". . . . 2,1 3,1 4,1 . . ."},
        {"source too far away", {0, 0, 9, 9},
            [&](NyRasteriser& r) {
                r.BitBlt({0, 0, 9, 9}, map, {7, 0}, 255, Copy);
            },
            0, ". . . . . . . . . ."},
        {"tiles start at the origin", {4, 3, 9, 9},
            [&](NyRasteriser& r) {
                // The clip doesn't shift the pattern. The tile has columns 1 to 3 and rows 2 to 3;
                // target column 4 is the second in its tile and shows column 2, and target row 3
                // shows row 3.
                r.PatBlt({0, 0, 9, 9}, map, {1, 2, 3, 3}, 255, Copy, {0, 0});
            },
            3, ". . . . 2,3 3,3 1,3 2,3 3,3 1,3"},
        {"tile outside the source", {0, 0, 9, 9},
            [&](NyRasteriser& r) {
                // The map ends at column 6, and a tile that reaches to column 7 isn't cut down:
                // nothing is drawn at all.
                r.PatBlt({0, 0, 9, 9}, map, {1, 2, 7, 3}, 255, Copy, {0, 0});
            },
            3, ". . . . . . . . . ."},
    };
    for (const auto& test : cases) {
        NyBitmap bitmap({10, 10});
        bitmap.SetClipRect(test.clip);
        NyRasteriser rasteriser(bitmap);
        test.draw(rasteriser);
        EXPECT_EQ(PlacesInRow(bitmap, test.row), test.places) << test.name;
    }
}

TEST(NyRasteriser, TilesOfAnyWidthRepeatWithoutAGap)
{
    const NyBitmap map = MakeMap(90, 9);
    for (const int width : {1, 7, 63, 80}) {
        NyBitmap bitmap({200, 20});
        bitmap.SetClipRect({5, 2, 197, 19});
        // The tile is five rows high and its origin {3, -1} lies outside the clip, so drawing
        // starts in the middle of a tile.
        NyRasteriser(bitmap).PatBlt(bitmap.Bounds(), map, {4, 3, 3 + width, 7}, 255, Copy, {3, -1});
        for (int y = 2; y < 20; ++y) {
            for (int x = 5; x < 198; ++x) {
                // Within the clip x - 3 and y + 1 are positive, so the remainders are valid
                // offsets into the tile. At x = 5 and a width of 7 the column is 4 + 2 = 6.
                ASSERT_EQ(bitmap.Row(y)[x], map.Row(3 + (y + 1) % 5)[4 + (x - 3) % width])
                    << x << ',' << y << " in tiles of " << width;
            }
        }
    }
}

TEST(NyRasteriser, PixelsMoveWithinOneBitmap)
{
    // The directions differ because source and target overlap differently in each. Whichever way
    // the pixels move, the result must be as if the source had been read completely before the
    // first write.
    for (const NyVector2DT<int> by : {NyVector2DT<int>{1, 1}, {1, 0}, {-2, 0}, {0, -1}, {-1, 2}}) {
        const NyBitmap before = MakeMap(6, 6);
        NyBitmap after = before;
        NyRasteriser(after).BitBltCopy(NyRect{1, 1, 4, 4}.MovedBy(by), after, {1, 1});
        for (int y = 1; y <= 4; ++y) {
            for (int x = 1; x <= 4; ++x) {
                // Some moves push a column or row over the edge of the bitmap, and there is
                // nothing to compare there.
                if (after.Bounds().Contains({x + by.x, y + by.y})) {
                    ASSERT_EQ(after.Row(y + by.y)[x + by.x], before.Row(y)[x]) << by.x << ',' << by.y;
                }
            }
        }
    }
}

// One after the other: a pixel may come from one that the same call has just changed.
TEST(NyRasteriser, BlitsWithinOneBitmapSeeTheirOwnPixels)
{
    const auto shifted = [](NyColorOp op) {
        NyBitmap bitmap({12, 1});
        bitmap.Fill(One);
        bitmap.Row(0)[0].blue = 2;
        // Each pixel takes its left neighbour as source. The neighbour has already been changed by
        // then, so the 2 in column 0 travels through the whole row.
        NyRasteriser(bitmap).BitBlt({1, 0, 11, 0}, bitmap, {0, 0}, 255, op);
        std::vector<int> blue;
        for (int x = 0; x < 12; ++x)
            blue.push_back(bitmap.Row(0)[x].blue);
        return blue;
    };
    EXPECT_EQ(shifted(Copy), std::vector<int>(12, 2));
    // Every pixel holds 1 and adds the new value on its left: 1 + 2 = 3, then 1 + 3 = 4, up to 13.
    // Reading the old neighbours would give 2, 3, 2, 2 and so on.
    EXPECT_EQ(shifted(AddAndOverflow), (std::vector<int>{2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}));
}

TEST(NyRasteriser, OfAGlyphOnlyTheInkIsDrawn)
{
    // Only six pixels of the middle row have ink, with a wide gap between columns 3 and 15 that
    // spans can skip.
    NyAlphaMask mask({20, 3});
    for (const int x : {1, 2, 3, 15, 16, 19})
        mask.Row(1)[x] = static_cast<std::uint8_t>(10 * x);
    const auto draw = [&](const NyRect& clip) {
        NyBitmap bitmap({20, 3});
        bitmap.SetClipRect(clip);
        // The target starts at column -1, so ink from mask column 1 appears in column 0.
        NyRasteriser(bitmap).MaskBlt({-1, 0, 18, 2}, mask, {0, 0}, White, Copy);
        // A row of 20 single characters with its spaces and line break takes 40, so row 1 starts
        // at 40. The 49 characters taken are exactly the length of that row when all the ink is
        // visible.
        return CoveragesOf(bitmap).substr(40, 49);
    };
    // Without spans the pixels between the ink are drawn too, with coverage 0.
    EXPECT_EQ(draw({0, 0, 19, 2}).substr(0, 16), "10 20 30 0 0 0 0");
    // The spans are built from the finished ink. From here on the gaps stay dots, as they are no
    // longer visited.
    mask.BuildSpans();
    EXPECT_EQ(draw({0, 0, 19, 2}), "10 20 30 . . . . . . . . . . . 150 160 . . 190 .\n");
    // The clip cuts through both groups of ink: 10 is lost on the left, and 160 and 190 on the
    // right.
    EXPECT_EQ(draw({1, 1, 14, 1}).substr(0, 43), ". 20 30 . . . . . . . . . . . 150 . . . . .");
}

TEST(NyRasteriser, StretchedPicturesReachFromCornerToCorner)
{
    NyBitmap ramp({2, 1});
    ramp.Row(0)[0] = NyColor::FromRGB(0, 0, 0);
    ramp.Row(0)[1] = White;
    NyBitmap bitmap({5, 1});
    // The outer pixels of the target match the outer pixels of the source, so the five columns lie
    // at 0, 1/4, 1/2, 3/4 and 1 of the way.
    NyRasteriser(bitmap).StretchBlt({0, 0, 4, 0}, ramp, ramp.Bounds(), 255, Copy);
    std::vector<int> blue;
    for (int x = 0; x < 5; ++x)
        blue.push_back(bitmap.Row(0)[x].blue);
    EXPECT_EQ(blue, (std::vector<int>{0, 61, 125, 189, 253}));
    // Alpha is mixed like the colours and loses the same two levels, even where both neighbours
    // have the same alpha.
    EXPECT_EQ(bitmap.Row(0)[2].alpha, 253);
}

// Only the rounding down of the three mixes and the coarse weights stand between a stretch and the exact one.
TEST(NyRasteriser, StretchedPicturesAreTrue)
{
    std::mt19937 random(5);
    NyBitmap source({9, 7});
    for (int i = 0; i < 63; ++i)
        source.Pixels()[i] = NyColor::FromARGB(static_cast<std::uint32_t>(random()));
    NyBitmap bitmap({300, 31});
    NyRasteriser(bitmap).StretchBlt(bitmap.Bounds(), source, source.Bounds(), 255, Copy);

    // Mixes the four surrounding source pixels in floating point: first along the upper and the
    // lower row, then between the two.
    const auto exactGreen = [&](double x, double y) {
        // The last column starts no interval of its own. At x = 8 the interval from 7 to 8 is used
        // with a weight of 1, so column + 1 never passes the end; rows do the same with 5 and 6.
        const int column = std::min(static_cast<int>(x), 7);
        const int row = std::min(static_cast<int>(y), 5);
        const auto across = [&](int line) {
            return std::lerp(source.Row(line)[column].green, source.Row(line)[column + 1].green, x - column);
        };
        return std::lerp(across(row), across(row + 1), y - row);
    };
    for (int y = 0; y < 31; ++y) {
        for (int x = 0; x < 300; ++x) {
            // Nine source columns have 8 intervals and 300 target columns have 299, so column 299
            // lands exactly on source column 8.
            const double difference = bitmap.Row(y)[x].green - exactGreen(x * 8 / 299.0, y * 6 / 30.0);
            // The error leans downwards, since rounding down only takes away, so the limits aren't
            // symmetric.
            ASSERT_TRUE(-5 < difference && difference < 1) << x << ',' << y << ": " << difference;
        }
    }
}

TEST(NyRasteriser, StretchedAndRepeatedAxesKeepTheirPlaces)
{
    // Each channel loses two levels, so that the map counts in tens.
    NyBitmap map({8, 6});
    // Green and blue hold ten times the row and column plus 2, so after the loss an expected 15
    // means half way between columns 1 and 2. Red is never 0, which keeps the pixel at the origin
    // apart from an empty one.
    for (int y = 0; y < 6; ++y) {
        for (int x = 0; x < 8; ++x)
            map.Row(y)[x] = NyColor::FromRGB(200, 10 * y + 2, 10 * x + 2);
    }
    struct Case {
        const char* name;
        NyRect clip;
        Draw draw;
        std::vector<int> across; // blue of the first row drawn
        std::vector<int> down;   // green of the first column drawn
    };
    const Case cases[] = {
        {"clip in the middle", {3, 0, 6, 1},
            [&](NyRasteriser& r) {
                // Nine target columns cover five source columns, half a column each. The clip
                // starts at column 3 and so at source column 1.5, which reads as 15; the clip must
                // not begin the stretch anew.
                r.StretchBlt({0, 0, 8, 5}, map, {0, 0, 4, 5}, 255, Copy);
            },
            {15, 20, 25, 30}, {0, 10}},
        {"part starts before the source", {0, 0, 4, 0},
            [&](NyRasteriser& r) {
                // The scale comes from the whole part, -1 to 3, and columns that fall before the
                // source stay empty. Target column 2 is the first to reach source column 0.
                r.StretchBlt({0, 0, 8, 0}, map, {-1, 0, 3, 0}, 255, Copy);
            },
            {0, 5, 10}, {0}},
        {"part ends after the source", {0, 0, 9, 9},
            [&](NyRasteriser& r) {
                // Columns 8 and 9 don't exist in the map, so only three of the five target columns
                // are drawn, still one to one.
                r.StretchBlt({0, 0, 4, 0}, map, {5, 0, 9, 0}, 255, Copy);
            },
            {50, 60, 70}, {0}},
        {"rows repeat", {0, 12, 2, 15},
            [&](NyRasteriser& r) {
                // Rows 2 to 4 repeat from target row 10 on. Row 12 is the third of them and shows
                // 40, and row 13 starts again with 20.
                r.StretchBltH({0, 10, 7, 20}, map, {0, 2, 7, 4}, 255, Copy);
            },
            {0, 10, 20}, {40, 20, 30, 40}},
        {"columns repeat", {12, 0, 15, 2},
            [&](NyRasteriser& r) {
                // The part reaches far beyond the map, and only its columns 6 and 7 exist; these
                // two alone form the tile that repeats from column 10 on.
                r.StretchBltV({10, 0, 20, 5}, map, {6, 0, 99, 5}, 255, Copy);
            },
            {60, 70, 60, 70}, {0, 10, 20}},
        {"one pixel wide", {0, 0, 9, 9},
            [&](NyRasteriser& r) {
                // A single target column has no distance to spread the source over, and it shows
                // the first column of the part.
                r.StretchBlt({4, 0, 4, 1}, map, {3, 1, 7, 2}, 255, Copy);
            },
            {30}, {10, 20}},
    };
    for (const Case& test : cases) {
        NyBitmap bitmap({20, 20});
        bitmap.SetClipRect(test.clip);
        NyRasteriser rasteriser(bitmap);
        test.draw(rasteriser);
        std::vector<int> across, down;
        // The first drawn row and column are searched for and not assumed, because parts outside
        // the source leave a margin that differs from case to case.
        const NyRect drawn = DrawnArea(bitmap);
        for (int x = drawn.left; x <= drawn.right; ++x)
            across.push_back(bitmap.Row(drawn.top)[x].blue);
        for (int y = drawn.top; y <= drawn.bottom; ++y)
            down.push_back(bitmap.Row(y)[drawn.left].green);
        EXPECT_EQ(across, test.across) << test.name;
        EXPECT_EQ(down, test.down) << test.name;
    }
}

TEST(NyRasteriser, ConvexPolygonsAreFilledFromEdgeToEdge)
{
    std::mt19937 random(11);
    for (int round = 0; round < 2000; ++round) {
        std::vector<double> angles(3 + random() % 6);
        for (double& angle : angles)
            angle = random() % 62832 / 1e4;
        // Corners on a circle, taken in the order of their angles, make a convex polygon. Rounding
        // may let some of them fall together, so edges without length are tested as well.
        std::sort(angles.begin(), angles.end());
        std::vector<NyRasteriser::Point> corners;
        for (const double angle : angles)
            corners.push_back({static_cast<int>(std::lround(30 + 28 * std::cos(angle))),
                static_cast<int>(std::lround(30 + 28 * std::sin(angle)))});
        NyBitmap bitmap({60, 60});
        NyRasteriser(bitmap).FillPolygon(corners, White, Copy);

        for (int y = 0; y < 60; ++y) {
            // These starting values describe an empty range, so a row that no edge reaches must
            // stay without white.
            int first = 60;
            int last = -1;
            for (std::size_t i = 0; i < corners.size(); ++i) {
                auto [top, bottom] = std::pair(corners[i], corners[(i + 1) % corners.size()]);
                if (top.y > bottom.y)
                    std::swap(top, bottom);
                // Flat edges need no work: their ends also belong to the edges next to them.
                if (top.y == bottom.y || y < top.y || y > bottom.y)
                    continue;
                // The division drops the fraction towards the upper end. Between {10, 0} and {7,
                // 2}, row 1 gives 10 + -3 / 2 = 9. The order of top and bottom therefore matters
                // for the exact pixel.
                const int x = top.x + (bottom.x - top.x) * (y - top.y) / (bottom.y - top.y);
                first = std::min(first, x);
                last = std::max(last, x);
            }
            for (int x = 0; x < 60; ++x) {
                ASSERT_EQ(bitmap.Row(y)[x] == White, first <= x && x <= last)
                    << x << ',' << y << " in round " << round;
            }
        }
    }
}

// How often the outline goes around a pixel: just above its row, and just below. Nothing where the outline
// itself is near.
std::optional<std::pair<int, int>> WindingsAround(
    const std::vector<NyRasteriser::Point>& corners, NyRasteriser::Point pixel)
{
    // Only edges to the left of the pixel are counted, one way up and one way down, so that they
    // cancel out around a pixel outside. The list of corners must not be empty.
    std::pair<int, int> windings;
    NyRasteriser::Point from = corners.back();
    for (const NyRasteriser::Point& to : corners) {
        // The pair holds copies, so moving on to the next corner below doesn't change this edge.
        // It has to happen before the edge can be skipped, or the next edge would start at the
        // wrong corner.
        const auto [top, bottom] = from.y < to.y ? std::pair(from, to) : std::pair(to, from);
        const int turn = from.y < to.y ? 1 : -1;
        from = to;
        if (top.y == bottom.y || pixel.y < top.y || pixel.y > bottom.y)
            continue;
        const double x = std::lerp(top.x, bottom.x, (pixel.y - top.y) / double(bottom.y - top.y));
        // Rounding decides about pixels this close to an edge, so no answer is given for them.
        if (std::abs(x - pixel.x) <= 1)
            return {};
        if (x < pixel.x) {
            // An edge that ends on the row of the pixel exists only above it, and one that starts
            // there only below it. For an edge from {2, 0} down to {2, 4} and the pixel {10, 4},
            // first becomes 1 and second stays 0.
            windings.first += pixel.y > top.y ? turn : 0;
            windings.second += pixel.y < bottom.y ? turn : 0;
        }
    }
    return windings;
}

TEST(NyRasteriser, PolygonsOfAnyShapeHoldWhatTheirOutlineGoesAround)
{
    std::mt19937 random(12);
    for (int round = 0; round < 2000; ++round) {
        std::vector<NyRasteriser::Point> corners(3 + random() % 8);
        for (NyRasteriser::Point& corner : corners)
            corner = {static_cast<int>(random() % 60), static_cast<int>(random() % 60)};
        NyBitmap bitmap({60, 60});
        NyRasteriser(bitmap).FillPolygon(corners, White, Copy);

        for (int y = 0; y < 60; ++y) {
            for (int x = 0; x < 60; ++x) {
                const auto windings = WindingsAround(corners, {x, y});
                // On a row with corners or flat edges, just above may be inside and just below
                // outside; such pixels aren't judged. Elsewhere any winding but 0 means filled, so
                // a region that the outline goes around twice is filled too.
                if (windings && (windings->first != 0) == (windings->second != 0)) {
                    ASSERT_EQ(bitmap.Row(y)[x] == White, windings->first != 0)
                        << x << ',' << y << " in round " << round;
                }
            }
        }
    }
}

// Every primitive, with coordinates from the picture's surroundings or from anywhere.
class AnyDrawing {
public:
    AnyDrawing()
    {
        // The ink is a slanted band that moves one column per row. In the last row it covers
        // columns 19 to 33, still within the 37 of the mask.
        for (int y = 0; y < mask.Height(); ++y)
            std::fill_n(mask.Row(y) + y, 15, std::uint8_t{99});
        // Copies all rows in one go. The glyph has the same ink as the mask and differs only in
        // its spans, which are built after the ink is in place.
        std::copy_n(mask.Row(0), mask.Width() * mask.Height(), glyph.Row(0));
        glyph.BuildSpans();
    }

    // Draws new arguments for all primitives at once. They stay the same until the next call, so
    // one primitive can be drawn on two bitmaps and compared.
    void Choose(bool fromAnywhere)
    {
        wild = fromAnywhere;
        a = {Any(), Any()};
        b = {Any(), Any()};
        c = {AnyDouble(), AnyDouble()};
        d = {AnyDouble(), AnyDouble()};
        radius = Any();
        rect = {Any(), Any(), Any(), Any()};
        part = {Any(), Any(), Any(), Any()};
        // Between 0 and 8 corners, so empty lists and single points turn up too.
        corners.resize(random() % 9);
        for (NyRasteriser::Point& corner : corners)
            corner = {Any(), Any()};
        color = NyColor::FromARGB(static_cast<std::uint32_t>(random()));
        alpha = static_cast<std::uint8_t>(random());
        // The range goes one past the last operation: 17 has no operator, and a primitive has to
        // cope with that.
        op = NyColorOp{static_cast<int>(random() % 18)};
    }

    // Primitives marked as not cut exactly are only checked outside the clip.
    struct Primitive {
        const char* name;
        std::function<void(NyRasteriser&)> draw;
        bool isCutExactly = true; // by the clip: what remains visible looks as it would without it
    };
    using R = NyRasteriser;
    // The functions hold this and read the fields when called, so they see what Choose drew last
    // and may refer to fields that are declared further down. An AnyDrawing must therefore stay
    // where it is: a copy would draw with the fields of the first one. The remainder in the entry
    // for Circle also keeps std::abs away from the smallest int, which has no positive
    // counterpart.
    const std::vector<Primitive> primitives = {
        {"BitBlt", [this](R& r) { r.BitBlt(rect, map, a, alpha, op); }},
        {"BitBltCopy", [this](R& r) { r.BitBltCopy(rect, map, a); }},
        {"PatBlt",
            [this](R& r) {
                // This tile always lies inside the map, so the pattern is really drawn; the entry
                // after it also takes tiles that don't fit.
                r.PatBlt(rect, map, {2, 3, 9, 8}, alpha, op, a);
            }},
        {"PatBlt from anywhere", [this](R& r) { r.PatBlt(rect, map, part, alpha, op, a); }},
        {"StretchBlt", [this](R& r) { r.StretchBlt(rect, map, part, alpha, op); }, false},
        {"StretchBltH", [this](R& r) { r.StretchBltH(rect, map, part, alpha, op); }, false},
        {"StretchBltV", [this](R& r) { r.StretchBltV(rect, map, part, alpha, op); }, false},
        {"MaskBlt", [this](R& r) { r.MaskBlt(rect, mask, a, color, op); }},
        {"MaskBlt of a glyph", [this](R& r) { r.MaskBlt(rect, glyph, a, color, op); }},
        {"HLine", [this](R& r) { r.HLine(a.x, a.y, b.x, color, op); }},
        {"VLine", [this](R& r) { r.VLine(a.x, a.y, b.y, color, op); }},
        {"ModulateHLineSetAlpha", [this](R& r) { r.ModulateHLineSetAlpha(a.x, a.y, b.x, color, alpha); }},
        {"ModulateVLineSetAlpha", [this](R& r) { r.ModulateVLineSetAlpha(a.x, a.y, b.y, color, alpha); }},
        {"Rectangle", [this](R& r) { r.Rectangle(rect, color, op); }},
        {"FillRectangle", [this](R& r) { r.FillRectangle(rect, color, op); }},
        {"gradient",
            [this](R& r) { r.FillRectangleGradient(rect, color, {}, R::Gradient::LeftToRight, op); }},
        {"Line", [this](R& r) { r.Line(a, b, color, op); }, false},
        {"PolyLine", [this](R& r) { r.PolyLine(corners, color, op); }, false},
        {"DottedLine", [this](R& r) { r.DottedLine(a, b, color, {}); }, false},
        {"LineDouble", [this](R& r) { r.LineDouble(c, d, color, op); }, false},
        {"Circle", [this](R& r) { r.Circle(a, std::abs(radius % 60000), color, op); }},
        {"FillCircle", [this](R& r) { r.FillCircle(a, radius, color, op); }, false},
        {"RoundRectangle", [this](R& r) { r.RoundRectangle(rect, radius, color, op); }},
        {"FillRoundRectangle", [this](R& r) { r.FillRoundRectangle(rect, radius, color, op); }},
        {"FillPolygon", [this](R& r) { r.FillPolygon(corners, color, op); }, false},
    };

private:
    int Any()
    {
        constexpr int Limits[] = {
            std::numeric_limits<int>::min(), std::numeric_limits<int>::max(), -40000, 40000};
        // Even a wild choice gives a near coordinate a third of the time, from -20 to 59, so that
        // far and near ones meet in one call and the drawing still reaches the bitmap.
        if (!wild || random() % 3 == 0)
            return static_cast<int>(random() % 80) - 20;
        return random() % 2 == 0 ? Limits[random() % 4] : static_cast<int>(random());
    }
    double AnyDouble()
    {
        constexpr double Infinity = std::numeric_limits<double>::infinity();
        // The distance between -1e308 and 1e308 overflows to infinity, 1e-310 is smaller than any
        // normal double, and 1e17 is finite but far beyond an int.
        constexpr double Limits[] = {
            Infinity, -Infinity, std::numeric_limits<double>::quiet_NaN(), 1e308, -1e308, 1e-310, 1e17};
        // The fraction stays below 0.86, so near points lie between pixels and keep close to the
        // bitmap.
        return wild && random() % 2 == 0 ? Limits[random() % 7] : Any() + static_cast<double>(random()) / 5e9;
    }

    std::mt19937 random{3};
    bool wild = false;
    NyBitmap map = MakeMap(23, 17);
    NyAlphaMask mask{{37, 20}};
    NyAlphaMask glyph{{37, 20}};
    NyRasteriser::Point a, b;
    NyRasteriser::PointDouble c, d;
    NyRect rect, part;
    std::vector<NyRasteriser::Point> corners;
    int radius = 0;
    NyColor color;
    std::uint8_t alpha = 0;
    NyColorOp op = None;
};

TEST(NyRasteriser, TheClipAlwaysHolds)
{
    AnyDrawing drawing;
    std::mt19937 random(4);
    const NyBitmap before = MakeMap(50, 40);
    for (int round = 0; round < 1000; ++round) {
        const bool fromAnywhere = round % 2 == 0;
        drawing.Choose(fromAnywhere);
        // Edges run from -5 to 54 and in no order, so a clip may stick out of the bitmap or have
        // its left edge to the right of its right one.
        const auto edge = [&] { return static_cast<int>(random() % 60) - 5; };
        const NyRect clip{edge(), edge(), edge(), edge()};
        for (const AnyDrawing::Primitive& primitive : drawing.primitives) {
            NyBitmap whole = before;
            NyBitmap clipped = before;
            clipped.SetClipRect(clip);
            NyRasteriser toWhole(whole);
            NyRasteriser toClipped(clipped);
            // The drawing without a clip is only needed as a reference for what remains visible.
            if (primitive.isCutExactly)
                primitive.draw(toWhole);
            primitive.draw(toClipped);
            for (int y = 0; y < 40; ++y) {
                for (int x = 0; x < 50; ++x) {
                    const bool isVisible = clip.Contains({x, y});
                    if (isVisible && !primitive.isCutExactly)
                        continue;
                    // Inside the clip a pixel must look as if there were no clip, and outside it
                    // as if nothing had been drawn.
                    ASSERT_EQ(clipped.Row(y)[x], (isVisible ? whole : before).Row(y)[x])
                        << primitive.name << " at " << x << ',' << y << " in round " << round;
                }
            }
        }
    }
}

TEST(NyRasteriser, AResizedPictureKeepsItsCorners)
{
    NyPalette reds;
    NyBitmap bitmap;
    for (std::uint8_t i = 0; i < 16; ++i)
        reds[i] = NyColor::FromRGB(i, 0, 0);
    bitmap.CreatePaletted({4, 4}, reds);
    // The indexes count from 0 to 15 row by row, and the palette gives each its own number as red,
    // so red tells which pixel of the 4 by 4 one is looking at.
    std::iota(bitmap.Indexes(), bitmap.Indexes() + 16, 0);
    bitmap.ApplyPalette();

    // The same size and sizes without width or height change nothing, which shows in the palette
    // still being there afterwards.
    Resize(bitmap, {4, 4});
    Resize(bitmap, {0, 4});
    Resize(bitmap, {4, 0});
    EXPECT_TRUE(bitmap.IsPaletted());
    Resize(bitmap, {7, 2});
    EXPECT_EQ(bitmap.Size(), (NyVector2DT<int>{7, 2}));
    EXPECT_EQ(bitmap.ClipRect(), (NyRect{0, 0, 6, 1}));
    // The top right corner was pixel 3 and the bottom left one pixel 12. The margin of 2 leaves
    // room for the levels lost in stretching.
    EXPECT_NEAR(bitmap.Row(0)[6].red, 3, 2);
    EXPECT_NEAR(bitmap.Row(1)[0].red, 12, 2);
}

TEST(NyRasteriser, FillsColumnsAsIfOneAfterTheOther)
{
    // The colour is translucent, so a pixel drawn twice or left out in one of the two ways would
    // show.
    const NyColor color = NyColor::FromRGB(10, 200, 30, 80);
    NyBitmap together({100, 40});
    together.Fill(NyColor::FromRGB(200, 200, 200));
    NyBitmap apart = together;
    for (NyBitmap* const bitmap : {&together, &apart})
        bitmap->SetClipRect({3, 2, 90, 37});
    // The bitmaps aren't cleared between the rounds. The bases lie above the clip, inside it, just
    // below it and far outside the bitmap.
    for (const int base : {-5, 20, 39, 1000}) {
        std::vector<int> ends;
        for (int i = 0; i < 110; ++i) {
            // An end is stored relative to the base and may lie on either side of it. The first 50
            // jump up and down, while the others differ by a few rows only. At base 20, i = 10
            // gives 70 % 60 - 10 = 0 and is stored as -20.
            ends.push_back((i < 50 ? i * 7 % 60 - 10 : i % 5) - base);
            NyRasteriser(apart).VLine(i - 4, base, base + ends.back(), color, NyColorOp::Alphablend);
        }
        // Column i lies at i - 4 as in the single lines, so the first and last columns are outside
        // the bitmap.
        NyRasteriser(together).FillColumns({-4, base}, ends, color, NyColorOp::Alphablend);
        EXPECT_TRUE(std::equal(apart.Pixels(), apart.Pixels() + 100 * 40, together.Pixels())) << base;
    }
}

TEST(NyRasteriser, ACurveLooksLikeItsLines)
{
    const NyColor color = NyColor::FromRGB(0, 0, 0);
    const NyRasteriser::Point offsets[] = {{0, 0}, {-1, 1}};
    std::vector<double> rows;
    // The angle grows with the square of i, so the curve starts almost flat and gets steep towards
    // the right.
    for (int i = 0; i < 60; ++i)
        rows.push_back(20 + 15 * std::sin(i * i * 0.01));
    NyBitmap curve({70, 40});
    curve.Fill(NyColor::FromRGB(200, 200, 200));
    NyBitmap lines = curve;
    // Takes one height per column from column 3 on and draws the whole curve once per offset, the
    // second time one pixel to the left and one down.
    NyRasteriser(curve).Curve(3, rows, offsets, color, NyColorOp::Alphablend);
    for (const NyRasteriser::Point& offset : offsets) {
        for (int i = 0; i + 1 < 60; ++i)
            NyRasteriser(lines).LineDouble({3.0 + i + offset.x, rows[i] + offset.y},
                {4.0 + i + offset.x, rows[i + 1] + offset.y}, color, NyColorOp::Alphablend);
    }
    // Blending along two ways may round differently, so a few levels of difference are accepted.
    for (int i = 0; i < 70 * 40; ++i)
        ASSERT_NEAR(curve.Pixels()[i].red, lines.Pixels()[i].red, 3) << i % 70 << ", " << i / 70;

    // The first two heights make an almost upright line through the whole bitmap from column 66 to
    // 67, and the third one is not a number.
    const double far[] = {-1e300, 1e300, std::nan("")};
    NyRasteriser(curve).Curve(66, far, offsets, color, NyColorOp::Alphablend);
    // The line passes row 20 about half way between columns 66 and 67, and its copy between 65 and
    // 66. Column 66 gets about half of each, which takes 200 to about 100 and then to about 50.
    EXPECT_LT(curve.Row(20)[66].red, 100) << "crosses the bitmap";
}
