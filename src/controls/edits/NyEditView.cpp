/*
 * Breaks the text of an edit into lines, scrolls and paints them, and finds the position under a
 * point. UpdateTextLayout prepares the lines, the count of visible ones and the scroll bars, which
 * painting and hit testing then use. The unit of scroll.x differs: pixels with several lines, but
 * the index of the first shown character in a single line; scroll.y counts lines. Paint also
 * leaves the caret's rectangle for the blinking timer.
 */
#include "controls/edits/NyEdit.h"
#include "controls/scrolling/NyScrollBar.h"
#include "graphics/NyDrawer.h"

// What is seen of an edit: its lines, their scrolling and their painting.

namespace {

constexpr int BlinkMilliseconds = 200;

int GetShownAdvance(NyFont& font, char16_t character)
{
    return IsShownCharacter(character) ? font.GetAdvance(character) : 0;
}

int MeasureBetween(NyFont& font, const NyString& text, int start, int end)
{
    int width = 0;
    for (int i = start; i < end; ++i)
        width += GetShownAdvance(font, text[i]);
    return width;
}

// The start of the longest stretch that ends at the position and fits into the width.
int FitBackwards(NyFont& font, const NyString& text, int position, int width)
{
    // The width shrinks before it is tested, and exactly 0 still fits. With 25 pixels and
    // characters of 10, it goes 15, 5, -5 and stops after two.
    while (position > 0 && (width -= GetShownAdvance(font, text[position - 1])) >= 0)
        --position;
    return position;
}

} // namespace

NySize NyEdit::ComputeContentSize()
{
    return {0, settings.requestedLines * GetFont().LineHeight()};
}

void NyEdit::UpdateGeometry()
{
    NyControl::UpdateGeometry();
    UpdateTextLayout();
}

NyEditLines::Rules NyEdit::GetLineRules()
{
    return {GetFont(), settings.wrapLines ? std::optional(GetTextArea().Width()) : std::nullopt};
}

void NyEdit::UpdateTextLayout()
{
    Invalidate();
    const NyRect area = GetTextArea();
    // Without width there is nothing to wrap into, so the lines are cleared as for a single line.
    // One empty line remains, which keeps lines[0] valid.
    hasLines = settings.multiLine && area.Width() > 0;
    if (!hasLines)
        return lines.Clear();
    lines.Break(text, GetLineRules());
    // Only whole lines count: 50 pixels with lines of 16 give 3. The inner bound avoids a division
    // by zero, the outer one keeps at least one line, on which the clamping in EnsureCursorVisible
    // depends.
    visibleLines = std::max(area.Height() / std::max(GetFont().LineHeight(), 1), 1);
    UpdateScrollBars();
}

void NyEdit::UpdateScrollBars()
{
    verticalBar.SetVisible(settings.multiLine);
    horizontalBar.SetVisible(settings.multiLine && !settings.wrapLines);
    if (!settings.multiLine)
        return;
    verticalBar.SetValues(0, lines.Count() - 1, scroll.y, visibleLines);
    if (!settings.wrapLines)
        horizontalBar.SetValues(0, lines.GetWidestWidth(), scroll.x, GetTextArea().Width() - 1);
    // The positions are read back from the bars, so the bars have the last word on the scrolling.
    scroll = {settings.wrapLines ? 0 : horizontalBar.GetPosition(), verticalBar.GetPosition()};
}

void NyEdit::OnScrollBarChanged()
{
    // The bars must be read first, since UpdateScrollBars writes `scroll` into them and would undo
    // what the user has just moved.
    scroll = {horizontalBar.GetPosition(), verticalBar.GetPosition()};
    UpdateScrollBars();
    Invalidate();
}

void NyEdit::SetHorizontalScroll(int offset)
{
    offset = std::max(offset, 0);
    if (std::exchange(scroll.x, offset) == offset)
        return;
    UpdateScrollBars();
    Invalidate();
}

// A single line follows its caret when it is painted.
void NyEdit::EnsureCursorVisible()
{
    if (!hasLines)
        return;
    const int line = GetCursorLine();
    const int firstLine = std::clamp(scroll.y, line - visibleLines + 1, line);
    if (std::exchange(scroll.y, firstLine) != firstLine) {
        UpdateScrollBars();
        Invalidate();
    }
    if (!settings.wrapLines) {
        const int x = MeasureCursorInLine();
        // The extra 1 is the column of the caret itself. At x 150 and width 100, the offset may
        // lie between 51 and 150. As hasLines requires some width, the lower bound does not pass
        // the upper.
        SetHorizontalScroll(std::clamp(scroll.x, x + 1 - GetTextArea().Width(), x));
    }
}

int NyEdit::MeasureCursorInLine()
{
    return MeasureBetween(GetFont(), text, lines[GetCursorLine()].start, cursor);
}

// No more is scrolled out than the end of the text needs.
void NyEdit::ScrollSingleLine(const NyString& shown)
{
    const int width = GetTextArea().Width() - 1;
    const int needed = FitBackwards(GetFont(), shown, cursor, width);
    const int useful = FitBackwards(GetFont(), shown, shown.Length(), width);
    // `needed` is the least that shows the caret, `useful` the most before room is wasted behind
    // the end. Take ten characters of 10 pixels and a width of 50: the caret at 10 gives 5, and
    // going back to 3 gives min(5, 3, 5) = 3.
    scroll.x = std::max(std::min({scroll.x, cursor, useful}), needed);
}

int NyEdit::FindPositionInLine(int index, int x)
{
    const NyEditLines::Line line = lines[index];
    const int fitting = GetFont().FitText(text.Mid(line.start, line.length), x).length;
    // Where a word was cut at 8, a point far right in the first line gives 7, since 8 already
    // belongs to the next line.
    return std::min(line.start + fitting, lines.GetLastPosition(index));
}

int NyEdit::PositionFromPoint(NyPoint local)
{
    if (settings.centerText)
        return cursor;
    const NyRect area = GetTextArea();
    const int x = local.x - area.left;
    if (settings.multiLine) {
        const int height = std::max(GetFont().LineHeight(), 1);
        // The scrolled lines are added before dividing, so a point above the area reaches earlier
        // lines. With height 16, scroll 5 and 10 pixels above, (80 - 10) / 16 = 4, and a drag
        // there scrolls up.
        const int index = (height * scroll.y + local.y - area.top) / height;
        return FindPositionInLine(std::clamp(index, 0, lines.Count() - 1), scroll.x + x);
    }
    const NyString shown = GetDisplayText();
    // The text may have become shorter since it was last painted.
    const int first = std::min(scroll.x, shown.Length());
    // Left of the area, a partly covered character counts as reached. With first 6, characters of
    // 10 and x -15, 14 pixels hold one, giving 5, and one more gives 4.
    if (x < 0)
        return std::max(FitBackwards(GetFont(), shown, first, -x - 1) - 1, 0);
    return first + GetFont().FitText(shown.Mid(first), x).length;
}

void NyEdit::Paint(NyDrawer& drawer)
{
    const NyRect area = GetTextArea();
    const NyDrawerClipGuard clip(drawer, area, NyDrawerClipGuard::Intersect);
    const NyString shown = GetDisplayText();
    // Stays empty when the line of the caret is scrolled out or the hint is shown.
    caretRect = {};
    if (shown.IsEmpty() && !IsFocused()) {
        const int flags = NyTextFlags::Middle | NyTextFlags::SingleLine;
        drawer.AlignedTextOut(drawer.GetFont(NyStdFont::Italic), area, settings.hint,
            flags | (settings.centerText ? NyTextFlags::Center : NyTextFlags::Left),
            GetColor(NyStdColor::Text), NyColorOp::Alphablend);
    } else if (settings.multiLine) {
        const int height = GetFont().LineHeight();
        NyRect row{area.left, area.top, area.right, area.top + height - 1};
        for (int i = scroll.y; i < lines.Count() && row.top <= area.bottom; ++i) {
            PaintLine(drawer, shown, lines[i], row, i == GetCursorLine());
            row = row.MovedBy({0, height});
        }
    } else {
        // Must come before measuring, which starts at the new scroll.x.
        ScrollSingleLine(shown);
        const int width = MeasureBetween(GetFont(), shown, scroll.x, shown.Length());
        PaintLine(drawer, shown, {scroll.x, shown.Length() - scroll.x, width}, area, true);
    }
    if (caretShown)
        drawer.FillRectangle(caretRect, GetColor(NyStdColor::Text), NyColorOp::Invert);
}

void NyEdit::PaintLine(
    NyDrawer& drawer, const NyString& shown, NyEditLines::Line line, NyRect row, bool hasCaret)
{
    NyFont& font = GetFont();
    const NyColor color = GetColor(NyStdColor::Text);
    if (settings.centerText)
        row.left += std::max(row.Width() - line.width + 1, 0) / 2;
    // A single line has already left out its scrolled characters through line.start, so only
    // several lines are shifted by pixels.
    if (settings.multiLine)
        row.left -= scroll.x;
    // Positions before the line measure 0 and those behind it stop at its end. One selection range
    // thus serves each line, and a line outside it gets a rectangle whose right is left - 1.
    const auto getX = [&](int position) {
        return row.left + MeasureBetween(font, shown, line.start, std::min(position, line.End()));
    };

    drawer.AlignedTextOut(font, row, shown.Mid(line.start, line.length),
        NyTextFlags::Middle | NyTextFlags::SingleLine, color, NyColorOp::Alphablend);
    if (const Selection selection = GetSelection(); !selection.IsEmpty()) {
        const NyRect marked{getX(selection.start), row.top, getX(selection.end) - 1, row.bottom};
        drawer.FillRectangle(marked, color, NyColorOp::Invert);
    }
    if (hasCaret) {
        // A wrapped line can fill the whole row, which would put the caret one pixel beyond it and
        // out of sight.
        const int x = settings.wrapLines ? std::min(getX(cursor), row.right) : getX(cursor);
        caretRect = {x, row.top, x, row.bottom};
    }
}

void NyEdit::ShowCaret()
{
    caretShown = true;
    Invalidate();
    StartTimer(BlinkMilliseconds);
}

void NyEdit::HideCaret()
{
    caretShown = false;
    Invalidate();
    StopTimer();
}

void NyEdit::OnTimer()
{
    caretShown = !caretShown;
    // PaintLine sets the rectangle even while the caret is hidden, so this small area is enough to
    // bring it back.
    InvalidateRect(caretRect);
}
