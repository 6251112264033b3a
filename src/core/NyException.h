#pragma once

#include "core/text/NyString.h"
#include "core/text/NyStringFormatter.h"

#include <exception>
#include <utility>

// The kind of a failure. The high byte names the area, the low byte the kind within it.
enum class NyError : int {
    General = 0x000,
    NotOffered = 0x001, // an operation that this object does not have
    InvalidArgument = 0x002,
    Data = 0x100,     // stream or file data is missing or invalid
    Open = 0x101,     // a file or a compressor cannot be opened or created
    NotReady = 0x102, // a stream used before it was initialised
    Network = 0x200,
    HttpReply = 0x201,
    Graphics = 0x300,
};

// The one exception type: a message for people and a code for programs.
class NyException {
public:
    NyException(NyString failureContext, NyString failureMessage, NyError failureCode)
        : context(std::move(failureContext))
        , message(std::move(failureMessage))
        , code(failureCode)
    {
    }
    template <class... Arguments>
    NyException(NyError failureCode, const NyString& text, const Arguments&... arguments)
        : message(Compose(text, arguments...))
        , code(failureCode)
    {
    }
    template <class... Arguments>
    explicit NyException(const NyString& text, const Arguments&... arguments)
        : NyException(NyError::General, text, arguments...)
    {
    }
    virtual ~NyException() = default;
    NyException(const NyException&) = default;
    NyException& operator=(const NyException&) = default;

    // A failed call to the system: its description of the last error follows the message.
    template <class... Arguments>
    static NyException WithSystemText(const NyString& text, const Arguments&... arguments)
    {
        return AppendSystemText(Compose(text, arguments...));
    }
    static NyException InvalidContents(const NyString& detail);
    static NyException NotImplemented(const NyString& operation);

    NyString context;
    NyString message;
    NyError code = NyError::General;

private:
    static NyException AppendSystemText(NyString message);
    template <class... Arguments>
    static NyString Compose(const NyString& text, const Arguments&... arguments);
};

// Keeps the error number of a failed system call for GetSystemErrorText. Building a message in between
// does not disturb it.
void KeepSystemError(int error);
void KeepSystemError(); // that of errno
NyString GetSystemErrorText();

// The place where texts for people would be translated.
inline NyString Translate(const NyString& text)
{
    return text;
}

// Takes notes for developers. Nothing is written.
void DiagnosticLog(const NyString& text);
void LogSystemException(const char* entrance) noexcept;

template <class... Arguments>
NyString NyException::Compose(const NyString& text, const Arguments&... arguments)
{
    if constexpr (sizeof...(arguments) == 0)
        return Translate(text);
    else
        return FormatText(Translate(text), arguments...);
}

// Stands at every entrance from outside: host calls, thread bodies, window messages. Whatever the body
// throws ends here, and the caller gets the neutral result.
template <class Result, class Body>
Result GuardEntrance(const char* entrance, Result neutral, Body&& body) noexcept
{
    try {
        return std::forward<Body>(body)();
    } catch (const NyException&) {
        return neutral;
    } catch (...) {
        LogSystemException(entrance);
        return neutral;
    }
}

template <class Body>
void GuardEntrance(const char* entrance, Body&& body) noexcept
{
    GuardEntrance(entrance, 0, [&] { return body(), 0; });
}
