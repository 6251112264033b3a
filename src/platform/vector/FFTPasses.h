// The passes of the transform, in vectors of FFT_LANES floats: 4 or 8. One source file for each kind of
// processor includes them.

#pragma once

#include "platform/vector/FFTPlan.h"

#include <cstddef>

namespace {

constexpr int Lanes = FFT_LANES;

using Vector = float __attribute__((vector_size(4 * Lanes)));
using UnalignedVector [[gnu::aligned(4), gnu::may_alias]] = Vector;

inline Vector Load(const float* source)
{
    return *reinterpret_cast<const UnalignedVector*>(source);
}
inline void Store(float* target, Vector value)
{
    *reinterpret_cast<UnalignedVector*>(target) = value;
}

struct Complex {
    Vector re;
    Vector im;
};
inline Complex operator+(const Complex& a, const Complex& b)
{
    return {a.re + b.re, a.im + b.im};
}
inline Complex operator-(const Complex& a, const Complex& b)
{
    return {a.re - b.re, a.im - b.im};
}
inline Complex operator*(const Complex& a, const Complex& b)
{
    return {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
}
inline Complex TimesMinusI(const Complex& a)
{
    return {a.im, -a.re};
}

// Between passes, complex values lie in groups: eight real parts, then eight imaginary parts. An index counts
// complex values and is a multiple of the lanes.
constexpr int GroupSize = 8;

// Index 12 is place 4 of the second group: 24 - 4 = 20, past the 16 floats of the first group. Its
// imaginary part lies 8 floats further, at 28.
inline int GroupOffset(int index)
{
    return index * 2 - index % GroupSize;
}
inline Complex LoadGrouped(const float* source, int index)
{
    const float* const group = source + GroupOffset(index);
    return {Load(group), Load(group + GroupSize)};
}
inline void StoreGrouped(float* target, int index, const Complex& value)
{
    float* const group = target + GroupOffset(index);
    Store(group, value.re);
    Store(group + GroupSize, value.im);
}

// The orders of lanes that the loads, stores and the transposition need.
#if FFT_LANES == 8
inline Complex FromPairs(Vector a, Vector b)
{
    return {__builtin_shufflevector(a, b, 0, 2, 4, 6, 8, 10, 12, 14),
        __builtin_shufflevector(a, b, 1, 3, 5, 7, 9, 11, 13, 15)};
}
inline void StorePairs(float* target, const Complex& value)
{
    Store(target, __builtin_shufflevector(value.re, value.im, 0, 8, 1, 9, 2, 10, 3, 11));
    Store(target + Lanes, __builtin_shufflevector(value.re, value.im, 4, 12, 5, 13, 6, 14, 7, 15));
}
inline Vector Reversed(Vector a)
{
    return __builtin_shufflevector(a, a, 7, 6, 5, 4, 3, 2, 1, 0);
}

// Stores the columns of eight rows, `step` floats apart.
inline void StoreColumns(float* target, int step, const Vector (&rows)[8])
{
    // The transposition takes three steps. The first interleaves neighbouring rows: a[0] begins
    // with rows[0][0], rows[1][0], rows[0][1], rows[1][1].
    Vector a[8];
    for (int i = 0; i < 8; i += 2) {
        a[i] = __builtin_shufflevector(rows[i], rows[i + 1], 0, 8, 1, 9, 4, 12, 5, 13);
        a[i + 1] = __builtin_shufflevector(rows[i], rows[i + 1], 2, 10, 3, 11, 6, 14, 7, 15);
    }
    // Four rows are joined: b[0] holds column 0 of rows 0 to 3 in its lower half and column 4 in
    // its upper. The last step adds rows 4 to 7 from b[i + 4].
    Vector b[8];
    for (int i = 0; i < 8; i += 4) {
        for (int j = 0; j < 2; ++j) {
            b[i + 2 * j] = __builtin_shufflevector(a[i + j], a[i + j + 2], 0, 1, 8, 9, 4, 5, 12, 13);
            b[i + 2 * j + 1] = __builtin_shufflevector(a[i + j], a[i + j + 2], 2, 3, 10, 11, 6, 7, 14, 15);
        }
    }
    for (int i = 0; i < 4; ++i) {
        Store(target + i * step, __builtin_shufflevector(b[i], b[i + 4], 0, 1, 2, 3, 8, 9, 10, 11));
        Store(target + (i + 4) * step, __builtin_shufflevector(b[i], b[i + 4], 4, 5, 6, 7, 12, 13, 14, 15));
    }
}
#else
inline Complex FromPairs(Vector a, Vector b)
{
    return {__builtin_shufflevector(a, b, 0, 2, 4, 6), __builtin_shufflevector(a, b, 1, 3, 5, 7)};
}
inline void StorePairs(float* target, const Complex& value)
{
    Store(target, __builtin_shufflevector(value.re, value.im, 0, 4, 1, 5));
    Store(target + Lanes, __builtin_shufflevector(value.re, value.im, 2, 6, 3, 7));
}
inline Vector Reversed(Vector a)
{
    return __builtin_shufflevector(a, a, 3, 2, 1, 0);
}

// Stores the columns of eight rows, `step` floats apart.
inline void StoreColumns(float* target, int step, const Vector (&rows)[8])
{
    // Four lanes make four columns of eight values, so each column takes two stores: rows 0 to 3,
    // then rows 4 to 7 four floats further.
    for (int i = 0; i < 8; i += 4) {
        const Vector a = __builtin_shufflevector(rows[i], rows[i + 1], 0, 4, 1, 5);
        const Vector b = __builtin_shufflevector(rows[i], rows[i + 1], 2, 6, 3, 7);
        const Vector c = __builtin_shufflevector(rows[i + 2], rows[i + 3], 0, 4, 1, 5);
        const Vector d = __builtin_shufflevector(rows[i + 2], rows[i + 3], 2, 6, 3, 7);
        Store(target + i, __builtin_shufflevector(a, c, 0, 1, 4, 5));
        Store(target + i + step, __builtin_shufflevector(a, c, 2, 3, 6, 7));
        Store(target + i + 2 * step, __builtin_shufflevector(b, d, 0, 1, 4, 5));
        Store(target + i + 3 * step, __builtin_shufflevector(b, d, 2, 3, 6, 7));
    }
}
#endif

inline Complex LoadPairs(const float* source)
{
    return FromPairs(Load(source), Load(source + Lanes));
}

inline void Transform(Complex (&a)[4])
{
    const Complex evenSum = a[0] + a[2];
    const Complex evenDifference = a[0] - a[2];
    const Complex oddSum = a[1] + a[3];
    const Complex oddDifference = TimesMinusI(a[1] - a[3]);
    a[0] = evenSum + oddSum;
    a[1] = evenDifference + oddDifference;
    a[2] = evenSum - oddSum;
    a[3] = evenDifference - oddDifference;
}

// Sums of values four apart lead to the even results; their differences, turned by eighth roots of
// one, lead to the odd ones.
inline void Transform(Complex (&a)[8])
{
    constexpr float RootOfHalf = 0.707106781f;
    Complex even[4];
    Complex odd[4];
    for (int i = 0; i < 4; ++i) {
        even[i] = a[i] + a[i + 4];
        odd[i] = a[i] - a[i + 4];
    }
    // Times (1 - i) / sqrt(2); odd[3] is multiplied by (-1 - i) / sqrt(2).
    odd[1] = {(odd[1].re + odd[1].im) * RootOfHalf, (odd[1].im - odd[1].re) * RootOfHalf};
    odd[2] = TimesMinusI(odd[2]);
    odd[3] = {(odd[3].im - odd[3].re) * RootOfHalf, (odd[3].re + odd[3].im) * -RootOfHalf};
    Transform(even);
    Transform(odd);
    for (int i = 0; i < 4; ++i) {
        a[2 * i] = even[i];
        a[2 * i + 1] = odd[i];
    }
}

// From the pairs that read(offset) loads to groups.
template <class Read>
void RunFirstPass(const NyFFTPlan& plan, Read read, float* target)
{
    // Must be a multiple of eight, because the factors are read in whole groups. The smallest
    // power of two that allows it is 64 pairs.
    const int columns = plan.pairs / 8;
    for (int column = 0; column < columns; column += Lanes) {
        Complex a[8];
        for (int i = 0; i < 8; ++i)
            a[i] = read(2 * (column + i * columns));
        Transform(a);
        Vector re[8] = {a[0].re};
        Vector im[8] = {a[0].im};
        for (int i = 1; i < 8; ++i) {
            const Complex turned = a[i] * LoadGrouped(plan.twiddles.data() + 2 * (i - 1) * columns, column);
            re[i] = turned.re;
            im[i] = turned.im;
        }
        // The eight results of a column belong side by side but are spread over eight vectors.
        // Column 3 fills the group at float 48; its result 5 lands at 53, which is
        // GroupOffset(29).
        StoreColumns(target + 16 * column, 16, re);
        StoreColumns(target + 16 * column + GroupSize, 16, im);
    }
}

// From groups to groups.
template <int Radix>
void RunPass(const NyFFTPlan& plan, const NyFFTPlan::Pass& pass, const float* source, float* target)
{
    // Values are read a leg apart and written a stride apart, so source and target must be
    // different arrays. With 512 pairs, radix 4 and stride 8, start = 8 and q = 0 read 8, 136,
    // 264, 392 and write 32, 40, 48, 56.
    const int leg = plan.pairs / Radix;
    const int stride = pass.stride;
    const float* twiddles = plan.twiddles.data() + pass.twiddles;
    for (int start = 0; start < leg; start += stride) {
        Complex factors[Radix];
        // All q of one start share these factors. The pointer walks the table in the order in
        // which AppendTwiddles fills it.
        for (int i = 1; i < Radix; ++i, twiddles += 2)
            factors[i] = {Vector{} + twiddles[0], Vector{} + twiddles[1]};
        for (int q = 0; q < stride; q += Lanes) {
            Complex a[Radix];
            for (int i = 0; i < Radix; ++i)
                a[i] = LoadGrouped(source, start + q + i * leg);
            Transform(a);
            StoreGrouped(target, start * Radix + q, a[0]);
            for (int i = 1; i < Radix; ++i)
                StoreGrouped(target, start * Radix + q + i * stride, a[i] * factors[i]);
        }
    }
}

// From groups to wherever the result is wanted.
template <int Radix, class Write>
void RunLastPass(const NyFFTPlan& plan, const float* source, Write write)
{
    // The stride has grown to the leg, so one start is left and its factors are all 1: no
    // multiplication.
    const int leg = plan.pairs / Radix;
    for (int q = 0; q < leg; q += Lanes) {
        Complex a[Radix];
        for (int i = 0; i < Radix; ++i)
            a[i] = LoadGrouped(source, q + i * leg);
        Transform(a);
        for (int i = 0; i < Radix; ++i)
            write(q + i * leg, a[i]);
    }
}

// Needs at least two passes. Each middle pass swaps the arrays, so their number decides which one
// the last pass reads. The read may draw from `other`, as Inverse does: nothing is written there
// before the first pass is over.
template <class Read, class Write>
void RunPasses(const NyFFTPlan& plan, Read read, float* current, float* other, Write write)
{
    RunFirstPass(plan, read, current);
    for (std::size_t i = 1; i + 1 < plan.passes.size(); ++i) {
        const NyFFTPlan::Pass& pass = plan.passes[i];
        (pass.radix == 8 ? RunPass<8> : RunPass<4>)(plan, pass, current, other);
        float* const written = other;
        other = current;
        current = written;
    }
    if (plan.passes.back().radix == 8)
        RunLastPass<8>(plan, current, write);
    else
        RunLastPass<4>(plan, current, write);
}

// Calls step(k) so that the lanes from k on cover 1 to pairs / 2 - 1, some of them twice.
template <class Step>
void ForEachMirroredPair(int pairs, Step step)
{
    // The last step is moved back to end at pairs / 2 - 1. With 64 pairs and 4 lanes it starts at
    // 28, which the step from 25 has covered too. A step must therefore not overwrite its own
    // input.
    const int last = pairs / 2 - Lanes;
    for (int k = 1; k < last; k += Lanes)
        step(k);
    step(last);
}

// Hands the bins to write(k, first, mirrored, second): those from k on, and those that end at pairs - k, in
// reverse. Returns where the first and the middle one are left, as (re, im) and (re, -im).
struct SingleBins {
    float re, im;
    float middleRe, middleIm;
};
template <class Read, class Write>
SingleBins TransformReal(const NyFFTPlan& plan, Read read, float* const work[2], Write write)
{
    const int pairs = plan.pairs;
    // The array that the last pass does not read. With two passes it reads work[0], so the results
    // go to work[1].
    float* const re = work[(plan.passes.size() + 1) % 2];
    float* const im = re + pairs;
    RunPasses(plan, read, work[0], work[1], [=](int index, const Complex& value) {
        Store(re + index, value.re);
        Store(im + index, value.im);
    });
    ForEachMirroredPair(pairs, [&](int k) {
        // Lane by lane, bin k + j meets bin pairs - k - j, hence the reversal. With 64 pairs, 4
        // lanes and k = 1, mirrored is 60, and bins 1 to 4 meet 63 to 60.
        const int mirrored = pairs - k - Lanes + 1;
        const Complex a{Load(re + k), Load(im + k)};
        const Complex b{Reversed(Load(re + mirrored)), -Reversed(Load(im + mirrored))};
        const Complex factor{Load(plan.splitRe.data() + k), Load(plan.splitIm.data() + k)};
        // b is the conjugate of the mirrored bins, so the sum belongs to the even values and the
        // difference to the odd ones. The factor already contains the half that even gets here.
        const Complex sum = a + b;
        const Complex even{sum.re * 0.5f, sum.im * 0.5f};
        const Complex odd = (a - b) * factor;
        // even - odd is the conjugate of the bins that end at pairs - k, still in reverse: the
        // writers have to undo both.
        write(k, even + odd, mirrored, even - odd);
    });
    return {re[0], im[0], re[pairs / 2], im[pairs / 2]};
}

void Forward(const NyFFTPlan& plan, float* values, float* const work[2])
{
    // Works in place because the first pass has read all values before the first bin is written.
    const auto read = [=](int offset) { return LoadPairs(values + offset); };
    const auto write = [=](int k, const Complex& first, int mirrored, const Complex& second) {
        StorePairs(values + 2 * k, first);
        StorePairs(values + 2 * mirrored, {Reversed(second.re), -Reversed(second.im)});
    };
    const SingleBins single = TransformReal(plan, read, work, write);
    // Bins 0 and pairs are real and share the first two floats. The middle bin, pairs / 2, begins
    // at float pairs.
    values[0] = single.re + single.im;
    values[1] = single.re - single.im;
    values[plan.pairs] = single.middleRe;
    values[plan.pairs + 1] = -single.middleIm;
}

void Power(
    const NyFFTPlan& plan, const float* signal, const float* window, float* power, float* const work[2])
{
    const auto read = [=](int offset) {
        return FromPairs(Load(signal + offset) * Load(window + offset),
            Load(signal + offset + Lanes) * Load(window + offset + Lanes));
    };
    const auto write = [=](int k, const Complex& first, int mirrored, const Complex& second) {
        Store(power + k, first.re * first.re + first.im * first.im);
        // Only the order is undone: the conjugate has the same squared magnitude.
        Store(power + mirrored, Reversed(second.re * second.re + second.im * second.im));
    };
    const SingleBins single = TransformReal(plan, read, work, write);
    const float sum = single.re + single.im;
    power[0] = sum * sum;
    power[plan.pairs / 2] = single.middleRe * single.middleRe + single.middleIm * single.middleIm;
}

// The backward transform is the forward one with real and imaginary parts swapped, before and after.
void Inverse(const NyFFTPlan& plan, float* values, float* const work[2])
{
    const int pairs = plan.pairs;
    // The first pass reads this array while it writes work[0]; later passes may then overwrite it.
    float* const swapped = work[1];
    ForEachMirroredPair(pairs, [&](int k) {
        const int mirrored = pairs - k - Lanes + 1;
        const Complex a = LoadPairs(values + 2 * k);
        const Complex other = LoadPairs(values + 2 * mirrored);
        const Complex b{Reversed(other.re), -Reversed(other.im)};
        const Complex factor{Load(plan.splitRe.data() + k), -Load(plan.splitIm.data() + k)};
        // Nothing is halved, and doubling the difference cancels the half in the factor, so the
        // values come out twice as large. The complex transform multiplies by pairs, which makes 2
        // * pairs, the size, in all.
        const Complex even = a + b;
        const Complex difference = a - b;
        const Complex odd = (difference + difference) * factor;
        const Complex first = even + odd;
        const Complex second = even - odd;
        // The imaginary part goes first, for the swap. The second one is a conjugate, so its
        // imaginary part changes sign as well.
        StorePairs(swapped + 2 * k, {first.im, first.re});
        StorePairs(swapped + 2 * mirrored, {-Reversed(second.im), Reversed(second.re)});
    });
    // Bins 0 and pairs make up the first value, and the middle bin is its own mirror, hence the 2.
    swapped[0] = values[0] - values[1];
    swapped[1] = values[0] + values[1];
    swapped[pairs] = -2 * values[pairs + 1];
    swapped[pairs + 1] = 2 * values[pairs];

    RunPasses(
        plan, [=](int offset) { return LoadPairs(swapped + offset); }, work[0], work[1],
        [=](int index, const Complex& value) {
            // Swaps the parts back. The spectrum is no longer needed in values.
            StorePairs(values + 2 * index, {value.im, value.re});
        });
}

} // namespace
