/*
 * Checks path handling on text alone, using tables of inputs and expected results: joining,
 * relative paths, taking a path apart and bringing it to one form. The later tests go through
 * FromSystemPath and ToSystemPath, which turn the bytes of a file name into UTF-16 and back, and
 * through IsSafeFileName, which judges a single name. The only outside state used is the current
 * directory, needed for a relative path.
 */
#include "core/files/Paths.h"

#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

TEST(Paths, JoinAndFindTheirWayBack)
{
    // Each ".." takes away one folder of the base, and those left over stay in front: "a/" with
    // "../../x" loses "a" and becomes "../x". A drive counts as a folder here, so "C:" with "../x"
    // leaves "x".
    const struct {
        NyString base, relative, joined;
    } joins[] = {
        {"C:/a/b", "../c", "C:/a/c"},
        {"C:/a", "/x", "C:/a/x"},
        {"a/", "../../x", "../x"},
        {"..", "..", "../.."},
        {"", "/x", "/x"},
        {"C:/a/", "", "C:/a/"},
        {"/", "home", "/home"},
        {"/a", "..x", "/a/..x"},
        {"C:", "../x", "x"},
    };
    for (const auto& [base, relative, joined] : joins)
        EXPECT_EQ(CombinePath(base, relative), joined) << base.ToUTF8String();

    // The way climbs out of the base first: from "/y/z" to "/x" it takes two "..". Without a
    // common root, as between D: and C:, the path comes back whole. Case and accents count as
    // differences.
    const struct {
        NyString path, base, relative;
    } ways[] = {
        {"C:/a/b/c", "C:/a/x", "../b/c"},
        {"C:/a", "C:/a", ""},
        {"D:/x", "C:/y", "D:/x"},
        {"/x", "/y/z", "../../x"},
        {"/", "/y", ".."},
        {"/a/b", "/", "a/b"},
        {"/Music/x", "/music", "../Music/x"},
        {u"/\u00E9/x", "/e", u"../\u00E9/x"},
    };
    for (const auto& [path, base, relative] : ways)
        EXPECT_EQ(GetRelativePath(path, base), relative) << path.ToUTF8String();
}

TEST(Paths, ComeApart)
{
    // Only "/" separates folders here, a backslash belongs to the name. The last dot starts the
    // extension, but a dot in a folder such as "dir.x" does not.
    const struct {
        NyString path, directory, name, extension, bareName, withoutExtension, changed;
    } cases[] = {
        {"C:/a/b.tar.gz", "C:/a", "b.tar.gz", "gz", "b.tar", "C:/a/b.tar", "C:/a/b.tar.x"},
        {"C:/dir.x/file", "C:/dir.x", "file", "", "file", "C:/dir.x/file", "C:/dir.x/file.x"},
        {"a/b\\c/d", "a/b", "c/d", "", "c/d", "a/b\\c/d", "a/b\\c/d.x"},
        {"name", "", "name", "", "name", "name", "name.x"},
        {"/home", "/", "home", "", "home", "/home", "/home.x"},
        {"/", "", "", "", "", "/", "/.x"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.path.ToUTF8String());
        EXPECT_EQ(GetPathDirectory(c.path), c.directory);
        EXPECT_EQ(GetFileName(c.path), c.name);
        EXPECT_EQ(GetFileExtension(c.path), c.extension);
        EXPECT_EQ(RemoveFileExtension(c.path), c.bareName);
        EXPECT_EQ(GetNameWithoutExtension(c.path), c.withoutExtension);
        EXPECT_EQ(ChangeFileExtension(c.path, "x"), c.changed);
    }
    // The root directory already ends in a slash, so no second one may be added.
    EXPECT_EQ(ReplaceFileName("/a", "b"), "/b");
}

TEST(Paths, HaveOneForm)
{
    EXPECT_EQ(NormalizePath("C:\\Data\\x\\"), "C:/Data/x");
    EXPECT_EQ(NormalizePath("/a/"), "/a");
    EXPECT_EQ(NormalizePath("/"), "/");
    EXPECT_EQ(NormalizePath(""), "");
    // A relative path is anchored at the current directory, but an empty one stays empty.
    EXPECT_EQ(NormalizePath("x/y"), CombinePath(GetCurrentDirectoryPath(), "x/y"));
}

TEST(Paths, EveryFileNameSurvives)
{
    EXPECT_EQ(FromSystemPath("caf\xC3\xA9"), u"caf\u00E9");
    // A byte that is not valid UTF-8 becomes 0xDC00 plus its value, a lone low surrogate, so E9
    // turns into DCE9 and can be turned back.
    EXPECT_EQ(FromSystemPath("caf\xE9.wav"), u"caf\xDCE9.wav");
    EXPECT_EQ(GetFileName(FromSystemPath("/a/b\\c")), FromSystemPath("b\\c"));

    // Pieces of characters in any order make every kind of broken text.
    const std::string pieces[] = {"a", "\\", "\xC3", "\xA9", "\xE2\x82", "\xF0\x9F\x98\x80", "\xF0\x9F",
        "\xED\xA0\x80", "\xED\xB0\x80", "\xC0\xAF", "\xEF\xBB\xBF", "\xF5", "\xFF"};
    // The fixed seed repeats the same names in each run, so a failure can be reproduced.
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        std::string name;
        for (int n = 0; n < 6; ++n)
            name += pieces[random() % std::size(pieces)];
        ASSERT_EQ(ToSystemPath(FromSystemPath(name)), name) << testing::PrintToString(name);
    }
}

TEST(Paths, NamesFromOutsideStayInTheirFolder)
{
    for (const NyString& name : {NyString("Bass 1.xml"), NyString("..."), NyString(u"\u00E9")})
        EXPECT_TRUE(IsSafeFileName(name)) << name.ToUTF8String();
    // The conversion drops a lone high surrogate together with the unit after it, which would
    // leave ".." of this name.
    const char16_t hiddenParent[] = {u'.', 0xD800, u'x', u'.', 0};
    // The low byte of 0xDC2F is a slash. It is outside the range used for kept bytes, so it must
    // vanish and not be written as 0x2F.
    const char16_t hiddenSlash[] = {u'a', 0xDC2F, u'b', 0};
    for (const NyString& name :
        {NyString(""), NyString("."), NyString(".."), NyString("../x"), NyString("a\\b"), NyString("/etc"),
            NyString(std::u16string_view(u"a\0b", 3)), NyString(hiddenParent)})
        EXPECT_FALSE(IsSafeFileName(name)) << name.ToUTF8String();
    EXPECT_EQ(ToSystemPath(hiddenSlash), "ab");
}
