/*
 * Scores how alike two names are by comparing lists of their cleaned words. If every word of one
 * list occurs in the other, that settles it; otherwise each pair of starting places adds the
 * square of the run found there.
 */
#include "core/text/Words.h"

#include "core/text/NyCharFilter.h"
#include "core/text/NyStringUtils.h"

#include <algorithm>

namespace {

NyStringList SplitIntoWords(const NyString& name)
{
    NyStringList words;
    name.Split(u' ', words);
    NormalizeWords(words);
    return words;
}

// The number of words from a[i] on that follow each other from b[j] on too.
int MeasureRun(const NyStringList& a, int i, const NyStringList& b, int j)
{
    int length = 0;
    while (i + length < a.Count() && j + length < b.Count()
        && NyStringUtils::CompareNoCase(a[i + length], b[j + length]) == 0)
        ++length;
    return length;
}

} // namespace

void NormalizeWords(NyStringList& words)
{
    NyStringList kept;
    for (NyString& word : words) {
        word.KeepFiltered(NyCharFilter::AlphaStrictFilter);
        if (word.IsEmpty())
            continue;
        // "Osc 1" thus stays one word and has nothing in common with "Osc 2". A number that comes
        // first has no word to join and stands alone.
        if (word.IsDigits() && !kept.IsEmpty())
            kept.Last().Append(u' ').Append(word);
        else
            kept.Append(word);
    }
    words.Swap(kept);
}

int WordMatchScore(const NyString& a, const NyString& b)
{
    const NyStringList wordsA = SplitIntoWords(a);
    const NyStringList wordsB = SplitIntoWords(b);
    const auto isInB = [&](const NyString& word) {
        return std::any_of(wordsB.begin(), wordsB.end(),
            [&](const NyString& other) { return NyStringUtils::Compare(word, other) == 0; });
    };
    const auto common = std::count_if(wordsA.begin(), wordsA.end(), isInB);
    if (common >= wordsA.Count() || common >= wordsB.Count())
        return PerfectMatch;

    int score = 0;
    for (int i = 0; i < wordsA.Count(); ++i) {
        for (int j = 0; j < wordsB.Count();) {
            const int run = MeasureRun(wordsA, i, wordsB, j);
            // "a b c" against "a b d" gives 4 for "a b" and 1 for "b" at the next i, so 5.
            score += run * run;
            // Skips the run just counted, and moves on by one when nothing matched, or the loop
            // would not end.
            j += std::max(run, 1);
        }
    }
    return score;
}
