#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"
#include "io/NyModule.h"
#include "io/xml/NyXmlItem.h"

// What controls remember between two showings of their window.

namespace {

constexpr char RootElement[] = "ControlState";

bool IsElementName(const NyString& text)
{
    const auto mayStart = [](char16_t c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
    };
    const auto mayFollow = [&](char16_t c) {
        return mayStart(c) || (c >= '0' && c <= '9') || c == '-' || c == '.';
    };
    const std::u16string name = text.ToU16String();
    return !name.empty() && mayStart(name[0]) && std::ranges::all_of(name, mayFollow);
}

// A child is saved under its id. One that was given none has a number, which is no name for an element.
bool TakesPart(const NyControl& child)
{
    return child.saving.enableSaveState && IsElementName(child.GetID());
}

// It is limited, so that sums of such numbers cannot overflow.
int ReadNumber(const NyXmlItem& element, const NyString& attribute, int otherwise)
{
    constexpr std::int64_t Limit = 1 << 24;
    if (!element.HasAttribute(attribute))
        return otherwise;
    return static_cast<int>(std::clamp(NyStringUtils::TextToInt64(element.GetAttribute()), -Limit, Limit));
}

// The size that it takes by itself, at the present zoom.
NySize GetUsualSize(const NyControl& window)
{
    const NySize asked = NyTopLevel::Of(window).styleSize;
    const NySize least = window.geometry.minSize;
    const NyFill fill = window.GetFillFlags();
    return {fill.x ? std::max(least.x, window.ScaleX(asked.x)) : least.x,
        fill.y ? std::max(least.y, window.ScaleY(asked.y)) : least.y};
}

void SavePlace(const NyControl& window, NyXmlItem& element)
{
    const NyWindowOptions& options = window.WindowOptions();
    if (options.saveWindowPos) {
        element.SetAttribute("windowposx", window.geometry.position.x);
        element.SetAttribute("windowposy", window.geometry.position.y);
    }
    if (!options.saveWindowSize)
        return;
    if (window.IsMaximized())
        return element.SetAttribute("maximized", 1);
    element.DeleteAttribute("maximized");
    const auto saveLength = [&element](const NyString& attribute, int length, int usual) {
        if (length == usual)
            element.DeleteAttribute(attribute);
        else
            element.SetAttribute(attribute, length);
    };
    const NySize usual = GetUsualSize(window);
    saveLength("windowsizex", window.geometry.size.x, usual.x);
    saveLength("windowsizey", window.geometry.size.y, usual.y);
}

// False when the element has no place, one far from every screen, or that of a maximised window.
bool RestorePlace(NyControl& window, const NyXmlItem& element)
{
    NyTopLevel& topLevel = NyTopLevel::Of(window);
    topLevel.opensMaximized = ReadNumber(element, "maximized", 0) != 0;
    if (topLevel.opensMaximized || !element.HasAttribute("windowposx"))
        return false;
    NyControlGeometry& geometry = window.geometry;
    const NyPoint at{
        ReadNumber(element, "windowposx", 0), ReadNumber(element, "windowposy", geometry.position.y)};
    if (!window.WindowOptions().minimalSizeComputed)
        window.ComputeMinimalSize();
    const NyRect saved = RectAt(at,
        {ReadNumber(element, "windowsizex", geometry.size.x),
            ReadNumber(element, "windowsizey", geometry.size.y)});

    const NyRect area = NyWindows::Get().GetSystem().GetWorkArea(CenterOf(saved));
    const NyRect near{area.left - area.Width(), area.top - area.Height(), area.right + area.Width(),
        area.bottom + area.Height()};
    if (saved.IsEmpty() || Intersection(saved, near) != saved)
        return false;

    // The zoom may have grown since, and with it the minimal size.
    geometry.size =
        LargerOf(geometry.minSize, SmallerOf({saved.Width(), saved.Height()}, {area.Width(), area.Height()}));
    const NyPoint flush{
        std::min(at.x, area.right - geometry.size.x + 1), std::min(at.y, area.bottom - geometry.size.y + 1)};
    if (window.IsCollapsed())
        geometry.collapsedSize = window.GetStyle().GetCollapsedSize(window);
    window.SetWindowPosition(LargerOf(flush, {area.left, area.top}));
    window.Relayout();
    return true;
}

} // namespace

bool NyControl::SaveState(NyXmlItem& element) const
{
    bool isWorthKeeping = saving.collapsable;
    if (saving.collapsable)
        element.SetAttribute("collapsed", IsCollapsed() ? 1 : 0);
    for (const auto& button : traits.ownButtons)
        button->SaveState(element);
    if (IsRoot()) {
        SavePlace(*this, element);
        isWorthKeeping |= WindowOptions().saveWindowPos;
    }
    if (!saving.saveSubControlState)
        return isWorthKeeping;

    for (const NyControl* child : links.children) {
        if (!TakesPart(*child))
            continue;
        NyXmlItem& own = element.AddSubItem(child->GetID());
        if (child->SaveState(own))
            isWorthKeeping = true;
        else
            own.Delete();
    }
    return isWorthKeeping;
}

void NyControl::LoadState(const NyXmlItem& element)
{
    if (saving.collapsable)
        SetCollapsed(ReadNumber(element, "collapsed", 0) != 0);
    if (saving.saveSubControlState) {
        for (const auto& button : traits.ownButtons)
            button->LoadState(element);
    }
    if (IsRoot() && (WindowOptions().saveWindowPos || WindowOptions().saveWindowSize))
        topLevel->positionRestored = RestorePlace(*this, element);
    if (!saving.saveSubControlState)
        return;

    for (const NyWatched<>& child : WatchAll(links.children)) {
        if (const NyXmlItem* own =
                child && TakesPart(*child.Get()) ? element.FindSubItem(child->GetID()) : nullptr)
            child->LoadState(*own);
    }
}

void NyControl::LoadStateWithout(NyControl& child, const NyXmlItem& element)
{
    child.saving.enableSaveState = false;
    NyControl::LoadState(element);
    child.saving.enableSaveState = true;
}

NyString NyControl::GetStateFilePath() const
{
    if (!traits.idIsGiven || !IsSafeFileName(traits.id))
        return {};
    return CombinePath(NyModule::GetOwnDataPath(), FormatText("{0}.winstate", traits.id));
}

bool NyControl::SaveStateFile() const
{
    try {
        const NyString path = GetStateFilePath();
        if (path.IsEmpty())
            return false;
        NyXmlItem state(RootElement);
        SaveState(state);
        state.SaveToFile(path, NyXmlLayout::Compact);
        return true;
    } catch (const NyException&) {
        return false; // the window opens with its defaults next time
    }
}

bool NyControl::LoadStateFile()
{
    try {
        const NyString path = GetStateFilePath();
        NyXmlItem state;
        if (path.IsEmpty() || !NyFile::Exists(path) || state.LoadFromFile(path) != NyXmlItem::WholeDocument
            || NyStringUtils::CompareNoCase(state.name, RootElement) != 0)
            return false;
        LoadState(state);
        return true;
    } catch (const NyException&) {
        return false; // it keeps its defaults
    }
}
