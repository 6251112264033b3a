#pragma once

#include "bitmaps/NyBitmap.h"
#include "core/events/NyEvent.h"
#include "gui/windows/NyOwnedWindow.h"

#include <memory>
#include <vector>

class NyControl;
class NyMenu;

// The menu that offers the built-in shapes of a signal generator, each with its picture, and its presets.
class NySignalTypeMenu final : public NyEventTarget {
public:
    // What can be chosen beside the number of a shape.
    enum Command { Presets = 100, Randomize = 101 };

    NySignalTypeMenu();
    ~NySignalTypeMenu() override;

    NyEvent<NyOnItemParams<int>> ChoiceEvent;

    // Returns at once.
    void Show(NyControl& owner);

private:
    void DrawPictures();

    std::vector<NyBitmap> pictures; // from the first showing on
    NyOwnedWindow<NyMenu> menu;
};
