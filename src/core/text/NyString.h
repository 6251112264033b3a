#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

namespace NyCharFilter {
class Interface;
}
class NySharedMemory;
class NyStringList;

// The text of the whole library: UTF-16, cheap to copy and free to make from a literal.
//
// A literal is borrowed, never copied. A short text lies in the string itself, any other in a buffer that
// copies share until one of them is changed. Copies may live on different threads; one object belongs to one
// thread at a time.
class NyString {
public:
    static constexpr int MaxLength = (1 << 30) - 5;

    NyString() noexcept = default;
    template <std::size_t N>
    NyString(const char (&literal)[N]) noexcept
        : NyString(Borrowed{}, literal)
    {
    }
    template <std::size_t N>
    NyString(char (&buffer)[N]) = delete; // a buffer may die before the text: see FromCString
    NyString(const char16_t* text);
    explicit NyString(std::u16string_view text);
    NyString(const NyString& other) noexcept;
    NyString(NyString&& other) noexcept;
    NyString& operator=(const NyString& other) noexcept { return *this = NyString(other); }
    NyString& operator=(NyString&& other) noexcept;
    ~NyString() { ReleaseText(); }

    static NyString Empty() noexcept { return {}; }
    // Borrows a constant that outlives every copy of the string. Null gives the empty string.
    static NyString FromConstant(const char* constant) noexcept { return NyString(Borrowed{}, constant); }
    // Copies 8-bit text; each byte is widened with its sign.
    static NyString FromCString(const char* text);
    static NyString FromAnsi(std::string_view text);
    static NyString FromChar(char16_t character);
    static NyString FromUTF8(std::string_view text);
    // At most 15 characters of ASCII, at a place where 16 bytes can be read.
    static NyString FromShortASCII(const char* text, int size) noexcept;
    // At most 8191 characters survive.
    [[gnu::format(printf, 1, 2)]] static NyString FromPrintf(const char* format, ...);
    static NyString FromInt64(std::int64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
    static NyString FromDouble(double value, int precision);
    static NyString FromAnsiBlock(const NySharedMemory& block);
    static NyString FromWideBlock(const NySharedMemory& block);

    int Length() const { return length; }
    bool IsEmpty() const { return length == 0; }
    char16_t operator[](int index) const { return Is8Bit() ? Widen(Text8Bit()[index]) : WideText()[index]; }
    // Equal to the last character. For names and keys see NyStringUtils::CompareNoCase.
    bool operator==(const NyString& other) const;

    // -1 when there is none.
    int Find(char16_t character, int start = 0) const;
    int ReverseFind(char16_t character, int start = MaxLength) const;
    int FindNoCase(const NyString& needle, int start = 0) const;
    bool IsDigits() const;
    std::uint32_t GetHash() const;
    // The low bytes of the first four characters, the first one lowest.
    std::uint32_t ToFourCharCode() const;

    NyString Mid(int index, int count = MaxLength) const;
    NyString ToUpper() const;
    NyString ToLower() const;
    // Leading separators are skipped, and a trailing one ends the last field.
    void Split(char16_t separator, NyStringList& fields) const;
    void SplitByString(const NyString& separator, NyStringList& fields) const;

    void Clear() noexcept;
    // Makes the text private and 16-bit, with room for `count` characters and the terminator among them.
    void Reserve(int count);
    // The characters for changing them in place.
    char16_t* MakeWritable() { return TextWithRoom(length); }
    NyString& Append(const NyString& more);
    NyString& Append(std::u16string_view more);
    NyString& Append(char16_t character);
    NyString& Append(char16_t character, int count);
    // The part must lie inside the source.
    NyString& AppendPart(const NyString& source, int index, int count);
    NyString& AppendNewLine() { return Append(u'\n'); }
    NyString& operator+=(const NyString& text) { return Append(text); }
    void Insert(int index, char16_t character);
    void Insert(int index, const NyString& inserted);
    void Delete(int index, int count);
    int ReplaceChar(char16_t character, const NyString& with);
    int ReplaceNoCase(const NyString& what, const NyString& with);

    // Blanks are all characters up to code 32.
    void TrimLeft();
    void TrimRight();
    void Trim();
    void TrimLeftDigits();
    void TrimRightDigits();
    void BlankControlChars();
    void RemoveControlChars(); // tabs and line feeds stay
    void RemoveBlanks();
    void KeepFiltered(const NyCharFilter::Interface& filter);

    // Bytes for the outside. `terminate` adds a zero that counts in the size. ToAnsi and ToWide may point
    // into the string: the block is valid while the string lives and is not changed.
    NySharedMemory ToAnsi(bool terminate = false) const;
    NySharedMemory ToAnsiCopy(bool terminate = false) const;
    NySharedMemory ToWide(bool terminate = false) const;
    NySharedMemory ToWideCopy(bool terminate = false) const;
    NySharedMemory ToUTF8(bool terminate = false) const;
    std::string ToUTF8String() const;
    void AppendUTF8To(std::string& bytes) const;
    std::u16string ToU16String() const;

    // Calls f with a pointer to the characters in the form they are kept in: 8-bit ones go through Widen.
    template <class Function>
    auto WithCharacters(Function&& f) const
    {
        return Is8Bit() ? f(Text8Bit()) : f(WideText());
    }
    static constexpr char16_t Widen(char16_t character) { return character; }
    static constexpr char16_t Widen(char character)
    {
        return static_cast<char16_t>(static_cast<signed char>(character));
    }

private:
    enum class Form : std::uint8_t { Constant, Short8Bit, Short, Shared };
    static constexpr int ShortLength = 7;
    static constexpr int Short8BitLength = 15;

    // Lies directly before a shared text. Its capacity leaves out the terminator.
    struct Buffer {
        std::int32_t capacity;
        std::atomic<std::int32_t> references;
    };
    // All 0 behind a short text, so that short texts compare as one.
    union Storage {
        char16_t characters[ShortLength + 1];
        char bytes[Short8BitLength + 1];
        char16_t* shared;
        const char* constant;
    };

    struct Borrowed { };
    NyString(Borrowed, const char* constant) noexcept
        : storage{.constant = constant ? constant : ""}
        , length(static_cast<int>(std::char_traits<char>::length(storage.constant)))
        , form(Form::Constant)
    {
    }

    NyString(const Storage& short8BitText, std::size_t size) noexcept
        : storage(short8BitText)
        , length(static_cast<int>(size))
        , form(Form::Short8Bit)
    {
    }

    bool Is8Bit() const { return form <= Form::Short8Bit; }
    const char* Text8Bit() const { return form == Form::Constant ? storage.constant : storage.bytes; }
    const char16_t* WideText() const { return form == Form::Short ? storage.characters : storage.shared; }
    Buffer& SharedBuffer() const { return reinterpret_cast<Buffer*>(storage.shared)[-1]; }
    bool IsSoleOwner() const { return SharedBuffer().references.load(std::memory_order_acquire) == 1; }
    static char16_t* NewBuffer(int characters);
    char16_t* TextWithRoom(std::int64_t characters);
    char16_t* MakeRoom(std::int64_t characters);
    char16_t* Extend(std::int64_t added);
    char16_t* OpenGap(int index, int added);
    void SetLength(int newLength);
    void ReleaseText() noexcept;
    bool HasSameText(const NyString& other) const;
    template <class Finder>
    int ReplaceFound(Finder find, int size, const NyString& with);
    template <class Keep>
    void KeepIf(Keep keep);
    template <class Strip>
    void StripEnds(bool left, bool right, Strip strip);

    Storage storage{};
    int length = 0;
    Form form = Form::Short;
};

NyString operator+(NyString left, const NyString& right);

inline NyString NyString::FromShortASCII(const char* text, int size) noexcept
{
    // From the right place in it, a mask that clears what lies behind the text.
    static constexpr char Mask[32] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
    const auto load = [](const char* bytes) {
        return _mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes));
    };
    const __m128i characters = _mm_and_si128(load(text), load(Mask + 16 - size));
    return NyString(std::bit_cast<Storage>(characters), static_cast<std::size_t>(size));
}

inline NyString::NyString(const NyString& other) noexcept
    : storage(other.storage)
    , length(other.length)
    , form(other.form)
{
    if (form == Form::Shared)
        SharedBuffer().references.fetch_add(1, std::memory_order_relaxed);
}

inline NyString::NyString(NyString&& other) noexcept
    : storage(std::exchange(other.storage, {}))
    , length(std::exchange(other.length, 0))
    , form(std::exchange(other.form, Form::Short))
{
}

inline NyString& NyString::operator=(NyString&& other) noexcept
{
    std::swap(storage, other.storage);
    std::swap(length, other.length);
    std::swap(form, other.form);
    return *this;
}

inline bool NyString::operator==(const NyString& other) const
{
    if (length != other.length)
        return false;
    if (form == other.form && (form == Form::Short || form == Form::Short8Bit))
        return std::memcmp(&storage, &other.storage, sizeof storage) == 0;
    return HasSameText(other);
}

inline int NyString::Find(char16_t character, int start) const
{
    return WithCharacters([&](const auto* characters) {
        const auto* const end = characters + length;
        const auto* const found = std::find_if(characters + std::clamp(start, 0, length), end,
            [=](auto own) { return Widen(own) == character; });
        return found == end ? -1 : static_cast<int>(found - characters);
    });
}

inline void NyString::ReleaseText() noexcept
{
    if (form != Form::Shared)
        return;
    // Nobody else can take a reference from the only string that has one, so that one need not be counted
    // down.
    if (IsSoleOwner() || SharedBuffer().references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        std::free(&SharedBuffer());
}

// The text for changing it, with room for so many characters.
inline char16_t* NyString::TextWithRoom(std::int64_t characters)
{
    if (form == Form::Shared && characters <= SharedBuffer().capacity && IsSoleOwner())
        return storage.shared;
    if (form == Form::Short && characters <= ShortLength)
        return storage.characters;
    return MakeRoom(characters);
}

// Lengthens the text and returns the place where the new characters go.
inline char16_t* NyString::Extend(std::int64_t added)
{
    char16_t* const end = TextWithRoom(length + added) + length;
    end[added] = 0;
    length += static_cast<int>(added);
    return end;
}

inline NyString& NyString::Append(char16_t character)
{
    *Extend(1) = character;
    return *this;
}
