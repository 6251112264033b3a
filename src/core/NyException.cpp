/*
 * Builds the exceptions with fixed wording and keeps the last system error for each thread, so
 * that its description can be added to a message later.
 */
#include "core/NyException.h"

#include <cerrno>
#include <cstring>

namespace {
thread_local int lastSystemError = 0;
}

NyException NyException::InvalidContents(const NyString& detail)
{
    // The detail is joined on and not formatted, so braces in it stay as they are.
    return NyException(NyString(), Translate("Invalid file contents. ") + detail, NyError::Data);
}

NyException NyException::NotImplemented(const NyString& operation)
{
    return NyException(NyError::NotOffered, "Service \"{0}\" is not implemented.", operation);
}

NyException NyException::AppendSystemText(NyString message)
{
    const NyString description = GetSystemErrorText();
    if (!description.IsEmpty())
        message.Append(u' ').Append(description);
    return NyException(NyString(), message, NyError::General);
}

void KeepSystemError(int error)
{
    lastSystemError = error;
}
void KeepSystemError()
{
    // Must follow the failed call directly, since later calls may change errno.
    KeepSystemError(errno);
}

NyString GetSystemErrorText()
{
    // Null means that the number is unknown to the C library.
    if (!strerrordesc_np(lastSystemError))
        return "No error description available.";
    char buffer[256];
    // The GNU form may return a text of its own and leave the buffer unused, so the returned
    // pointer counts.
    return NyString::FromUTF8(strerror_r(lastSystemError, buffer, sizeof buffer));
}

void DiagnosticLog(const NyString&) { }

void LogSystemException(const char* entrance) noexcept
{
    try {
        DiagnosticLog(FormatText("SYSTEM EXCEPTION! {0}", entrance));
    } catch (...) { // there is no memory left for the note
    }
}
