#pragma once

#include "core/text/NyString.h"

#include <optional>
#include <vector>

class NyFont;

// The nearest position within the text that is not between the two halves of a character. From there it
// gives way in the direction, -1 or 1.
int ClampPosition(const NyString& text, int position, int direction = -1);

// The lines into which an edit has broken its text. There is always at least one.
class NyEditLines {
public:
    struct Line {
        int start = 0;
        int length = 0; // without the blank or line feed at which it breaks
        int width = 0;

        int End() const { return start + length; }
        bool operator==(const Line&) const = default;
    };
    struct Rules {
        NyFont& font;
        std::optional<int> wrapWidth; // without it, only line feeds break
    };

    void Clear() { lines = {Line{}}; }
    void Break(const NyString& text, const Rules& rules);
    // After the text has had characters removed and inserted at one place. The rules are those of before.
    void BreakChanged(const NyString& text, const Rules& rules, int place, int removed, int inserted);

    int Count() const { return static_cast<int>(lines.size()); }
    const Line& operator[](int index) const { return lines[static_cast<std::size_t>(index)]; }
    int FindLineOf(int position) const;
    // The last position that belongs to the line. The end of a word that was cut belongs to the next one.
    int GetLastPosition(int index) const;
    int GetWidestWidth() const;

private:
    std::vector<Line> lines{Line{}};
};
