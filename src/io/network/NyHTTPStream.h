#pragma once

#include "io/network/NySocketStream.h"

#include <optional>
#include <vector>

struct NyAttribute {
    NyString name;
    NyString value;
};
using NyFormFields = std::vector<NyAttribute>;

// An HTTP/1.0 client: open a request, send it, then read the body of the reply from the stream.
class NyHTTPStream : public NyTCPClient {
public:
    static constexpr std::uint16_t StandardPort = 80;

    using NyTCPClient::NyTCPClient;

    // Both connect. The fields become the form of a POST, or the query of a GET.
    void Open(
        const NyString& toHost, const NyString& toPath, const NyFormFields& fields, std::uint16_t toPort);
    void OpenGet(
        const NyString& toHost, const NyString& toPath, const NyFormFields& fields, std::uint16_t toPort);
    // Reads the header of the reply. True when the last status is in the 200s; any other has a body too.
    bool SendRequest(int redirectsLeft = 1);
    // Throws the status, unless it is in the 200s.
    void CheckStatus() const;

    int GetStatus() const { return status; } // -1 until there is a reply
    const NyString& GetStatusText() const { return statusText; }
    // Names compare without case. Throws when there is none.
    NyString GetHeader(const NyString& name) const;

    // What the reply announces, else 0.
    std::int64_t GetSize() override { return contentLength; }
    // Throws when the body ends before that size.
    std::size_t Read(void* buffer, std::size_t size) override;

protected:
    virtual void AddReplyHeader(const NyString& name, const NyString& value);

private:
    enum class Method { Get, Post };

    void Prepare(Method newMethod, const NyString& toHost, const NyString& toPath, std::uint16_t toPort);
    void WriteRequest();
    std::optional<NyString> ReadHeaderLine();
    void ReadStatusLine();
    void ReadHeaderFields();
    void FollowRedirect();

    Method method = Method::Get;
    NyString host;
    NyString path;
    std::uint16_t serverPort = 0;
    NyString form; // encoded

    int status = -1;
    NyString statusText;
    std::vector<NyAttribute> replyHeaders;
    int headerBytes = 0;
    std::int64_t contentLength = 0;
    std::int64_t bodyBytes = 0; // read so far
};

// Splits "scheme://host:port/path", of which only the host is needed.
void ParseHTTPAddress(const NyString& address, NyString& host, NyString& path, std::uint16_t& port);
// Percent-encoded UTF-8. A path keeps all printable ASCII, a value only letters and digits.
NyString EscapePath(const NyString& text);
NyString EscapeQueryValue(const NyString& text);
