#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace NyCharFilter {
class Interface;
}
class NySharedMemory;
class NyStringList;

// The text of the whole library: UTF-16, cheap to copy and free to make from a literal.
//
// A literal is borrowed, never copied. Any other text lies in a buffer that copies share until one of
// them is changed. Copies may live on different threads; one object belongs to one thread at a time.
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
    NyString& operator=(const NyString& other) noexcept;
    NyString& operator=(NyString&& other) noexcept;
    ~NyString() { ReleaseText(); }

    // Borrows a constant that outlives every copy of the string. Null gives the empty string.
    static NyString FromConstant(const char* constant) noexcept { return NyString(Borrowed{}, constant); }
    // Copies 8-bit text; each byte is widened with its sign.
    static NyString FromCString(const char* text);
    static NyString FromAnsi(std::string_view text);
    static NyString FromChar(char16_t character);
    static NyString FromUTF8(std::string_view text);
    // At most 8191 characters survive.
    [[gnu::format(printf, 1, 2)]] static NyString FromPrintf(const char* format, ...);
    static NyString FromInt64(std::int64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
    static NyString FromDouble(double value, int precision);
    static NyString FromAnsiBlock(const NySharedMemory& block);
    static NyString FromWideBlock(const NySharedMemory& block);

    int Length() const { return length; }
    bool IsEmpty() const { return length == 0; }
    char16_t operator[](int index) const { return borrowed ? Widen(narrow[index]) : wide[index]; }
    // Equal to the last character. For names and keys see NyStringUtils::CompareNoCase.
    bool operator==(const NyString& other) const;

    // -1 when there is none.
    int Find(char16_t character, int start = 0) const;
    int ReverseFind(char16_t character, int start = MaxLength) const;
    int FindNoCase(const NyString& needle, int start = 0) const;
    bool IsDigits() const;
    std::uint32_t GetHash() const;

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
    char16_t* MakeWritable() { return Reserve(length + 1), wide; }
    NyString& Append(const NyString& text);
    NyString& Append(std::u16string_view text);
    NyString& Append(char16_t character, int count = 1);
    NyString& AppendNewLine() { return Append(u'\n'); }
    NyString& operator+=(const NyString& text) { return Append(text); }
    void Insert(int index, char16_t character);
    void Insert(int index, const NyString& text);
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
    std::u16string ToU16String() const;

    // Calls f with a pointer to the characters in the form they are kept in: 8-bit ones go through Widen.
    template <class Function>
    auto WithCharacters(Function&& f) const
    {
        return borrowed ? f(narrow) : f(static_cast<const char16_t*>(wide));
    }
    static constexpr char16_t Widen(char16_t character) { return character; }
    static constexpr char16_t Widen(char character)
    {
        return static_cast<char16_t>(static_cast<signed char>(character));
    }

private:
    struct Borrowed { };
    struct Header; // lies directly before the text that it belongs to

    NyString(Borrowed, const char* constant) noexcept
        : narrow(constant ? constant : "")
        , length(static_cast<int>(std::char_traits<char>::length(narrow)))
    {
    }
    static char16_t* NewText(int length);
    Header& TextHeader() const noexcept;
    void ReleaseText() noexcept;
    void SetLength(int newLength);
    char16_t* Extend(std::size_t added);
    template <class Keep>
    void KeepIf(Keep keep);
    template <class Strip>
    void StripEnds(bool left, bool right, Strip strip);

    union {
        const char* narrow = ""; // while borrowed
        char16_t* wide;
    };
    int length = 0;
    bool borrowed = true;
};

NyString operator+(NyString left, const NyString& right);
