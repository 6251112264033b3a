#include "gui/NyCaptionButton.h"
#include "gui/NyControl.h"
#include "gui/windows/NyWindows.h"
#include "io/xml/NyXmlItem.h"

// How a control describes itself, and what the help button of its caption does.

namespace {

bool AreAllModifiersHeld()
{
    constexpr std::uint8_t All = NyModifier::Ctrl | NyModifier::Alt | NyModifier::Shift;
    return (GetInputModifiers() & All) == All;
}

} // namespace

void NyControl::GetHelpText(NyXmlItem& description) const
{
    if (!traits.help.IsEmpty())
        description.SetAttribute("info", traits.help);
}

void NyControl::DescribeUsage(NyXmlItem& description, const NyString& name, const NyString& purpose,
    std::initializer_list<NyString> lines)
{
    description.SetAttribute("control", Translate(purpose));
    description.SetAttribute("controlname", Translate(name));
    for (const NyString& line : lines) {
        if (!line.IsEmpty())
            description.AddSubItem("controlitem").text = Translate(line);
    }
}

void NyControl::ShowHelp(NyHelpMode mode, NyControl& target)
{
    if (IsRoot())
        NyWindows::Get().ShowHelpWindow(mode, target);
    else
        GetRoot().ShowHelp(mode, target);
}

// A caption offers help only when there is some.
void NyControl::UpdateHelpButton()
{
    if (traits.captionType == NyCaptionType::None || helping.useParentHelp)
        return;
    if (!traits.help.IsEmpty() || HasBuiltInHelp())
        return;
    const auto buttonHelps = [](const auto& button) { return button->visible && !button->help.IsEmpty(); };
    const auto childHelps = [](const NyControl* child) {
        return child->IsSetVisible() && (child->helping.isContainer || !child->GetHelp().IsEmpty());
    };
    if (helping.isContainer
        || (std::ranges::none_of(traits.ownButtons, buttonHelps)
            && std::ranges::none_of(links.children, childHelps)))
        traits.standardButtons &= ~NyCaptionButtons::Help;
}

void NyControl::OnHelpButtonClick()
{
    const auto& saveDocumentation = NyWindows::Get().GetServices().saveDocumentation;
    if (saveDocumentation && AreAllModifiersHeld())
        saveDocumentation(*this);
    else
        ShowHelp(NyHelpMode::Explicit, *this);
}

void NyControl::OnHelpButtonRightClick()
{
    const auto& saveScreenshot = NyWindows::Get().GetServices().saveScreenshot;
    if (saveScreenshot && AreAllModifiersHeld())
        saveScreenshot(*this);
}
