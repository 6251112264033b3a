#include "dialogs/help/HelpMarkup.h"

#include "core/NyException.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyControl.h"
#include "io/xml/NyXmlItem.h"

namespace {

constexpr char MoreHelpHint[] =
    "Move mouse cursor on a control and press F1 to get detailed info about it. If the F1 key is captured by "
    "another application, try using Ctrl+F1, Shift+F1 or another combination.";

constexpr char TagSets[] = R"(<tagset name="name"><b><cred></tagset>)"
                           R"(<tagset name="shortcut"><p><cgreen></tagset>)"
                           R"(<tagset name="shortcutnop"><cgreen></tagset>)"
                           R"(<tagset name="control"><cgreen></tagset>)"
                           R"(<tagset name="value"><cgreen></tagset>)"
                           R"(<tagset name="reference"><cred><i></tagset>)"
                           R"(<tagset name="symbol"><cgreen></tagset>)"
                           R"(<tagset name="example"><i></tagset>)"
                           R"(<tagset name="range"><cgreen></tagset>)";

constexpr const char* TagsWithClasses[] = {"name", "shortcut", "shortcutnop", "control", "value", "range",
    "reference", "symbol", "example", "cred", "cblue", "cgreen"};
constexpr std::pair<const char*, const char*> OtherHtmlTags[] = {{"<p>", "<br />"}, {"</p>", ""},
    {"<l1>", "<h2>"}, {"</l1>", "</h2>"}, {"<l2>", "<h1>"}, {"</l2>", "</h1>"}, {"<l3>", "<h1>"},
    {"</l3>", "</h1>"}};

// Sets the help apart from what stands before it, by a low empty line.
NyString AsBlock(const NyString& help)
{
    return help.IsEmpty() ? help : "<justify><s/></justify>" + help;
}

NyString AsHeading(const NyString& title)
{
    return "<center invert=1 singleline=1><l2>" + Translate(title) + "</l2></center>";
}

NyString ComposeMeaning(const NyXmlItem& description, const NyControl& control)
{
    const NyString own = AsBlock(description.GetAttribute("info", {}));
    const NyString children = CollectChildHelp(control);
    if (children.IsEmpty())
        return own;
    return own + children + "<p/><p><i><cgreen>" + Translate(MoreHelpHint) + "</cgreen></i></p>";
}

NyString ComposeUsage(const NyXmlItem& description)
{
    NyString usage = description.GetAttribute("control", {});
    for (NyXmlItemIterator lines(description, "controlitem"); const NyXmlItem* line = lines.Next();)
        usage += "<li>" + line->text + "</li>";
    if (usage.IsEmpty())
        return usage;
    return AsHeading("General control usage") + "<tr><td><justify></justify>" + usage + "</td></tr>";
}

} // namespace

NyControl& FindHelpControl(NyControl& control)
{
    return control.helping.useParentHelp && !control.IsRoot() ? FindHelpControl(*control.GetParent())
                                                              : control;
}

NyString CollectChildHelp(const NyControl& control)
{
    NyString help;
    if (!control.helping.collectsChildHelp)
        return help;

    for (const auto& button : control.GetCaptionButtonList()) {
        if (button->visible)
            help += AsBlock(button->help);
    }
    for (const NyControl* const child : control.GetChildren()) {
        if (!child->IsSetVisible() || !child->helping.inHelp)
            continue;
        if (child->helping.isContainer) {
            help += CollectChildHelp(*child);
        } else {
            NyXmlItem description;
            child->GetHelpText(description);
            help += AsBlock(description.GetAttribute("info", {}));
        }
    }
    return help;
}

// The texts of an outer control replace those of an inner one; their lines of usage add up.
NyString ComposeHelp(NyControl& control)
{
    const NyControl& answering = FindHelpControl(control);
    NyXmlItem description;
    for (const NyControl* asked = &control; asked != answering.GetParent(); asked = asked->GetParent())
        asked->GetHelpText(description);

    const NyString meaning = ComposeMeaning(description, answering);
    const NyString usage = ComposeUsage(description);
    if (meaning.IsEmpty() && usage.IsEmpty())
        return {};
    if (meaning.IsEmpty() || usage.IsEmpty())
        return TagSets + meaning + usage;
    return TagSets + AsHeading("Control meaning") + meaning + "<p/>" + usage;
}

NyString GetHelpTitle(const NyString& help)
{
    const NyString opening = "<name>";
    const int tag = help.FindNoCase(opening);
    const int start = tag + opening.Length();
    const int end = help.FindNoCase("</name>");
    return tag >= 0 && end >= start ? help.Mid(start, end - start) : NyString();
}

NyString HelpTextToHtml(NyString help)
{
    for (const char* const name : TagsWithClasses) {
        const NyString tag = NyString::FromConstant(name);
        help.ReplaceNoCase("<" + tag + ">", "<span class=\"" + tag + "\">");
        help.ReplaceNoCase("</" + tag + ">", "</span>");
    }
    for (const auto& [tag, html] : OtherHtmlTags)
        help.ReplaceNoCase(NyString::FromConstant(tag), NyString::FromConstant(html));
    return help;
}
