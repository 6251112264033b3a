#pragma once

// Functions of every element, to float accuracy. The target may be the source. Complex values are pairs of
// real and imaginary part; a spectrum is in the order of NyRealFFT.

void VectorLogarithm(float* target, const float* source, int count); // natural
void VectorExponential(float* target, const float* source, int count);
void VectorSquareRoot(float* target, const float* source, int count);
void VectorSine(float* target, const float* source, int count); // of angles up to a million
void VectorCosine(float* target, const float* source, int count);

void VectorMagnitude(float* target, const float* pairs, int count);
void VectorPhase(float* target, const float* pairs, int count); // -pi to pi

// Multiplies two spectra of `size` floats: the convolution of their signals.
void VectorMultiplySpectrum(float* target, const float* source, int size);
