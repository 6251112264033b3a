/*
 * Tests how windows are built from XML descriptions. The fixture registers the elements and then
 * wraps a piece of XML in a window element, which is loaded into the window of the test. From
 * there the tests check which controls and layouts come out, which layout each child joins, where
 * the attributes end up, and which message a faulty description gives. Most need no painting, so
 * they open the window only where sizes or input matter.
 */
#include "graphs/XmlElements.h"

#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/NyTabSet.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NyTracker.h"
#include "gui/layouts/Layouts.h"
#include "io/streams/NyMemoryStream.h"
#include "tests/support/GuiTest.h"

namespace {

class XmlElementsTest : public GuiTest {
protected:
    // Has to come before the first Load, which finds the elements by their registered names.
    XmlElementsTest() { RegisterXmlElements(); }

    void Load(const std::string& children, const std::string& attributes = {})
    {
        const std::string text = "<window " + attributes + ">" + children + "</window>";
        NyMemoryStream stream;
        // The text is a local of this method and lives until the description has been read from
        // the stream.
        stream.AttachConstant(text.data(), text.size());
        NyXmlItem description;
        description.Load(stream);
        // Loads into the same window each time, so a second call in one test adds to what is
        // already there.
        window.LoadFromXml(description);
    }
    NyControl& Get(const NyString& id) { return Find(id, &window); }
};

} // namespace

TEST_F(XmlElementsTest, EveryControlIsMadeShownAndUsableWithoutAttributes)
{
    const std::pair<std::string, std::string> kinds[]{{"control", "NyControl"}, {"panel", "NyPanel"},
        {"container", "NyContainer"}, {"static", "NyStatic"}, {"multilinestatic", "NyStaticMultiLine"},
        {"button", "NyButton"}, {"repeaterbutton", "NyRepeaterButton"}, {"checkbox", "NyCheckBox"},
        {"comboedit", "NyComboEdit"}, {"edit", "NyEdit"}, {"multilineedit", "NyMultiLineEdit"},
        {"tabset", "NyTabSet"}, {"listbox", "NyListBox"}, {"treecontrol", "NyTreeControl"},
        {"menubar", "NyMenuBar"}, {"progressbar", "NyProgressBar"}, {"scrollbar", "NyScrollBar"},
        {"tracker", "NyTracker"}, {"rotator", "NyRotator"}, {"knob", "NyKnob"}, {"zoomer", "NyZoomer"},
        {"splitter", "NySplitter"}, {"switcher", "NySwitcher"}, {"directorytree", "NyDirectoryTreeControl"},
        {"coloreditor", "NyColorEditor"}, {"colorselectbutton", "NyColorSelectButton"},
        {"filelistbox", "NyFileListBox"}, {"fileselector", "NyFileSelector"},
        {"grapheditor", "NyGraphEditor"}, {"signalgeneratoreditor", "NySignalGeneratorEditor"},
        {"vector2deditor", "NyVector2DEditor"}};
    std::string elements;
    // The small minimal size gives even an empty control some pixels. Apart from it and the id,
    // nothing is set.
    for (const auto& [name, className] : kinds)
        elements += "<" + name + " id='" + name + "' minclientsizex='9' minclientsizey='9'/>";
    // The upper case shows that the names of elements are read without regard to case.
    Load("<GRID columns='6'>" + elements + "</GRID>");
    Open();

    for (const auto& [name, className] : kinds) {
        NyControl& control = Get(NyString::FromUTF8(name));
        EXPECT_TRUE(control.IsVisible()) << name;
        // The name may have something in front, as in "7NyPanel" or "class NyPanel", so only its
        // end is compared. This still tells NyStatic from NyStaticMultiLine.
        EXPECT_TRUE(std::string(typeid(control).name()).ends_with(className)) << name;
        // Nothing is checked after this input; the controls merely have to cope with it while they
        // are nearly empty.
        Wheel(control, 1);
        control.SetFocus();
        Key(NyKey::Right);
    }
}

TEST_F(XmlElementsTest, EveryLayoutIsMade)
{
    const std::pair<std::string, const std::type_info&> kinds[]{{"grid", typeid(NyLayoutGrid)},
        {"top", typeid(NyLayoutTop)}, {"left", typeid(NyLayoutLeft)}, {"right", typeid(NyLayoutRight)},
        {"bottom", typeid(NyLayoutBottom)}, {"corner", typeid(NyLayoutCorner)},
        {"vertical", typeid(NyLayoutVertical)}, {"horizontal", typeid(NyLayoutHorizontal)},
        {"overlay", typeid(NyLayoutSwitch)}, {"occupyborder", typeid(NyLayoutOccupyBorder)}};
    for (const auto& [name, type] : kinds) {
        Load("<" + name + "/>");
        // The layouts of earlier rounds are still in the window, so the newest is the one just
        // made.
        const NyLayout& made = *window.GetLayouts().Last();
        // Compares the exact type; a class derived from the expected one would fail.
        EXPECT_TRUE(typeid(made) == type) << name;
    }
}

TEST_F(XmlElementsTest, AWindowOfAbsurdSizeIsCutToWhatAScreenCouldShow)
{
    Load("<left><panel id='wide' minclientsizex='30000'/></left>");
    Open();
    // The panel keeps the width it asked for, and only the window around it is cut.
    EXPECT_GT(Get("wide").geometry.size.x, 30000);
    EXPECT_LT(Seen(window)->setup.bounds.width, 20000);
    // Far to the right, but within the window, the panel must still be painted and differ from the
    // window's own ground.
    EXPECT_NE(Pixel(Get("wide"), {{9000, 5}}), Pixel(window, {{9000, window.geometry.size.y - 3}}));

    // Laid out only: painting so many pixels takes long.
    window.Hide();
    Get("wide").geometry.minClientSize.y = 30000;
    // The new height was written straight into the geometry, so the sizes worked out before have
    // to be dropped.
    window.InvalidateMinimalSize();
    window.PrepareShow();
    const NyRect painted = Get("wide").geometry.clipRect;
    // Uncut, the panel would have 30000 * 30000 = 900 million pixels.
    EXPECT_LT(painted.Width() * painted.Height(), 40'000'000);
}

TEST_F(XmlElementsTest, ChildrenJoinTheNewestLayoutOfTheirParent)
{
    // The control "second" stands inside the left element but after a top element that is already
    // closed. It still goes to the top layout, as that is the newest one of the window.
    Load(R"(<control id="free"/><unknown><control id="skipped"/></unknown>
        <left deflayoutborderx="3">
            <panel id="first"><control id="inner"/></panel><control id="client" clientlayout="1"/>
            <top/><control id="second"/>
        </left>
        <corner><control id="corner" target="CORNER3"/><control id="strip" target="bottom"/></corner>)");

    const auto& layouts = window.GetLayouts();
    ASSERT_EQ(layouts.Count(), 3);
    // A control has no layout if it comes before the first one, if its parent has none, or if it
    // is the client. In a corner layout the target picks the place, and "bottom" leads to a layout
    // within it.
    const std::pair<NyString, NyLayout*> cases[]{{"free", nullptr}, {"first", layouts[0].get()},
        {"inner", nullptr}, {"client", nullptr}, {"second", layouts[1].get()}, {"corner", layouts[2].get()},
        {"strip", &dynamic_cast<NyLayoutCorner&>(*layouts[2]).bottom}};
    for (const auto& [id, layout] : cases)
        EXPECT_EQ(Get(id).placing.ownerLayout, layout) << id.ToUTF8String();
    // "inner" belongs to "first", and an unknown element is skipped together with its children, so
    // neither adds to the count.
    EXPECT_EQ(window.GetChildren().Count(), 6);
    EXPECT_EQ(window.GetClientControl(), &Get("client"));
    EXPECT_EQ(Get("inner").GetParent(), &Get("first"));
    // The default border of the layout element reaches a child that has none of its own.
    EXPECT_EQ(Get("first").placing.border, (NySize{3, 0}));
}

TEST_F(XmlElementsTest, AttributesReachTheirOwnControlAndItsLayout)
{
    // The button spans both columns, which pushes the panel into the second row. Its attribute for
    // closing on Escape is one that only a window can use.
    Load(R"(<grid columns="2">
            <button id="wide" text="one line" hspan="2" closeonescape="0" layoutplacement="RIGHT,top" enabled="0"/>
            <panel id="below" caption="Title" captiontype="small" layoutratiox="-1" layoutbordery="-5"/>
            <control/>
        </grid>)",
        R"(clientlayout="1" savewindowpos="0")");
    Open();

    auto& wide = Find<NyButton>("wide");
    NyDrawer drawer = wide.CreateDrawer();
    EXPECT_FALSE(wide.GetContent()->CanWrap(drawer));
    EXPECT_FALSE(wide.IsEnabled());
    // Names are joined by a comma and read without regard to case.
    EXPECT_EQ(wide.placing.alignment, NyAlignment::Right | NyAlignment::Top);
    EXPECT_TRUE(window.WindowOptions().closeOnEscape) << "a child has no say in it";
    EXPECT_FALSE(window.WindowOptions().saveWindowPos);

    const NyControl& below = Get("below");
    EXPECT_GT(below.geometry.position.y, wide.GetRectInParent().bottom);
    EXPECT_EQ(below.GetCaptionType(), NyCaptionType::Small);
    // The negative ratio and the negative border are both raised to 0; the vertical ratio wasn't
    // given and is 100.
    EXPECT_EQ(below.placing.ratio, (NySize{0, 100}));
    EXPECT_EQ(below.placing.border, NySize());
}

TEST_F(XmlElementsTest, AFaultyDescriptionIsRefused)
{
    // The first three fail when a control is added to a layout, the last two when an attribute is
    // read.
    const std::pair<std::string, NyString> cases[]{
        {"<corner><control/></corner>", "Could not find required attribute (target)."},
        {"<corner><control target='middle'/></corner>", "Invalid target for corner layout."},
        {"<occupyborder><control/></occupyborder>",
            "Service \"add control to occupy-space layout\" is not implemented."},
        {"<grid columns='33'/>", "A grid layout cannot have 33 columns."},
        {"<control layoutplacement='up'/>", "Invalid NyAlignment identifier to parse (up)."},
    };
    for (const auto& [description, message] : cases) {
        try {
            Load(description);
            // Reached only if nothing was thrown. It notes the failure and lets the remaining
            // cases run.
            ADD_FAILURE() << description;
        } catch (const NyException& failure) {
            EXPECT_EQ(failure.message, message);
        }
    }
}

TEST_F(XmlElementsTest, ButtonsValuesAndContainersReadTheirOwnAttributes)
{
    // The cells are filled row by row, so the box stands to the right of the button and the
    // interval begins the second row.
    Load(R"(<splitter clientlayout="1" columns="2" rows="3">
            <button id="button" switchable="1" switched="1" modalvalue="CANCEL"/>
            <checkbox id="box" check="9"/>
            <tracker id="interval"><value type="int" value="20"/><maxvalue type="int" value="70"/></tracker>
            <tabset id="tabs"><items><item text="One"/><item text="Two" size="40"/></items></tabset>
            <progressbar id="progress" mmin="10" mmax="20" value="15"/>
        </splitter>)");
    Open();

    EXPECT_TRUE(Find<NyButton>("button").IsSwitched());
    EXPECT_EQ(Find<NyButton>("button").modalValue, NyModalValue::Cancel);
    // The description says 9, which ends up as the third state.
    EXPECT_EQ(Find<NyCheckBox>("box").GetCheckState(), NyCheckBoxState::Grayed);
    // The second value turns the tracker into one for an interval, and its text shows both ends.
    EXPECT_EQ(Find<NyTracker>("interval").GetContent()->GetText(), "20 .. 70");
    const auto& tabs = Find<NyTabSet>("tabs");
    // Tabs count from 0, so this is "Two". The size is that of the content, without the frame of
    // the tab.
    EXPECT_EQ(tabs.GetTabContentRect(tabs.GetTabRect(1)).Width(), 40);
    // (15 - 10) / (20 - 10) is exactly 0.5, so no tolerance is needed.
    EXPECT_EQ(Find<NyProgressBar>("progress").GetRelativePosition(), 0.5);
    EXPECT_GT(Get("box").GetPosInParent().x, Get("button").GetRectInParent().right);
    EXPECT_GT(Get("interval").GetPosInParent().y, Get("button").GetRectInParent().bottom);
}
