/*
 * Spreads a parameter change over a block. Begin notes the new value as the target and sets the
 * parameter back to the old one, Advance moves it on by a number of samples, and End lands on the
 * target. Advance and End belong after a Begin that returned true.
 */
#include "plugin/ParameterSmoothing.h"

#include <algorithm>
#include <cmath>

void ParameterSmoothing::Add(NyAutomationAdapter& adapter, int local)
{
    glides.push_back({.adapter = &adapter, .local = local, .current = adapter.GetValue(local)});
}

bool ParameterSmoothing::Begin(int count)
{
    constexpr double SmallestMove = 1e-5;

    if (glides.empty())
        return false;
    for (Glide& glide : glides) {
        glide.target = glide.adapter->GetValue(glide.local);
        if (isSkipping)
            glide.current = glide.target;
        glide.isMoving = count > 1 && std::abs(glide.target - glide.current) > SmallestMove;
    }
    isSkipping = false;
    if (std::ranges::none_of(glides, &Glide::isMoving))
        return false;

    for (Glide& glide : glides) {
        if (glide.isMoving) {
            // From 0.2 to 0.8 over 480 samples the step is 0.00125, so Advance(48) adds 0.06.
            glide.step = (glide.target - glide.current) / count;
            // The parameter still holds the target here. Set compares against this and would
            // otherwise refuse the first write.
            glide.written = glide.target;
            glide.adapter->SetSmoothing(glide.local, true);
            Set(glide, glide.current);
        } else {
            glide.current = glide.target;
        }
    }
    return true;
}

void ParameterSmoothing::Advance(int samples)
{
    for (Glide& glide : glides) {
        if (glide.isMoving)
            Set(glide, glide.current + samples * glide.step);
    }
}

void ParameterSmoothing::End()
{
    for (Glide& glide : glides) {
        if (!glide.isMoving)
            continue;
        glide.adapter->SetSmoothing(glide.local, false);
        // Writes the exact target, free of the rounding that the steps have summed up.
        Set(glide, glide.target);
        glide.isMoving = false;
    }
}

// A value that came from elsewhere meanwhile holds. The next glide leads there.
void ParameterSmoothing::Set(Glide& glide, double value)
{
    if (glide.adapter->GetValue(glide.local) != glide.written)
        return;
    glide.adapter->SetValue(glide.local, value, true);
    glide.current = value;
    // Read back because the parameter may not return exactly what it was given, and Set would take
    // the difference for a change from elsewhere.
    glide.written = glide.adapter->GetValue(glide.local);
}
