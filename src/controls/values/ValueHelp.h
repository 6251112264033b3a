/*
 * Supplies help sentences, with their control tags, that the controls put together into their
 * usage lists. Being inline, each is one object for the whole program.
 */
#pragma once

// The lines of help that several value controls have in common.
namespace ValueHelp {

inline constexpr char Drag[] = "<control>Click/drag using left mouse button</control> to change the value.";
inline constexpr char Default[] = "<control>Right mouse button</control> selects default value.";
// Speaks of a single value. The interval tracker has its own wording, which names the bottom
// limit.
inline constexpr char Accurate[] =
    "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
    "<control>middle mouse button</control> or using "
    "<control>left mouse button while holding Ctrl</control> modifies the value more accurately.";
inline constexpr char Ends[] =
    "<control>Home key</control> configures minimal possible value, conversely <control>end key</control> "
    "setups a maximal one.";
// Fits only controls that restore on Esc, so the value button does not list it.
inline constexpr char Restore[] =
    "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.";
inline constexpr char Entry[] =
    "<control>Shift + left mouse button</control> lets you edit the value as text.";

} // namespace ValueHelp
