/*
 * Implements a string that has two forms: borrowed 8-bit constant text, and 16-bit text in a
 * reference-counted allocation. Copying shares the allocation; Reserve turns borrowed or shared
 * text into a private 16-bit copy, so text may be written in place only after such a step. Extend
 * builds on Reserve to add characters at the end, and SetLength records the length and puts the
 * terminator behind it. Searches and conversions read either form through WithCharacters and widen
 * what they read, so their results do not depend on the form.
 */
#include "core/NyString.h"

#include "core/NyCharFilter.h"
#include "core/NyException.h"
#include "core/NySharedMemory.h"
#include "core/NyStringList.h"
#include "core/NyStringUtils.h"
#include "core/UTF8.h"

#include <algorithm>
#include <bit>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

constexpr char16_t LastBlank = 32;

constexpr char16_t LowerASCII(char16_t c)
{
    return c >= u'A' && c <= u'Z' ? c + 32 : c;
}
// Control characters and zero count as blanks too, not only the space.
constexpr bool IsBlank(char16_t c)
{
    return c <= LastBlank;
}
constexpr bool IsDigit(char16_t c)
{
    return c >= u'0' && c <= u'9';
}

// Copies characters of either form into 16-bit text.
template <class Character>
void CopyWidened(char16_t* to, const Character* from, int count)
{
    for (int i = 0; i < count; ++i)
        to[i] = NyString::Widen(from[i]);
}

} // namespace

// Stands directly in front of the characters in the same allocation, so the text pointer alone is
// enough to find it and one free releases both.
struct NyString::Header {
    std::uint32_t bytes; // of the whole allocation
    std::atomic<std::int32_t> references;

    static std::size_t BytesFor(int length)
    {
        // Checked before the cast below, which would turn a negative length into a huge size.
        if (length < 0 || length > MaxLength)
            throw NyException("Out of memory.");
        // Rounding up to a power of two leaves room to grow in place: five characters need 8 + 2 *
        // 6 = 20 bytes and get 32, which hold up to eleven.
        return std::bit_ceil(sizeof(Header) + 2 * (static_cast<std::size_t>(length) + 1));
    }
    char16_t* Text() { return reinterpret_cast<char16_t*>(this + 1); }
};

// Valid only while the text is not borrowed, as constant text has no header in front of it.
NyString::Header& NyString::TextHeader() const noexcept
{
    return reinterpret_cast<Header*>(wide)[-1];
}

// Room for `length` characters, ended and owned by one string.
char16_t* NyString::NewText(int length)
{
    const std::size_t bytes = Header::BytesFor(length);
    void* memory = std::malloc(bytes);
    if (!memory)
        throw NyException("Out of memory.");
    Header* header = new (memory) Header{static_cast<std::uint32_t>(bytes), 1};
    // Only the terminator is written; the caller must fill the characters before it.
    header->Text()[length] = 0;
    return header->Text();
}

// Leaves the pointer as it was, so the caller must replace it or be done with the string. The
// decrement releases and acquires, so the last owner frees the memory only after the others have
// finished with it.
void NyString::ReleaseText() noexcept
{
    if (!borrowed && TextHeader().references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        std::free(&TextHeader());
}

NyString::NyString(const char16_t* text)
    : NyString(text ? std::u16string_view(text) : std::u16string_view())
{
}

// Zeros inside the view are kept. Even an empty view gets an allocation, because Extend makes the
// text private.
NyString::NyString(std::u16string_view text)
{
    std::copy(text.begin(), text.end(), Extend(text.size()));
}

NyString::NyString(const NyString& other) noexcept
    : wide(other.wide)
    , length(other.length)
    , borrowed(other.borrowed)
{
    // Relaxed is enough: the other string's own reference keeps the allocation alive meanwhile.
    if (!borrowed)
        TextHeader().references.fetch_add(1, std::memory_order_relaxed);
}

NyString::NyString(NyString&& other) noexcept
    : wide(std::exchange(other.wide, nullptr))
    , length(std::exchange(other.length, 0))
    , borrowed(std::exchange(other.borrowed, true))
{
    // The emptied string must still point to a terminator, since ToAnsi may pass it on together
    // with the text.
    other.narrow = "";
}

NyString& NyString::operator=(const NyString& other) noexcept
{
    // The temporary takes its reference before the old text is given up, so assigning a string to
    // itself changes nothing.
    return *this = NyString(other);
}

// The old text passes to the other string and lives on until that one lets go of it.
NyString& NyString::operator=(NyString&& other) noexcept
{
    std::swap(wide, other.wide);
    std::swap(length, other.length);
    std::swap(borrowed, other.borrowed);
    return *this;
}

NyString NyString::FromCString(const char* text)
{
    return text ? FromAnsi(text) : NyString();
}

NyString NyString::FromAnsi(std::string_view text)
{
    if (text.size() > static_cast<std::size_t>(MaxLength))
        throw NyException("Out of memory.");
    NyString result;
    // Reserve counts the terminator, hence the extra one.
    result.Reserve(static_cast<int>(text.size()) + 1);
    CopyWidened(result.wide, text.data(), static_cast<int>(text.size()));
    result.SetLength(static_cast<int>(text.size()));
    return result;
}

// Goes through the zero-terminated constructor, so character 0 gives an empty string.
NyString NyString::FromChar(char16_t character)
{
    const char16_t text[] = {character, 0};
    return NyString(text);
}

NyString NyString::FromUTF8(std::string_view text)
{
    std::u16string units;
    units.reserve(text.size());
    // One decoder serves the whole text, since the bytes of a sequence reach it one at a time.
    NyUTF8Decoder decoder;
    for (const char byte : text) {
        if (byte == 0)
            break;
        decoder.Push(static_cast<std::uint8_t>(byte), [&](char16_t unit) { units.push_back(unit); });
    }
    return NyString(std::u16string_view(units));
}

// Output beyond 8191 characters is cut off.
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
    // Without a zero in the block, find returns npos and substr takes everything.
    return FromAnsi(text.substr(0, text.find('\0')));
}

NyString NyString::FromWideBlock(const NySharedMemory& block)
{
    // An odd last byte is dropped. The copy has a terminator of its own, so the block needs none.
    std::u16string text(block.Size() / 2, u'\0');
    if (!text.empty())
        std::memcpy(text.data(), block.Data(), 2 * text.size());
    return NyString(text.c_str());
}

bool NyString::operator==(const NyString& other) const
{
    if (length != other.length)
        return false;
    // Copies that share their text are equal without a look at the characters.
    if (borrowed == other.borrowed)
        return wide == other.wide
            || std::memcmp(wide, other.wide, static_cast<std::size_t>(length) * (borrowed ? 1 : 2)) == 0;
    // Here exactly one of the two is borrowed, so its characters are widened for the comparison.
    const char* constant = borrowed ? narrow : other.narrow;
    const char16_t* text = borrowed ? other.wide : wide;
    return std::equal(text, text + length, constant, [](char16_t a, char b) { return a == Widen(b); });
}

int NyString::Find(char16_t character, int start) const
{
    return WithCharacters([&](const auto* text) {
        for (int i = std::max(start, 0); i < length; ++i) {
            if (Widen(text[i]) == character)
                return i;
        }
        return -1;
    });
}

int NyString::ReverseFind(char16_t character, int start) const
{
    return WithCharacters([&](const auto* text) {
        int i = std::min(start, length - 1);
        while (i >= 0 && Widen(text[i]) != character)
            --i;
        // A start below -1 skips the loop and would otherwise come back as the result.
        return std::max(i, -1);
    });
}

int NyString::FindNoCase(const NyString& needle, int start) const
{
    // The loops in SplitByString and ReplaceNoCase rely on this: a match of length 0 would not
    // move them forward.
    if (needle.IsEmpty())
        return -1;
    const NyString lowered = needle.ToLower();
    return WithCharacters([&](const auto* text) {
        return lowered.WithCharacters([&](const auto* wanted) {
            for (int i = std::max(start, 0); i <= length - lowered.length; ++i) {
                int matched = 0;
                while (matched < lowered.length
                    && LowerASCII(Widen(text[i + matched])) == Widen(wanted[matched]))
                    ++matched;
                if (matched == lowered.length)
                    return i;
            }
            return -1;
        });
    });
}

// An empty string passes too.
bool NyString::IsDigits() const
{
    return WithCharacters([&](const auto* text) {
        return std::all_of(text, text + length, [](auto c) { return IsDigit(Widen(c)); });
    });
}

// ASCII letters hash alike in both cases. A text of 16 to 19 characters counts only its first one,
// a longer text those at 0 and 4, and the shift stays below 16 throughout.
std::uint32_t NyString::GetHash() const
{
    // Long texts are told apart by a few characters only.
    constexpr int Short = 16;
    const int end = length < Short ? length : std::min(length / 4, 8);
    const int step = length < Short ? 1 : 4;
    std::uint32_t hash = 0;
    for (int i = 0; i < end; i += step) {
        // Only the low byte counts, and its sign is extended: 0xE9 becomes 0xFFFFFFE9 before the
        // shift.
        const auto low = static_cast<signed char>(LowerASCII((*this)[i]));
        hash ^= static_cast<std::uint32_t>(static_cast<std::int32_t>(low)) << i;
    }
    return hash;
}

NyString NyString::Mid(int index, int count) const
{
    if (index < 0 || index >= length || count <= 0)
        return {};
    // Subtracting avoids the overflow that index + count could cause. Mid(3, 10) of "abcde" gets 2
    // characters, "de".
    count = std::min(count, length - index);
    // Only index 0 can lead here, so the whole text is shared instead of copied.
    if (count == length)
        return *this;

    NyString result;
    result.Reserve(count + 1);
    WithCharacters([&](const auto* text) { CopyWidened(result.wide, text + index, count); });
    result.SetLength(count);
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

// Separators at the start are skipped and one at the end adds no field, but neighbours in the
// middle give empty ones: ",,a,,b," becomes "a", "" and "b".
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

// Ignores case and, unlike Split, keeps an empty field for a separator at the start: "xAxxB" split
// by "X" gives "", "A", "" and "B". An empty separator gives the whole text as one field.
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

void NyString::Clear() noexcept
{
    *this = NyString();
}

// The count includes the terminator. Borrowed or shared text is cut to count - 1 characters, while
// private text is never shortened.
void NyString::Reserve(int count)
{
    const int room = std::max(count - 1, 0);
    // The acquire pairs with the decrement in ReleaseText: once the count reads 1, former owners
    // have finished with the text and it may be written in place.
    if (borrowed || TextHeader().references.load(std::memory_order_acquire) > 1) {
        const int kept = std::min(length, room);
        char16_t* text = NewText(room);
        // The order matters: the old text is copied before its release may free it, and `borrowed`
        // changes only afterwards, because both steps still need to know the old form.
        WithCharacters([&](const auto* old) { CopyWidened(text, old, kept); });
        ReleaseText();
        wide = text;
        borrowed = false;
        SetLength(kept);
        return;
    }

    const std::size_t bytes = Header::BytesFor(room);
    if (TextHeader().bytes >= bytes)
        return;
    // The header moves along with the text. If this fails, the old allocation is still there and
    // the string is unchanged.
    auto* header = static_cast<Header*>(std::realloc(static_cast<void*>(&TextHeader()), bytes));
    if (!header)
        throw NyException("Out of memory.");
    header->bytes = static_cast<std::uint32_t>(bytes);
    wide = header->Text();
}

// Needs private 16-bit text with room for the new length and the terminator.
void NyString::SetLength(int newLength)
{
    length = newLength;
    wide[length] = 0;
}

// Makes room for more characters behind the text and returns the place where they go.
char16_t* NyString::Extend(std::size_t added)
{
    // Compared as a difference, before the cast to int, so that no sum can overflow.
    if (added > static_cast<std::size_t>(MaxLength - length))
        throw NyException("Out of memory.");
    const int start = length;
    Reserve(start + static_cast<int>(added) + 1);
    // The length already includes the new characters, so the caller must write all of them.
    SetLength(start + static_cast<int>(added));
    return wide + start;
}

NyString& NyString::Append(const NyString& text)
{
    // An empty string that has reserved room is not borrowed and keeps that room; other empty ones
    // just share the text.
    if (IsEmpty() && borrowed)
        return *this = text;
    const int added = text.length; // the text may be this string
    char16_t* end = Extend(static_cast<std::size_t>(added));
    // The characters are looked up only after Extend, which may have moved them if the text is
    // this string.
    text.WithCharacters([&](const auto* characters) { CopyWidened(end, characters, added); });
    return *this;
}

NyString& NyString::Append(std::u16string_view text)
{
    // The second reference also makes Extend copy to a new allocation, even where the old one had
    // room.
    const NyString held = *this; // keeps the text alive when it points into this string
    std::copy(text.begin(), text.end(), Extend(text.size()));
    return *this;
}

NyString& NyString::Append(char16_t character, int count)
{
    if (count > 0)
        std::fill_n(Extend(static_cast<std::size_t>(count)), count, character);
    return *this;
}

void NyString::Insert(int index, char16_t character)
{
    Insert(index, FromChar(character));
}

void NyString::Insert(int index, const NyString& text)
{
    const NyString held = text; // it may be this string
    index = std::clamp(index, 0, length);
    const int tail = length - index;
    char16_t* end = Extend(static_cast<std::size_t>(held.length));
    // Inserting "XY" at 1 into "abcd" gives a tail of 3, so the gap starts at 4 - 3 = 1 and "bcd"
    // moves to 3. The ranges may overlap, hence the copy from the back.
    char16_t* gap = end - tail;
    std::copy_backward(gap, end, end + held.length);
    held.WithCharacters([&](const auto* characters) { CopyWidened(gap, characters, held.length); });
}

void NyString::Delete(int index, int count)
{
    if (index < 0 || index >= length || count <= 0)
        return;
    count = std::min(count, length - index);
    char16_t* text = MakeWritable();
    // Deleting 2 characters at 1 from "abcdef" moves "def" to 1 and leaves a length of 4.
    std::copy(text + index + count, text + length, text + index);
    SetLength(length - count);
}

// The result is built apart and assigned at the end, so `with` may be this string and inserted
// text is not searched again. Without a match, the string is left alone.
int NyString::ReplaceChar(char16_t character, const NyString& with)
{
    int replaced = 0;
    NyString result;
    int start = 0;
    for (int found = Find(character); found >= 0; found = Find(character, start)) {
        result.Append(Mid(start, found - start)).Append(with);
        start = found + 1;
        ++replaced;
    }
    if (replaced)
        *this = std::move(result.Append(Mid(start)));
    return replaced;
}

int NyString::ReplaceNoCase(const NyString& what, const NyString& with)
{
    int replaced = 0;
    NyString result;
    int start = 0;
    for (int found = FindNoCase(what); found >= 0; found = FindNoCase(what, start)) {
        result.Append(Mid(start, found - start)).Append(with);
        // Continues behind the whole match, so matches never overlap: replacing "aa" by "b" in
        // "aaa" gives "ba".
        start = found + what.length;
        ++replaced;
    }
    if (replaced)
        *this = std::move(result.Append(Mid(start)));
    return replaced;
}

template <class Strip>
void NyString::StripEnds(bool left, bool right, Strip strip)
{
    int start = 0;
    int end = length;
    while (left && start < end && strip((*this)[start]))
        ++start;
    // Stops at `start`, so a text that is stripped entirely ends up empty.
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

// Blanks and digits go in any mixture: " 12 3abc" becomes "abc".
void NyString::TrimLeftDigits()
{
    StripEnds(true, false, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}

void NyString::TrimRightDigits()
{
    StripEnds(false, true, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}

// Tabs, line ends and zeros become spaces too; the length stays the same.
void NyString::BlankControlChars()
{
    char16_t* text = MakeWritable();
    std::replace_if(text, text + length, IsBlank, LastBlank);
}

template <class Keep>
void NyString::KeepIf(Keep keep)
{
    char16_t* text = MakeWritable();
    // Closes the gaps in place and keeps the order of what remains.
    char16_t* end = std::remove_if(text, text + length, [&](char16_t c) { return !keep(c); });
    SetLength(static_cast<int>(end - text));
}

void NyString::RemoveControlChars()
{
    // A carriage return is not among the exceptions, so "\r\n" becomes "\n".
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
    if (!borrowed)
        return ToAnsiCopy(terminate);
    return NySharedMemory::Borrowed(narrow, static_cast<std::size_t>(length) + terminate);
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
    if (borrowed)
        return ToWideCopy(terminate);
    // Passes the address of the string's own text, which a later change may rewrite or free;
    // ToWideCopy works from a copy.
    return NySharedMemory::Borrowed(wide, 2 * (static_cast<std::size_t>(length) + terminate));
}

NySharedMemory NyString::ToWideCopy(bool terminate) const
{
    const std::u16string text = ToU16String();
    // c_str() ends in a zero, so the extra character can be read from it.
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
    NyUTF8Encoder encoder;
    WithCharacters([&](const auto* text) {
        for (int i = 0; i < length; ++i)
            encoder.Push(
                Widen(text[i]), [&](std::uint8_t byte) { bytes.push_back(static_cast<char>(byte)); });
    });
    return bytes;
}

std::u16string NyString::ToU16String() const
{
    std::u16string text(static_cast<std::size_t>(length), u'\0');
    WithCharacters([&](const auto* characters) { CopyWidened(text.data(), characters, length); });
    return text;
}

NyString operator+(NyString left, const NyString& right)
{
    // `left` may still share its text with the caller's string; Append then gives it a text of its
    // own, and the caller's stays as it was.
    left.Append(right);
    return left;
}
