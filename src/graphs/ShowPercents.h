#pragma once

class NyAxisRendererPercents;
struct NyGraphAxis;
struct NyInterval;

// Gives the axis that range, with a label of the renderer every 20 %. A range that would have too many of
// them gets the axis's own labels instead.
void ShowPercents(NyGraphAxis& axis, NyAxisRendererPercents& renderer, const NyInterval& range);
