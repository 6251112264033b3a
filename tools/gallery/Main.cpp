/*
 * Runs gallery pages for a person on a real display, as PNG files, or under random input.
 * ParseOptions reads the command line and Run chooses the way, falling back to pictures if no
 * display can be reached. Each way makes a desktop first and then a Session on it, which supplies
 * window services and style, and calls GalleryPage::Run, which returns when the page is closed.
 * Failures during event handling are reported and counted without ending the page, and the count
 * decides the exit code.
 */
#include "controls/buttons/NyButton.h"
#include "dialogs/WindowServices.h"
#include "gui/windows/NyTopLevel.h"
#include "io/NyModule.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Skin.h"
#include "tools/gallery/GalleryPage.h"
#include "tools/gallery/Monkey.h"

#include <iostream>

namespace {

constexpr char Usage[] =
    R"(Shows every control and dialog of the library. Without a display it writes their pictures.

    --page TEXT        only the pages with this in their name
    --zoom FACTOR
    --colors A,B,C,D   the main colours of the skin, each RRGGBB or RRGGBBAA
    --pictures FOLDER  writes a PNG of each page
    --monkey COUNT     sends so much random input to each page, on a display in memory
    --seed NUMBER      of that input
    --list
)";

struct Options {
    // Starts with every page. Each --page removes those without its text, so several of them
    // narrow the choice together.
    std::vector<const GalleryPage*> pages = GalleryPage::All();
    double zoom = 1;
    std::vector<std::string> colors;
    std::string pictures;
    int monkey = 0;
    unsigned seed = 1;
    bool lists = false;
};

// Gives nothing for an unknown option, a missing value, an unreadable number or a choice that
// leaves no page. Apart from --list, each option takes the next argument as its value.
std::optional<Options> ParseOptions(std::span<char*> arguments)
{
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string option = arguments[i];
        if (option == "--list") {
            options.lists = true;
            continue;
        }
        if (++i == arguments.size())
            return {};
        const std::string text = arguments[i];
        std::istringstream value(text);
        if (option == "--page")
            std::erase_if(options.pages, [&](auto* page) { return page->name.find(text) == text.npos; });
        else if (option == "--zoom")
            value >> options.zoom;
        else if (option == "--pictures")
            options.pictures = text;
        else if (option == "--monkey")
            value >> options.monkey;
        else if (option == "--seed")
            value >> options.seed;
        else if (option != "--colors")
            return {};
        if (value.fail() || options.pages.empty())
            return {};
        // Comes after the check for failure, because the getline that ends the loop sets the fail
        // state itself.
        for (std::string color; option == "--colors" && std::getline(value, color, ',');)
            options.colors.push_back(color);
    }
    return options;
}

int failures = 0;

void Report(const NyException& failure)
{
    std::cerr << "Failed: " << failure.message.ToUTF8String() << '\n';
    ++failures;
}

void RunEvents()
{
    // Caught here, inside the event loop of the desktop, so that one failing handler does not end
    // the page or the run.
    try {
        NyEventProcessor::Global().ProcessEvents();
    } catch (const NyException& failure) {
        Report(failure);
    }
}

// The window manager on a desktop, as the plug-in's GUI thread has it.
class Session {
public:
    // The style is made by a callback that holds `options` by reference, so the options must
    // outlive the session.
    Session(NyDesktop& desktop, const Options& options)
        : windows(desktop, MakeWindowServices([&] { return MakeStyle(options); }))
    {
        windows.closeOnDeactivate = true;
        // Set before the runner, which loads it and calls Wake without a test for null. It is
        // shared by all sessions, so only one may exist at a time.
        current = &desktop;
        NyEventProcessor::Global().SetRunner([] { current.load()->Wake(); });
    }
    // Runs before `windows` is destroyed, and the desktop was made before the session, so the
    // runner never meets a desktop that is gone.
    ~Session() { NyEventProcessor::Global().SetRunner(nullptr); }

private:
    static std::unique_ptr<NyStyle> MakeStyle(const Options& options)
    {
        auto style = MakeSkin(options.zoom);
        // Saving the settings, changing a few and applying them again keeps the rest of the skin
        // as it was. Two colours, for example, set only maincolor0 and maincolor1.
        NyXmlItem settings;
        style->SaveSettings(settings);
        settings.SetAttribute("ResizeX", options.zoom);
        settings.SetAttribute("ResizeY", options.zoom);
        for (std::size_t i = 0; i < options.colors.size(); ++i)
            settings.SetAttribute(FormatText("maincolor{0}", int(i)), FromSystemPath(options.colors[i]));
        style->ApplySettings(settings);
        return style;
    }

    inline static std::atomic<NyDesktop*> current;
    NyWindows windows;
};

// A button for each page.
class IndexWindow : public NyWindow {
public:
    explicit IndexWindow(const Options& options)
        : NyWindow(nullptr, "Gallery", "Gallery", NyCaptionType::Normal)
    {
        // The session turns closing on deactivation on for its windows, but the index has to stay
        // while a page is open above it.
        WindowOptions().closeOnDeactivate = false;
        constexpr int Columns = 4;
        auto& grid = AddLayout<NyLayoutGrid>(Columns);
        for (const GalleryPage* page : options.pages) {
            const NyContentHandle title = Text(NyString::FromCString(page->name.data()));
            grid.Add(Add<NyButton>("", title, this, [this, page] { page->Run(this); }));
        }
    }
};

// False without a display.
bool Browse(const Options& options)
{
    NyDesktop desktop(ConnectToXServer, RunEvents);
    if (!desktop.Connect())
        return false;
    const Session session(desktop, options);
    // A single page opens at once, without an index of one button.
    if (options.pages.size() == 1)
        options.pages[0]->Run(nullptr);
    else
        IndexWindow(options).ShowModal();
    return true;
}

// All windows as they lie on the screen. Empty while none was painted.
NyBitmap TakePicture(const NyMemoryDisplay& display)
{
    // The bounds of all painted windows together give the size of the picture.
    NyWindowArea all;
    for (const NyMemoryDisplay::Window& window : display.Windows())
        all = window.presentations > 0 ? all.Union(window.setup.bounds) : all;
    NyBitmap picture({all.width, all.height});
    for (const NyMemoryDisplay::Window& window : display.Windows()) {
        // Moves the window from screen to picture coordinates. If the picture starts at (100, 50),
        // a window at (130, 70) lands at (30, 20).
        const NyWindowArea area = window.setup.bounds.At(window.setup.bounds.Origin() - all.Origin());
        // A window never painted was left out of the bounds above, so copying it could write
        // outside the picture.
        for (int y = 0; y < area.height && window.presentations > 0; ++y) {
            std::transform(&window.pixels[y * area.width], &window.pixels[y * area.width] + area.width,
                picture.Row(area.y + y) + area.x,
                [](std::uint32_t rgb) { return NyColor::FromARGB(rgb | 0xFF000000); });
        }
    }
    return picture;
}

// Each window that waits for the user is pictured, and then cancelled. Of one that never waits, the first
// picture counts.
void WritePictures(const Options& options)
{
    constexpr int TimeToSettle = 300;

    std::vector<NyBitmap> pictures;
    NyBitmap first;
    // Runs whenever the desktop handles events, and keeps trying until a first picture shows
    // something.
    NyMemoryDesktop desktop([&] {
        RunEvents();
        if (first.IsEmpty())
            first = TakePicture(desktop.Server());
    });
    const Session session(desktop, options);
    desktop.Server().MovePointer({600, 400});
    desktop.Server().onOutOfSteps = [&] { pictures.push_back(TakePicture(desktop.Server())); };
    std::filesystem::create_directories(options.pictures);

    for (const GalleryPage* page : options.pages) {
        // Both are filled by the callbacks above, so whatever the previous page left must go
        // first.
        pictures.clear();
        first.Free();
        // A page that returned without waiting leaves its step unused, and the next page takes
        // that one over.
        if (!desktop.Server().HasSteps())
            desktop.Server().ThenWait(TimeToSettle);
        page->Run(nullptr);
        if (pictures.empty())
            pictures.push_back(first);
        for (std::size_t i = 0; i < pictures.size(); ++i) {
            // The first picture has the plain name and further ones are numbered from 2:
            // "Knobs.png", "Knobs 2.png".
            const std::string path = options.pictures + '/' + std::string(page->name)
                + (i > 0 ? ' ' + std::to_string(i + 1) : "") + ".png";
            if (pictures[i].IsEmpty())
                throw NyException("Nothing was painted for \"{0}\".", FromSystemPath(path));
            pictures[i].SavePNGFile(NormalizePath(FromSystemPath(path)));
            std::cout << path << std::endl;
        }
    }
}

// A page that gets closed is opened again, until the input is used up.
void Torment(const GalleryPage& page, const Options& options)
{
    // Flushed at once, so that the name of the page is on the screen even if the process dies in
    // it.
    std::cout << page.name << std::endl;
    const SettingsFolder settings;
    NyMemoryDesktop desktop(RunEvents);
    const Session session(desktop, options);
    NyMemoryDisplay& display = desktop.Server();
    // Every page starts from the same seed, so its random numbers do not depend on which pages
    // came before.
    Monkey monkey(display, options.seed);
    int done = 0;
    for (int i = 0; i < options.monkey; ++i)
        display.Then([&] { ++done, monkey.Act(); });
    // Starting at -1 allows a first round. After that a round that used no step ends the loop,
    // since a page that returns without taking input would otherwise be opened forever.
    for (int before = -1; before < done && display.HasSteps();) {
        before = done;
        page.Run(nullptr);
        desktop.Pass(100);
    }
}

void Run(Options options)
{
    const SettingsFolder settings; // not the user's own
    const NyModuleHold module;
    // Browse is only tried if neither pictures nor random input were asked for. When it finds no
    // display, the code goes on and writes pictures.
    if (options.monkey == 0 && options.pictures.empty() && Browse(options))
        return;

    // Pages run unattended from here on, so home folder and program search both point into the
    // temporary settings.
    const ScopedVariable home("HOME", settings / "");
    const ScopedVariable noPrograms("PATH", settings / ""); // no browser opens
    if (options.monkey > 0) {
        for (const GalleryPage* page : options.pages)
            Torment(*page, options);
        return;
    }
    if (options.pictures.empty())
        options.pictures = "gallery";
    WritePictures(options);
}

} // namespace

int main(int count, char** arguments)
{
    const std::optional<Options> options = ParseOptions({arguments + 1, arguments + count});
    if (!options) {
        std::cerr << Usage;
        return 2;
    }
    // Tested after parsing, so --list shows only what --page has left.
    if (options->lists) {
        for (const GalleryPage* page : options->pages)
            std::cout << page->name << '\n';
        return 0;
    }
    try {
        Run(*options);
    } catch (const NyException& failure) {
        Report(failure);
    }
    // Any number of failures gives 1.
    return failures > 0;
}
