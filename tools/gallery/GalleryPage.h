#pragma once

#include "gui/content/NyContentHandle.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyWindow.h"

#include <string_view>
#include <vector>

// The window of a page of controls.
class GalleryWindow : public NyWindow {
public:
    GalleryWindow(NyControl* owner, const NyString& title);
    ~GalleryWindow() override { DeleteChildren(); }

    // Something that the controls are bound to. It outlives them.
    template <class T, class... Arguments>
    T& Keep(Arguments&&... arguments)
    {
        const auto made = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        kept.push_back(made);
        return *made;
    }

private:
    std::vector<std::shared_ptr<void>> kept;
};

// One entry of the gallery. It is a constant in a file of pages/, and needs no mention anywhere else.
//
//     const GalleryPage knobs("Knobs", [](GalleryWindow& window) { window.Add<NyKnob>(...); });
//     const GalleryPage question("Question", [](NyControl* owner) { ShowQuestionMessage("Why?", owner); });
class GalleryPage {
public:
    // Fills a window, which the gallery then shows.
    GalleryPage(const char* title, void (*fillWindow)(GalleryWindow& window));
    // Runs modal windows of its own, one or several after another.
    GalleryPage(const char* title, void (*runDialogs)(NyControl* owner));

    static std::vector<const GalleryPage*> All(); // by name
    // Returns when the page was closed.
    void Run(NyControl* owner) const;

    const std::string_view name;

private:
    void (*const fill)(GalleryWindow&) = nullptr;
    void (*const run)(NyControl*) = nullptr;
    const GalleryPage* const older;
};

// A window that holds a control with this id can change files anywhere. Random input only ever closes it.
class GalleryKeepOut {
public:
    explicit GalleryKeepOut(const char* controlID);
    static bool Covers(const NyControl& control);

private:
    const char* const id;
    const GalleryKeepOut* const older;
};

inline NyContentHandle Text(const NyString& text)
{
    return NyContentHandle::FromString(text);
}
