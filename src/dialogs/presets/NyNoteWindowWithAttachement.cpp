#include "dialogs/presets/NyNoteWindowWithAttachement.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyNoteWindow.h"
#include "controls/workers/SubmitOnWorker.h"
#include "core/NyDateTime.h"
#include "gui/layouts/Layouts.h"
#include "plugin/PluginConfiguration.h"
#include "presets/NyPresetManager.h"
#include "presets/PresetTree.h"

namespace {

constexpr char Information[] =
    "If you click Ok, current settings will be sent to Veltrane. We can then make it public in the next "
    "version or even create a template from it. You can specify info about you, which may be seen by all "
    "users of the preset. Creators of good presets may be also awarded by software for free.";

} // namespace

NyNoteWindowWithAttachement::NyNoteWindowWithAttachement(const NyString& id, const NyString& title)
    : NyWindow(nullptr, id, title.IsEmpty() ? Translate("Submit preset") : title)
{
    auto& information = Add<NyStaticMultiLine>(
        "info", NyContentHandle::FromStringAndStdBitmap(Translate(Information), NyStdBitmap::Notice));
    information.geometry.minClientSize.x = 300;
    information.sizing.plasticAdaptSize = true;
    information.sizing.plasticAspect = 3;
    AddLayout<NyLayoutTop>().Add(information);
    NyDialogButtonBar::CreateOkCancel(*this);

    AddLayout<NyLayoutOccupyBorder>(0, 8, 0, 8);
    AddLayout<NyLayoutGrid>(2);
    nameEdit = &AddField("name", "Name", true);
    emailEdit = &AddField("email", "E-mail", false);
    websiteEdit = &AddField("www", "Website", true);
    notesEdit = &AddField("note", "Notes", true);
    nameEdit->SetFocus();
}

NyEdit& NyNoteWindowWithAttachement::AddField(const NyString& id, const NyString& label, bool isOptional)
{
    auto& edit = Add<NyEdit>(id);
    if (isOptional)
        edit.SetHint(Translate("Not required"));
    AddLabeledControl(*this, NyContentHandle::FromString(Translate(label)), edit);
    return edit;
}

NySubmission::Author NyNoteWindowWithAttachement::GetAuthor() const
{
    return {nameEdit->GetText(), emailEdit->GetText(), websiteEdit->GetText(), notesEdit->GetText()};
}

void NyNoteWindowWithAttachement::StoreAuthor(NyXmlItem& item) const
{
    for (const auto& [attribute, edit] :
        {std::pair{"Name", nameEdit}, {"Email", emailEdit}, {"WWW", websiteEdit}}) {
        if (!edit->GetText().IsEmpty())
            item.SetAttribute(NyString::FromConstant(attribute), edit->GetText());
    }
    if (!notesEdit->GetText().IsEmpty())
        item.text = notesEdit->GetText();
}

bool NyNoteWindowWithAttachement::SubmitItem(
    const NyXmlItem& item, NySubmission envelope, const NyString& attachmentName) const
{
    envelope.AttachPreset(item, attachmentName, GetAuthor());
    return SubmitOnWorker(GetOwner(), envelope);
}

bool NyNoteWindowWithAttachement::SubmitAttachment(
    NyStream& document, NySubmission envelope, const NyString& attachmentName) const
{
    envelope.AttachPreset(document, attachmentName, GetAuthor());
    return SubmitOnWorker(GetOwner(), envelope);
}

void SubmitPreset(NyPresetManager& manager, NyControl& owner)
{
    NyNoteWindowWithAttachement window("SendPreset");
    if (window.ShowModal(&owner) != NyModalValue::Ok)
        return;
    ShowingFailure(owner, [&] {
        NyXmlItem document("TESTINGPRESET");
        NyXmlItem& preset = document.AddSubItem(PresetXml::Preset);
        manager.owner.StorePreset(preset, {.isReplacing = true}); // so that no name is asked for
        preset.SetAttribute(PresetXml::Name, "TEST " + window.GetAuthor().name);
        window.StoreAuthor(document.AddSubItem("AUTHOR"));

        const PluginConfiguration::Maker maker = PluginConfiguration::GetMaker();
        const NySubmission envelope{maker.GetPageAddress(NySubmission::Page),
            (manager.prefix + " (preset)").ToUpper(), MakeSubmissionCheck(maker.checkMultiplier)};
        if (window.SubmitItem(
                document, envelope, manager.prefix + "presets" + NyDateTime::Now().ToString() + ".xml"))
            ShowInformationMessage(Translate("Your preset has successfully been submitted."), &owner);
    });
}
