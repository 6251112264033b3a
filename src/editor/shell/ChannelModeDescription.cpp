/*
 * Turns a channel mode into a short text for display, taking the words from a constant table.
 */
#include "editor/shell/ChannelModeDescription.h"

#include "core/NyException.h"

namespace {

// The value of the mode is the index, so the rows must keep the order of ChannelMode.
constexpr struct {
    const char16_t* name;
    const char16_t* purpose;
} modes[]{
    {u"Left + Right", u"Default setting for stereo (or mono) processing."},
    {u"Left", u"Processes the left channel only."},
    {u"Right", u"Processes the right channel only."},
    {u"Mid", u"Processes mono content."},
    {u"Side", u"Processes stereo content."},
    {u"Mid + Side", u"Processes mono & stereo contents separately."},
    {u"Left + Right (neg)", u"Processes both channels, but inverts the right one."},
    {u"Surround", u"Surround processing of up to 8 channels."},
};
// Stops the build when a mode lacks its row, but cannot notice swapped rows.
static_assert(std::size(modes) == std::size(NyIdentifiersOf<ChannelMode>));

} // namespace

NyString ChannelModeDescription(ChannelMode mode)
{
    const auto& [name, purpose] = modes[static_cast<int>(mode)];
    return FormatText("<p><b>{0}</b><p>{1}", NyString(name), Translate(purpose));
}
