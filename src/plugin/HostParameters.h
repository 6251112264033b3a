#pragma once

#include "core/containers/NyHashMap.h"
#include "plugin/ParameterSmoothing.h"

// All parameters of a plug-in, numbered as hosts see them. The set is changed under the locks of the plug-in;
// reading it takes none.
class HostParameters {
public:
    struct Parameter {
        NyAutomationAdapter* adapter;
        int local; // the index within the adapter
    };

    void Add(std::shared_ptr<NyAutomationAdapter> adapter) { adapters.Append(std::move(adapter)); }
    void Add(NyAutomationAdapters added) { added.MoveAllTo(adapters); }
    void RemoveTemporary();
    void Clear();
    // Numbers the parameters anew after a change of the set, for hosts that rely on it in an order that all
    // versions share.
    void Renumber(bool inCompatibleOrder);

    int Count() const { return parameters.Count(); }
    int PermanentCount() const { return permanentCount; }
    // Null for a number that no parameter has.
    const Parameter* Find(int index) const
    {
        return index >= 0 && index < parameters.Count() ? &parameters[index] : nullptr;
    }
    const NyAutomationAdapters& Adapters() const { return adapters; }

    // -1 when there is none.
    int FindByID(const NyString& id) const;
    // As FindByID, for names that a state has kept. One from an older version finds the parameter that it
    // means most likely, and becomes its identifier.
    int FindByStoredName(NyString& name) const;

    ParameterSmoothing smoothing; // of those that ask for it

private:
    NyString GetID(int index) const;
    int FindBySimilarity(const NyString& name) const;

    NyAutomationAdapters adapters;
    NyList<Parameter> parameters;
    int permanentCount = 0;
    NyStringMap<int> ids;
    NyStringMap<int> oldIDs; // in the form of older versions
};
