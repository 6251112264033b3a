#pragma once

// In place, on the audio thread too. A count below 1 changes nothing.
void ScaleFloatArray(float* data, int count, float factor);
// `minimum` must not lie above `maximum`.
void ClampFloatArray(float* data, int count, float minimum, float maximum);
