#include "analysis/NySpectralAnalyzer.h"

#include "analysis/Deharmonizing.h"
#include "analysis/IsAudio.h"
#include "dsp/NySignalWindow.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <bit>

namespace {

constexpr double LowestHostRate = 100;
constexpr double ShortestWindow = 0.02; // in seconds

// Where the levels meet on the axis, from the finest one in time down. Each is at full strength at one bound
// and has faded out at the next on either side.
constexpr int LevelBounds[] = {1023, 818, 613, 408, 203, 0};

// Rates above 100 kHz are brought down to 50 to 100 kHz.
int DecimationFor(double hostRate)
{
    if (hostRate <= 100000)
        return 1;
    const int factor = static_cast<int>(std::bit_ceil(static_cast<unsigned>(hostRate) / 50000));
    return hostRate / factor < 50000 ? factor / 2 : factor;
}

// The first level at low rates, by its place in the bounds: it tells frequencies apart as well as a further
// one does at higher rates.
int FirstLevel(double rate)
{
    int first = 0;
    for (; rate < 2 * NySpectralAnalyzer::HighestFrequency && first < 4; rate *= 2)
        ++first;
    return first;
}

// The weights of all levels add up to 1 at every point.
float LevelWeight(int level, int point, bool isFirst)
{
    const auto along = [point](int from, int to) {
        return static_cast<float>(point - from) / static_cast<float>(to - from + 1);
    };
    float weight = 1;
    if (level < 4 && point <= LevelBounds[level + 1])
        weight *= along(LevelBounds[level + 2], LevelBounds[level + 1]);
    if (!isFirst && point >= LevelBounds[level + 1])
        weight *= 1 - along(LevelBounds[level + 1], LevelBounds[level]);
    return weight;
}

} // namespace

NySpectralAnalyzer::NySpectralAnalyzer()
    : fft(FrameLength)
{
}

void NySpectralAnalyzer::Setup(double sampleRate, const Settings& expected)
{
    const NyLockGuard guard(lock);
    history.Clear();
    position = seenUntil = 0;
    for (Level& level : levels)
        level.summaries = {};
    rate = 0;
    if (!(sampleRate >= LowestHostRate))
        return;

    decimation = DecimationFor(sampleRate);
    inputFilter.DesignButterworth(NyFilterType::LowPass, 24900, sampleRate, 4);
    rate = sampleRate / decimation;
    hostSamples.resize(static_cast<std::size_t>(HopLength * decimation));
    BuildMaps();
    BuildWindow();
    settings = expected;
    Restart();
}

void NySpectralAnalyzer::SetWindowLength(double shortening)
{
    const NyLockGuard guard(lock);
    windowShortening = std::clamp(shortening, 0.0, 1.0);
    if (IsSetUp())
        BuildWindow();
}

void NySpectralAnalyzer::BuildWindow()
{
    const int shortest = std::min(FrameLength, static_cast<int>(rate * ShortestWindow));
    const double share = (1 - windowShortening) * (1 - windowShortening);
    NySignalWindow hann;
    hann.Generate(shortest + static_cast<int>((FrameLength - shortest) * share), NySignalWindow::Hann);
    window.fill(0);
    VectorCopyScaled(window.data(), hann.Values(), hann.Length(), 1 / hann.Sum());
}

// Every level samples the very frequencies of the axis. Where two levels are mixed, the peak of one would
// else meet the flank of the other.
void NySpectralAnalyzer::BuildMaps()
{
    fullMap.Build(FrameLength, rate, LowestFrequency, HighestFrequency, PointCount);
    const int first = FirstLevel(rate);
    levelCount = MaxLevels - first;
    for (int i = 0; i < levelCount; ++i) {
        Level& level = levels[i];
        const double levelRate = rate / (1 << i);
        const int last = i == 0 ? PointCount - 1 : LevelBounds[first + i];
        level.firstPoint = LevelBounds[std::min(first + i + 2, MaxLevels)];
        level.map.Build(FrameLength, levelRate, fullMap.GetFrequency(level.firstPoint - 0.5),
            fullMap.GetFrequency(last + 0.5), last - level.firstPoint + 1);
        level.weights.clear();
        for (int point = level.firstPoint; point <= last; ++point)
            level.weights.push_back(LevelWeight(first + i, point, i == 0));
    }
}

void NySpectralAnalyzer::Reserve(const Settings& expected)
{
    const NyLockGuard guard(lock);
    if (!IsSetUp())
        return;
    const std::int64_t second = static_cast<std::int64_t>(rate) * decimation; // somebody may look that rarely
    const std::int64_t usual = SamplesOfPicture(expected) + std::max(SamplesOfBacklog(), second);
    const std::int64_t finest = SamplesOfPicture({expected.averagingTime, true}); // asked for in a pause
    history.Extend(static_cast<int>(std::max(usual, finest)));
}

// The catch-up. `position` is how far the history has been analysed, and as a rule the analysis goes on from
// there, hop by hop. It starts anew instead when the settings have changed, when the history has been
// overwritten since, or when most of the way would leave no trace in the picture. It then begins just early
// enough to come to the same result, and passes samples that it has seen before: `seenUntil` keeps these from
// listeners and from the summaries that never forget.
void NySpectralAnalyzer::Update(const Settings& newSettings)
{
    const NyLockGuard guard(lock);
    if (!IsSetUp())
        return;

    const NySampleHistory::Extent extent = history.GetExtent();
    const bool isLate = extent.end - position > SamplesOfPicture(settings) && !NeedsEverySpectrum();
    if (newSettings != settings || isLate || extent.oldest > position) {
        settings = newSettings;
        Restart();
    }
    // What comes from now on waits for the next time: a host may render faster than this.
    const std::int64_t end = history.GetExtent().end;
    while (position < end && AnalyzeHop()) { }
}

bool NySpectralAnalyzer::NeedsEverySpectrum() const
{
    const auto& summaries = levels[0].summaries;
    return !listeners.IsEmpty()
        || std::any_of(summaries.begin() + 1, summaries.end(), [](const auto& summary) { return !!summary; });
}

// As many samples of the host as have a share in the picture, and some more for the filters to settle and for
// the frames to begin where they always do.
std::int64_t NySpectralAnalyzer::SamplesOfPicture(const Settings& of) const
{
    const std::int64_t frames = static_cast<std::int64_t>(FrameLength + 3 * HopLength) << DeepestLevel(of);
    return decimation * (frames + static_cast<std::int64_t>(of.averagingTime * rate));
}

std::int64_t NySpectralAnalyzer::SamplesOfBacklog() const
{
    return listeners.IsEmpty() ? 0 : std::int64_t{Listener::LongestBacklog} * HopLength * decimation;
}

// Goes back as far as the picture needs, or the first picture that listeners have missed, and begins anew.
void NySpectralAnalyzer::Restart()
{
    Reserve(settings);
    const std::int64_t step = HopLength * decimation;
    const std::int64_t grid = step << DeepestLevel();
    const NySampleHistory::Extent extent = history.GetExtent();
    const std::int64_t firstPicture = std::max(seenUntil, extent.end - SamplesOfBacklog());
    const std::int64_t start =
        std::max<std::int64_t>(firstPicture - SamplesOfPicture(settings), 0) / grid * grid;
    position = std::max(start, (extent.oldest + step - 1) / step * step);

    inputFilterState.Reset();
    for (int i = 0; i < MaxLevels; ++i) {
        Level& level = levels[i];
        level.fill = 0;
        level.hasSpectrum = false;
        level.decimator.Reset();
        if (i <= DeepestLevel())
            level.summaries[NySpectrumSummary::Average] = MakeSummary(NySpectrumSummary::Average, i);
        else
            level.summaries = {};
    }
}

// False when there are not enough new samples.
bool NySpectralAnalyzer::AnalyzeHop()
{
    if (!ReadHop(levels[0].End()))
        return false;
    position += HopLength * decimation;
    const bool isWhole = Advance(0, HopLength) && levels[DeepestLevel()].hasSpectrum;
    if (!IsNew())
        return true;
    seenUntil = position;
    for (int i = 0; isWhole && i < listeners.Count(); ++i)
        listeners[i]->SpectrumAdded(*this);
    return true;
}

bool NySpectralAnalyzer::ReadHop(float* target)
{
    const int count = HopLength * decimation;
    float* const samples = decimation > 1 ? hostSamples.data() : target;
    if (!history.Read(position, samples, count))
        return false;
    if (!IsAudio(samples, count))
        std::fill_n(samples, count, 0.0f);
    if (decimation > 1) {
        inputFilter.Process(inputFilterState, samples, samples, count);
        for (int i = 0; i < HopLength; ++i)
            target[i] = samples[i * decimation];
    }
    return true;
}

// Takes in the samples that stand at the end of the level. Whether that gave a new spectrum.
bool NySpectralAnalyzer::Advance(int index, int count)
{
    Level& level = levels[index];
    if (index < DeepestLevel()) {
        level.decimator.Process(level.End(), levels[index + 1].End(), count / 2);
        Advance(index + 1, count / 2);
    }
    level.fill += count;
    if (level.fill < FrameLength || level.fill % HopLength != 0)
        return false;
    AnalyzeFrame(level);
    if (level.fill == static_cast<int>(level.samples.size())) {
        level.fill = FrameLength - HopLength;
        std::copy_n(level.samples.end() - level.fill, level.fill, level.samples.begin());
    }
    return true;
}

void NySpectralAnalyzer::AnalyzeFrame(Level& level)
{
    float spectrum[BinCount];
    fft.PowerSpectrum(level.End() - FrameLength, window.data(), spectrum);
    VectorSquareRoot(spectrum, spectrum, BinCount);
    VectorRaiseToFloor(spectrum, BinCount, NySpectrumSummary::LeastMagnitude);
    level.hasSpectrum = true;
    if (IsNew() && std::exchange(level.isAverageOld, false))
        level.summaries[NySpectrumSummary::Average]->Reset();
    for (int kind = 0; kind < NySpectrumSummary::KindCount; ++kind) {
        if (level.summaries[kind] && (kind == NySpectrumSummary::Average || IsNew()))
            level.summaries[kind]->Add(spectrum);
    }
}

void NySpectralAnalyzer::GetDisplayCurve(float* curve, double deharmonize, NySpectrumSummary::Kind kind)
{
    const NyLockGuard guard(lock);
    float bins[BinCount];
    std::fill_n(curve, PointCount, 0.0f);
    if (!IsSetUp())
        return;

    if (settings.multiResolution) {
        for (int i = 0; i < levelCount; ++i) {
            const Level& level = levels[i];
            const int count = static_cast<int>(level.weights.size());
            float points[PointCount];
            ReadLevel(i, kind, deharmonize, bins);
            level.map.Map(bins, points);
            VectorRaiseToFloor(points, count, NySpectrumSummary::Floor);
            VectorMultiply(points, level.weights.data(), count);
            VectorAdd(curve + level.firstPoint, points, count);
        }
    } else {
        ReadLevel(0, kind, deharmonize, bins);
        fullMap.Map(bins, curve);
        VectorRaiseToFloor(curve, PointCount, NySpectrumSummary::Floor);
    }
    VectorExponential(curve, curve, PointCount);
}

void NySpectralAnalyzer::ReadLevel(int index, NySpectrumSummary::Kind kind, double deharmonize, float* bins)
{
    std::unique_ptr<NySpectrumSummary>& summary = levels[index].summaries[kind];
    if (!summary)
        summary = MakeSummary(kind, index);
    summary->Read(bins);
    if (deharmonize > 0)
        Deharmonize(bins, BinCount, deharmonize);
}

std::unique_ptr<NySpectrumSummary> NySpectralAnalyzer::MakeSummary(
    NySpectrumSummary::Kind kind, int index) const
{
    const double spectraPerSecond = rate / (HopLength << index);
    const int averaged = std::max(1, static_cast<int>(spectraPerSecond * settings.averagingTime));
    return NySpectrumSummary::Make(kind, BinCount, averaged, spectraPerSecond);
}

void NySpectralAnalyzer::ResetSummaries()
{
    const NyLockGuard guard(lock);
    for (Level& level : levels) {
        level.isAverageOld = level.hasSpectrum;
        for (int kind = NySpectrumSummary::Average + 1; kind < NySpectrumSummary::KindCount; ++kind) {
            if (level.summaries[kind])
                level.summaries[kind]->Reset();
        }
    }
}

bool NySpectralAnalyzer::HasOldAverage()
{
    const NyLockGuard guard(lock);
    const auto end = levels.begin() + DeepestLevel() + 1;
    return std::any_of(levels.begin(), end, [](const Level& level) { return level.isAverageOld; });
}

void NySpectralAnalyzer::AddListener(Listener& listener)
{
    const NyLockGuard guard(lock);
    listeners.Append(&listener);
    Reserve(settings);
}

void NySpectralAnalyzer::RemoveListener(Listener& listener)
{
    const NyLockGuard guard(lock);
    listeners.RemoveAt(
        static_cast<int>(std::find(listeners.begin(), listeners.end(), &listener) - listeners.begin()));
}

NyColor NySpectralAnalyzer::GetLevelColor(int level)
{
    NyColor color = NyColor::FromRGB(0, 0, 0);
    color.SetHSVFloat(static_cast<float>(MaxLevels - 1 - level) / MaxLevels, 1, 0.5f);
    return color;
}
