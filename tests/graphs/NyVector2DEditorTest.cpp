/*
 * Tests an editor that shows a direction and writes it to a vector owned by the caller. Each way
 * in, be it the pointer, XML, a stored state or a direct call, has to leave a vector of length one
 * or zero.
 */
#include "graphs/NyVector2DEditor.h"

#include "tests/support/GuiTest.h"

namespace {

class VectorEditor : public GuiTest {
protected:
    void ExpectVector(double x, double y) const
    {
        EXPECT_NEAR(vector.x, x, 1e-9);
        EXPECT_NEAR(vector.y, y, 1e-9);
    }

    // Declared before the editor, which gets its address on creation and shortens it to (0, 1).
    NyVector2DEditor::Vector vector{0, 5};
    NyVector2DEditor& editor = Open(window.Add<NyVector2DEditor>("Direction", &vector));
};

} // namespace

TEST_F(VectorEditor, PointsAtThePointerWhileTheButtonIsHeld)
{
    int changes = 0;
    editor.NotifyEvent.Connect(&window, [&] { ++changes; });
    const NyPoint center{(editor.GetEffectiveSize().x - 1) / 2, (editor.GetEffectiveSize().y - 1) / 2};
    ExpectVector(0, 1);

    for (const bool yUp : {false, true}) {
        editor.yUp = yUp;
        Press(editor, center);
        ExpectVector(0, 0);
        // The offset is 75 pixels long, so the direction is (-0.6, 0.8).
        MoveBy({-45, 60});
        Release();
        MoveTo(editor, NyPoint{3, 3});
        ExpectVector(-0.6, yUp ? -0.8 : 0.8);
        // The line follows the pointer in both rounds; yUp changes the sign of the value, not the
        // picture.
        EXPECT_LT(Pixel(editor, center + NyPoint{-12, 16}).GetLuminance(), 190);
        EXPECT_GT(Pixel(editor, center + NyPoint{-12, -16}).GetLuminance(), 200);
    }
    // Press and move count once in each round. Letting go and moving on change nothing.
    EXPECT_EQ(changes, 4);
}

TEST_F(VectorEditor, WhatItReadsGetsTheLengthOne)
{
    const std::tuple<NyString, double, double> cases[]{
        {"0;1", 0, 1}, {"0,0", 0, 0}, {"-3e200,4e200", -0.6, 0.8}, {"3,4", 0.6, 0.8}};
    for (const auto& [text, x, y] : cases) {
        NyXmlItem element;
        element.SetAttribute("value", text);
        editor.LoadFromXml(element);
        ExpectVector(x, y);
    }

    NyXmlItem state;
    editor.SaveState(state);
    editor.SetValue({NAN, 1});
    ExpectVector(0, 0);
    editor.LoadState(state);
    ExpectVector(0.6, 0.8);
}
