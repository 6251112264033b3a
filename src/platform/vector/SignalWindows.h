#pragma once

// Multiply the values by a symmetric window, whose ends are the first and the last value.
void ApplyHannWindow(float* values, int count);
void ApplyBlackmanWindow(float* values, int count);
void ApplyBartlettWindow(float* values, int count);
