#pragma once

// Weakens every bin whose harmonics are weak, so that fundamentals stand out. The highest magnitude stays as
// it was. A strength of 0 changes nothing, 1 is the most.
void Deharmonize(float* magnitudes, int count, double strength);
