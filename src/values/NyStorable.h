#pragma once

#include "core/NyObject.h"
#include "core/text/NyString.h"

class NyXmlItem;

// Something that keeps itself in one attribute of an element: the one that its key names.
class NyStorable : public NyObject {
public:
    // The form in which it is stored.
    virtual NyString ToText() const { return {}; }
    virtual void FromText(const NyString&) { }
    // True when that changed it.
    virtual bool SetDefault() { return false; }

    virtual void Store(NyXmlItem& item) const;
    // A missing attribute gives the default.
    virtual void Load(const NyXmlItem& item);

    NyString key = "value";
};
