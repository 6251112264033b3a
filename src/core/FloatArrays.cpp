#include "core/FloatArrays.h"

#include <algorithm>

#pragma GCC optimize("O3") // below that, loops of unknown length are not turned into vector code

void ScaleFloatArray(float* data, int count, float factor)
{
    for (int i = 0; i < count; ++i)
        data[i] *= factor;
}

void ClampFloatArray(float* data, int count, float minimum, float maximum)
{
    for (int i = 0; i < count; ++i)
        data[i] = std::min(std::max(data[i], minimum), maximum);
}
