#pragma once

#include "core/text/NyIdentifiers.h"

#include <vector>

struct NyStoreContext;

// A curve through control points, as the user draws it. NyEnvelopeComputer makes a function of it. It has no
// lock: its owner guards it.
class NyEnvelope {
public:
    // Of the segment that starts at a point.
    enum class Type {
        Mode1,
        Mode2,
        Mode3,
        Free1,
        Double1,
        Smooth1,
        Smooth2,
        Stairs,
        Pulses,
        Saw,
        Triangles,
        Sines
    };
    static constexpr int TypeCount = 12;
    struct TypeProperties {
        bool usesCx;
        bool usesC;
        bool hasHandleOnCurve;
        const char* description;
    };
    // Throws for a number that is no type.
    static const TypeProperties& PropertiesOf(Type type);

    // A corner becomes a Bézier curve where one fits, or always a cubic one.
    enum class Smoothing { Mode1, Mode2 };

    // A number by which an editor finds a point again when others have come or gone; 0 until it gives one. It
    // is no part of the curve: it is neither stored nor compared.
    struct Mark {
        bool operator==(const Mark&) const { return true; }
        std::uint64_t number = 0;
    };

    struct ControlPoint {
        bool IsLinear() const;
        bool IsDeletable() const { return !isXFixed && !isYFixed; }
        void Store(const NyStoreContext& context);
        bool operator==(const ControlPoint&) const = default;

        double x = 0;
        double y = 0;
        double c = 0;  // curvature from -1 to 1; of a periodic type, how often it repeats
        double cx = 0; // curvature along x
        Type type = Type::Mode2;

        // How far the corner is rounded to the left and to the right, as parts of the point's range.
        double smoothX1 = 0;
        double smoothX2 = 0;
        Smoothing smoothingType = Smoothing::Mode1;
        bool hasSymmetricSmoothing = true; // smoothX1 holds for both sides
        bool hasSymmetricRange = true;     // the nearer neighbour decides both sides

        bool isXFixed = false;
        bool isYFixed = false;
        bool isLocked = false; // nothing of it may change
        bool isSelected = false;
        Mark mark = {};
    };

    struct Range {
        double low;
        double high;
    };

    // The distance that points keep which would share an x.
    static constexpr double SmallestGap = 1e-10;

    int Count() const { return static_cast<int>(points.size()); }
    // Appends a point at either end of the range, fixed in x.
    void AddEndPoints(double startY, double endY);
    // Brings the points into the range and in order. One for which there is no room is deleted.
    void ClampPoints();
    void SortPoints();
    void RemoveDuplicatePoints();

    // The last point at or before x, -1 before the first. From the last point on, IndexAtX gives that one and
    // FindSegment the count.
    int IndexAtX(double x) const;
    int FindSegment(double x) const;
    // What belongs to a point of the x axis, and the part of that in which its corner is rounded.
    Range GetPointRange(int index) const;
    Range GetSmoothingRange(int index) const;
    // For a single value. More are cheaper with an NyEnvelopeComputer.
    double GetValueAt(double x) const;

    int GetSelectedCount() const;
    void SelectAll();
    void DeselectAll();
    void DeleteSelected(); // but for the fixed ones

    // What is loaded is brought within the limits.
    void Store(const NyStoreContext& context);
    bool operator==(const NyEnvelope&) const = default;

    std::vector<ControlPoint> points; // by ascending x
    double minX = 0;
    double maxX = 1;
    double minY = 0;
    double maxY = 1;
    bool storeRanges = false;

    // Kept for the editor.
    int drawingMode = 0;
    bool snapToGridX = false;
    bool snapToGridY = false;
    int overrideUnitsX = 0;
    int overrideUnitsY = 0;
};

template <>
inline constexpr std::string_view NyIdentifiersOf<NyEnvelope::Type>[] {
    "Mode 1", "Mode 2", "Mode 3", "Free 1", "Double 1", "Smooth 1", "Smooth 2", "Stairs", "Pulses", "Saw",
        "Triangles", "Sines"
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyEnvelope::Smoothing>[] { "Mode 1", "Mode 2" };
