#pragma once

#include "core/containers/NyPointerHolder.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/envelope/NyEnvelopePresetBase.h"
#include "modulation/ModulationEditors.h"
#include "modulation/NyEnvelopeComputer.h"
#include "modulation/NySignalSettings.h"

// Shows an envelope in a graph editor, and lets the user edit it.
//
// A host may move, delete or replace points at any time. So an index holds only as long as the lock does;
// what is needed longer is remembered as a PointId.
class NyEnvelopeGraph : public NyGraphWithRanges, public NyEnvelopePresetBase, public NyCurveEditorLink {
public:
    using ControlPoint = NyEnvelope::ControlPoint;
    enum class PointId : std::uint64_t {};
    using PointList = std::vector<PointId>;
    static constexpr int NoPoint = -1;

    NyEnvelopeGraph() { CreateOwnEnvelope(); }
    ~NyEnvelopeGraph() override;

    // Follows ChangeEvent, unless a host has made the change.
    NyEvent<NyOnNotifyParams> EditedEvent;

    void CreateOwnEnvelope() { SetEnvelope(std::make_unique<NyEnvelope>()); }
    void SetEnvelope(NyPointerHolder<NyEnvelope> shownEnvelope);
    NyEnvelope& GetEnvelope() const override { return *envelope.Get(); }
    NySynchronizer* GetLock() const override { return lock; }
    void NotifyChange(bool changed);

    // The caller holds the lock for these. A point gets its id when it is first identified.
    PointId Identify(int index);
    static PointId IdOf(const ControlPoint& point) { return PointId{point.mark.number}; }
    int IndexOf(PointId id) const { return IndexIn(GetEnvelope(), id); }
    PointList CollectSelection(); // all points while none is selected

    // Each gives the index of a point; of a segment, that of its first one.
    int HitTestPoint(NyPoint pixel) const;
    int HitTestCurvatureHandle(NyPoint pixel);
    int HitTestCurve(NyPoint pixel);
    int HitTestSmoothing(NyPoint pixel) const;
    NyVector2DT<double> GetCurvatureHandle(int index);
    double PixelToX(NyGraphEditor& editor, int pixel, bool snap) const;
    double PixelToY(NyGraphEditor& editor, int pixel, bool snap) const;

    // The direction is below 0 for a stroke that comes from the left, and above 0 for one from the right. The
    // neighbour on that side is dropped if it lies on a straight line to the new point.
    void AddPoint(NyGraphEditor& editor, NyPoint pixel, int direction = 0);
    bool DeletePointAt(NyGraphEditor& editor, NyPoint pixel);
    void DrawStroke(NyGraphEditor& editor, NyPoint pixel, int previousX);
    void EraseStroke(NyGraphEditor& editor, NyPoint pixel, int previousX);
    void ShowPointMenu(NyGraphEditor& editor, NyPoint pixel, const PointList& points, bool canInsert);

    // Describes the curvature of the segment that starts at the point.
    static NyString SegmentText(const ControlPoint& point);

    NyGraphRange GetRange() const override;
    void UpdateView(NyGraphEditor& editor) override;
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;
    bool Mouse(NyGraphEditor& editor, const NySystemEvent& event) override;
    void CaptureLost(NyGraphEditor& editor) override;
    std::optional<NyStdCursor> GetCursor(NyGraphEditor& editor, NyPoint pixel) override;
    void HelpText(NyXmlItem& description) const override;
    bool Store(NyXmlItem& element) const override;
    void Load(const NyXmlItem& element) override;
    void ShowChangedCurve() override;

    NySynchronizer* lock = nullptr;
    int minimumPoints = 0; // for a double click and the menu; the pen does not care
    int maximumPoints = std::numeric_limits<int>::max();
    NyString (*pointText)(const NyEnvelopeGraph& graph, const ControlPoint& point) = nullptr; // for hints
    bool filled = true; // between the curve and the base level
    double baseLevel = 0;
    bool notifiesAtOnce = true;          // else when the button is released
    std::optional<NyStepSequence> steps; // what the step sequencer of the menu was left with

private:
    class Painter;
    using Place = NyVector2DT<double>;

    // What the left button can take hold of.
    enum class Grip { Rectangle, Point, Selection, Curvature, Line, SmoothingLeft, SmoothingRight };
    struct Hit {
        Grip grip;
        int index;
    };
    struct Drag {
        Grip grip;
        PointId point = {};
        PointId segmentEnd = {};
        Place start = {}, end = {}; // the corners of the rectangle

        bool Encloses(const ControlPoint& candidate) const;
    };

    static constexpr int SmoothingReach = 8; // of a controller without a size, in pixels to either side

    static int IndexIn(const NyEnvelope& curve, PointId id);
    static NyStdCursor CursorOf(Grip grip);
    static bool IsMovable(const ControlPoint& point);
    static bool IsErasable(const ControlPoint& point) { return point.IsDeletable() && !point.isLocked; }
    static bool HasCurvatureHandle(const ControlPoint& point);
    static Place HandleOf(const NyEnvelope& curve, NyEnvelopeComputer& values, int index);
    NyPoint ToPixel(Place place) const;
    Place ToPlace(NyPoint pixel) const { return {xScale.ToValue(pixel.x), yScale.ToValue(pixel.y)}; }
    Place ToSnappedPlace(NyGraphEditor& editor, NyPoint pixel) const;
    double ComputeValueAt(double x);
    bool IsInDrawingMode() const;
    Hit FindGrip(NyPoint pixel);

    bool OnButtonDown(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel);
    bool OnButtonUp(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel);
    void OnDoubleClick(NyGraphEditor& editor, NyPoint pixel);
    void OnPointerMove(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel);
    bool OnWheel(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel);
    bool OnKey(NyGraphEditor& editor, const NySystemEvent& event);
    void OpenMenuAt(NyGraphEditor& editor, NyPoint pixel);
    bool ResetAt(NyPoint pixel);
    void DropNeedlessNeighbor(int index, int side, NyPoint pixel);

    void BeginDrag(NyPoint pixel, bool keepSelection);
    bool ContinueDrag(NyGraphEditor& editor, NyPoint pixel, bool finely);
    void DragPoints(NyGraphEditor& editor, ControlPoint& dragged, NyPoint pixel, bool finely);
    void DragCurvature(ControlPoint& from, const ControlPoint& to, NyPoint pixel) const;
    void DragLine(NyGraphEditor& editor, ControlPoint& from, ControlPoint& to, NyPoint pixel, bool finely);
    void DragSmoothing(int index, NyPoint pixel);
    void EndDrag(bool keepSelection);

    void PostChange();
    bool PostPendingChange();
    NyObject* GetPresetSender() override { return this; }
    void OnPresetLoaded() override { PostChange(); }

    NyPointerHolder<NyEnvelope> envelope;
    NyEnvelopeComputer computer; // built anew for each use
    NyWatched<NyGraphEditor> viewer;
    NyAxisRendererIntegers unitsX{0, 10, 1};
    NyAxisRendererIntegers unitsY{0, 10, 1};

    std::optional<Drag> drag;
    NyPoint previous; // where the pointer was last
    bool isChangePending = false;
};
