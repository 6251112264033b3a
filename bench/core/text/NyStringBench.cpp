/*
 * Times copying, making, appending, inserting, comparing and searching with NyString and
 * std::u16string. The benchmarks are templates over the text type, and small overloads hide where
 * the two classes name their methods differently. The benchmark's argument is the length of the
 * text, or the number of characters to append.
 */
#include "core/text/NyString.h"

#include <benchmark/benchmark.h>

#include <string>

// The library's text beside std::u16string on the same work, for texts of different lengths.

namespace {

// Gives a text of x with a chosen last character. The length must be at least 1, since back()
// needs a character to replace.
template <class Text>
Text TextOf(benchmark::State& state, char16_t last = u'x')
{
    std::u16string characters(static_cast<std::size_t>(state.range(0)), u'x');
    characters.back() = last;
    return Text(std::u16string_view(characters));
}

template <class Text>
void Copy(benchmark::State& state)
{
    const auto text = TextOf<Text>(state);
    for (auto _ : state) {
        Text copy = text;
        benchmark::DoNotOptimize(copy);
    }
}

template <class Text>
void Make(benchmark::State& state)
{
    // The characters lie ready before the loop, so only the making of the text from a view is
    // timed.
    const std::u16string source(static_cast<std::size_t>(state.range(0)), u'x');
    for (auto _ : state) {
        Text text{std::u16string_view(source)};
        benchmark::DoNotOptimize(text);
    }
}

// The four overloads let the templates append with one call; the argument types select the
// character or the text form for either class.
void Add(NyString& text, char16_t character)
{
    text.Append(character);
}
void Add(std::u16string& text, char16_t character)
{
    text.push_back(character);
}
void Add(NyString& text, const NyString& more)
{
    text.Append(more);
}
void Add(std::u16string& text, const std::u16string& more)
{
    text.append(more);
}

template <class Text>
void AppendCharacters(benchmark::State& state)
{
    for (auto _ : state) {
        // Starting from an empty text puts all the growing of the storage into the time.
        Text text;
        for (int i = 0; i < state.range(0); ++i)
            Add(text, u'x');
        benchmark::DoNotOptimize(text);
    }
}

template <class Text>
void AppendTexts(benchmark::State& state)
{
    const auto more = TextOf<Text>(state);
    for (auto _ : state) {
        Text text;
        // Sixteen texts of 4,000 characters end as one of 64,000.
        for (int i = 0; i < 16; ++i)
            Add(text, more);
        benchmark::DoNotOptimize(text);
    }
}

void InsertInto(NyString& text, int index, const NyString& more)
{
    text.Insert(index, more);
}
void InsertInto(std::u16string& text, int index, const std::u16string& more)
{
    text.insert(static_cast<std::size_t>(index), more);
}

template <class Text>
void InsertTexts(benchmark::State& state)
{
    const auto more = TextOf<Text>(state);
    for (auto _ : state) {
        Text text = more;
        // Index 1 makes each insertion move everything but the first character. A text of 4 grows
        // to 68, and the index is valid because no text here is empty.
        for (int i = 0; i < 16; ++i)
            InsertInto(text, 1, more);
        benchmark::DoNotOptimize(text);
    }
}

template <class Text>
void CompareEqual(benchmark::State& state)
{
    // Two texts are built separately with equal characters, so no difference ends the comparison
    // early.
    const auto a = TextOf<Text>(state);
    const auto b = TextOf<Text>(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(a == b);
}

template <class Text>
void FindLast(benchmark::State& state)
{
    // The only y is at the end, so the search passes the whole text: with 4,000 characters it is
    // found at index 3,999.
    const auto text = TextOf<Text>(state, u'y');
    for (auto _ : state) {
        if constexpr (std::is_same_v<Text, NyString>)
            benchmark::DoNotOptimize(text.Find(u'y'));
        else
            benchmark::DoNotOptimize(text.find(u'y'));
    }
}

} // namespace

// The last line has no semicolon, because each use below supplies it.
#define BESIDE_THE_STANDARD(Work)                                                                            \
    BENCHMARK_TEMPLATE(Work, NyString)->Arg(4)->Arg(40)->Arg(4000);                                          \
    BENCHMARK_TEMPLATE(Work, std::u16string)->Arg(4)->Arg(40)->Arg(4000)

BESIDE_THE_STANDARD(Copy);
BESIDE_THE_STANDARD(Make);
BESIDE_THE_STANDARD(AppendCharacters);
BESIDE_THE_STANDARD(AppendTexts);
BESIDE_THE_STANDARD(InsertTexts);
BESIDE_THE_STANDARD(CompareEqual);
BESIDE_THE_STANDARD(FindLast);
