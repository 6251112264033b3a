#include "dialogs/help/Manual.h"

#include "core/NyException.h"
#include "core/containers/NyHashMap.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "dialogs/help/HelpMarkup.h"
#include "dialogs/help/NyManualImages.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyControl.h"
#include "io/NyModule.h"
#include "io/streams/NyStdFileStream.h"

namespace {

constexpr char KindsIntroduction[] =
    "<p>Here we will discuss the general properties of all application controls. As a most important rule "
    "you should note, that you can always use any question mark button or F1 key with mouse cursor at a "
    "specified control to get detailed information about what it does and how to use it. If the F1 key does "
    "not work, it is possible that some other application is using it, so please try holding Ctrl, Alt, "
    "Shift or any combination.</p>";

constexpr char IconTag[] = "<img icon";
constexpr int NumberedChapters = 9;
constexpr int LeastChapterSize = 8; // of a control, in pixels

using Maker = std::function<NyString()>;

// A tag that does not end takes the rest of the text.
NyString ReplaceIcons(const NyString& text, const Maker& makeReplacement)
{
    const int start = text.FindNoCase(IconTag);
    if (start < 0)
        return text;
    const int end = text.Find(u'>', start);
    const NyString done = text.Mid(0, start) + makeReplacement();
    return end < 0 ? done : done + ReplaceIcons(text.Mid(end + 1), makeReplacement);
}

NyString InlineImage(const NyString& address)
{
    return "<img src=\"" + address + "\" />";
}

NyString CenteredImage(const NyString& address)
{
    return "<img src=\"" + address + "\" align=\"center\" />";
}

// The picture of a control shows the icon in its title best.
NyString PictureIcons(const NyString& title, const Maker& saveImage)
{
    return ReplaceIcons(title, [&] { return InlineImage(saveImage()); });
}

NyString SmallHeading(const NyString& title, const Maker& saveImage)
{
    const bool hasIcon = title.FindNoCase(IconTag) >= 0;
    return "\n\n<h3>" + (hasIcon ? PictureIcons(title, saveImage) : InlineImage(saveImage()) + "\n" + title)
        + "</h3>";
}

// An icon and the word "button" after it read "the button".
NyString Paragraph(const NyString& help)
{
    if (help.IsEmpty())
        return help;
    return "\n<p>\n" + ReplaceIcons(HelpTextToHtml(help), [] { return NyString("the"); }) + "\n</p>";
}

bool IsOfContainerType(const NyControl& control)
{
    using enum NyControlType;
    const NyControlType type = control.GetControlType();
    return type == Window || type == Panel || type == Control;
}

bool IsChapter(const NyControl& control)
{
    const NySize size = control.GetEffectiveSize();
    return (IsOfContainerType(control) || control.helping.isContainer)
        && std::max(size.x, size.y) >= LeastChapterSize;
}

class ManualWriter {
public:
    ManualWriter(NyControl& subject, const NyString& path)
        : top(subject)
        , page(path, NyStdFileStream::OpenCreate)
        , images(GetPathDirectory(path), subject)
    {
    }

    void Write();

private:
    void WriteHead();
    void WriteDocumentation(NyControl& control);
    void WriteSection(const NyControl& control, const NyString& help);
    void WriteCaptionButtons(NyControl& control);
    void NoteKind(const NyControl& control, const NyXmlItem& description);
    void WriteKinds();
    void CopyFile(const NyString& path);
    void CopyAuthorsChapter(const NyString& name);

    const NyModule& module = NyModule::Get();
    NyControl& top;
    const bool explainsKinds = !top.GetOwner(); // a dialog leaves that to its main window
    NyStdFileStream page;
    NyManualImages images;
    NyStringPairMap kinds; // the section of each kind of control, by its name
};

void ManualWriter::Write()
{
    WriteHead();
    page.WriteLine("<body>");
    CopyAuthorsChapter("INTRO");
    page.WriteLine(module.LoadDocumentation("DBEGIN"));
    if (top.helping.mainEditor)
        page.WriteLine(module.LoadDocumentation("DBEGINMAIN"));

    WriteDocumentation(top);
    for (const NyString& chapter : module.documentationFiles)
        CopyFile(module.FindDocumentation(chapter));
    for (int number = 1; number <= NumberedChapters; ++number)
        CopyAuthorsChapter(NyString::FromInt64(number));
    if (explainsKinds)
        WriteKinds();

    page.WriteLine(module.LoadDocumentation("DEND"));
    CopyAuthorsChapter("OUTRO");
    page.WriteLine("</body>");
    page.Close();
}

void ManualWriter::WriteHead()
{
    page.WriteLine(R"(<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.01 Transitional//EN">)");
    page.WriteLine(R"(<?xml version="1.0" encoding="utf-8"?><html xmlns="http://www.w3.org/1999/xhtml">)");
    page.WriteLine("<head>");
    page.WriteLine("<title>" + module.name + "</title>");
    page.WriteLine(module.LoadDocumentation("DTAGS"));
    // Within the page it replaces nobody's file, and goes wherever the page goes.
    if (const NyString styles = module.FindDocumentation("styles.css"); NyFile::Exists(styles)) {
        page.WriteLine(R"(<style type="text/css">)");
        CopyFile(styles);
        page.WriteLine("</style>");
    }
    page.WriteLine(R"(<link rel="stylesheet" href="styles.css" type="text/css" />)");
    page.WriteLine("</head>");
}

void ManualWriter::WriteDocumentation(NyControl& control)
{
    if (!control.helping.inHelp)
        return;
    NyXmlItem description;
    control.GetHelpText(description);
    WriteSection(control, description.GetAttribute("info", {}));
    if (control.GetCaptionType() != NyCaptionType::None)
        WriteCaptionButtons(control);
    if (explainsKinds)
        NoteKind(control, description);

    for (NyControl* const child : control.GetChildren()) {
        if (child->IsSetVisible() && !child->handling.captionPart)
            WriteDocumentation(*child);
    }
}

void ManualWriter::WriteSection(const NyControl& control, const NyString& help)
{
    const bool isWindow = control.GetControlType() == NyControlType::Window;
    NyString title = control.helping.mainEditor ? module.name : GetHelpTitle(help);
    if (title.IsEmpty() && isWindow)
        title = control.GetID();
    if (help.IsEmpty() && (title.IsEmpty() || !IsOfContainerType(control)))
        return;

    const auto saveImage = [&] { return images.SaveImageAsPng(control); };
    if (IsChapter(control)) {
        title = PictureIcons(title, saveImage);
        page.WriteLine("\n\n" + (isWindow ? "<h1>" + title + "</h1>" : "<h2>" + title + "</h2>"));
        page.WriteLine(CenteredImage(saveImage()));
    } else {
        page.WriteText(SmallHeading(title, saveImage));
    }
    page.WriteText(Paragraph(help));
}

void ManualWriter::WriteCaptionButtons(NyControl& control)
{
    for (const auto& button : control.GetCaptionButtonList()) {
        const NyString title = GetHelpTitle(button->help);
        if (!button->visible || title.IsEmpty())
            continue;
        page.WriteText(SmallHeading(title, [&] { return images.SaveCaptionButtonImage(control, *button); }));
        page.WriteText(Paragraph(button->help));
    }
}

// The first control of a kind is the one that shows it.
void ManualWriter::NoteKind(const NyControl& control, const NyXmlItem& description)
{
    const NyString kind = description.GetAttribute("controlname", {});
    if (kind.IsEmpty() || kinds.Find(kind))
        return;
    NyString section = FormatText("<h2>{0}</h2>\n\n{1}\n\n<div class=\"controltypeinfo\">{2}</div>\n\n<ul>",
        kind, CenteredImage(images.SaveImageAsPng(control, "controls")),
        description.GetAttribute("control", {}));
    for (NyXmlItemIterator lines(description, "controlitem"); const NyXmlItem* line = lines.Next();)
        section += "<li>" + line->text + "</li>\n";
    kinds.Insert(kind, HelpTextToHtml(section + "</ul>"));
}

void ManualWriter::WriteKinds()
{
    page.WriteLine("\n\n\n\n<br /><h1>Control specification</h1><br />\n");
    page.WriteLine(Translate(KindsIntroduction));
    kinds.ForEach([this](const auto& kind) { page.WriteLine(kind.value + "\n\n"); });
}

void ManualWriter::CopyFile(const NyString& path)
{
    if (NyFile::Exists(path))
        NyStdFileStream(path, NyStdFileStream::OpenRead).CopyTo(page);
}

void ManualWriter::CopyAuthorsChapter(const NyString& name)
{
    CopyFile(CombinePath(GetAuthorsFolder(), "GENDOC_" + name + ".txt"));
}

} // namespace

void GenerateDocumentation(NyControl& control, const NyString& path)
{
    ManualWriter(control, path).Write();
}

NyString GetAuthorsFolder()
{
    return NyFile::GetSystemPath(NyFile::SystemPathKind::UserDocuments);
}
