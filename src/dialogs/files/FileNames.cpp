/*
 * Compares, normalises and checks names and paths purely as text. Entries need not exist, and
 * symbolic links are not followed.
 */
#include "dialogs/files/FileNames.h"

#include "core/files/Paths.h"
#include "core/text/NyStringUtils.h"

bool IsNameBefore(const NyString& a, const NyString& b)
{
    const int order = NyStringUtils::CompareNoCase(a, b);
    // The second comparison settles ties: "A.txt" and "a.txt" are equal without case, so their
    // code units put "A.txt" first, and a sorted listing does not depend on its input order.
    return order != 0 ? order < 0 : a.ToU16String() < b.ToU16String();
}

NyString FromTypedPath(const NyString& typed)
{
    return FromSystemPath(ToSystemPath(typed));
}

bool IsFromTop(const NyString& path)
{
    return !path.IsEmpty() && path[0] == u'/';
}

NyString SimplifyPath(const NyString& path)
{
    std::string simple = std::filesystem::path(ToSystemPath(path)).lexically_normal();
    // Normalising keeps a trailing separator, so "/a/b/" is cut to "/a/b"; the size test spares
    // the root "/".
    while (simple.size() > 1 && simple.ends_with('/'))
        simple.pop_back();
    return FromSystemPath(simple);
}

bool IsWithin(const NyString& path, const NyString& folder)
{
    // The added separator keeps "/ab" from counting as within "/a". The root has one already, and
    // "//" would match nothing simple.
    const NyString start = folder == "/" ? folder : folder + "/";
    return path == folder || path.Mid(0, start.Length()) == start;
}

bool IsEntryName(const NyString& name)
{
    return !name.IsEmpty() && name != "." && name != ".." && name.Find(u'/') < 0;
}

NyString GetSoleExtension(const NyFileFilterList& filters)
{
    return filters.Count() == 1 && filters[0].extensions.Count() == 1 ? filters[0].extensions[0] : NyString();
}

NyString CompleteFileName(const NyString& name, const NyString& extension)
{
    const bool isComplete = name.IsEmpty() || extension.IsEmpty()
        || NyStringUtils::CompareNoCase(GetFileExtension(name), extension) == 0;
    return isComplete ? name : JoinExtension(name, extension);
}
