#pragma once

#include "gui/NyGeometry.h"

class NyControl;

// The user's moving or resizing of a window. Points are in the window.
class NyWindowDrag {
public:
    explicit NyWindowDrag(NyControl& draggedWindow)
        : window(draggedWindow)
    {
    }

    void BeginMove(NyPoint point) { grip = point, isMoving = true; }
    void BeginResize(NyEdges dragged) { edges = dragged; }
    bool IsRunning() const { return isMoving || edges.Any(); }
    // The window follows at once.
    void Track(NyPoint point);
    void End() { isMoving = false, edges = {}; }

private:
    NyRect ComputeTrackRect(NyPoint point) const;

    NyControl& window;
    bool isMoving = false;
    NyPoint grip; // stays beneath the pointer while it moves
    NyEdges edges;
};
