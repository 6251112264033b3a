#pragma once

#include "controls/menus/NyMenu.h"

class NyCustomEditor;

// The menu behind "Settings" in the caption of the editor. Its entries show how things stand when it is made.
class MainMenu final : public NyMenu {
public:
    explicit MainMenu(NyCustomEditor& ofEditor);

private:
    void AddWindows();
    void AddDefaults();
    void AddEditorModes();
    void AddMaker();
    // The action may outlast the menu. What it throws is shown.
    NyMenuItem& AddEntry(const NyString& title, const NyString& description, NyStdIcon icon,
        const std::function<void(NyCustomEditor&)>& action);

    NyCustomEditor& editor;
};
