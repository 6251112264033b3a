#pragma once

#include <vector>

// Puts a spectrum on a logarithmic frequency axis, and makes levels of its magnitudes. Where bins are wide,
// points lie between them; where they are narrow, each point shows the highest of its bins.
class NyBinMap {
public:
    void Build(int fftSize, double sampleRate, double lowFrequency, double highFrequency, int points);

    double GetFrequency(double point) const; // half a point to either side lie the ends of its share
    void Map(const float* bins, float* points) const;

private:
    struct Blend {
        int bin;
        float next; // the share of the bin after it
    };

    double lowest = 0; // the logarithms of the frequencies at both ends
    double step = 0;
    std::vector<Blend> blends;
    std::vector<int> bounds; // of the bins of the points that follow
    int pointCount = 0;
};
