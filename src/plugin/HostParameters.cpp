/*
 * Keeps the parameter adapters and derives from them the numbering, the smoothing and the lookup
 * maps. Adding an adapter changes none of these, so Renumber has to follow; removing and clearing
 * call it themselves. Lookup goes from exact to vague: the identifier itself, then the form of
 * older versions, then the most similar words.
 */
#include "plugin/HostParameters.h"

#include "core/text/NyCharFilter.h"
#include "core/text/Words.h"

namespace {

constexpr int LongestName = 1000; // what is longer comes from a damaged state

NyString ToOldID(NyString id)
{
    // The doubled word must go first: the next replacement would remove the dashes it is
    // recognised by. "Band 1 - Shape - Shape" becomes "Band 1 Shape".
    id.ReplaceNoCase("- Shape - Shape", "Shape");
    id.ReplaceNoCase(" - ", " ");
    return id;
}

// The last word before a position that begins with a capital, or the start.
int FindCapitalBefore(const NyString& name, int position)
{
    for (int i = position - 1; i > 0; --i) {
        if (name[i] >= u'A' && name[i] <= u'Z' && name[i - 1] <= u' ')
            return i;
    }
    return 0;
}

// "Gain (Left)" has become "Left Gain".
NyString ResolveParentheses(NyString name)
{
    // Each round removes one closing parenthesis, so the loop ends. "Band 1 Gain (Left)" loses the
    // part from the space at 11, and "Left " goes in before the capital at 7: "Band 1 Left Gain".
    for (;;) {
        const int open = name.Find(u'(');
        const int close = open < 0 ? -1 : name.Find(u')', open);
        if (close < 0)
            return name;
        const NyString inner = name.Mid(open + 1, close - open - 1);
        const int start = open > 0 && name[open - 1] <= u' ' ? open - 1 : open;
        name.Delete(start, close + 1 - start);
        name.Insert(FindCapitalBefore(name, start), inner + " ");
    }
}

// Sections had no number as long as there was only one.
int FindInSections(const NyStringMap<int>& map, const NyString& name)
{
    const int* index = map.Find(name);
    if (!index)
        index = map.Find("Band 1 " + name);
    return index ? *index : -1;
}

bool HasWords(NyString name)
{
    name.KeepFiltered(NyCharFilter::AlphaStrictFilter);
    return !name.IsEmpty();
}

} // namespace

void HostParameters::RemoveTemporary()
{
    // Backwards, so that a removal does not shift adapters still to be visited.
    for (int i = adapters.Count() - 1; i >= 0; --i) {
        if (adapters[i]->temporary)
            adapters.RemoveAt(i);
    }
    Renumber(false);
}

void HostParameters::Clear()
{
    adapters.Clear();
    Renumber(false);
}

void HostParameters::Renumber(bool inCompatibleOrder)
{
    if (inCompatibleOrder)
        adapters.SortBy([](const auto& adapter) { return adapter->compatibilityOrder; });

    // The list holds plain pointers into the adapters, so it must be rebuilt whenever one of them
    // goes.
    parameters.Clear();
    smoothing.Clear();
    permanentCount = 0;
    for (const auto& adapter : adapters) {
        adapter->firstIndex = parameters.Count();
        for (int i = 0; i < adapter->count; ++i) {
            parameters.Append({adapter.get(), i});
            if (adapter->IsSmoothed(i))
                smoothing.Add(*adapter, i);
        }
        permanentCount += adapter->temporary ? 0 : adapter->count;
    }

    ids.Clear();
    oldIDs.Clear();
    // Needs the finished list, as GetID reads from it.
    for (int i = 0; i < parameters.Count(); ++i) {
        ids.Insert(GetID(i), i);
        oldIDs.Insert(ToOldID(GetID(i)), i);
    }
}

NyString HostParameters::GetID(int index) const
{
    return parameters[index].adapter->GetParameterID(parameters[index].local);
}

int HostParameters::FindByID(const NyString& id) const
{
    return FindInSections(ids, id);
}

int HostParameters::FindByStoredName(NyString& name) const
{
    int index = FindByID(name);
    // Such names skip the vaguer search, which could only guess.
    if (index >= 0 || name.Length() > LongestName || !HasWords(name))
        return index;

    const NyString resolved = ResolveParentheses(name);
    index = FindInSections(oldIDs, resolved);
    if (index < 0)
        index = FindBySimilarity(resolved);
    // The name is replaced only after a hit here; without one the caller keeps it unchanged.
    if (index >= 0)
        name = GetID(index);
    return index;
}

int HostParameters::FindBySimilarity(const NyString& name) const
{
    int best = -1;
    int bestScore = 0;
    for (int i = 0; i < parameters.Count(); ++i) {
        const int score = WordMatchScore(name, GetID(i));
        // A score of 0 never wins, and the first of equals stays: scores 0, 3, 3 give index 1.
        if (score > bestScore) {
            best = i;
            bestScore = score;
        }
    }
    return best;
}
