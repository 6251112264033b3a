#pragma once

#include "gui/NyControl.h"

#include <vector>

class NyButton;
struct NyTextureCaption;

// The live part of a caption: a panel over its bar, with the standard buttons and the control's own ones
// lined up from the right, and the text in the room that they leave. The control keeps it as its style data.
class ControlCaptionInstance : public NyEventTarget {
public:
    explicit ControlCaptionInstance(NyControl& captioned);

    static ControlCaptionInstance* Find(const NyControl& control);
    static ControlCaptionInstance& Provide(NyControl& control); // made when there is none
    static void Release(NyControl& control);                    // with the panel and all buttons
    static NyButton* FindButtonOf(const NyCaptionButton& description);

    // Runs at each layout of the control, and touches only what has changed.
    void Update(const NyTextureCaption& caption);
    void Hide();
    void DrawCaptionText(NyDrawer& drawer, const NyTextureCaption& caption, NyColor color) const;

private:
    struct Place {
        NyButton* button;
        bool isSeparated; // by a gap from the one on its right

        bool operator==(const Place&) const = default;
    };
    using Row = std::vector<Place>; // from the right

    void AddStandardButtons(Row& row);
    NyButton* AddStandardButton(Row& row, NyWatched<NyButton>& slot, bool isShown, const NyString& id,
        NyStdIcon icon, void (NyControl::*act)());
    void AddOwnButton(Row& row, NyCaptionButton& description, int index);
    NyButton& MakeButton(const NyString& id, const NyContentHandle& content, NySize minClientSize);
    void Arrange(const Row& row);
    NyRect PlaceText(const NyTextureCaption& caption, int width) const;
    void OnDoubleClick();

    NyControl& control;
    NyWatched<> panel;
    NyWatched<NyButton> closeButton, maximizeButton, minimizeButton, collapseButton, helpButton;
    Row arranged;
};
