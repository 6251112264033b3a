#pragma once

#include "modulation/NyEnvelope.h"
#include "presets/PresetOwner.h"

class NyControl;
class NyDrawer;
class NySynchronizer;

// Keeps an envelope as presets. They have no names: a list shows their curves.
class NyEnvelopePresetBase : public PresetOwner {
public:
    virtual NyEnvelope& GetEnvelope() const = 0;
    // Guards the envelope; null when only the GUI thread uses it. The audio may be waiting for it: whoever
    // holds it is brief, and takes no other lock.
    virtual NySynchronizer* GetLock() const = 0;
    NyEnvelope CopyEnvelope() const;
    void ReplaceEnvelope(NyEnvelope other);

    // Nothing for a preset that was made for other ranges.
    std::optional<NyBitmap> CreatePresetPreview(const NyXmlItem& preset, NyControl& window) const;

    std::optional<PresetLabel> DisplayPreset(const NyXmlItem& preset, NyObject* window) override;
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

protected:
    ~NyEnvelopePresetBase() = default;
    // What the element describes, within the present ranges unless the envelope stores its own.
    NyEnvelope ReadEnvelope(const NyXmlItem& element) const;
    virtual void OnPresetLoaded() = 0;
};

// Over the whole drawer, but for a border of one pixel.
void DrawEnvelopePreview(const NyEnvelope& envelope, NyDrawer& drawer, NyColorOp op);
