/*
 * Builds the adapters through which a host sees an effect's parameters: first the declared ones in
 * the order of their index, then the special ones, last the special ones that come and go.
 * Ordinary parameters get one adapter each, while a special one can give several. The adapters
 * keep references to the effect and its parameters, and a pointer to the owner, so all of these
 * must outlive them.
 */
#include "effect/ParameterFactory.h"

#include "core/text/NyStringUtils.h"
#include "effect/CurveParameters.h"
#include "effect/ParameterSignalGenerator.h"

namespace {

bool HasAdapter(const NyPluginParameter& parameter)
{
    if (!parameter.automatable || parameter.Is<std::monostate>() || parameter.Is<NyPluginParameter::Text>())
        return false;
    // Parameters are automatable unless told otherwise, so an effect must switch that off for its
    // buttons, or building the adapters ends here.
    if (parameter.Is<NyPluginParameter::Button>())
        throw NyException("Invalid plugin parameter type.");
    // Tests whether there is a flag, not whether it is set: a section that is off keeps its
    // adapter.
    return !parameter.Is<NyPluginParameter::Group>() || parameter.As<NyPluginParameter::Group>().isOn;
}

NyAutomationAdapters CreateSpecialAdapters(NyPlugin& effect, const NyPluginSpecialParameter& special)
{
    using Special = NyPluginSpecialParameter;
    using Block = ParameterSignalGenerator::Block;
    constexpr int OrderOfLaterBlocks = 78; // they came with that version

    NyAutomationAdapters adapters;
    const auto add = [&](std::shared_ptr<NyAutomationAdapter> adapter, const NyString& name) {
        // The first adapter keeps the order of the special parameter, later ones get at least 78.
        // With an order of 10 they get 10, 78, 78 and so on; with 90 all get 90. Main must
        // therefore stay first in the list of blocks below.
        const int lowestOrder = adapters.IsEmpty() ? special.compatibilityOrder : OrderOfLaterBlocks;
        adapter->compatibilityOrder = std::max(special.compatibilityOrder, lowestOrder);
        adapter->idPrefix = JoinWithDash(JoinWithDash(special.categoryPrefix, special.categorySuffix), name);
        adapters.Append(std::move(adapter));
    };

    if (const auto* const generator = std::get_if<Special::SignalGenerator>(&special.object)) {
        for (const Block block : {Block::Main, Block::StepValues, Block::StepTypes, Block::Transformations,
                 Block::ShapeHarmonics, Block::Harmonics}) {
            if (block != Block::Harmonics || generator->hasHarmonics)
                add(std::make_shared<ParameterSignalGenerator>(effect, *generator, block),
                    JoinWithDash(special.name, ParameterSignalGenerator::GetSuffix(block)));
        }
    } else if (const auto* const adsr = std::get_if<Special::ADSR>(&special.object)) {
        add(std::make_shared<ParameterADSR>(effect, *adsr), special.name);
    } else if (const auto* const envelope = std::get_if<Special::Envelope>(&special.object)) {
        add(std::make_shared<ParameterEnvelope>(effect, *envelope), special.name);
    } else if (const auto* const readyMade = std::get_if<Special::ReadyMade>(&special.object)) {
        // This is the effect's own object, not a copy: add writes the order and prefix into it,
        // and it must not be null.
        add(*readyMade, {});
    }
    return adapters;
}

} // namespace

NyAutomationAdapters CreateParameterAdapters(
    NyPlugin& effect, NyAutomationOwner& owner, NyParameterPanel* const& panelOfEditor)
{
    NyAutomationAdapters adapters;
    const auto add = [&](std::shared_ptr<NyAutomationAdapter> adapter, bool isTemporary) {
        adapter->owner = &owner;
        adapter->temporary = isTemporary;
        adapters.Append(std::move(adapter));
    };
    const auto addSpecial = [&](const NyPluginSpecialParameter& special, bool isTemporary) {
        for (const auto& adapter : CreateSpecialAdapters(effect, special))
            add(adapter, isTemporary);
    };

    NyString group;
    for (int i = 0; i < effect.CountParameters(); ++i) {
        const NyPluginParameter& parameter = effect.GetParameter(i);
        // Clearing comes before naming, so a group that starts a new group still gives its name to
        // what follows. Any other parameter with this mark, and those after it, stand without a
        // group name.
        if (parameter.startsNewGroup)
            group.Clear();
        // Done before the adapter is made, so a group's own switch carries its name as well. A
        // group without a flag gets no adapter but still names its section.
        if (parameter.automatable && parameter.Is<NyPluginParameter::Group>())
            group = parameter.name;
        // The adapter holds a reference to the panel pointer itself, so it notices when an editor
        // opens or closes; that variable must live as long as the adapters.
        if (HasAdapter(parameter))
            add(std::make_shared<ParameterBase>(effect, i, group, panelOfEditor),
                effect.IsChangingParameter(i));
    }
    for (const NyPluginSpecialParameter& special : effect.description.specialParameters)
        addSpecial(special, false);
    if (effect.description.hasChangingParameters) {
        for (const NyPluginSpecialParameter* const special : effect.description.changingSpecialParameters)
            addSpecial(*special, true);
    }
    return adapters;
}

std::unique_ptr<ParameterBaseCustom> CreateCustomParameterAdapters(NyPluginParameter& parameter,
    NyAutomationOwner& owner, const NyString& automationPrefix, int compatibilityOrder)
{
    // The caller alone owns this adapter, and the parameter must outlive it.
    auto adapter = std::make_unique<ParameterBaseCustom>(parameter);
    adapter->owner = &owner;
    adapter->automationPrefix = automationPrefix;
    adapter->compatibilityOrder = compatibilityOrder;
    return adapter;
}
