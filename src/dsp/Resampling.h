#pragma once

// Linear interpolation that keeps the first and the last value. Either count may be the larger one.
void ResampleLinear(float* values, int fromCount, int toCount); // in place, with room for the larger count
void ResampleLinearCopy(float* target, int targetCount, const float* source, int sourceCount);

// Puts factor - 1 silent values behind each one, which is amplified to keep the level. The target holds
// count * factor values.
void ZeroStuff(const float* source, int count, float* target, int factor);
