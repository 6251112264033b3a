#include "editor/shell/ChannelModeDescription.h"

#include "core/NyException.h"

namespace {

constexpr struct {
    std::string_view name;
    std::string_view purpose;
} modes[]{
    {"Left + Right", "Default setting for stereo (or mono) processing."},
    {"Left", "Processes the left channel only."},
    {"Right", "Processes the right channel only."},
    {"Mid", "Processes mono content."},
    {"Side", "Processes stereo content."},
    {"Mid + Side", "Processes mono & stereo contents separately."},
    {"Left + Right (neg)", "Processes both channels, but inverts the right one."},
    {"Surround", "Surround processing of up to 8 channels."},
};
static_assert(std::size(modes) == std::size(NyIdentifiersOf<ChannelMode>));

} // namespace

NyString ChannelModeDescription(ChannelMode mode)
{
    const auto& [name, purpose] = modes[static_cast<int>(mode)];
    return FormatText("<p><b>{0}</b><p>{1}", NyString(name), Translate(NyString(purpose)));
}
