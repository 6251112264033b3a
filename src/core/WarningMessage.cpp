#include "core/WarningMessage.h"

#include "core/NyException.h"
#include "core/threads/NyLock.h"

#include <cstdio>

namespace {

constinit NyLock receiverLock;
constinit const NyWarningReceiver* receiver = nullptr;

} // namespace

void ShowWarningMessage(const NyString& text)
{
    GuardEntrance("ShowWarningMessage", [&] {
        NyString line = text;
        line.BlankControlChars();
        std::fprintf(stderr, "%s\n", line.ToUTF8String().c_str());

        const NyLockGuard guard(receiverLock);
        if (receiver)
            (*receiver)(text);
    });
}

void SetWarningReceiver(const NyWarningReceiver* newReceiver)
{
    const NyLockGuard guard(receiverLock);
    receiver = newReceiver;
}
