/*
 * Carries out the changing, searching and converting of a string that has four forms: a borrowed
 * 8-bit constant, a short 8-bit or 16-bit text inside the object, and a counted 16-bit buffer.
 * Readers take the characters through WithCharacters or the index operator, whatever the form.
 * Changes first ask TextWithRoom or Extend for private 16-bit text, and these fall back on
 * MakeRoom when the present text is shared, 8-bit or too small. Pointers taken before such a call
 * may be stale after it, which decides the order of steps in many methods.
 */
#include "core/text/NyString.h"

#include "core/NyException.h"
#include "core/containers/NySharedMemory.h"
#include "core/text/ASCII.h"
#include "core/text/NyCharFilter.h"
#include "core/text/NyStringList.h"
#include "core/text/NyStringUtils.h"
#include "core/text/PlainText.h"
#include "core/text/UTF8.h"

#include <algorithm>
#include <bit>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <new>
#include <utility>

#include <emmintrin.h>

namespace {

constexpr char16_t LastBlank = 32;

constexpr bool IsBlank(char16_t c)
{
    return c <= LastBlank;
}

// Copies characters of either form into 16-bit text.
void CopyWidened(char16_t* to, const char16_t* from, int count)
{
    std::copy_n(from, count, to);
}
// Widening keeps the sign, so the byte 0xE9 becomes 0xFFE9 and not 0x00E9. Comparisons between the
// forms rely on the same Widen.
[[gnu::optimize("O3")]] void CopyWidened(char16_t* to, const char* from, int count)
{
    for (int i = 0; i < count; ++i)
        to[i] = NyString::Widen(from[i]);
}

// Whether a short text has only ASCII, and no zero.
bool IsASCII(__m128i text, std::size_t size)
{
    // One bit for each zero byte. For "abc" bits 3 to 15 are set and the count of trailing zeros
    // is 3, equal to the size; a zero inside the text would give a smaller count.
    const auto zeros = static_cast<unsigned>(_mm_movemask_epi8(_mm_cmpeq_epi8(text, _mm_setzero_si128())));
    return _mm_movemask_epi8(text) == 0 && static_cast<std::size_t>(std::countr_zero(zeros)) == size;
}

} // namespace

// Room for so many characters, owned by one string.
char16_t* NyString::NewBuffer(int characters)
{
    // The block is rounded up to a power of two, so repeated appending seldom has to move the
    // text. For 10 characters, 8 + 22 = 30 bytes become 32, and the capacity is (32 - 8) / 2 - 1 =
    // 11. MaxLength is just what fills a block of 2^31 bytes.
    const std::size_t bytes = std::bit_ceil(sizeof(Buffer) + 2 * (static_cast<std::size_t>(characters) + 1));
    void* memory = std::malloc(bytes);
    if (!memory)
        throw NyException("Out of memory.");
    const auto capacity = static_cast<std::int32_t>((bytes - sizeof(Buffer)) / 2 - 1);
    // The header starts with one reference, and the + 1 steps over it to the first character.
    // SharedBuffer goes the same step back.
    return reinterpret_cast<char16_t*>(new (memory) Buffer{capacity, 1} + 1);
}

NyString::NyString(const char16_t* source)
    : NyString(source ? std::u16string_view(source) : std::u16string_view())
{
}

NyString::NyString(std::u16string_view source)
    : NyString()
{
    if (!source.empty())
        std::copy(source.begin(), source.end(), Extend(static_cast<std::int64_t>(source.size())));
}

NyString NyString::FromCString(const char* text)
{
    return text ? FromAnsi(text) : NyString();
}

NyString NyString::FromAnsi(std::string_view source)
{
    // Up to 15 bytes stay 8-bit inside the string; longer text is widened into a buffer. The size
    // comes from the view, so zeros within the text do not end it.
    if (source.size() <= Short8BitLength)
        return NyString(std::bit_cast<Storage>(LoadShort(source)), source.size());
    NyString result;
    char16_t* const characters = result.Extend(static_cast<std::int64_t>(source.size()));
    CopyWidened(characters, source.data(), result.length);
    return result;
}

NyString NyString::FromChar(char16_t character)
{
    // The constructor reads up to the first zero, so the character 0 gives the empty string.
    const char16_t characters[] = {character, 0};
    return NyString(characters);
}

NyString NyString::FromUTF8(std::string_view source)
{
    // Short plain text needs no decoding. Anything else, even a short text with a zero in it, goes
    // the long way below, where the first zero ends the text.
    if (source.size() <= Short8BitLength) {
        const __m128i bytes = LoadShort(source);
        if (IsASCII(bytes, source.size()))
            return NyString(std::bit_cast<Storage>(bytes), source.size());
    }
    source = source.substr(0, source.find('\0'));
    NyString result;
    char16_t* const start =
        result.Extend(static_cast<std::int64_t>(source.size())); // never more units than bytes
    char16_t* end = start;
    NyUTF8Decoder decoder;
    for (std::size_t i = 0; i < source.size(); ++i) {
        // Runs of plain text are copied in bulk, but not while a sequence is unfinished: its next
        // byte has to reach the decoder.
        if (!decoder.IsPending()) {
            const std::size_t plain = CopyPlainText(source.data() + i, source.size() - i, end);
            end += plain;
            i += plain;
        }
        if (i < source.size())
            decoder.Push(static_cast<std::uint8_t>(source[i]), [&](char16_t unit) { *end++ = unit; });
    }
    // Sequences of several bytes gave fewer units than the room taken, so the length is cut to
    // what was written.
    if (end - start < result.length)
        result.SetLength(static_cast<int>(end - start));
    return result;
}

NyString NyString::FromPrintf(const char* format, ...)
{
    char text[8192];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    return FromCString(text);
}

NyString NyString::FromInt64(std::int64_t value, int radix, int width, char16_t fill)
{
    return NyStringUtils::Int64ToText(value, radix, width, fill);
}

NyString NyString::FromDouble(double value, int precision)
{
    return NyStringUtils::DoubleToText(value, precision);
}

NyString NyString::FromAnsiBlock(const NySharedMemory& block)
{
    const std::string_view text = block.Text();
    // FromAnsi would keep zeros, so the text is cut at the first one here.
    return FromAnsi(text.substr(0, text.find('\0')));
}

NyString NyString::FromWideBlock(const NySharedMemory& block)
{
    // The copy supplies the terminator that the block may lack. An odd last byte is dropped: 7
    // bytes give 3 characters at most.
    std::u16string text(block.Size() / 2, u'\0');
    if (!text.empty())
        std::memcpy(text.data(), block.Data(), 2 * text.size());
    return NyString(text.c_str());
}

// Expects equal lengths, which operator== has checked. Copies that share one buffer are equal
// without a look at the characters; texts of different width are compared through Widen.
bool NyString::HasSameText(const NyString& other) const
{
    return WithCharacters([&](const auto* own) {
        return other.WithCharacters([&](const auto* others) {
            if constexpr (sizeof *own == sizeof *others)
                return own == others
                    || std::memcmp(own, others, sizeof *own * static_cast<std::size_t>(length)) == 0;
            else
                return std::equal(
                    own, own + length, others, [](auto a, auto b) { return Widen(a) == Widen(b); });
        });
    });
}

int NyString::ReverseFind(char16_t character, int start) const
{
    return WithCharacters([&](const auto* characters) {
        // The default start is cut to the last character. In an empty text that is -1 and the loop
        // does not run; a negative start also ends as -1.
        int i = std::min(start, length - 1);
        while (i >= 0 && Widen(characters[i]) != character)
            --i;
        return std::max(i, -1);
    });
}

int NyString::FindNoCase(const NyString& needle, int start) const
{
    // Besides being the answer for an empty needle, this keeps SplitByString and ReplaceNoCase
    // from looping forever, since a match of length 0 would not move their start.
    if (needle.IsEmpty())
        return -1;
    const NyString lowered = needle.ToLower();
    return WithCharacters([&](const auto* characters) {
        return lowered.WithCharacters([&](const auto* wanted) {
            for (int i = std::max(start, 0); i <= length - lowered.length; ++i) {
                int matched = 0;
                while (matched < lowered.length
                    && LowerASCII(Widen(characters[i + matched])) == Widen(wanted[matched]))
                    ++matched;
                if (matched == lowered.length)
                    return i;
            }
            return -1;
        });
    });
}

// An empty text counts as digits, since no character fails the test.
bool NyString::IsDigits() const
{
    return WithCharacters([&](const auto* characters) {
        return std::all_of(characters, characters + length, [](auto c) { return IsDigit(Widen(c)); });
    });
}

std::uint32_t NyString::ToFourCharCode() const
{
    std::uint32_t code = 0;
    // Goes from the last character to the first, so the first ends up lowest: "AB" gives 0x42,
    // then 0x4241.
    for (int i = std::min(length, 4) - 1; i >= 0; --i)
        code = code << 8 | static_cast<std::uint8_t>((*this)[i]);
    return code;
}

std::uint32_t NyString::GetHash() const
{
    // Long texts are told apart by a few characters only.
    constexpr int Short = 16;
    // Below 16 characters each one counts, shifted by its index. A text of 16 gives end = 4 and
    // reads index 0 alone; from 20 on, indexes 0 and 4 are read. Lowering first gives texts that
    // differ in ASCII case the same hash.
    const int end = length < Short ? length : std::min(length / 4, 8);
    const int step = length < Short ? 1 : 4;
    std::uint32_t hash = 0;
    for (int i = 0; i < end; i += step) {
        const auto low = static_cast<signed char>(LowerASCII((*this)[i]));
        hash ^= static_cast<std::uint32_t>(static_cast<std::int32_t>(low)) << i;
    }
    return hash;
}

NyString NyString::Mid(int index, int count) const
{
    if (index < 0 || index >= length || count <= 0)
        return {};
    count = std::min(count, length - index);
    // The whole text is returned as a copy of the string, which shares a buffer instead of
    // building a new one.
    if (count == length)
        return *this;

    NyString result;
    result.AppendPart(*this, index, count);
    return result;
}

NyString NyString::ToUpper() const
{
    return NyStringUtils::ToUpper(*this);
}

NyString NyString::ToLower() const
{
    return NyStringUtils::ToLower(*this);
}

// Separators that follow one another inside the text give empty fields: ",a,,b," split at ','
// gives "a", "" and "b". Fields are added behind those already in the list.
void NyString::Split(char16_t separator, NyStringList& fields) const
{
    int start = 0;
    while (start < length && (*this)[start] == separator)
        ++start;
    while (start < length) {
        const int found = Find(separator, start);
        const int end = found < 0 ? length : found;
        fields.Append(Mid(start, end - start));
        start = end + 1;
    }
}

// Unlike Split, a leading separator gives an empty field: "--a--b" split at "--" gives "", "a" and
// "b". The separator matches without case.
void NyString::SplitByString(const NyString& separator, NyStringList& fields) const
{
    int start = 0;
    while (start < length) {
        const int found = FindNoCase(separator, start);
        if (found < 0) {
            fields.Append(Mid(start));
            return;
        }
        fields.Append(Mid(start, found - start));
        start = found + separator.length;
    }
}

// Assignment swaps with the temporary, whose destructor then releases the old text. Reserved room
// is therefore given up too.
void NyString::Clear() noexcept
{
    *this = NyString();
}

void NyString::Reserve(int count)
{
    // The count includes the terminator, hence the - 1. Pass at least Length() + 1, as MakeRoom
    // cuts the text to the room asked for: Reserve(4) on the literal "abcdef" leaves "abc".
    TextWithRoom(std::max(count - 1, 0));
}

// Makes the text private and 16-bit, with room for so many characters. It is cut to them.
char16_t* NyString::MakeRoom(std::int64_t characters)
{
    // Checked in 64 bits before the casts to int below, so a length too large cannot wrap.
    if (characters > MaxLength)
        throw NyException("Out of memory.");
    const int kept = std::min(length, static_cast<int>(characters));
    if (characters <= ShortLength) {
        // Built apart from the storage, because the old characters may lie in that same storage.
        // Starting from zeros keeps the rest behind the text 0, which operator== needs to compare
        // short texts as one block.
        Storage own{};
        WithCharacters([&](const auto* old) { CopyWidened(own.characters, old, kept); });
        ReleaseText();
        storage = own;
        length = kept;
        form = Form::Short;
        return storage.characters;
    }

    // Allocated before anything changes, so the string keeps its text when this throws. The old
    // text is released after the copy, and before the storage that points to it is overwritten.
    char16_t* const buffer = NewBuffer(static_cast<int>(characters));
    WithCharacters([&](const auto* old) { CopyWidened(buffer, old, kept); });
    buffer[kept] = 0;
    ReleaseText();
    storage.shared = buffer;
    length = kept;
    form = Form::Shared;
    return buffer;
}

void NyString::SetLength(int newLength)
{
    char16_t* const characters = MakeWritable();
    // A short text is cleared to its very end for the comparison in operator==: cut to 2
    // characters, units 2 to 7 become 0. A shared one needs just its terminator. The new length
    // must not exceed the present one, for which MakeWritable made room.
    std::fill(characters + newLength, characters + (form == Form::Short ? ShortLength : newLength) + 1, 0);
    length = newLength;
}

NyString& NyString::Append(const NyString& more)
{
    // An empty string can simply take a copy, which costs no buffer of its own. One with a shared
    // buffer keeps it, so room from Reserve is not lost.
    if (IsEmpty() && form != Form::Shared)
        return *this = more;
    return AppendPart(more, 0, more.length);
}

NyString& NyString::Append(std::u16string_view more)
{
    // The view may point into this very text, which Extend could move and free. It is then turned
    // into an index, which stays valid. std::less_equal orders pointers to unrelated memory too,
    // where the plain operator promises nothing.
    const char16_t* own = Is8Bit() ? nullptr : WideText();
    if (own && std::less_equal<>()(own, more.data()) && std::less_equal<>()(more.data(), own + length))
        return AppendPart(*this, static_cast<int>(more.data() - own), static_cast<int>(more.size()));
    std::copy(more.begin(), more.end(), Extend(static_cast<std::int64_t>(more.size())));
    return *this;
}

NyString& NyString::Append(char16_t character, int count)
{
    if (count > 0)
        std::fill_n(Extend(count), count, character);
    return *this;
}

NyString& NyString::AppendPart(const NyString& source, int index, int count)
{
    // Extend comes before the source is read: when the source is this string, its characters may
    // have moved, and WithCharacters then finds the new place.
    char16_t* const end = Extend(count);
    source.WithCharacters([&](const auto* characters) { CopyWidened(end, characters + index, count); });
    return *this;
}

// Moves the text behind the index away and returns the place that is free then.
char16_t* NyString::OpenGap(int index, int added)
{
    // An index outside the text means its nearer end.
    index = std::clamp(index, 0, length);
    const int tail = length - index;
    char16_t* const end = Extend(added);
    // The ranges overlap and the text moves right, so it is copied from its end. With "abcd",
    // index 1 and 2 added, "bcd" moves to places 3 to 5 and place 1 is returned; the caller must
    // fill the gap.
    std::copy_backward(end - tail, end, end + added);
    return end - tail;
}

void NyString::Insert(int index, char16_t character)
{
    *OpenGap(index, 1) = character;
}

void NyString::Insert(int index, const NyString& inserted)
{
    // Opening the gap would change the inserted text as well, so a copy of it is taken first.
    if (&inserted == this)
        return Insert(index, NyString(inserted));
    char16_t* const gap = OpenGap(index, inserted.length);
    inserted.WithCharacters([&](const auto* characters) { CopyWidened(gap, characters, inserted.length); });
}

void NyString::Delete(int index, int count)
{
    if (index < 0 || index >= length || count <= 0)
        return;
    count = std::min(count, length - index);
    char16_t* const characters = MakeWritable();
    // Moves left over itself, which a forward copy allows. SetLength then clears what is left
    // behind.
    std::copy(characters + index + count, characters + length, characters + index);
    SetLength(length - count);
}

// Replaces all that `find` gives for a start index, each `size` characters long.
template <class Finder>
int NyString::ReplaceFound(Finder find, int size, const NyString& with)
{
    // The result grows in a separate string while the search goes on in the unchanged one. So
    // inserted text is not searched again, and replacing "a" by "aa" ends; `with` may even be this
    // string. Without a match the string is left untouched.
    int replaced = 0;
    int start = 0;
    NyString result;
    for (int found = find(0); found >= 0; found = find(start)) {
        result.AppendPart(*this, start, found - start).Append(with);
        start = found + size;
        ++replaced;
    }
    if (replaced)
        *this = std::move(result.AppendPart(*this, start, length - start));
    return replaced;
}

int NyString::ReplaceChar(char16_t character, const NyString& with)
{
    return ReplaceFound([&](int start) { return Find(character, start); }, 1, with);
}

int NyString::ReplaceNoCase(const NyString& what, const NyString& with)
{
    return ReplaceFound([&](int start) { return FindNoCase(what, start); }, what.length, with);
}

template <class Strip>
void NyString::StripEnds(bool left, bool right, Strip strip)
{
    // The right end stops at the start already found, so a text that is stripped entirely becomes
    // empty.
    int start = 0;
    int end = length;
    while (left && start < end && strip((*this)[start]))
        ++start;
    while (right && end > start && strip((*this)[end - 1]))
        --end;
    *this = Mid(start, end - start);
}

void NyString::TrimLeft()
{
    StripEnds(true, false, IsBlank);
}
void NyString::TrimRight()
{
    StripEnds(false, true, IsBlank);
}
void NyString::Trim()
{
    StripEnds(true, true, IsBlank);
}

// Blanks and digits go in any mixture: " 12 3ab4" becomes "ab4".
void NyString::TrimLeftDigits()
{
    StripEnds(true, false, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}

void NyString::TrimRightDigits()
{
    StripEnds(false, true, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}

void NyString::BlankControlChars()
{
    char16_t* const characters = MakeWritable();
    // Tabs, line feeds and zeros become blanks as well; the length stays.
    std::replace_if(characters, characters + length, IsBlank, LastBlank);
}

template <class Keep>
void NyString::KeepIf(Keep keep)
{
    char16_t* const characters = MakeWritable();
    // Moves the kept characters together in place, in their order. The text is private by then, so
    // SetLength gets the same buffer and `end` still counts from its start.
    char16_t* end = std::remove_if(characters, characters + length, [&](char16_t c) { return !keep(c); });
    SetLength(static_cast<int>(end - characters));
}

void NyString::RemoveControlChars()
{
    // Zeros stay too, while carriage returns go.
    KeepIf([](char16_t c) { return c >= LastBlank || c == u'\t' || c == u'\n' || c == 0; });
}

void NyString::RemoveBlanks()
{
    KeepIf([](char16_t c) { return !IsBlank(c); });
}

void NyString::KeepFiltered(const NyCharFilter::Interface& filter)
{
    KeepIf([&](char16_t c) { return filter.Accepts(c); });
}

NySharedMemory NyString::ToAnsi(bool terminate) const
{
    // A constant is 8-bit and has its own terminator, so it can be lent as it is. The other forms
    // are folded into a new block.
    if (form != Form::Constant)
        return ToAnsiCopy(terminate);
    return NySharedMemory::Borrowed(storage.constant, static_cast<std::size_t>(length) + terminate);
}

NySharedMemory NyString::ToAnsiCopy(bool terminate) const
{
    NySharedMemory block(static_cast<std::size_t>(length) + terminate);
    for (int i = 0; i < length; ++i)
        block.Data()[i] = static_cast<std::uint8_t>(FoldChar((*this)[i]));
    if (terminate)
        block.Data()[length] = 0;
    return block;
}

NySharedMemory NyString::ToWide(bool terminate) const
{
    if (Is8Bit())
        return ToWideCopy(terminate);
    // Sizes are in bytes: "abc" with terminator gives 8. Both 16-bit forms keep a 0 behind the
    // text, so it can be lent as well. A short text lies in this object itself, so a copy of the
    // string does not keep the block valid.
    return NySharedMemory::Borrowed(WideText(), 2 * (static_cast<std::size_t>(length) + terminate));
}

NySharedMemory NyString::ToWideCopy(bool terminate) const
{
    const std::u16string text = ToU16String();
    // c_str() ends with a zero, which is the one that `terminate` takes in.
    return NySharedMemory(text.c_str(), 2 * (text.size() + terminate));
}

NySharedMemory NyString::ToUTF8(bool terminate) const
{
    const std::string text = ToUTF8String();
    return NySharedMemory(text.c_str(), text.size() + terminate);
}

std::string NyString::ToUTF8String() const
{
    std::string bytes;
    bytes.reserve(static_cast<std::size_t>(length));
    AppendUTF8To(bytes);
    return bytes;
}

void NyString::AppendUTF8To(std::string& bytes) const
{
    const auto size = static_cast<std::size_t>(length);
    if (form == Form::Short8Bit && IsASCII(std::bit_cast<__m128i>(storage), size)) {
        bytes.append(storage.bytes, size);
        return;
    }
    const std::size_t start = bytes.size();
    // Room for one byte per character, enough for a text that is plain throughout. The resize
    // after the copy cuts it to the part that was plain, and the loop appends the rest.
    bytes.resize(start + size);
    NyUTF8Encoder encoder;
    WithCharacters([&](const auto* characters) {
        std::size_t i = CopyPlainText(characters, size, bytes.data() + start); // most texts end here
        bytes.resize(start + i);
        for (; i < size; ++i) {
            // As in FromUTF8, bulk copying waits while the encoder still holds an unfinished
            // character.
            if (!encoder.IsPending())
                i += AppendPlainText(bytes, characters + i, size - i);
            if (i < size)
                encoder.Push(Widen(characters[i]),
                    [&](std::uint8_t byte) { bytes.push_back(static_cast<char>(byte)); });
        }
    });
}

std::u16string NyString::ToU16String() const
{
    std::u16string text(static_cast<std::size_t>(length), u'\0');
    WithCharacters([&](const auto* characters) { CopyWidened(text.data(), characters, length); });
    return text;
}

// The left side is taken by value, so in a chain such as a + b + c the temporary's buffer moves
// along and is extended instead of copied.
NyString operator+(NyString left, const NyString& right)
{
    left.Append(right);
    return left;
}
