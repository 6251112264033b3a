/*
 * Covers the functions that work on a preset tree in memory: collecting, compressing, merging,
 * comparing and marking. Trees are loaded from short documents and for the most part compared
 * through Outline, which puts elements, attributes and text into one line. Compressing, merging
 * and marking change the tree in place, so whatever is needed from before has to be taken first.
 */
#include "tests/io/xml/XmlOutline.h"
#include "tests/presets/PresetsTest.h"

TEST(PresetTree, FoldersCountAfterThePresetsBesideThem)
{
    NyXmlItem root;
    // F stands first, yet 1 and 2 from the root come before its 3, and 4 from the inner folder
    // comes last. Element names match in any case. The preset inside other is passed over, as that
    // element is no folder.
    Load(root,
        "<r><Directory Name='F'><preset name='3'/><directory><PRESET name='4'/></directory></Directory>"
        "<preset name='1'/><other><preset name='no'/></other><preset name='2'/></r>");
    std::string names;
    for (const NyXmlItem* preset : CollectPresetItems(root))
        names += preset->GetAttribute("name", {}).ToUTF8String();
    EXPECT_EQ(names, "1234");
}

TEST(PresetTree, CompressedPresetsKeepTheirContent)
{
    NyXmlItem root;
    Load(root,
        "<r><preset name='A' value='1' ExchangeIndex='3'>text<b/></preset><preset name='B' "
        "Compressed='0'/></r>");
    const std::string before = Outline(*root.children[0]);
    EXPECT_EQ(CompressPresets(root), 1);
    NyXmlItem& compressed = *root.children[0];
    // The name stays outside, so the preset can be found without unpacking. The value, the mark,
    // the text and the child element have all gone into the compressed text.
    EXPECT_EQ(Outline(compressed), "preset compressed=1 name=A '" + compressed.text.ToUTF8String() + "'");
    NyXmlItem content;
    GetPresetContent(compressed, content);
    EXPECT_EQ(Outline(content), before);

    // Leaves the first 40 characters, a stream without its end. It has to throw instead of
    // returning part of a preset.
    compressed.text.Delete(40, NyString::MaxLength);
    EXPECT_THROW(GetPresetContent(compressed, content), NyException) << "would load an owner with nothing";

    Load(root, "<r><preset value='1'/><preset name='A'/></r>");
    // The first preset has no name, and the second has nothing besides its name, so neither is
    // compressed.
    EXPECT_EQ(CompressPresets(root), 0);
    EXPECT_FALSE(root.children[1]->HasAttribute("compressed"));
}

TEST(PresetTree, MergingAddsWhatHasANewName)
{
    // After merging, holdsAll tells whether the target has each preset of the source with equal
    // content; marks and order do not matter. In the first row a is not added because A has that
    // name in another case, and so it is not held either. Two presets A in one source are both
    // added, as names count that were in the target before. Folder F joins f, which keeps its
    // spelling.
    const struct {
        const char* target;
        const char* source;
        int added;
        const char* merged;
        bool holdsAll;
    } cases[] = {
        {"<r><preset name='A'/></r>", "<r><preset name='a'/><preset name='X' ExchangeIndex='1'/></r>", 1,
            "r[preset name=A][preset ExchangeIndex=7 name=X]", false},
        {"<r><preset name='A' v='1'/></r>", "<r><preset name='A' v='1' ExchangeIndex='1'/></r>", 0,
            "r[preset name=A v=1]", true},
        {"<r><preset name='B'/><preset name='A'/></r>", "<r><preset name='A'/><preset name='B'/></r>", 0,
            "r[preset name=B][preset name=A]", true},
        {"<r/>", "<r><preset name='A' compressed='1'>damaged</preset></r>", 1,
            "r[preset compressed=1 ExchangeIndex=7 name=A 'damaged']", true},
        {"<r><preset name='A' compressed='1'>damaged</preset></r>", "<r><preset name='A'/></r>", 0,
            "r[preset compressed=1 name=A 'damaged']", false},
        {"<r/>", "<r><preset name='A'/><preset name='A' v='2'/></r>", 2,
            "r[preset ExchangeIndex=7 name=A][preset ExchangeIndex=7 name=A v=2]", true},
        {"<r><Directory Name='f'><preset name='A' v='1'/></Directory></r>",
            "<r><Directory Name='f'><preset name='A' v='2'/></Directory></r>", 0,
            "r[Directory Name=f[preset name=A v=1]]", false},
        {"<r><Directory Name='f'/></r>",
            "<r><Directory Name='F'><preset name='A'/></Directory>"
            "<Directory Name='G'><preset name='B'/><Directory Name='H'><preset "
            "name='C'/></Directory></Directory></r>",
            3,
            "r[Directory Name=f[preset ExchangeIndex=7 name=A]]"
            "[Directory Name=G[preset ExchangeIndex=7 name=B][Directory Name=H[preset ExchangeIndex=7 "
            "name=C]]]",
            true},
    };
    for (const auto& [target, source, added, merged, holdsAll] : cases) {
        NyXmlItem into;
        NyXmlItem from;
        Load(into, target);
        Load(from, source);
        // The 7 replaces a mark from the source: X comes with 1 and ends up with 7.
        EXPECT_EQ(MergePresets(into, from, 7), added);
        EXPECT_EQ(Outline(into), merged);
        EXPECT_EQ(HoldsPresetsOf(into, from), holdsAll) << merged;
    }
    // Merging goes by names, so a preset without one is an error and is not skipped.
    NyXmlItem nameless;
    Load(nameless, "<r><preset/></r>");
    NyXmlItem target;
    EXPECT_THROW(MergePresets(target, nameless, 0), NyException);

    Load(target, "<r><preset ExchangeIndex='1'/><Directory><preset/></Directory></r>");
    // The first preset keeps its 1, the one in the folder gets the 2, and the result counts just
    // the latter.
    EXPECT_EQ(MarkExchanged(target, PresetMarking::Unmarked, 2), 1);
    EXPECT_EQ(Outline(target), "r[preset ExchangeIndex=1][Directory[preset ExchangeIndex=2]]");
}
