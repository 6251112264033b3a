#include "dialogs/presets/PresetLabels.h"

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
