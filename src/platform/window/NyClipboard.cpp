/*
 * Both calls go through the desktop's display, which connects when first needed, so either may
 * open the connection.
 */
#include "platform/window/NyClipboard.h"

#include "platform/window/NyDesktop.h"

bool NyClipboard::Put(const std::string& format, std::string bytes)
{
    return desktop.Display().PutClipboard(format, std::move(bytes));
}

std::optional<std::string> NyClipboard::Get(const std::string& format)
{
    return desktop.Display().GetClipboard(format);
}
