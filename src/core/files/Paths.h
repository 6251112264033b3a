#pragma once

#include "core/text/NyString.h"

#include <string>
#include <string_view>

// All rules of path texts. '/' separates; only the root "/" ends with it. A path is absolute when it starts
// with '/', or with a drive letter and ':' (that kind is read as text and never found on this system). The
// empty path means the list of roots. None of these functions looks at the disk.

bool IsAbsolutePath(const NyString& path);
// The path form of the library: absolute, only '/' as separator.
NyString NormalizePath(const NyString& path);
NyString GetCurrentDirectoryPath();

// Joins two paths. Leading "../" steps of the relative one are resolved.
NyString CombinePath(NyString base, NyString relative);
// The way from `base` to `path`, or `path` itself when they have nothing in common.
NyString GetRelativePath(const NyString& path, const NyString& base);
// Whether a name from outside (a file, a host, the network) names an entry of the folder that it is joined
// to, and nothing else.
bool IsSafeFileName(const NyString& name);

// A '\' anywhere in the path separates in place of '/'. The extension is what follows the last '.' of the
// file name, without the '.'.
NyString GetPathDirectory(const NyString& path);
NyString GetFileName(const NyString& path);
NyString GetFileExtension(const NyString& path);
NyString RemoveFileExtension(const NyString& path);     // gives the file name only
NyString GetNameWithoutExtension(const NyString& path); // keeps the folder
NyString ChangeFileExtension(const NyString& path, const NyString& extension);
NyString JoinExtension(const NyString& name, const NyString& extension);
NyString ReplaceFileName(const NyString& path, const NyString& name);

// Paths go to the system and come from it through these two, so that every file name survives: a byte that is
// no valid UTF-8 becomes the code 0xDC00 + byte, and so does a '\', which is a letter like others on the
// disk.
std::string ToSystemPath(const NyString& path);
NyString FromSystemPath(std::string_view bytes);
// What people see for such a code: the '\', or the sign for an unknown character. Others stay as they are.
char16_t ToShownCharacter(char16_t code);

// Paths go into documents and come from them through these two. One that a document cannot hold, with such
// codes or with control characters, is stored as "file://" and its bytes in percent-encoding.
NyString ToStoredPath(const NyString& path);
NyString FromStoredPath(const NyString& stored);
