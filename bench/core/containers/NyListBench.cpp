/*
 * Runs the same four kinds of work on NyList and on std::vector: appending, copying, inserting
 * with removing, and emptying from the end. The work is written once as templates over the list
 * type, and a thin adapter gives the vector the method names that they call. The element type is
 * read from the list's value_type.
 */
#include "core/containers/NyList.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

// The library's list beside std::vector on the same work, for numbers and for texts.

namespace {

// Adds only names to std::vector. Constructors for an empty list and for a copy are the implicit
// ones, which is all that the templates below need.
template <class T>
struct Standard : std::vector<T> {
    int Count() const { return static_cast<int>(this->size()); }
    void Append(T item) { this->push_back(std::move(item)); }
    void Insert(int index, T item) { this->insert(this->begin() + index, std::move(item)); }
    void RemoveAt(int index) { this->erase(this->begin() + index); }
};

template <class Item>
Item MakeItem(int i)
{
    // The text has 28 characters, more than the usual standard libraries keep inside a
    // std::u16string, so each copy of it has to allocate.
    if constexpr (std::is_same_v<Item, int>)
        return i;
    else
        return Item(u"some text that is no literal");
}

template <class List>
List ListOf(std::int64_t count)
{
    List list;
    for (int i = 0; i < count; ++i)
        list.Append(MakeItem<typename List::value_type>(i));
    return list;
}

template <class List>
void Append(benchmark::State& state)
{
    const auto item = MakeItem<typename List::value_type>(1);
    for (auto _ : state) {
        List list;
        for (int i = 0; i < state.range(0); ++i)
            list.Append(item);
        benchmark::DoNotOptimize(list);
    }
}

template <class List>
void CopyList(benchmark::State& state)
{
    const auto list = ListOf<List>(state.range(0));
    for (auto _ : state) {
        // The copy is never changed, so work that a type puts off until the first write would not
        // be in the time.
        List copy = list;
        benchmark::DoNotOptimize(copy);
    }
}

// One element goes in and another out, at the front and in the middle.
template <class List>
void InsertAndRemove(benchmark::State& state)
{
    auto list = ListOf<List>(state.range(0));
    const auto item = MakeItem<typename List::value_type>(1);
    for (auto _ : state) {
        list.Insert(0, item);
        // The count is back where it began after each round: with 4 elements the insertion makes
        // 5, and the one at index 2 goes out.
        list.RemoveAt(list.Count() / 2);
        benchmark::DoNotOptimize(list);
    }
}

template <class List>
void RemoveAll(benchmark::State& state)
{
    const auto full = ListOf<List>(state.range(0));
    for (auto _ : state) {
        // Each round needs a full list again, so the time includes this copy as well as the
        // removals.
        List list = full;
        while (list.Count())
            list.RemoveAt(list.Count() - 1);
        benchmark::DoNotOptimize(list);
    }
}

} // namespace

// The element types are given separately because the texts differ: NyString in the library's list
// stands against std::u16string in the vector.
#define BESIDE_THE_STANDARD(Work, Own, Peer)                                                                 \
    BENCHMARK_TEMPLATE(Work, NyList<Own>)->Arg(4)->Arg(100)->Arg(10000);                                     \
    BENCHMARK_TEMPLATE(Work, Standard<Peer>)->Arg(4)->Arg(100)->Arg(10000)

BESIDE_THE_STANDARD(Append, int, int);
BESIDE_THE_STANDARD(CopyList, int, int);
BESIDE_THE_STANDARD(InsertAndRemove, int, int);
BESIDE_THE_STANDARD(RemoveAll, int, int);
BESIDE_THE_STANDARD(Append, NyString, std::u16string);
BESIDE_THE_STANDARD(CopyList, NyString, std::u16string);
BESIDE_THE_STANDARD(InsertAndRemove, NyString, std::u16string);
BESIDE_THE_STANDARD(RemoveAll, NyString, std::u16string);
