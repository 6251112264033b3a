#pragma once

#include "effect/NyAutomationAdapter.h"

#include <vector>

// Lets the parameters that ask for it glide through a long block instead of jumping at its start. The list
// changes under the locks of the plug-in; all else belongs to the audio thread.
class ParameterSmoothing {
public:
    void Clear() { glides.clear(); }
    void Add(NyAutomationAdapter& adapter, int local);
    bool IsEmpty() const { return glides.empty(); }
    // The next block takes the values as they are.
    void SkipNext() { isSkipping = true; }

    // Takes the parameters that have changed back to where the last glide left them. False when there are
    // none.
    bool Begin(int count);
    void Advance(int samples);
    void End();

private:
    struct Glide {
        NyAutomationAdapter* adapter;
        int local;
        double current; // where the glide is, or where the last one ended
        double target = 0;
        double step = 0;    // for each sample
        double written = 0; // the current value as the parameter gives it back
        bool isMoving = false;
    };

    static void Set(Glide& glide, double value);

    std::vector<Glide> glides;
    bool isSkipping = true;
};
