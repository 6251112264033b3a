/*
 * Collects the pages and keep-out ids of the gallery in two linked lists that their own
 * constructors build. Each new object becomes the head and remembers the former one in `older`, so
 * entries must live as long as the lists are read. Run shows a page and returns once it is closed.
 */
#include "tools/gallery/GalleryPage.h"

namespace {

// Set at compile time, so that constructors of static pages in other files find a valid head,
// however early they run.
constinit const GalleryPage* newestPage = nullptr;
constinit const GalleryKeepOut* newestKeepOut = nullptr;

} // namespace

GalleryWindow::GalleryWindow(NyControl* owner, const NyString& title)
    : NyWindow(owner, title, title, NyCaptionType::Normal)
{
    WindowOptions().closeOnDeactivate = false; // it takes the place of the editor
}

GalleryPage::GalleryPage(const char* title, void (*fillWindow)(GalleryWindow&))
    : name(title)
    , fill(fillWindow)
    , older(std::exchange(newestPage, this))
{
}

GalleryPage::GalleryPage(const char* title, void (*runDialogs)(NyControl*))
    : name(title)
    , run(runDialogs)
    , older(std::exchange(newestPage, this))
{
}

std::vector<const GalleryPage*> GalleryPage::All()
{
    std::vector<const GalleryPage*> pages;
    for (const GalleryPage* page = newestPage; page; page = page->older)
        pages.push_back(page);
    // Static objects of different files are constructed in no fixed order.
    std::ranges::sort(pages, {}, &GalleryPage::name);
    return pages;
}

void GalleryPage::Run(NyControl* owner) const
{
    if (run)
        return run(owner);
    GalleryWindow window(owner, NyString::FromCString(name.data()));
    fill(window);
    window.ShowModal();
}

GalleryKeepOut::GalleryKeepOut(const char* controlID)
    : id(controlID)
    , older(std::exchange(newestKeepOut, this))
{
}

bool GalleryKeepOut::Covers(const NyControl& control)
{
    for (const GalleryKeepOut* entry = newestKeepOut; entry; entry = entry->older) {
        if (control.GetID() == NyString::FromCString(entry->id))
            return true;
    }
    return std::ranges::any_of(control.GetChildren(), [](const NyControl* child) { return Covers(*child); });
}
