/*
 * Checks how the XML definition of a texture element becomes states, pictures and pixels. Read
 * parses a definition against the pictures of a skin and three fixed main colours; Draw paints the
 * element into a fresh bitmap of the wanted size. The tests then look at the selected state, at
 * the fields that were read or at single pixels.
 */
#include "styles/DefinitionReading.h"
#include "tests/styles/EditedSkin.h"

#include <gtest/gtest.h>

namespace {

using namespace NyStateFlags;

class TextureElement : public testing::Test {
protected:
    NyTextureElement Read(std::string_view text) const
    {
        // The third colour has an alpha of 0, which gives it no strength in the test of inherited
        // attributes.
        const NyMainColors mainColors{
            NyColor::Parse("FF0000FF"), NyColor::Parse("0000FFFF"), NyColor::Parse("0000FF00")};
        PictureReader pictures(skin->GetResources());
        return {*ParseXml(text), {pictures, mainColors, {1, 1}}};
    }

    static NyBitmap Draw(const NyTextureElement& element, NySize size, std::uint8_t state = Enabled)
    {
        NyBitmap bitmap(size);
        NyDrawer drawer(bitmap);
        element.Draw(drawer, bitmap.Bounds(), state);
        return bitmap;
    }

    const std::unique_ptr<NyTexturedStyle> skin = MakeSkin();
};

TEST_F(TextureElement, TakesTheNearestDefinedStateButAlwaysItsOwnAlpha)
{
    const NyTextureElement element =
        Read(R"(<e HLalpha="2" focusedalpha="3" focusedhlalpha="4" clickedalpha="5"
        clickedhlalpha="6" disabledalpha="263"><normal width="1"/><hl width="2"/><focused width="3"/><clickedhl width="6"/></e>)");
    // Picture and alpha are chosen apart: focused and highlighted together take the picture of
    // focused, but the alpha of 4 that is their own. Without Enabled the other flags do not count,
    // and 263 keeps its low eight bits, 263 - 256 = 7.
    const struct {
        int state;
        int width;
        int alpha;
    } cases[] = {{Enabled, 1, 255}, {Enabled | Highlighted, 2, 2}, {Enabled | Focused | Highlighted, 3, 4},
        {Enabled | Clicked, 1, 5}, {Enabled | Clicked | Focused, 3, 5},
        {Enabled | Clicked | Focused | Highlighted, 6, 6}, {Focused | Highlighted, 1, 7}};
    for (const auto& [state, width, alpha] : cases) {
        EXPECT_EQ(element.SelectState(state).size.x, width) << state;
        EXPECT_EQ(element.SelectAlpha(state), alpha) << state;
    }
}

TEST_F(TextureElement, HandsAttributesDownButNotToSiblings)
{
    const NyTextureElement element = Read(R"(<e color="808080" changecolortomain0="255" hcorner="2">
        <normal changecolortomain0="0" minw="3"><image id="tab"/><image id="tab" minw="9" changecolortomain1="255"/></normal>
        <hl/><focused changecolortomain0="0" changecolortomain2="255"/></e>)");
    const NyTextureState& normal = element.GetNormalState();
    EXPECT_EQ(normal.color.ToARGB(), 0xFF808080);
    // Two corners of 2 and a pixel between them make 5, which outweighs the minw of 3; in the
    // second picture the minw of 9 outweighs that 5.
    EXPECT_EQ(normal.images[0].minimalSize, (NySize{5, 1}));
    EXPECT_EQ(normal.images[1].minimalSize, (NySize{9, 1}));
    EXPECT_EQ(normal.images[0].bitmap.Row(15)[0].ToARGB(), 0xFFF0F0F0);
    EXPECT_EQ(normal.images[1].bitmap.Row(15)[0].ToARGB(), 0xFF0001EF);
    EXPECT_EQ(element.SelectState(Enabled | Highlighted).color.ToARGB(), 0xFF7F0000);
    EXPECT_EQ(
        element.SelectState(Enabled | Focused).color.ToARGB(), 0xFF7F7F7F); // a main colour without strength
}

TEST_F(TextureElement, DrawsTheFirstPictureThatFitsAndIsAsLargeAsTheLast)
{
    constexpr char Pictures[] =
        R"(><normal><image id="tab" minw="40" minh="3"/><image id="missing" hcorner="8"/></normal></e>)";
    const NyTextureElement element = Read(std::string("<e op='Copy'") + Pictures);
    EXPECT_NEAR(Draw(element, {40, 16}).Row(15)[20].red, 0xF0, 3) << "the tab";
    EXPECT_EQ(Draw(element, {39, 16}).Row(15)[20].red, 0) << "one pixel with corners that are larger";
    EXPECT_EQ(element.GetNaturalSize(), (NySize{1, 1}));
    // With minimalsizebycorners the minw and minh of the tab count, not the one pixel of the last
    // picture.
    EXPECT_EQ(Read(std::string("<e minimalsizebycorners='1'") + Pictures).GetNaturalSize(), (NySize{40, 3}));
}

TEST_F(TextureElement, ShadesASquareFaceWithinItsInsetAndOutline)
{
    const NyBitmap drawn = Draw(
        Read(R"(<e op="Copy" color="800000" rectanglecolor="00FF00" rectangleborderx="2"><normal/></e>)"),
        {9, 41});
    // The inset of 2 leaves columns 0 and 1 empty, column 2 is the outline, and the face is darker
    // halfway down than near its ends.
    EXPECT_EQ(drawn.Row(20)[1].ToARGB(), 0);
    EXPECT_EQ(drawn.Row(20)[2].ToARGB(), 0xFF00FF00);
    EXPECT_NEAR(drawn.Row(1)[4].red, 127, 1);
    EXPECT_NEAR(drawn.Row(20)[4].red, 112, 1);
    EXPECT_NEAR(drawn.Row(39)[4].red, 127, 1);
}

} // namespace
