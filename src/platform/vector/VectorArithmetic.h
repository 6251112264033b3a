#pragma once

#include <cstdint>

// Arithmetic on arrays of floats. The target may be one of the sources, but may not overlap one otherwise. A
// count of 0 does nothing. To copy and to fill there are std::copy_n and std::fill_n.

void VectorAdd(float* target, const float* source, int count);
void VectorAdd(float* target, const float* first, const float* second, int count);
void VectorSubtract(float* target, const float* source, int count);
void VectorSubtract(float* target, const float* first, const float* second, int count);
void VectorMultiply(float* target, const float* source, int count);
void VectorMultiply(float* target, const float* first, const float* second, int count);

void VectorAddConstant(float* values, int count, float constant);
void VectorAddConstant(float* target, const float* source, int count, float constant);
void ScaleFloatArray(float* values, int count, float gain);
void ClampFloatArray(float* values, int count, float minimum, float maximum);
void VectorRaiseToFloor(float* values, int count, float floor); // what is not a number becomes the floor

void VectorCopyScaled(float* target, const float* source, int count, float gain);
void VectorAddScaled(float* target, const float* source, int count, float gain);
void VectorMix2(
    float* target, const float* first, float firstGain, const float* second, float secondGain, int count);
void VectorTakeLarger(float* target, const float* source, int count);
void VectorTakeSmaller(float* target, const float* source, int count);

// Gain `start` for the first value and `step` more for each further one.
void VectorCopyRamped(float* target, const float* source, int count, float start, float step);

// Stretches the values to the range 0 to 1. The target stays as it is when they are all the same.
void VectorNormalise(float* target, const float* source, int count);

// Mid and side of a channel pair, and back. The outputs may be the inputs.
void SumAndDifference(float* sum, float* difference, const float* first, const float* second, int count);
void SumAndDifferenceHalf(float* sum, float* difference, const float* first, const float* second, int count);

void ConvertInt16ToFloat(float* target, const std::int16_t* source, int count, float scale);
void ConvertInt32ToFloat(float* target, const std::int32_t* source, int count, float scale);

// Of no values, sums and the largest absolute value are 0, and all are within. The others need at least one
// value.
struct NyVectorRange {
    float minimum;
    float maximum;
};
double VectorSum(const float* values, int count);
double VectorDotProduct(const float* first, const float* second, int count);
float VectorMaxAbs(const float* values, int count);
bool VectorIsWithin(const float* values, int count, float limit); // between -limit and limit, and all numbers
float VectorMaximum(const float* values, int count);
float VectorMinimum(const float* values, int count);
NyVectorRange VectorMinMax(const float* values, int count);
int VectorIndexOfMaximum(const float* values, int count); // the first one
