#pragma once

#include "graphs/NyPixelScale.h"
#include "gui/NyControlInvalidator.h"

class NyGraphEditor;

// The values between the ends of both axes.
struct NyGraphRange {
    NyInterval x;
    NyInterval y;
};

// Something that a graph editor shows, and that the user may be able to edit there. It belongs to whoever
// made it, and may go before its editor or after it.
//
// Pixels are in the coordinates of the editor. Those of events are not: see NyControl::ToLocal.
class NyGraph : public NyObject {
public:
    class NyOverlayPainter;

    NyGraph() = default;
    NyGraph(const NyGraph&) = delete;
    NyGraph& operator=(const NyGraph&) = delete;
    ~NyGraph() override;

    // With the opacity; never wholly transparent.
    virtual NyColor GetColor(const NyDrawer& drawer) const;
    virtual NyGraphRange GetRange() const { return {}; }

    // The area or the view of the editor has changed. Always comes before the first Draw.
    virtual void UpdateView(NyGraphEditor&) { }
    virtual void Draw(NyGraphEditor&, NyDrawer&) { }

    // Hears of the keys too. True when it took the event.
    virtual bool Mouse(NyGraphEditor&, const NySystemEvent&) { return false; }
    virtual void CaptureLost(NyGraphEditor&) { } // no release will come
    virtual std::optional<NyStdCursor> GetCursor(NyGraphEditor&, NyPoint) { return {}; }
    // Appends to the help of the editor.
    virtual void HelpText(NyXmlItem& /*description*/) const { }

    // True when something was written that is worth keeping.
    virtual bool Store(NyXmlItem&) const { return false; }
    virtual void Load(const NyXmlItem&) { }

    bool interactive = true;
    bool shown = true;
    bool overlay = false; // it has a painter of its own, which can be repainted alone; set before it is added
    bool front = false;   // it lies over all that are not

    NyStdColor colorIndex = NyStdColor::Shape;
    NyColor ownColor; // takes the place of the style's, unless its alpha is 0
    float opacity = 1;

    NyWatched<NyOverlayPainter> overlayPainter;

private:
    friend class NyGraphEditor;
    NyGraphEditor* shownBy = nullptr;
};

// Paints one graph over its editor, and lets all input through.
class NyGraph::NyOverlayPainter final : public NyControl {
public:
    NyOverlayPainter(NyControl* parent, const NyString& id, NyGraphEditor& ofEditor, NyGraph& painted);

    void Paint(NyDrawer& drawer) override;

    NyControlInvalidator invalidator{this};

private:
    NyGraphEditor& editor;
    NyGraph& graph;
};

// A graph that thinks in the values of its own range.
class NyGraphWithRanges : public NyGraph {
public:
    void UpdateView(NyGraphEditor& editor) override;

protected:
    NyPixelScale xScale;
    NyPixelScale yScale;
};
