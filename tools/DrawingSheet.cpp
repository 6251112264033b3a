// Draws every primitive under the main colour operations, and text in many ways, to be looked at.
//
//     DrawingSheet shapes.png text.png

#include "core/NyException.h"
#include "graphics/NyDrawer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <vector>

namespace {

using enum NyColorOp;
using Point = NyRasteriser::Point;

// The rectangles here hold their right and bottom edges too, so a cell starting at x ends at x +
// CellWidth - 1.
constexpr NyColor Ink = NyColor::FromRGB(235, 238, 242);
// The alpha of 200 in Light and Dark is partial on purpose: an operation that blends lets the
// ground through.
constexpr NyColor Light = NyColor::FromRGB(90, 200, 250, 200);
constexpr NyColor Dark = NyColor::FromRGB(90, 40, 110, 200);
constexpr int CellWidth = 96;
constexpr int CellHeight = 64;
constexpr int Gap = 8;
constexpr int LabelWidth = 128;

NyFont OpenFont(double size, bool bold = false, bool italic = false)
{
    NyFont font;
    font.Open("DejaVu Sans", bold, italic, true);
    font.SetSize(size, 0);
    return font;
}

// A shaded ball on a transparent ground: many colours, and every alpha along its edge.
NyBitmap MakeBall()
{
    // The ball is centred at 19.5, the exact middle of pixels 0 to 39, so its edge is the same on
    // all four sides.
    constexpr double Radius = 18;
    NyBitmap ball({40, 40});
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 40; ++x) {
            // The highlight sits at (14, 13), up and left of the centre, and fades to 0 at a
            // distance of 26. Corner (39, 39) is about 36 away and would give -0.39, hence a
            // negative green, without the lower bound.
            const double light = std::max(0.0, 1 - std::hypot(x - 14, y - 13) / 26);
            // Fully opaque up to 14 pixels from the centre, then falling to nothing at 18. At a
            // distance of 16 it is 0.5, which becomes alpha 127.
            const double inside = std::clamp((Radius - std::hypot(x - 19.5, y - 19.5)) / 4, 0.0, 1.0);
            ball.Row(y)[x] =
                NyColor::FromRGB(static_cast<int>(120 + 135 * light), static_cast<int>(240 * light),
                    static_cast<int>(60 + 60 * light), static_cast<int>(255 * inside));
        }
    }
    return ball;
}

// Returns ten corners, a tenth of a turn apart, with tips at radius 27 and notches at 11. Corner 0
// is straight above the centre and the rest follow clockwise, since y grows downwards: corner 1
// lies at (+6, -9).
std::vector<Point> MakeStar(Point center)
{
    std::vector<Point> corners;
    for (int i = 0; i < 10; ++i) {
        const double radius = i % 2 == 0 ? 27 : 11;
        const double angle = i * 0.6283185307;
        corners.push_back({center.x + static_cast<int>(std::lround(radius * std::sin(angle))),
            center.y - static_cast<int>(std::lround(radius * std::cos(angle)))});
    }
    return corners;
}

struct Primitive {
    const char* name;
    // Draws into a cell, whose inner part is given.
    std::function<void(NyRasteriser& to, const NyRect& area, NyColor color, NyColorOp op)> draw;
};

// The blitting entries capture `ball` and `mask` by reference, so both must outlive the returned
// list. Entries that need `middle` capture by copy, because that lambda is a local and is gone
// once this returns.
std::vector<Primitive> MakePrimitives(const NyBitmap& ball, const NyAlphaMask& mask)
{
    const auto middle = [](const NyRect& r) { return Point{(r.left + r.right) / 2, (r.top + r.bottom) / 2}; };
    return {
        {"FillRectangle",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) { to.FillRectangle(r, color, op); }},
        {"Gradient",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                // Runs from the translucent colour of the cell to an opaque one, so that alpha
                // changes along the way as well as hue.
                to.FillRectangleGradient(
                    r, color, NyColor::FromRGB(250, 90, 60, 255), NyRasteriser::Gradient::LeftToRight, op);
            }},
        {"Rectangle",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) { to.Rectangle(r, color, op); }},
        {"Line",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                // Both loops fan out from the top left corner. The first ends at the bottom right
                // corner with i = 6, so the second stops at 5; otherwise the diagonal would be
                // blended twice. Multiplying before dividing by 6 lets the last line reach the
                // edge exactly: 6 * 53 / 6 is 53, but 6 * (53 / 6) is only 48.
                for (int i = 0; i <= 6; ++i)
                    to.Line({r.left, r.top}, {r.right, r.top + i * (r.Height() - 1) / 6}, color, op);
                for (int i = 0; i < 6; ++i)
                    to.Line({r.left, r.top}, {r.left + i * (r.Width() - 1) / 6, r.bottom}, color, op);
            }},
        {"PolyLine, DottedLine",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                // Has steep, level and 45 degree pieces, rising and falling, with joints where a
                // translucent colour shows whether a pixel is drawn twice.
                const std::vector<Point> steps = {{r.left, r.bottom}, {r.left + 20, r.top + 20},
                    {r.left + 40, r.top + 20}, {r.left + 60, r.top}, {r.right, r.bottom}};
                to.PolyLine(steps, color, op);
                // These three take neither the colour nor the operation of the cell. They cover
                // the level, the upright and the slanted case.
                to.DottedLine({r.left, r.bottom}, {r.right, r.bottom}, Ink, {});
                to.DottedLine({r.left, r.top}, {r.left, r.bottom}, Ink, {});
                to.DottedLine({r.left, r.top}, {r.right, r.bottom}, Ink, {});
            }},
        {"LineToDouble",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                // The phases are about a third of a turn apart, so the three curves cross each
                // other.
                for (const double phase : {0.0, 2.1, 4.2}) {
                    NyRasteriser::PointDouble last{double(r.left), 0};
                    for (int x = 0; x < r.Width(); x += 2) {
                        // The sine is damped to at most 1 in size, then halved and raised by 0.5,
                        // which keeps y between 0 and 1 and the curve inside the area. At x = 0
                        // with phase 0 it is 0.5, half way down.
                        const double y = std::sin(x * 0.09 + phase) * std::exp(-x * 0.02) * 0.5 + 0.5;
                        const NyRasteriser::PointDouble next{
                            double(r.left + x), r.top + y * (r.Height() - 1)};
                        // The first point has no predecessor: `last` still holds y = 0, and a line
                        // from there would start at the top of the sheet.
                        if (x > 0)
                            to.LineDouble(last, next, color, op);
                        last = next;
                    }
                }
            }},
        {"Circle",
            [=](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                // The middle is 26 rows below the top of the area, so 26 is the largest radius
                // that stays inside it.
                for (const int radius : {1, 2, 3, 5, 8, 13, 20, 26})
                    to.Circle(middle(r), radius, color, op);
            }},
        {"FillCircle",
            [=](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                to.FillCircle(middle(r), 26, color, op);
                // x moves on before each disc is drawn, which puts the centres at 2, 6, 12 and 20
                // from the left. Each disc thus begins right after the one before, without
                // overlap.
                int x = r.left;
                for (const int radius : {1, 2, 3, 4})
                    to.FillCircle({x += radius * 2, r.top + 5}, radius, color, op);
            }},
        {"RoundRectangle",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                // Each ring is 5 pixels further in and its corner radius 2 smaller, from 12 down
                // to 4. The innermost is still 14 rows high, enough for its corners.
                for (int i = 0; i < 5; ++i)
                    to.RoundRectangle({r.left + 5 * i, r.top + 5 * i, r.right - 5 * i, r.bottom - 5 * i},
                        12 - 2 * i, color, op);
            }},
        {"FillRoundRectangle",
            [](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                to.FillRoundRectangle(r, 9, color, op);
            }},
        {"FillPolygon",
            [=](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                to.FillPolygon(MakeStar(middle(r)), color, op);
            }},
        {"MaskBlt",
            [&](auto& to, const NyRect& r, NyColor color, NyColorOp op) {
                to.MaskBlt(r, mask, {0, 0}, color, op);
            }},
        {"BitBlt",
            [&](auto& to, const NyRect& r, NyColor, NyColorOp op) {
                to.BitBlt(r, ball, {-20, -6}, 255, op);
            }},
        {"PatBlt",
            [&](auto& to, const NyRect& r, NyColor, NyColorOp op) {
                // The tile is the middle 20 by 20 pixels of the ball. Its corners are about 13.4
                // from the centre, within the opaque 14, so no transparent edge gets into the
                // pattern.
                to.PatBlt(r, ball, {10, 10, 29, 29}, 255, op, {r.left, r.top});
            }},
        {"StretchBlt",
            [&](auto& to, const NyRect& r, NyColor, NyColorOp op) {
                to.StretchBlt(r, ball, ball.Bounds(), 255, op);
            }},
        {"StretchBltH",
            [&](auto& to, const NyRect& r, NyColor, NyColorOp op) {
                // Takes the full width of the ball but only its middle 20 rows, fewer than the
                // area has. The vertical case below is the same with columns.
                to.StretchBltH(r, ball, {0, 10, 39, 29}, 255, op);
            }},
        {"StretchBltV",
            [&](auto& to, const NyRect& r, NyColor, NyColorOp op) {
                to.StretchBltV(r, ball, {10, 0, 29, 39}, 255, op);
            }},
    };
}

// Dark and light, grey and coloured, so that every operation shows what it does.
void DrawGround(NyRasteriser& to, const NyRect& cell)
{
    // The left half includes column `middle` and the right one starts just after it, so no column
    // is missed or painted twice. For a cell at x = 0, these are 0 to 47 and 48 to 95.
    const int middle = (cell.left + cell.right) / 2;
    to.FillRectangleGradient({cell.left, cell.top, middle, cell.bottom}, NyColor::FromRGB(12, 14, 18),
        NyColor::FromRGB(210, 214, 220), NyRasteriser::Gradient::TopToBottom, Copy);
    to.FillRectangleGradient({middle + 1, cell.top, cell.right, cell.bottom}, NyColor::FromRGB(70, 24, 40),
        NyColor::FromRGB(120, 190, 90), NyRasteriser::Gradient::TopToBottom, Copy);
}

NyBitmap DrawShapes()
{
    // The order here is the order of the columns. The sheet takes its width from this list and its
    // height from the primitives, so new entries need no other change.
    const std::vector<std::pair<const char*, NyColorOp>> operations = {{"Alphablend", Alphablend},
        {"Copy", Copy}, {"Modulate", Modulate}, {"Overlay", Overlay}, {"Color", Color}, {"Invert", Invert},
        {"Add", Add}, {"Subtract", Subtract}, {"Lighten", Lighten}, {"Darken", Darken},
        {"Difference", Difference}, {"IncContrast", IncContrast}};

    // `mask` refers into a glyph obtained from this font, so the font stays a named variable until
    // the last cell is drawn.
    NyFont large = OpenFont(54, true);
    const NyAlphaMask& mask = large.GetGlyph(u'Q').mask;
    const NyBitmap ball = MakeBall();
    const std::vector<Primitive> primitives = MakePrimitives(ball, mask);

    // The 24 rows at the top hold the column headings, and the first LabelWidth columns hold the
    // names of the primitives.
    NyBitmap sheet({LabelWidth + static_cast<int>(operations.size()) * (CellWidth + Gap) + Gap,
        24 + static_cast<int>(primitives.size()) * (CellHeight + Gap)});
    sheet.Fill(NyColor::FromRGB(32, 35, 40));
    NyFont font = OpenFont(11);
    NyRasteriser rasteriser(sheet);
    NyDrawer drawer(sheet);
    int y = 24;
    for (const Primitive& primitive : primitives) {
        drawer.AlignedTextOut(font, {Gap, y, LabelWidth - 1, y + CellHeight - 1},
            NyString::FromConstant(primitive.name), NyTextFlags::Middle, Ink, Alphablend);
        int x = LabelWidth;
        for (const auto& [name, op] : operations) {
            const NyRect cell{x, y, x + CellWidth - 1, y + CellHeight - 1};
            // Only the first row of cells starts at 24, so each heading is written once.
            if (y == 24)
                drawer.AlignedTextOut(font, {x, 0, cell.right, 23}, NyString::FromConstant(name),
                    NyTextFlags::Center + NyTextFlags::Middle, Ink, Alphablend);
            // The ground has to come first, as the operations combine the primitive with what is
            // already there.
            DrawGround(rasteriser, cell);
            // Darken keeps the darker value, so Light would hardly show over the dark parts of the
            // ground. The inset of 5 leaves a rim of plain ground to compare with.
            primitive.draw(rasteriser, {cell.left + 5, cell.top + 5, cell.right - 5, cell.bottom - 5},
                op == Darken ? Dark : Light, op);
            x += CellWidth + Gap;
        }
        y += CellHeight + Gap;
    }
    // A PNG stores alpha, and pixels left translucent by an operation would mix with the
    // background of whatever program shows it.
    sheet.SetAlpha(255); // as a window shows it
    return sheet;
}

// Shows one line in eight sizes, and below it a paragraph in twelve boxes, one for each pair of
// horizontal and vertical alignment.
NyBitmap DrawTexts()
{
    NyBitmap sheet({960, 620});
    sheet.Fill(NyColor::FromRGB(32, 35, 40));
    NyDrawer drawer(sheet);

    int y = 8;
    for (const int size : {9, 10, 11, 12, 14, 18, 24, 36}) {
        NyFont font = OpenFont(size);
        // The box has no height of its own, as its bottom equals its top; y moves on by the line
        // height of the font afterwards. The text goes beyond ASCII with a true minus sign,
        // accented Latin, Cyrillic and Greek.
        drawer.AlignedTextOut(font, {8, y, 951, y},
            u"Vocals 440 Hz \u221212.5 dB \u00B7 \u00DCbersteuert, d\u00E9j\u00E0 vu \u00B7 "
            u"\u0421\u043F\u0435\u043A\u0442\u0440 \u00B7 \u03A6\u03AC\u03C3\u03BC\u03B1",
            NyTextFlags::SingleLine, Ink, Alphablend);
        y += font.LineHeight() + 3;
    }

    const NyString paragraph =
        "Two tracks collide where both are loud in the same band. Lower one of them there, "
        "or move it aside.\nThe last line of a paragraph is never stretched.";
    const int horizontal[] = {
        NyTextFlags::Left, NyTextFlags::Center, NyTextFlags::Right, NyTextFlags::Justify};
    const int vertical[] = {NyTextFlags::Top, NyTextFlags::Middle, NyTextFlags::Bottom};
    // The row sets the style along with the vertical alignment: plain at the top, bold in the
    // middle, italic at the bottom.
    for (int row = 0; row < 3; ++row) {
        NyFont font = OpenFont(11, row == 1, row == 2);
        for (int column = 0; column < 4; ++column) {
            // Boxes are 230 wide with gaps of 8, so the fourth ends at 951 and leaves the same
            // margin of 8 as on the left. The last row ends at y + 351, which fits the 620 rows
            // while y is at most 268.
            const NyRect box{8 + 238 * column, y + 120 * row, 8 + 238 * column + 229, y + 120 * row + 111};
            drawer.Rectangle(box, NyColor::FromRGB(80, 86, 96), Copy);
            drawer.AlignedTextOut(font, box, paragraph, horizontal[column] + vertical[row], Ink, Alphablend);
        }
    }
    return sheet;
}

} // namespace

int main(int count, char** arguments)
{
    // The program name counts as well, so two paths make three. Wrong usage returns 2 and a
    // failure 1, so a script can tell them apart.
    if (count != 3) {
        std::fputs("Usage: DrawingSheet shapes.png text.png\n", stderr);
        return 2;
    }
    try {
        // The shapes are saved before the texts are drawn, so they remain if the second sheet
        // fails.
        DrawShapes().SavePNGFile(NyString::FromUTF8(arguments[1]));
        DrawTexts().SavePNGFile(NyString::FromUTF8(arguments[2]));
    } catch (const NyException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToUTF8String().c_str());
        return 1;
    }
}
