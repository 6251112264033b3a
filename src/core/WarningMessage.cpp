#include "core/WarningMessage.h"

#include "core/NyException.h"

#include <cstdio>

void ShowWarningMessage(const NyString& text)
{
    GuardEntrance("ShowWarningMessage", [&] {
        NyString line = text;
        line.BlankControlChars();
        std::fprintf(stderr, "%s\n", line.ToUTF8String().c_str());
    });
}
