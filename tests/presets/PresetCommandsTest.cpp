/*
 * Checks how commands on presets deal with a file that has changed since the user saw it, and
 * which exported files may be imported. The first test is a table: a command gets an item from the
 * remembered tree while the file on disk already holds another state, and either new contents or a
 * refusal is expected. The second test feeds documents to LoadExportedFolder and asks whether it
 * throws. Both work with the kind Test in the fixture's folder.
 */
#include "presets/PresetCommands.h"

#include "tests/presets/PresetsTest.h"
#include "tests/support/ExchangeReplies.h"

using namespace ExchangeReplies;

namespace {

std::string Preset(const std::string& name, int value)
{
    return "<preset name='" + name + "' value='" + std::to_string(value) + "'/>";
}

std::string Folder(const std::string& name, const std::string& items)
{
    return "<Directory Name='" + name + "'>" + items + "</Directory>";
}

} // namespace

TEST_F(PresetsTest, ACommandMeetsWhatTheUserHasSeenOrNothing)
{
    const PresetCommands commands(PresetsFile::Get("Test"));
    NyXmlItem fresh;
    Load(fresh, Preset("N", 9));
    NyXmlItem exported;
    Load(exported, "<x a='1'>" + Preset("N", 9) + "</x>");

    using Command = std::function<void(const NyXmlItem& seen)>;
    const Command remove = [&](const NyXmlItem& seen) { commands.Delete(seen); };
    const Command replace = [&](const NyXmlItem& seen) { commands.ReplacePreset(seen, fresh); };
    const Command add = [&](const NyXmlItem& seen) { commands.AddPreset(seen, fresh); };
    const Command rename = [&](const NyXmlItem& seen) { commands.RenameFolder(seen, "R"); };
    const Command import = [&](const NyXmlItem& seen) { commands.ImportFolder(seen, exported); };

    const std::string a1 = Preset("A", 1), a2 = Preset("A", 2), b = Preset("B", 3);
    const std::string f1 = Folder("F", a1), f2 = Folder("F", a2), grown = Folder("F", a1 + b);
    // A preset is recognised by name and content, wherever it now stands: in the first row A=1 has
    // moved behind A=2 and is still the one deleted. A folder that has gained a preset can still
    // be added to or renamed, but not deleted or overwritten by an import, as B=3 would be lost
    // unseen. Where f1 + f2 has become f2, a namesake is left, and it must not be taken for the
    // folder seen.
    const struct {
        std::string seen; // the command is for the first of these
        std::string now;
        Command command;
        const char* result; // null when it is refused
    } cases[] = {
        {a1 + a2, b + a2 + a1, remove, "B=3 A=2"},
        {a1 + a2, a2, remove, nullptr},
        {a1, a2, replace, nullptr},
        {a1, b + "<preset name='A' value='1' ExchangeIndex='4'/>" + f1, replace, "B=3 N=9#4 F(A=1)"},
        {f1, b + grown, add, "B=3 F(A=1 B=3 N=9)"},
        {f1, grown, rename, "R(A=1 B=3)"},
        {f1, grown, remove, nullptr},
        {f1, grown, import, nullptr},
        {f1, Folder("G", a1), add, nullptr},
        {f1 + f2, f2, remove, nullptr},
        {f1 + f2, f2, rename, nullptr},
        {f1, f2 + f1, import, "F(A=2) F(N=9)"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.seen + " has become " + each.now);
        NyXmlItem seen;
        Load(seen, "<r>" + each.seen + "</r>");
        // The remembered presets are packed while those in the file are plain, so a match has to
        // compare their contents.
        CompressPresets(seen); // the form is no difference
        const std::string now = "<r>" + each.now + "</r>";
        folder.Write(FileName, now);
        // Replacing keeps the place and the mark: A=1 with mark 4 becomes N=9#4, while the equal
        // A=1 inside F stays.
        if (each.result) {
            each.command(*seen.children[0]);
            EXPECT_EQ(DescribeFile(), each.result);
        } else {
            EXPECT_THROW(each.command(*seen.children[0]), NyException);
            // A refused command has to leave the file byte for byte as it was, not just with equal
            // presets.
            EXPECT_EQ(folder.Read(FileName), now);
        }
    }
}

TEST_F(PresetsTest, OnlyWholePresetsOfTheSameKindAreImported)
{
    const PresetCommands commands(PresetsFile::Get("Test"));
    // A NyException means refused; any other exception would fail the test. The flag haveNames
    // says whether the caller expects presets with names or without.
    const auto isTaken = [&](const std::string& contents, bool haveNames) {
        folder.Write("import", contents);
        NyXmlItem exported;
        try {
            commands.LoadExportedFolder(folder.Path("import"), haveNames, exported);
            return true;
        } catch (const NyException&) {
            return false;
        }
    };
    const std::string named = Preset("A", 1), nameless = "<preset value='FF0000FF'/>";
    std::string deep = named;
    for (int level = 0; level < 990; ++level) // it could be read, but no longer from within a folder
        deep = Folder("F", deep);
    // 3 MiB of one letter shrink to a few kilobytes, so a check of the file's size alone would not
    // stop this preset.
    const std::string bomb =
        "<preset name='B' compressed='1'>" + Hex(Deflate(std::string(3 << 20, 'a'))) + "</preset>";

    for (const std::string& contents : {std::string(), std::string("RIFF\1\2\3"), "<r>" + named,
             std::string("<svg><path/></svg>"), "<r>" + Folder("F", "<Directory/>") + "</r>", deep,
             "<r>" + bomb + "</r>", "<Otherpresets>" + named + "</Otherpresets>", Folder("F", nameless)})
        EXPECT_FALSE(isTaken(contents, true)) << contents.substr(0, 50);
    EXPECT_FALSE(isTaken(Folder("F", named), false));

    // The case of the root's name does not matter, and a root called presets fits as well. A
    // nameless preset is tolerated beside a named one, a damaged preset is no reason to refuse the
    // rest, and empty folders or an empty root will do.
    for (const std::string& contents :
        {"<testPresets>" + named + "</testPresets>", "<presets>" + named + nameless + "</presets>",
            Folder("F", "<preset name='D' compressed='1'>damaged</preset>"), Folder("F", Folder("G", "")),
            std::string("<r/>")})
        EXPECT_TRUE(isTaken(contents, true)) << contents;
    EXPECT_TRUE(isTaken(Folder("F", nameless), false));

    NyXmlItem controllers;
    Load(controllers, "<r>" + Folder("F", named) + "</r>");
    // Both kinds export the same folder with the same preset, so the refusal of the second file
    // has to come from what ExportFolder writes about the kind.
    for (const auto& [kind, isOwn] : {std::pair<NyString, bool>("Test", true), {"TestControllers", false}}) {
        PresetCommands(PresetsFile::Get(kind)).ExportFolder(*controllers.children[0], folder.Path("export"));
        EXPECT_EQ(isTaken(folder.Read("export"), true), isOwn);
    }

    std::string drawings; // of envelopes, with a point for every few pixels
    // 1000 presets with 150 points each make 150,000 elements and about 5.5 MB of text, which the
    // limits must still let through.
    for (int i = 0; i < 1000; ++i) {
        drawings += "<preset>";
        for (int point = 0; point < 150; ++point)
            drawings += "<Point x='0.5' y='0.5' Type='Mode2'/>";
        drawings += "</preset>";
    }
    EXPECT_TRUE(isTaken(Folder("F", drawings), false));

    // Adding up the text at each of the 190 levels would give 285 million characters instead of
    // 1.5 million.
    std::string nested(1'500'000, 'a');
    for (int level = 0; level < 190; ++level)
        nested = "<preset>" + nested + "</preset>";
    EXPECT_TRUE(isTaken(nested, false)) << "what lies in many presets counts once";
}
