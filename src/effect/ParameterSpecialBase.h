#pragma once

#include "effect/NyAutomationAdapter.h"
#include "effect/NyPlugin.h"

#include <optional>
#include <vector>

// Shows numbers of a special parameter's object to the host, each by a row of a table. Unlike the plain
// adapters it takes the effect's lock, and the object's if that has one. Both are only held briefly, but for
// Randomize, which may search for the pitch of a sample meanwhile.
class ParameterSpecialBase : public NyAutomationAdapter {
public:
    void SetValue(int local, double value, bool silent) final;
    double GetValue(int local) const final;
    NyString GetName(int local) const final;
    NyString GetValueName(int local) const final;
    NyString GetValueNameFrom01(int local, double value) const final;
    double ParseValueName(int local, const NyString& text) const final;
    void Randomize(double) override { }

protected:
    // How a number is seen from the host's 0 to 1, and as a text.
    struct Mapping {
        double (*toPlain)(double normalised);
        double (*toNormalised)(double plain);
        NyString (*toText)(double plain);
        double (*fromText)(const NyString& text);
    };
    static const Mapping Fraction; // 0 to 100%
    static const Mapping Bipolar;  // -100 to 100%

    struct Field {
        NyString name;
        const Mapping* mapping;
        std::variant<std::monostate, double*, float*, std::uint8_t*> place = {};
    };

    ParameterSpecialBase(NyPlugin& owningEffect, std::vector<Field> table);

    // Under the locks. Nothing is read from, or written to, a field that does not exist at present.
    virtual std::optional<double> Read(int local) const;
    // Whether the effect has to hear of it.
    virtual bool Write(int local, double plain);
    virtual NySynchronizer* GetObjectLock() const { return nullptr; }
    virtual bool HasEditor() const = 0;

    // Changes the object under the locks, then tells the effect and the editor.
    template <class Function>
    void Change(Function change)
    {
        const NyLockGuard effectGuard(effect.effectLock);
        NyLockGuard objectGuard(GetObjectLock());
        const bool isChanged = change();
        objectGuard.Unlock();
        if (isChanged)
            ReportChange();
    }

private:
    bool Has(int local) const { return local >= 0 && local < count; }
    std::optional<double> ReadGuarded(int local) const;
    void ReportChange();

    NyPlugin& effect;
    std::vector<Field> fields;
};
