/*
 * Checks how a style is found, read, scaled and refused, mostly without any window. A test takes a
 * fresh skin, edits the tree under RootOf or saves it into a temporary folder, loads it and looks
 * at the resulting icons, fonts, measures and settings. Edits to the tree show only after a load.
 * Failures are compared by their exact message, and what was loaded before must survive them.
 */
#include "core/files/NyFile.h"
#include "io/streams/NyStdFileStream.h"
#include "tests/io/xml/XmlOutline.h"
#include "tests/styles/EditedSkin.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

namespace {

// The tree is the live one, so changes made through it are what the next Load or SaveDefinition
// works with.
NyXmlItem& RootOf(NyBaseStyle& style)
{
    return style.GetResources().directory;
}

void SaveSkin(NyBaseStyle& style, const TemporaryFolder& folder, const std::string& name)
{
    NyMemoryStream pack;
    style.SaveDefinition(pack);
    folder.Write(name, std::string(pack.GetSharedBuffer().Text()));
}

std::string SettingsOf(const NyStyle& style)
{
    NyXmlItem settings;
    style.SaveSettings(settings);
    std::string text;
    for (int i = 0; i < settings.attributes.Count(); ++i)
        text +=
            FormatText("{0}={1} ", settings.attributes.Name(i), settings.attributes.Value(i)).ToUTF8String();
    return text;
}

// A picture that is missing would load as one transparent pixel, and nobody would be told.
TEST(Skin, HasEveryPictureThatItNamesAndNoSystemFont)
{
    const auto style = MakeSkin();
    style->Load(nullptr);
    NyXmlItemRecursiveIterator items(RootOf(*style));
    while (const NyXmlItem* item = items.Next()) {
        // A face names a font of the system, which another machine may lack.
        EXPECT_NE(item->name, "face");
        for (const NyString& key : NyStringList{"id", "iconon", "iconoff", "icongrayed"}) {
            // GetAttribute without a name gives what this HasAttribute has just found, so no other
            // lookup on the item may come in between.
            if (item->HasAttribute(key)) {
                EXPECT_TRUE(style->GetResources().Contains(item->GetAttribute()))
                    << item->GetAttribute().ToUTF8String();
            }
        }
    }
    // Phone and Exclamation must stay the last of their enumerations, or the ones after them go
    // unchecked.
    for (int icon = 0; icon <= static_cast<int>(NyStdIcon::Phone); ++icon)
        EXPECT_EQ(style->GetIcon(NyStdIcon{icon}).Size(), (NySize{16, 16})) << icon;
    for (int bitmap = 0; bitmap <= static_cast<int>(NyStdBitmap::Exclamation); ++bitmap)
        EXPECT_EQ(style->GetMessageBitmap(NyStdBitmap{bitmap}).Size(), (NySize{32, 32})) << bitmap;

    const NyCursor& link = style->GetCursor(NyStdCursor::Link, nullptr, 0);
    EXPECT_EQ(link.hotSpot, (NyPoint{10, 2}));
    EXPECT_EQ(link.minAlpha, 128);
    // Row is y and the index is x, so this is the pixel right under the hot spot.
    EXPECT_EQ(link.image.Row(2)[10].ToARGB(), 0xFF101213);
    // What stretching mixes into the edge of an icon.
    EXPECT_EQ(style->GetIcon(NyStdIcon::Bullet3).Row(0)[0].ToARGB() & 0xFFF0F0F0, 0x002080B0);
}

TEST(StyleDefinition, ZoomsSomeMeasuresAndOutlivesNonsense)
{
    // At 1.2 the 7 units give 8.4 and become 8, while the icon stays at 16. Zero, negative and
    // unreadable zooms count as 1. A huge one is held at 8, hence 56, 128 and 48. At 1e-30 the
    // measures vanish, but the icon keeps 2 pixels.
    const struct {
        const char* zoom;
        int scaled; // 7 units
        int icon;
        int splitter;
    } cases[] = {{"1.2", 8, 16, 7}, {"1.5", 10, 24, 9}, {"0.9", 6, 14, 5}, {"0", 7, 16, 6}, {"-2", 7, 16, 6},
        {"large", 7, 16, 6}, {"nan", 7, 16, 6}, {"1e999", 56, 128, 48}, {"1e-30", 0, 2, 0}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.zoom);
        const auto style = MakeSkin();
        style->ApplySettings(
            *ParseXml(std::string("<s ResizeX='") + expected.zoom + "' ResizeY='" + expected.zoom + "'/>"));
        style->Load(nullptr);
        EXPECT_EQ(style->ScaleX(7), expected.scaled);
        EXPECT_EQ(style->GetIcon(NyStdIcon::Ok).Width(), expected.icon);
        EXPECT_EQ(style->GetValue(NyStdValue::HSplitterSize), expected.splitter);
        EXPECT_EQ(style->GetValue(NyStdValue::DefaultListBoxItemHeight), 20); // lists zoom it
        // Must hold even for the zoom that brings the other measures down to 0.
        EXPECT_GT(style->GetFont(NyStdFont::Small).LineHeight(), 0);
    }
}

TEST(StyleDefinition, OpensTheFirstFaceThatIsThereAndScalesItOnce)
{
    const auto style = MakeSkin(1.5);
    NyXmlItem& fonts = RootOf(*style).GetRequiredSubItem("fonts");
    // With its own entry gone, large4 is expected to take the face of large3 at three times the
    // height, 81 against 27.
    fonts.DeleteSubItemsNamed("large4");
    fonts.GetRequiredSubItem("large3").CopySubItems(
        *ParseXml("<f><face name='Missing'/><face name='DejaVu Sans'/></f>"));
    // The fonts are looked at without another Load, so the direct edits above have to come before
    // this call. Bold is left with a face that does not exist and must fall back to Roboto.
    EditSkin(*style, "<skin><fonts><bold><face name='Missing'/></bold></fonts></skin>");

    NyFont expected;
    expected.Open("DejaVu Sans", false, false, true);
    for (const auto& [font, height] : {std::pair{NyStdFont::Large3, 27}, {NyStdFont::Large4, 81}}) {
        // These heights already include the zoom of 1.5. A style that scaled twice would give
        // taller lines.
        expected.SetSize(height, 0);
        EXPECT_EQ(style->GetFont(font).name, expected.name);
        EXPECT_EQ(style->GetFont(font).LineHeight(), expected.LineHeight());
    }
    EXPECT_TRUE(style->GetFont(NyStdFont::Bold).name.ToUTF8String().starts_with("Roboto"));
}

TEST(StyleDefinition, AFailedReloadLeavesTheOldStyleWhole)
{
    const TemporaryFolder folder;
    const auto style = MakeSkin();
    SaveSkin(*style, folder, "Good.nyrf");
    style->SetStyleDirectory(folder.Path());
    style->ApplySettings(*ParseXml("<s Style='Good'/>"));
    style->Load(nullptr);
    const std::string settings = SettingsOf(*style);
    // Kept as a reference through all the loads below: a reload must neither replace nor empty the
    // font object that controls may hold.
    NyFont& font = style->GetFont(NyStdFont::Normal);
    const int lineHeight = font.LineHeight();

    // Each entry damages a different part of the definition, so loading breaks off at different
    // points, and the message tells that it was the intended one.
    const std::pair<std::function<void(NyXmlItem&)>, const char*> faults[] = {
        {[](NyXmlItem& root) { root.DeleteAttribute("iconcolor"); },
            "Could not find required attribute (iconcolor)."},
        {[](NyXmlItem& root) { root.DeleteSubItemsNamed("colors"); },
            "Could not find required attribute (text)."},
        {[](NyXmlItem& root) { root.DeleteSubItemsNamed("splitter"); },
            "Could not find required subitem (splitter)."},
        {[](NyXmlItem& root) {
             root.GetRequiredSubItem("resources")
                 .FindSubItemByAttribute("resource", "id", "cursorpen")
                 ->Delete();
         },
            "Cannot find requested resource (cursorpen)."},
        {[](NyXmlItem& root) { Overlay(root, *ParseXml("<s><button><image fill='wavy'/></button></s>")); },
            "Invalid NyBitmapFill identifier to parse (wavy)."},
    };
    for (const auto& [damage, failure] : faults) {
        const auto other = MakeSkin();
        damage(RootOf(*other));
        SaveSkin(*other, folder, "Bad.nyrf");
        // Asks for a new zoom and colour along with the bad file. Neither may remain in the
        // settings once the load has failed.
        style->ApplySettings(*ParseXml("<s Style='Bad' ResizeY='2' maincolor1='FF0000FF'/>"));
        EXPECT_EQ(ErrorOf([&] { style->Load(nullptr); }), failure);
        EXPECT_EQ(SettingsOf(*style), settings);
        EXPECT_EQ(font.LineHeight(), lineHeight);
    }
    // Text with letters not measured here before needs the font itself, not just widths remembered
    // from earlier.
    EXPECT_GT(font.GetTextWidth("Never drawn before"), 0);

    // One that succeeds fills the same objects.
    style->ApplySettings(*ParseXml("<s Style='Good' ResizeY='2'/>"));
    style->Load(nullptr);
    EXPECT_GT(font.LineHeight(), lineHeight);
}

TEST(StyleDefinition, RefusesPicturesThatWouldFillTheMemory)
{
    const auto style = MakeSkin();
    NyResourcePack& pack = style->GetResources();
    // The length is given because the text begins with a zero byte, where a plain C string would
    // end.
    std::string picture("\0\0\12\0\0\0\0\0\0\0\0\0\0\20\0\20\30\0", 18); // 4096 x 4096 in runs
    // 16,777,216 pixels in runs of 128 make 131,072 runs of four bytes. Half a megabyte in the
    // file thus unpacks to a huge picture.
    for (int run = 0; run < 4096 * 4096 / 128; ++run)
        picture += "\xFF\1\2\3";
    NyMemoryStream data;
    data.Write(pack.data.Data(), pack.data.Size());
    data.Write(picture.data(), picture.size());
    NyXmlItem& icon =
        *RootOf(*style).GetRequiredSubItem("resources").FindSubItemByAttribute("resource", "id", "iconleft");
    icon.SetAttribute("compressed", 0);
    // The picture was appended to the old data, so it begins at the old size. This has to be read
    // before pack.data is replaced below.
    icon.SetAttribute("offset", pack.data.Size());
    icon.SetAttribute("size", picture.size());
    pack.data = data.GetSharedBuffer();
    NyMemoryStream file;
    pack.Save(file);

    const auto load = [&](int zoom, int count) {
        file.Seek(0);
        // Reads the definition afresh, so that the images added by an earlier call do not add up.
        style->LoadDefinition(file);
        RootOf(*style).SetAttribute("ResizeX", zoom);
        NyXmlItem& state =
            RootOf(*style).GetRequiredSubItem("window").GetRequiredSubItem("image").GetRequiredSubItem(
                "normal");
        for (int i = 0; i < count; ++i)
            state.AddSubItem("image").SetAttribute("id", "iconleft");
        return ErrorOf([&] { style->Load(nullptr); });
    };
    constexpr char Failure[] = "Invalid file contents. The pictures of the style are too large.";
    EXPECT_EQ(load(1, 0), "no error");
    // The picture alone is accepted. Used twenty more times, or stretched to 4 x 4096 = 16384
    // pixels in width, it is refused.
    EXPECT_EQ(load(1, 20), Failure);
    EXPECT_EQ(load(4, 0), Failure);
    // Still the icon from the first load, which the two refusals have left in place.
    EXPECT_EQ(style->GetIcon(NyStdIcon::Left).Width(), 4096);
}

TEST(StyleDefinition, DoesWithoutItsOptionalParts)
{
    const auto style = MakeSkin();
    NyXmlItem& root = RootOf(*style);
    for (const NyString& name : NyStringList{"rotator", "radiobutton", "contentrendering"})
        root.DeleteSubItemsNamed(name);
    // The settings below show the missing colour as FFFFFFFF.
    root.DeleteAttribute("maincolor2");
    // An unknown op is tolerated, unlike the unknown fill that makes a reload fail.
    EditSkin(*style, "<s ResizeX='1.25' inverticons='1'><knob><selector op='nonsense'/></knob></s>");
    EXPECT_EQ(SettingsOf(*style),
        "maincolor0=5072877C maincolor1=407392FF maincolor2=FFFFFFFF maincolor3=12A3F1FF ResizeX=1.25 "
        "ResizeY=1 "
        "Style=Silver (standard sliders) ");
    EXPECT_EQ(style->GetIcon(NyStdIcon::Bullet3).Row(8)[8].ToARGB(), 0xFFD47C45);
}

TEST(StyleDefinition, IsChosenByNameAmongTheFilesOfItsFolder)
{
    const TemporaryFolder folder;
    const auto style = MakeSkin();
    // Asking for the name is enough to have the definition read, so a bad file already fails here
    // without a Load.
    const auto choose = [&](const char* name) {
        style->ApplySettings(*ParseXml(std::string("<s Style='") + name + "'/>"));
        return style->GetStyleName();
    };
    style->SetStyleDirectory(folder.Path("styles"));
    EXPECT_EQ(ErrorOf([&] { choose("Any"); }), "No styles are available. Please reinstall the software.");

    for (const char* file : {"Outside.nyrf", "styles/Zinc.nyrf", "styles/Brass.nyrf", "styles/About.txt"})
        SaveSkin(*style, folder, file);
    // Case does not matter, and the name comes back as the file spells it.
    EXPECT_EQ(choose("zinc"), "Zinc");
    EXPECT_EQ(choose("Missing"), "Brass");
    // Outside.nyrf does exist one folder up, but a name must not lead out of the style folder. It
    // counts as missing, and the first name in the alphabet is taken.
    EXPECT_EQ(choose("../Outside"), "Brass");
    SaveSkin(*style, folder, "styles/Default.nyrf");
    // The folder is looked at again for each choice, so the new Default now goes before Brass.
    EXPECT_EQ(choose("Missing"), "Default");
    EXPECT_EQ(style->ListStyleNames().Join(" "), "Brass Default Zinc");

    folder.Write("styles/Zinc.nyrf", folder.Read("styles/Zinc.nyrf").substr(0, 5000));
    EXPECT_EQ(ErrorOf([&] { choose("Zinc"); }), "Could not read required data from stream.");
    // The cut file has not displaced the style chosen before it.
    EXPECT_EQ(style->GetStyleName(), "Default");
}

TEST(StyleDefinition, ComesFromTheCurrentFolderWhenNoneWasChosen)
{
    const TemporaryFolder folder;
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder / "");
    NyTexturedStyle style;
    EXPECT_EQ(ErrorOf([&] { style.GetResources(); }), "Style resources have not been loaded.");
    EXPECT_EQ(ErrorOf([&] { style.Load(nullptr); }), "No style definition has been found.");
    SaveSkin(*MakeSkin(), folder, "nystyle.nyrf");
    EXPECT_EQ(ErrorOf([&] { style.Load(nullptr); }), "no error");
    // The current folder belongs to the whole process. It is restored before the temporary one
    // goes, and the checks above are EXPECTs because a failed ASSERT would return without getting
    // here.
    std::filesystem::current_path(before);
}

} // namespace
