/*
 * Breaks a text into lines and, after a change, breaks again only the paragraphs it touches. Both
 * ways go through BreakParagraphs and leave the lines sorted by start, on which the binary
 * searches rely.
 */
#include "controls/edits/NyEditLines.h"

#include "core/text/UTF8.h"
#include "graphics/NyTextLayout.h"

namespace {

// The lines from the start of one paragraph to the end of the one in which `last` lies.
std::vector<NyEditLines::Line> BreakParagraphs(
    const NyString& text, const NyEditLines::Rules& rules, int start, int last)
{
    const int width = rules.wrapWidth.value_or(NyTextLayout::Unlimited);
    std::vector<NyEditLines::Line> lines;
    while (true) {
        NyTextLayout::Line line = NyTextLayout::MeasureLine(text, start, rules.font, width);
        // Without this step of 1, `start` would stand still and the loop would not end.
        if (line.length == 0 && !line.endsParagraph)
            line.length = line.shownLength = 1; // a character that is wider than the line
        lines.push_back({start, line.shownLength, line.width});
        // Stopping only at the end of a paragraph lets the lines behind it be kept unbroken.
        if (line.endsParagraph && lines.back().End() >= last)
            return lines;
        start += line.length;
    }
}

} // namespace

int ClampPosition(const NyString& text, int position, int direction)
{
    if (position <= 0 || position >= text.Length())
        return std::clamp(position, 0, text.Length());
    const bool isBetweenHalves = IsHighSurrogate(text[position - 1]) && IsLowSurrogate(text[position]);
    return isBetweenHalves ? position + direction : position;
}

void NyEditLines::Break(const NyString& text, const Rules& rules)
{
    lines = BreakParagraphs(text, rules, 0, text.Length());
}

void NyEditLines::BreakChanged(const NyString& text, const Rules& rules, int place, int removed, int inserted)
{
    // With no line feed before the place, -1 + 1 gives the start of the text.
    const int paragraph = place == 0 ? 0 : text.ReverseFind(u'\n', place - 1) + 1;
    const std::vector<Line> changed = BreakParagraphs(text, rules, paragraph, place + inserted);

    const int growth = inserted - removed;
    const auto first = std::ranges::lower_bound(lines, paragraph, {}, &Line::start);
    // The end is taken back to old positions. Inserting one character at 4 in "ab\ncd\nef" breaks
    // 3 to 6 anew; 6 - 1 = 5, so the old line at 3 is replaced and the one at 6 moves to 7.
    const auto behind = std::ranges::upper_bound(lines, changed.back().End() - growth, {}, &Line::start);
    for (auto line = behind; line != lines.end(); ++line)
        line->start += growth;
    lines.insert(lines.erase(first, behind), changed.begin(), changed.end());
}

int NyEditLines::FindLineOf(int position) const
{
    // A position where a line starts belongs to that line, not to the one before.
    return static_cast<int>(std::ranges::upper_bound(lines, position, {}, &Line::start) - lines.begin()) - 1;
}

int NyEditLines::GetLastPosition(int index) const
{
    return index + 1 < Count() ? (*this)[index + 1].start - 1 : (*this)[index].End();
}

int NyEditLines::GetWidestWidth() const
{
    return std::ranges::max(lines, {}, &Line::width).width;
}
