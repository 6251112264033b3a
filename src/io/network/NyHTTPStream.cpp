/*
 * Sends one request over a TCP connection and parses the header of the reply, leaving the body to
 * be read from the stream. Open or OpenGet stores the target and connects; SendRequest then writes
 * the request, reads the status and the fields, and repeats this on a new connection for each
 * redirect it may follow. The stored method, host, path and form are what WriteRequest uses, so a
 * redirect only changes these. Read counts the body against the announced length.
 */
#include "io/network/NyHTTPStream.h"

#include "core/NyException.h"
#include "core/text/ASCII.h"
#include "io/streams/HexText.h"

namespace {

constexpr int MaxHeaderBytes = 65536;
constexpr int SuccessClass = 2; // the first digit of a status
constexpr int RedirectClass = 3;

// Works on UTF-8 bytes, not characters: "é" becomes two escapes, %C3%A9.
NyString Escape(const NyString& text, bool (*stays)(std::uint8_t))
{
    NyString escaped;
    for (const char character : text.ToUTF8String()) {
        const auto byte = static_cast<std::uint8_t>(character);
        if (stays(byte)) {
            escaped.Append(char16_t{byte});
        } else {
            char16_t digits[2];
            HexText::Encode(&byte, 1, digits);
            escaped.Append(u'%').Append(digits[0]).Append(digits[1]);
        }
    }
    return escaped;
}

NyString EncodeForm(const NyFormFields& fields)
{
    NyString form;
    for (const NyAttribute& field : fields) {
        if (!form.IsEmpty())
            form.Append(u'&');
        form.Append(field.name).Append(u'=').Append(EscapeQueryValue(field.value));
    }
    return form;
}

NyString Trimmed(NyString text)
{
    text.Trim();
    return text;
}

// From "/a/b/c?x=/y", the location "../d" gives "/a/d": the query is ignored in the search for the
// folder "/a/b/", and each "../" takes one folder off. At the root, a further "../" changes
// nothing.
NyString ResolveRelative(const NyString& path, const NyString& location)
{
    if (location.Find(u'/') == 0)
        return location;
    const int query = path.Find(u'?');
    NyString folder = path.Mid(0, path.ReverseFind(u'/', query < 0 ? NyString::MaxLength : query) + 1);
    NyString rest = location;
    for (; rest.Mid(0, 3) == "../"; rest.Delete(0, 3))
        folder = folder.Mid(0, folder.ReverseFind(u'/', std::max(folder.Length() - 2, 0)) + 1);
    return (folder.Find(u'/') == 0 ? folder : "/" + folder) + rest;
}

} // namespace

void NyHTTPStream::Open(
    const NyString& toHost, const NyString& toPath, const NyFormFields& fields, std::uint16_t toPort)
{
    form = EncodeForm(fields);
    Prepare(Method::Post, toHost, toPath, toPort);
}

void NyHTTPStream::OpenGet(
    const NyString& toHost, const NyString& toPath, const NyFormFields& fields, std::uint16_t toPort)
{
    form = EncodeForm(fields);
    Prepare(Method::Get, toHost, toPath, toPort);
}

void NyHTTPStream::Prepare(
    Method newMethod, const NyString& toHost, const NyString& toPath, std::uint16_t toPort)
{
    status = -1;
    method = newMethod;
    host = toHost;
    path = toPath;
    serverPort = toPort;
    ConnectTo(serverPort, host);
}

bool NyHTTPStream::SendRequest(int redirectsLeft)
{
    while (true) {
        WriteRequest();
        ReadStatusLine();
        ReadHeaderFields();
        // The count drops only on a redirect. With 1 left, the first is followed and a second one
        // ends the loop with false.
        if (status / 100 != RedirectClass || redirectsLeft-- <= 0)
            return status / 100 == SuccessClass;
        FollowRedirect();
    }
}

void NyHTTPStream::CheckStatus() const
{
    if (status / 100 != SuccessClass)
        throw NyException(NyError::HttpReply, "The server has answered \"{0} {1}\".", status, statusText);
}

void NyHTTPStream::WriteRequest()
{
    NyString request;
    if (method == Method::Post) {
        request = FormatText("POST {0} HTTP/1.0\r\n"
                             "Content-Type: application/x-www-form-urlencoded\r\n"
                             "Content-Length: {1}\r\n",
            EscapePath(path), form.ToUTF8String().size());
    } else {
        request = FormatText("GET {0} HTTP/1.0\r\n", EscapePath(path) + (form.IsEmpty() ? form : "?" + form));
    }
    // The empty line ends the header; the form of a POST follows it directly.
    request += FormatText("Host: {0}:{1}\r\nConnection: Close\r\n\r\n", host, serverPort);
    WriteText(method == Method::Post ? request + form : request);
}

// Byte by byte, so that the body stays in the socket. Nothing when the connection ends before the line.
std::optional<NyString> NyHTTPStream::ReadHeaderLine()
{
    std::string line;
    char byte = 0;
    // Calls the base class, since the Read of this class would count header bytes as part of the
    // body.
    while (NyTCPClient::Read(&byte, 1) == 1) {
        // The count runs on over all lines of one reply, so many short lines meet the limit as
        // well as a long one.
        if (++headerBytes > MaxHeaderBytes)
            throw NyException(NyError::HttpReply, "Invalid HTTP reply header.");
        if (byte == '\n')
            return NyString::FromUTF8(line);
        if (byte != '\r')
            line.push_back(byte);
    }
    // Tells a closed connection from an empty line, which is a valid result and ends the header.
    return line.empty() ? std::nullopt : std::optional(NyString::FromUTF8(line));
}

void NyHTTPStream::ReadStatusLine()
{
    constexpr int StatusDigits = 3;
    headerBytes = 0;
    const std::optional<NyString> line = ReadHeaderLine();
    if (!line)
        throw NyException(NyError::HttpReply, "Invalid HTTP reply header.");
    const int blank = line->Find(u' ');
    if (blank < 0)
        throw NyException(NyError::HttpReply, "Invalid HTTP reply header line.");
    // In "HTTP/1.0 404 Not Found" the blank is at 8, so the status is taken from 9 to 11 and the
    // text from 12 on.
    status = static_cast<int>(NyStringUtils::TextToInt64(line->Mid(blank + 1, StatusDigits)));
    statusText = Trimmed(line->Mid(blank + 1 + StatusDigits));
}

void NyHTTPStream::ReadHeaderFields()
{
    // Each reply starts afresh, or GetHeader could find a field of the redirect before it.
    replyHeaders.clear();
    contentLength = bodyBytes = 0;
    while (true) {
        const std::optional<NyString> line = ReadHeaderLine();
        if (!line)
            throw NyException(NyError::HttpReply, "NyHTTPStream reading HTTP reply header.");
        if (line->IsEmpty())
            return;
        const int colon = line->Find(u':');
        if (colon < 0)
            throw NyException(NyError::HttpReply, "NyHTTPStream invalid HTTP reply header line.");
        const NyString name = Trimmed(line->Mid(0, colon));
        const NyString value = Trimmed(line->Mid(colon + 1));
        AddReplyHeader(name, value);
        // A negative length counts as 0, which means that no length is known.
        if (NyStringUtils::CompareNoCase(name, "Content-length") == 0)
            contentLength = std::max<std::int64_t>(NyStringUtils::TextToInt64(value), 0);
    }
}

// A form is posted again, a query is not asked again.
void NyHTTPStream::FollowRedirect()
{
    // Throws when the redirect names no location.
    const NyString location = GetHeader("Location");
    // A full address replaces host, path and port; any other location keeps the host and port.
    if (location.FindNoCase("://") >= 0)
        ParseHTTPAddress(location, host, path, serverPort);
    else
        path = ResolveRelative(path, location);
    // The new path brings its own query if it needs one.
    if (method == Method::Get)
        form.Clear();
    Reconnect(serverPort, host);
}

void NyHTTPStream::AddReplyHeader(const NyString& name, const NyString& value)
{
    replyHeaders.push_back({name, value});
}

NyString NyHTTPStream::GetHeader(const NyString& name) const
{
    // When a name occurs more than once, the first one wins.
    for (const NyAttribute& header : replyHeaders) {
        if (NyStringUtils::CompareNoCase(header.name, name) == 0)
            return header.value;
    }
    throw NyException(NyError::HttpReply, "Requested HTTP header not found.");
}

std::size_t NyHTTPStream::Read(void* buffer, std::size_t size)
{
    const std::size_t count = NyTCPClient::Read(buffer, size);
    bodyBytes += static_cast<std::int64_t>(count);
    // A short read is an error only while announced bytes are due. Without an announced length,
    // the body may end anywhere.
    if (count < size && bodyBytes < contentLength)
        throw NyException(NyError::HttpReply, "The reply of the server is incomplete.");
    return count;
}

// "host:8080/a" gives "host", 8080 and "/a"; "host" alone gives the path "/" and port 80.
void ParseHTTPAddress(const NyString& address, NyString& host, NyString& path, std::uint16_t& port)
{
    const NyString schemeEnd = "://";
    const int scheme = address.FindNoCase(schemeEnd);
    const NyString rest = scheme < 0 ? address : address.Mid(scheme + schemeEnd.Length());
    const int slash = rest.Find(u'/');
    host = slash < 0 ? rest : rest.Mid(0, slash);
    path = slash < 0 ? NyString("/") : rest.Mid(slash);
    port = 0;
    // Searched in the host part only, so a colon in the path does no harm.
    if (const int colon = host.Find(u':'); colon >= 0) {
        port = static_cast<std::uint16_t>(NyStringUtils::TextToInt64(host.Mid(colon + 1)));
        host = host.Mid(0, colon);
    }
    if (port == 0)
        port = NyHTTPStream::StandardPort;
}

NyString EscapePath(const NyString& text)
{
    // The percent sign stays, so a path that is already escaped is not escaped twice: "%20"
    // remains, while a blank becomes "%20".
    return Escape(text, [](std::uint8_t byte) { return byte > ' ' && byte < 0x80; });
}

NyString EscapeQueryValue(const NyString& text)
{
    return Escape(text, [](std::uint8_t byte) { return IsLetter(byte) || IsDigit(byte); });
}
