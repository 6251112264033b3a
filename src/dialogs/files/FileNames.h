#pragma once

#include "core/files/NyFile.h"

// The rules for the names and paths that people see and type. None of these looks at the disk.

// The order of all listings: without case, and exactly where that makes no difference.
bool IsNameBefore(const NyString& a, const NyString& b);

// A typed '\' is a letter like others, as it is on the disk.
NyString FromTypedPath(const NyString& typed);
// Whether it starts at "/". A name such as "a: b" looks like a path on a drive, but is none here.
bool IsFromTop(const NyString& path);
// Without "." and "..", as far as they can be resolved, and without needless separators.
NyString SimplifyPath(const NyString& path);
// Whether a simple path is the folder or lies below it. The list of roots holds all that starts with '/'.
bool IsWithin(const NyString& path, const NyString& folder);
// Whether it names an entry of the folder that it is joined to, and nothing else.
bool IsEntryName(const NyString& name);

// Empty unless the filters allow exactly one. People then neither see it nor have to type it.
NyString GetSoleExtension(const NyFileFilterList& filters);
// A name that is empty, or has the extension already, stays as it is.
NyString CompleteFileName(const NyString& name, const NyString& extension);
