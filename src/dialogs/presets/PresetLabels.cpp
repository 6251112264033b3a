#include "dialogs/presets/PresetLabels.h"

#include "controls/messages/NyEditTextDialog.h"

namespace {

struct KeptPicture : NyObject {
    NyBitmap bitmap;
};

} // namespace

NyContentHandle ToContent(PresetLabel label)
{
    if (label.picture.IsEmpty())
        return NyContentHandle::FromString(label.text);
    const auto kept = std::make_shared<KeptPicture>();
    kept->bitmap = std::move(label.picture);
    NyContentHandle content = NyContentHandle::FromBitmap(&kept->bitmap);
    content.Edit().attachment = kept;
    return content;
}

std::optional<NyString> AskForPresetName(
    const NyString& question, const NyString& proposal, NyObject* control)
{
    NyString name = proposal;
    if (!AskForText(NyContentHandle::FromString(question), name, dynamic_cast<NyControl*>(control)))
        return std::nullopt;
    return name;
}
