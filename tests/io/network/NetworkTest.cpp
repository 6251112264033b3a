/*
 * HTTP requests, bare sockets and submitted notes are run against small servers on this machine
 * that give scripted answers. A test hands the answers to a Server, lets the client talk to its
 * port and takes the received requests from Finish to compare them as text. Failures are compared
 * by their message through FailureOf. The last tests cancel a client while it is still waiting,
 * for a reply or for the address of a name.
 */
#include "core/NyDateTime.h"
#include "core/threads/NyCancellation.h"
#include "io/network/NyHTTPStream.h"
#include "io/network/NySubmission.h"
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/ScopedVariable.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <sys/stat.h>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::EndsWith;
using testing::StartsWith;
using Server = LoopbackServer;

namespace {

const std::string Accepted = "HTTP/1.1 200 OK\r\n\r\n";

// The C library's resolver threads are unknown to the thread sanitiser, which does not survive them.
#ifdef __SANITIZE_THREAD__
constexpr bool MayLookUpNames = false;
#else
constexpr bool MayLookUpNames = true;
#endif

std::string FailureOf(const std::function<void()>& action)
{
    // Only a NyException is turned into text; if the action ends normally the word none makes a
    // comparison with a message fail.
    try {
        action();
    } catch (const NyException& failure) {
        return failure.message.ToUTF8String();
    }
    return "none";
}

Server::Answer Redirects(const std::string& location)
{
    // The header name is in lower case on purpose of the comparison: the client has to find it
    // whatever its case.
    return Server::Sends("HTTP/1.1 302 Found\r\nlocation: " + location + "\r\n\r\n");
}

auto CountDescriptors()
{
    // Listing the folder opens a descriptor too. It is in both counts that are compared, so it
    // cancels out.
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
}

} // namespace

TEST(HTTP, RequestsByteForByte)
{
    // The first reply has spare spaces around its status text, a header name in mixed case and a
    // value with a colon of its own. Its body has exactly the 5 bytes that it announces. The
    // second ends its lines without carriage returns and gives no length.
    Server server({Server::Sends("HTTP/1.1 200  Fine \r\ncontent-LENGTH: 5\r\nX: a:b\r\n\r\nOK\n7."),
        Server::Sends("HTTP/1.0 404 Not Found\n\ngone")});
    const std::string ending =
        "Host: 127.0.0.1:" + std::to_string(server.port) + "\r\nConnection: Close\r\n\r\n";

    NyHTTPStream stream;
    stream.Open("127.0.0.1", "/x.php", {{"name", "x y"}, {"text", u"ü&Ж"}}, server.port);
    EXPECT_TRUE(stream.SendRequest());
    EXPECT_EQ(stream.GetStatusText(), "Fine");
    EXPECT_EQ(stream.GetSize(), 5);
    EXPECT_EQ(stream.GetHeader("x"), "a:b");
    EXPECT_EQ(stream.ReadRequiredLine(), "OK");
    EXPECT_EQ(stream.ReadAll(), "7.");

    stream.OpenGet("127.0.0.1", u"/a b/Ж", {{"product", "A B"}, {"cmd", "x"}}, server.port);
    EXPECT_FALSE(stream.SendRequest());
    EXPECT_EQ(stream.GetStatus(), 404);
    // The stream is used for a second request, and the header X of the first reply must be gone.
    EXPECT_EQ(FailureOf([&] { stream.GetHeader("x"); }), "Requested HTTP header not found.");
    EXPECT_EQ(stream.ReadAll(), "gone");

    // The form is encoded as UTF-8 before its bytes are escaped, and the length counts the escaped
    // text: 10 for the name, 1 for the ampersand and 20 for the text make 31. A GET carries the
    // same kind of pairs in its address and has no body.
    EXPECT_THAT(server.Finish(),
        ElementsAre("POST /x.php HTTP/1.0\r\n"
                    "Content-Type: application/x-www-form-urlencoded\r\n"
                    "Content-Length: 31\r\n"
                + ending + "name=x%20y&text=%C3%BC%26%D0%96",
            "GET /a%20b/%D0%96?product=A%20B&cmd=x HTTP/1.0\r\n" + ending));
}

TEST(HTTP, OneRedirectIsFollowedWithTheSameForm)
{
    // A relative location replaces what follows the last slash of the path. The slash in ?a=/b
    // does not count as one, and ../../c from /a/ stops at the root and gives /c.
    const struct {
        NyString from;
        std::string location, to;
    } cases[] = {
        {"/old/index.php", "/new/page.php", "/new/page.php"},
        {"/old/index.php?a=/b", "other.php", "/old/other.php"},
        {"/index.php", "other.php", "/other.php"},
        {"/a/b/index.php", "../c", "/a/c"},
        {"/a/index.php", "../../c", "/c"},
    };
    const auto descriptors = CountDescriptors();
    for (const auto& [from, location, to] : cases) {
        // The second answer redirects again. It must not be followed, so SendRequest returns false
        // and the request at index 1 is the last one.
        Server server({Redirects(location), Redirects("/never")});
        NyHTTPStream stream;
        stream.Open("127.0.0.1", from, {{"a", "1"}}, server.port);
        EXPECT_FALSE(stream.SendRequest());
        EXPECT_THAT(server.Finish().at(1), AllOf(StartsWith("POST " + to + " "), EndsWith("\r\n\r\na=1")));
    }
    // Each round has destroyed its stream and server by now, so a descriptor left open after a
    // redirect would show here.
    EXPECT_EQ(CountDescriptors(), descriptors);

    // This server has to exist first, because its port goes into the answer of the other.
    Server second({Server::Sends(Accepted)});
    const std::string name = MayLookUpNames ? "localhost:" : "127.0.0.1:";
    Server first({Redirects("HTTP://" + name + std::to_string(second.port))});
    NyHTTPStream stream;
    stream.OpenGet("127.0.0.1", "/a", {{"lost", "1"}}, first.port);
    EXPECT_TRUE(stream.SendRequest());
    // The new address has no path, so / is asked for, and the pairs of the first GET are not taken
    // along.
    EXPECT_THAT(second.Finish().at(0), StartsWith("GET / HTTP/1.0\r\nHost: " + name));
}

TEST(HTTP, Addresses)
{
    const auto parse = [](const NyString& address) {
        NyString host;
        NyString path;
        // Starting from 1 shows that the default of 80 is really written by the call.
        std::uint16_t port = 1;
        ParseHTTPAddress(address, host, path, port);
        return FormatText("{0} {1} {2}", host, port, path);
    };
    EXPECT_EQ(parse("example:8080/a"), "example 8080 /a");
    EXPECT_EQ(parse("example:abc"), "example 80 /");
    // A colon after the first slash belongs to the path and does not start a port.
    EXPECT_EQ(parse("http://example/a:1?b"), "example 80 /a:1?b");
}

TEST(Sockets, APeerThatHasGoneRaisesNoSignal)
{
    Server server({Server::Sends("abcd")});
    NyTCPClient client;
    char bytes[10];
    EXPECT_EQ(
        FailureOf([&] { client.Read(bytes, 1); }), "The network socket stream has not been initialized.");
    client.ConnectTo(server.port, "127.0.0.1");
    client.WriteText("\r\n\r\n");
    EXPECT_EQ(client.Read(bytes, sizeof bytes), 4u);
    // A count of 0 marks the end that the server has set, not a failure.
    EXPECT_EQ(client.Read(bytes, sizeof bytes), 0u);
    server.Finish();
    // The system may still accept a write after the peer has closed, so one write need not fail.
    // The loop ends only by the exception; a SIGPIPE would by default end the whole test program
    // instead.
    const auto writeOn = [&] {
        while (true)
            client.WriteText("x");
    };
    EXPECT_EQ(FailureOf(writeOn), "All data were not sent before target disconnected.");

    client.CreateSocket();
    // The message names the host and port of the earlier ConnectTo, so the client has to keep them
    // for the new socket.
    EXPECT_EQ(FailureOf([&] { client.Connect(0); }),
        "Could not connect to a TCP server (host 127.0.0.1, port " + std::to_string(server.port)
            + ", code -1).");
}

TEST(Submission, NotesAndPresetsCarryTheirProof)
{
    Server server({Server::Sends(Accepted), Server::Sends(Accepted)});
    NySubmission submission{
        .address = server.GetAddress("/page"), .subject = "b", .token = "a", .text = "Hi!"};
    SubmitNote(submission);

    NyXmlItem preset("P");
    // The empty name and website must leave no line in the text, where only the e-mail and the
    // notes appear. The new text also replaces the Hi! of the first note.
    submission.AttachPreset(preset, "p.xml", {.name = {}, .email = u"č", .website = {}, .notes = "n"});
    SubmitNote(submission);

    NyMemoryStream document;
    // The attachment is expected as the hexadecimal digits of just this document, so the layout
    // has to be the one that AttachPreset uses.
    preset.WriteDocument(document, NyXmlLayout::Indented);
    // The digests are those of "ab" and "abc".
    EXPECT_THAT(server.Finish(),
        ElementsAre(EndsWith("\r\n\r\nemail=&text=Hi%21&subject=b&hash=187EF4436122D1CC2F40DC2B92F0EBA0"),
            EndsWith("\r\n\r\n"
                     "email=%C4%8D&text=TESTING%20PRESET%0AE%2Dmail%3A%20%C4%8D%0ANotes%3A%20n%0A&subject=b"
                     "&hash=900150983CD24FB0D6963F7D28E17F72&attachementname=p%2Exml&attachementhex="
                + document.ReadAllAsHex(true).ToUTF8String())));

    // The expected number follows the current UTC year: in 2030 it would be -2030. As a signed
    // 32-bit number the argument is -1.
    EXPECT_EQ(MakeSubmissionCheck(0xFFFFFFFF), NyString::FromInt64(-NyDateTime::NowUtc().date.year));
}

TEST(Submission, NoBadServerPassesForAGoodOne)
{
    // A good status is not enough, as any text in the body is taken as the reason for a refusal.
    // The {0} has to come through unchanged, so the reply must not be used as a format. The server
    // that repeats x every 10 ms never falls silent for long, and only the limit on the whole
    // request stops it.
    const std::pair<Server::Answer, std::string> cases[] = {
        {Server::Sends(Accepted + "Wrong {0}"), "Wrong {0}"},
        {Server::Sends("HTTP/1.1 500 Broken\r\n\r\n"), "The server has answered \"500 Broken\"."},
        {Server::Sends("HTTP/1.1 302 Found\r\n\r\n"), "Requested HTTP header not found."},
        {Server::Sends("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n"),
            "The reply of the server is incomplete."},
        {Server::Sends("HTTP/1.1 200 OK\r\nA: b\r\n"), "NyHTTPStream reading HTTP reply header."},
        {Server::Sends("HTTP/1.1 200 OK\r\nA\r\n\r\n"), "NyHTTPStream invalid HTTP reply header line."},
        {Server::Sends("\xFF\xFErubbish"), "Invalid HTTP reply header line."},
        {Server::Sends(""), "Invalid HTTP reply header."},
        {Server::Repeats(Accepted, std::string(4096, 'x'), 0ms), "The reply of the server is too long."},
        {Server::Repeats("HTTP/1.1 200 ", "x", 10ms), "The server did not answer in time."},
    };
    for (const auto& [answer, failure] : cases) {
        Server server({answer});
        EXPECT_EQ(FailureOf([&] {
            SubmitNote({server.GetAddress("/"), "s", "t"}, {.request = 1s});
        }),
            failure);
    }
    // Here the limit on silence has to end the wait, as the server sends nothing at all.
    Server silent({Server::KeepsSilent});
    EXPECT_EQ(FailureOf([&] {
        SubmitNote({silent.GetAddress("/"), "s", "t"}, {.silence = 20ms});
    }),
        "The server did not answer in time.");
    EXPECT_EQ(FailureOf([] { SubmitNote({}); }), "No server has been configured.");
}

TEST(Cancellation, EndsTheWaitForAServer)
{
    // Declared before the server whose answer refers to it, so it is destroyed after it.
    NyCancellation cancellation;
    Server server({[&](int connection) {
        // The pause gives the client time to send its request and start waiting before the
        // cancellation comes.
        std::this_thread::sleep_for(20ms);
        cancellation.Cancel();
        Server::KeepsSilent(connection);
    }});
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(FailureOf([&] {
        SubmitNote({server.GetAddress("/"), "s", "t"}, {.cancellation = &cancellation});
    }),
        "The connection has been cancelled.");
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);
}

TEST(Cancellation, EndsTheWaitForAName)
{
    if (!MayLookUpNames)
        GTEST_SKIP();
    // The resolver reads its aliases before it asks anybody, and stays stuck in a pipe without a writer.
    const TemporaryFolder folder;
    const std::string pipe = folder / "aliases";
    // Without the pipe the lookup would not get stuck, and the rest would prove nothing.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const ScopedVariable aliases("HOSTALIASES", pipe);

    // The limit on connecting has to cover the lookup of the name as well.
    NyTCPClient impatient({.connecting = 50ms});
    EXPECT_EQ(
        FailureOf([&] { impatient.ConnectTo(80, "stuck"); }), "Could not resolve network name \"stuck\".");

    NyCancellation cancellation;
    // The thread is joined when the test ends, before the cancellation that it uses is destroyed.
    const std::jthread user([&] {
        std::this_thread::sleep_for(50ms);
        cancellation.Cancel();
    });
    NyTCPClient client({.cancellation = &cancellation});
    EXPECT_EQ(FailureOf([&] { client.ConnectTo(80, "stuck"); }), "The connection has been cancelled.");
}
