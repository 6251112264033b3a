/*
 * Builds the replies of a preset server and unpacks the forms sent to it. Offers wraps items in a
 * document, which passes through Deflate and Hex and then becomes the body of a reply in Says.
 */
#pragma once

#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyZLibStream.h"
#include "tests/support/LoopbackServer.h"

// What a server of presets says.
namespace ExchangeReplies {

inline std::string Hex(std::string_view bytes)
{
    NyMemoryStream stream;
    stream.AttachConstant(bytes.data(), bytes.size());
    return stream.ReadAllAsHex(true).ToUTF8String();
}

// The bytes of a hexadecimal field that ends a form.
inline std::string LastFieldOf(const std::string& request)
{
    NyMemoryStream bytes;
    // Hexadecimal digits contain no '=', so the last one marks the start of the field:
    // "a=1&b=4142" gives "AB".
    bytes.WriteFromHex(NyString::FromUTF8(request.substr(request.rfind('=') + 1)));
    bytes.Seek(0);
    return bytes.ReadAll();
}

inline std::string Deflate(std::string_view document)
{
    NyMemoryStream compressed;
    NyZLibStream deflating(compressed, NyZLibStream::Deflate);
    deflating.Write(document.data(), document.size());
    // Writes out what the compressor still holds; without it the document would be cut short.
    deflating.Finish();
    compressed.Seek(0);
    return compressed.ReadAll();
}

inline LoopbackServer::Answer Says(const std::string& body, const std::string& status = "200 OK")
{
    // The empty line ends the headers. No length is sent, so the body lasts until the connection
    // closes.
    return LoopbackServer::Sends("HTTP/1.0 " + status + "\n\n" + body);
}

inline LoopbackServer::Answer Offers(const std::string& items)
{
    return Says(Hex(Deflate("<r from='server'>" + items + "</r>")));
}

} // namespace ExchangeReplies
