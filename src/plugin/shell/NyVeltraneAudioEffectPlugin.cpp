/*
 * Keeps eight sets of settings and swaps them with the live ones. The live settings belong to
 * currentSlot, so SelectSlot saves them before it loads others, and StoreState leaves that slot to
 * the base class. A program change only records the wanted slot; UpdateEditor makes the switch
 * later.
 */
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"

#include "plugin/StoredValues.h"

namespace {

void StoreSlot(const NyStoreContext& context, const NyString& name, std::unique_ptr<NyXmlItem>& slot)
{
    if (context.isStoring) {
        NyXmlItem& item = context.item.GetOrAddSubItem(name);
        item.CopyFrom(*slot);
        // Set after the copy, so that loading finds the item by this name, whatever the slot's own
        // is.
        item.name = name;
    } else if (const NyXmlItem* const item = context.item.FindSubItem(name)) {
        slot = std::make_unique<NyXmlItem>();
        slot->CopyFrom(*item);
    }
}

} // namespace

NyVeltraneAudioEffectPlugin::NyVeltraneAudioEffectPlugin(
    const NyString& product, const NyString& maker, NyPluginFactory factory)
    : NyAudioEffectPluginToAudioPluginAdapter(product, maker, factory)
{
    LoadDefaultSettings();
    // No slot may stay empty, since StoreSlot dereferences them.
    for (auto& slot : slots)
        slot = SaveSettings();
    currentSlot = 0; // whatever was current when the defaults were kept
}

NyVeltraneAudioEffectPlugin::~NyVeltraneAudioEffectPlugin()
{
    presetSteps.reset();
}

std::unique_ptr<NyXmlItem> NyVeltraneAudioEffectPlugin::SaveSettings()
{
    auto settings = std::make_unique<NyXmlItem>();
    StoreSettings({true, *settings});
    return settings;
}

void NyVeltraneAudioEffectPlugin::SelectSlot(int slot)
{
    if (!IsSlot(slot) || slot == currentSlot)
        return;
    ChangeSettings([&] {
        // From slot 2 to 5, the live settings go to slot 2 before currentSlot becomes 5. The other
        // way round they would overwrite slot 5.
        slots[currentSlot] = SaveSettings();
        previousSlot = currentSlot;
        currentSlot = slot;
        StoreSettings({false, *slots[slot], NyStoreContext::Origin::Slot});
    });
    SendAllAutomation();
}

void NyVeltraneAudioEffectPlugin::ProcessProgramChange(const NyMIDITime& time, int channel, int program)
{
    NyAudioEffectPluginToAudioPluginAdapter::ProcessProgramChange(time, channel, program);
    if (!HasEditorUpdates())
        return;
    // The mask needs a power of two: program 10 gives 10 & 7 = 2. A later request replaces one not
    // yet served.
    requestedSlot = program & (SlotCount - 1);
    RequestEditorUpdate();
}

void NyVeltraneAudioEffectPlugin::UpdateEditor()
{
    // Without a request this passes NoSlot, which SelectSlot refuses.
    SelectSlot(requestedSlot.exchange(NoSlot));
    NyAudioEffectPluginToAudioPluginAdapter::UpdateEditor();
}

void NyVeltraneAudioEffectPlugin::StoreState(const NyStoreContext& context)
{
    // The index comes first, because the loop below skips the current slot.
    if (context.isStoring) {
        context.item.SetAttribute("PresetIndex", int{currentSlot});
    } else if (const int stored = ReadValue(context.item, "PresetIndex", NoSlot);
               IsSlot(stored) && stored != currentSlot) {
        currentSlot = stored;
        previousSlot = NoSlot;
    }

    for (int i = 0; i < SlotCount; ++i) {
        if (i != currentSlot)
            StoreSlot(context, FormatText("Preset{0}", i), slots[i]);
    }
    NyAudioEffectPluginToAudioPluginAdapter::StoreState(context);
}
