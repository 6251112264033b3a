/*
 * Stores an envelope as an XML preset, loads it back and draws its curve as the picture of the
 * preset. The live envelope is reached through CopyEnvelope and ReplaceEnvelope, which hold the
 * lock just for a copy or a swap, while XML and drawing work on copies. A preset carries the four
 * limits of the ranges it was made for, and one with other limits is neither shown nor loaded.
 */
#include "graphs/envelope/NyEnvelopePresetBase.h"

#include "graphics/NyDrawer.h"
#include "graphs/NyPixelScale.h"
#include "gui/NyControl.h"
#include "gui/NyStyle.h"
#include "io/xml/NyXmlItem.h"
#include "modulation/NyEnvelopeComputer.h"

namespace {

constexpr int PreviewSize = 48;
constexpr int OutlineOpacity = 32;

struct RangeAttribute {
    // Four letters and the closing zero.
    char name[5];
    double NyEnvelope::*limit;
};
constexpr RangeAttribute RangeAttributes[]{{"minx", &NyEnvelope::minX}, {"maxx", &NyEnvelope::maxX},
    {"miny", &NyEnvelope::minY}, {"maxy", &NyEnvelope::maxY}};

// The present limits go through text and back before they are compared, since a stored limit has
// lost its last digits: a third would never equal its stored form otherwise. A limit that the
// preset lacks counts as equal, because the present one stands in for it.
bool HasRangesOf(const NyXmlItem& preset, const NyEnvelope& envelope)
{
    return std::ranges::all_of(RangeAttributes, [&](const RangeAttribute& attribute) {
        const NyString own = NyStringUtils::DoubleToText(envelope.*attribute.limit, 12); // as it is stored
        return NyStringUtils::TextToDouble(preset.GetAttribute(attribute.name, own))
            == NyStringUtils::TextToDouble(own);
    });
}

} // namespace

NyEnvelope NyEnvelopePresetBase::CopyEnvelope() const
{
    const NyLockGuard guard(GetLock());
    return GetEnvelope();
}

void NyEnvelopePresetBase::ReplaceEnvelope(NyEnvelope other)
{
    const NyLockGuard guard(GetLock());
    // After the swap the parameter holds the old envelope, so its points are freed when the
    // parameter goes, not while the guard holds the lock.
    std::swap(GetEnvelope(), other);
}

NyEnvelope NyEnvelopePresetBase::ReadEnvelope(const NyXmlItem& element) const
{
    NyEnvelope envelope = CopyEnvelope();
    // Store works in both directions: false reads from the element, and true, as in StorePreset,
    // writes to it.
    envelope.Store({false, const_cast<NyXmlItem&>(element)}); // which only reads it
    return envelope;
}

std::optional<NyBitmap> NyEnvelopePresetBase::CreatePresetPreview(
    const NyXmlItem& preset, NyControl& window) const
{
    if (!HasRangesOf(preset, CopyEnvelope()))
        return std::nullopt;

    const NySize size{window.ScaleX(PreviewSize), window.ScaleY(PreviewSize)};
    const NyColor outline = window.GetColor(NyStdColor::Blue);
    NyBitmap picture(size);
    NyDrawer drawer(picture, window.GetStyle(), &window.AsDrawn());
    // The ground is laid first, fully transparent, so that only the outline and the curve show in
    // the picture.
    drawer.FillRectangle(RectAt({}, size), outline.Faded(0), NyColorOp::Copy);
    drawer.Rectangle(RectAt({}, size), outline.Faded(OutlineOpacity), NyColorOp::Copy);
    DrawEnvelopePreview(ReadEnvelope(preset), drawer, NyColorOp::Overlay);
    return picture;
}

std::optional<PresetLabel> NyEnvelopePresetBase::DisplayPreset(const NyXmlItem& preset, NyObject* window)
{
    // The cast gives null for a null window as well as for an object that is no control. Either
    // way the preset gets no label.
    auto* const control = dynamic_cast<NyControl*>(window);
    std::optional<NyBitmap> picture = control ? CreatePresetPreview(preset, *control) : std::nullopt;
    if (!picture)
        return std::nullopt;
    return PresetLabel{{}, std::move(*picture)};
}

bool NyEnvelopePresetBase::StorePreset(NyXmlItem& preset, const PresetStoring&)
{
    NyEnvelope envelope = CopyEnvelope();
    // These are the limits that HasRangesOf compares later.
    for (const auto& [name, limit] : RangeAttributes)
        preset.SetAttribute(name, envelope.*limit);
    envelope.Store({true, preset});
    return true;
}

bool NyEnvelopePresetBase::LoadPreset(NyXmlItem& preset, NyObject*)
{
    // Refused before anything has changed, so the present envelope stays as it is.
    if (!HasRangesOf(preset, CopyEnvelope()))
        return false;
    ReplaceEnvelope(ReadEnvelope(preset));
    // Called after the lock has been released, with the new envelope in place.
    OnPresetLoaded();
    return true;
}

void DrawEnvelopePreview(const NyEnvelope& envelope, NyDrawer& drawer, NyColorOp op)
{
    const int width = drawer.GetWidth() - 2;
    const int height = drawer.GetHeight() - 2;
    // Also keeps the width from being zero, as it is a divisor below and values[0] is read.
    if (width < 1 || height < 1)
        return;
    std::vector<double> values(static_cast<std::size_t>(width));
    // The step is the range divided by the width, so the last sample lies one step before maxX.
    // With 46 columns over 0 to 1, the samples run from 0 to 45/46.
    NyEnvelopeComputer(envelope).Render(
        values.data(), envelope.minX, (envelope.maxX - envelope.minX) / width, width);

    // The scale is turned over, so that greater values lie higher up: minY falls on the height and
    // maxY on 0.
    const NyPixelScale scale{{envelope.minY, envelope.maxY}, {1.0 * height, 0}};
    const NyColor color = drawer.GetStyleColor(NyStdColor::Shape);
    drawer.MoveToDouble({1, scale.ToPixel(values[0])});
    for (int i = 0; i < width; ++i)
        drawer.LineToDouble({i + 1.0, scale.ToPixel(values[i])}, color, op);
}
