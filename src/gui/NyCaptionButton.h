#pragma once

#include "core/events/NyEvent.h"
#include "gui/NyGeometry.h"
#include "gui/content/NyContentHandle.h"
#include "values/NyValueBinding.h"

// Describes a button in the caption of a control. It is no control itself: the style makes one of it, and
// takes over what was changed here when the control is laid out.
class NyCaptionButton : public NyEventTarget {
public:
    NyCaptionButton(const NyString& ownName, const NyContentHandle& shown, bool isSwitchable = false,
        NyValueBinding<bool> binding = {});

    NyEvent<NyOnItemParams<NyCaptionButton*>> ClickEvent;

    // Under its name, when it saves its state.
    void SaveState(NyXmlItem& element) const;
    void LoadState(const NyXmlItem& element);

    const NyString name;
    NyContentHandle content;
    NyContentHandle switchedContent;
    NyString help;
    NySize minClientSize; // in the style's units
    NyValueBinding<bool> switched;

    bool visible = true;
    bool enabled = true;
    bool switchable;
    bool unswitchable = true; // a click switches it off too
    bool showSwitchedContent = false;
    bool separated = false; // by a gap from the button on its right
    bool savesState = false;

    std::unique_ptr<NyObject> styleData; // whatever the style keeps for the button
};
