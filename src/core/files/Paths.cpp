#include "core/files/Paths.h"

#include "core/text/ASCII.h"
#include "core/text/NyStringList.h"
#include "core/text/UTF8.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstdlib>
#include <memory>
#include <unistd.h>

namespace {

constexpr char16_t EscapedByte = 0xDC00; // a lone low surrogate, which no valid text holds
constexpr char EncodedPathStart[] = "file://";

bool HasDrive(const NyString& path)
{
    return path.Length() >= 2 && IsLetter(path[0]) && path[1] == u':';
}

// -1 when the path is a bare name.
int FindLastSeparator(const NyString& path)
{
    const int backslash = path.ReverseFind(u'\\');
    return backslash >= 0 ? backslash : path.ReverseFind(u'/');
}

bool StartsWithParent(const NyString& path)
{
    return path == ".." || path.Mid(0, 3) == "../";
}

bool EndsWithParent(const NyString& folder)
{
    return folder == "../" || folder.Mid(folder.Length() - 4) == "/../";
}

// The root counts as the first piece.
NyStringList SplitPath(const NyString& path)
{
    NyStringList pieces;
    if (!path.IsEmpty() && path[0] == u'/')
        pieces.Append("/");
    path.Split(u'/', pieces);
    return pieces;
}

constexpr bool IsEscapedByte(char16_t unit)
{
    return unit == EscapedByte + u'\\' || (unit >= EscapedByte + 0x80 && unit <= EscapedByte + 0xFF);
}

// Whether the text made of the bytes will lead back to them.
bool IsFaithful(const NyString& text, std::string_view bytes)
{
    return text.Find(u'\\') < 0 && text.ToUTF8String() == bytes;
}

} // namespace

bool IsAbsolutePath(const NyString& path)
{
    return (!path.IsEmpty() && path[0] == u'/') || HasDrive(path);
}

NyString NormalizePath(const NyString& path)
{
    if (path.IsEmpty())
        return {};
    NyString result = IsAbsolutePath(path) ? path : CombinePath(GetCurrentDirectoryPath(), path);
    result.ReplaceChar(u'\\', "/");
    if (result.Length() > 1 && result[result.Length() - 1] == u'/')
        result.Delete(result.Length() - 1, 1);
    return result;
}

NyString GetCurrentDirectoryPath()
{
    const std::unique_ptr<char, decltype(&std::free)> directory(getcwd(nullptr, 0), std::free);
    return directory ? FromSystemPath(directory.get()) : "."; // it may have been deleted
}

NyString CombinePath(NyString base, NyString relative)
{
    if (base.IsEmpty())
        return relative;
    if (relative.IsEmpty())
        return base;

    if (base[base.Length() - 1] != u'/')
        base.Append(u'/');
    if (relative[0] == u'/')
        relative.Delete(0, 1);
    while (base.Length() > 1 && StartsWithParent(relative) && !EndsWithParent(base)) {
        relative.Delete(0, 3);
        base = base.Mid(0, base.ReverseFind(u'/', base.Length() - 2) + 1);
    }
    return base + relative;
}

NyString GetRelativePath(const NyString& path, const NyString& base)
{
    if (path == base)
        return {};
    const NyStringList pathPieces = SplitPath(path);
    const NyStringList basePieces = SplitPath(base);
    const auto [pathRest, baseRest] =
        std::mismatch(pathPieces.begin(), pathPieces.end(), basePieces.begin(), basePieces.end());
    if (pathRest == pathPieces.begin())
        return path;

    NyString result;
    for (const NyString* piece = baseRest; piece != basePieces.end(); ++piece)
        result = CombinePath(result, "..");
    for (const NyString* piece = pathRest; piece != pathPieces.end(); ++piece)
        result = CombinePath(result, *piece);
    return result;
}

bool IsSafeFileName(const NyString& name)
{
    // Judged as the system will see it, after characters that cannot be written have gone.
    const std::string bytes = ToSystemPath(name);
    return !bytes.empty() && bytes != "." && bytes != ".."
        && bytes.find_first_of(std::string_view("/\\\0", 3)) == bytes.npos;
}

NyString GetPathDirectory(const NyString& path)
{
    const int separator = FindLastSeparator(path);
    if (separator == 0 && path[0] == u'/' && path.Length() > 1)
        return "/";
    return path.Mid(0, separator);
}

NyString GetFileName(const NyString& path)
{
    return path.Mid(FindLastSeparator(path) + 1);
}

NyString GetFileExtension(const NyString& path)
{
    const NyString name = GetFileName(path);
    const int dot = name.ReverseFind(u'.');
    return dot < 0 ? NyString() : name.Mid(dot + 1);
}

NyString RemoveFileExtension(const NyString& path)
{
    const NyString name = GetFileName(path);
    const int dot = name.ReverseFind(u'.');
    return dot < 0 ? name : name.Mid(0, dot);
}

NyString GetNameWithoutExtension(const NyString& path)
{
    const int extensionLength = GetFileExtension(path).Length();
    return extensionLength == 0 ? path : path.Mid(0, path.Length() - extensionLength - 1);
}

NyString ChangeFileExtension(const NyString& path, const NyString& extension)
{
    const int dot = path.ReverseFind(u'.');
    return JoinExtension(dot > FindLastSeparator(path) ? path.Mid(0, dot) : path, extension);
}

NyString JoinExtension(const NyString& name, const NyString& extension)
{
    return name + "." + extension;
}

NyString ReplaceFileName(const NyString& path, const NyString& name)
{
    return CombinePath(GetPathDirectory(path), name);
}

std::string ToSystemPath(const NyString& path)
{
    std::string bytes;
    bytes.reserve(static_cast<std::size_t>(path.Length()));
    const auto append = [&](std::uint8_t byte) { bytes.push_back(static_cast<char>(byte)); };
    NyUTF8Encoder encoder;
    bool isHalfRead = false; // a high surrogate waits for its partner
    for (int i = 0; i < path.Length(); ++i) {
        const char16_t unit = path[i];
        if (IsEscapedByte(unit) && !isHalfRead)
            append(static_cast<std::uint8_t>(unit - EscapedByte));
        else
            encoder.Push(unit, append);
        isHalfRead = unit >= 0xD800 && unit < 0xDC00;
    }
    return bytes;
}

NyString FromSystemPath(std::string_view bytes)
{
    NyString path = NyString::FromUTF8(bytes);
    if (IsFaithful(path, bytes))
        return path;

    path.Clear();
    while (!bytes.empty()) {
        const auto first = static_cast<std::uint8_t>(bytes[0]);
        const std::string_view character =
            bytes.substr(0, static_cast<std::size_t>(std::max(std::countl_one(first), 1)));
        const NyString text = NyString::FromUTF8(character);
        const bool isText = IsFaithful(text, character);
        path.Append(isText ? text : NyString::FromChar(EscapedByte + first));
        bytes.remove_prefix(isText ? character.size() : 1);
    }
    return path;
}

char16_t ToShownCharacter(char16_t code)
{
    constexpr char16_t Unknown = 0xFFFD;
    if (!IsEscapedByte(code))
        return code;
    return code == EscapedByte + u'\\' ? u'\\' : Unknown;
}

NyString ToStoredPath(const NyString& path)
{
    const std::string bytes = ToSystemPath(path);
    const auto isControl = [](char byte) { return static_cast<std::uint8_t>(byte) < ' '; };
    if (bytes == path.ToUTF8String() && std::ranges::none_of(bytes, isControl)
        && !bytes.starts_with(EncodedPathStart))
        return path;

    NyString stored = EncodedPathStart;
    for (const char byte : bytes) {
        const auto code = static_cast<std::uint8_t>(byte);
        if (code > ' ' && code <= '~' && code != '%' && code != '\\')
            stored.Append(code);
        else
            stored += "%" + NyString::FromInt64(code, 16, 2, u'0');
    }
    return stored;
}

NyString FromStoredPath(const NyString& stored)
{
    const std::string text = stored.ToUTF8String();
    if (!text.starts_with(EncodedPathStart))
        return stored;

    std::string bytes;
    for (std::size_t i = sizeof EncodedPathStart - 1; i < text.size(); ++i) {
        std::uint8_t code = 0;
        const char* const digits = text.data() + i + 1;
        const bool isEncoded = text[i] == '%' && i + 2 < text.size()
            && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2 && code != 0;
        bytes.push_back(isEncoded ? static_cast<char>(code) : text[i]);
        i += isEncoded ? 2 : 0;
    }
    return FromSystemPath(bytes);
}
