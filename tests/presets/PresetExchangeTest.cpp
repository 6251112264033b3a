/*
 * Runs the preset exchange against a loopback server with one scripted answer for each connection.
 * The first request receives the offers and the second sends own presets that have no mark yet;
 * with nothing to send there is no second one. Run returns the number of added presets or the text
 * of the failure, and keeps the requests for later checks. The tests follow the marks and the time
 * in the file through success, changes made during the exchange, bad replies and late failures.
 */
#include "presets/PresetExchange.h"

#include "tests/presets/PresetsTest.h"
#include "tests/support/ExchangeReplies.h"

using namespace ExchangeReplies;
using namespace std::chrono_literals;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

constexpr char NoAccess[] = "Could not access the preset exchange server.";
// Two presets of this offer can be taken, Three and Seven. The name mine differs from the own Mine
// in case alone, the Unnumbered ones have no index, and so nothing is left for which G would be
// needed.
constexpr char Offer[] = "<preset name='Three' value='3' ExchangeIndex='3'/>"
                         "<Directory Name='F'><preset name='Seven' value='7' ExchangeIndex='7'/></Directory>"
                         "<preset name='mine' value='5' ExchangeIndex='5'/><preset name='Unnumbered'/>"
                         "<Directory Name='G'><Directory Name='H'/><preset name='Unnumbered'/></Directory>";

class Exchange : public PresetsTest {
protected:
    // Members are initialised before the constructor's body runs, so own is ready here although it
    // is declared further down.
    Exchange() { folder.Write(FileName, own); }

    // How many were added, or the failure.
    std::string Run(std::vector<LoopbackServer::Answer> answers, const NyNetworkLimits& limits = {})
    {
        LoopbackServer server(std::move(answers));
        std::string outcome;
        try {
            outcome =
                std::to_string(PresetExchange("Test", server.GetAddress(PresetExchange::Page), limits).Run());
        } catch (const NyException& failure) {
            outcome = failure.message.ToUTF8String();
        }
        // Comes after success and failure alike, so that requests belongs to the latest run.
        requests = server.Finish();
        return outcome;
    }

    static NyString OfRoot(const NyString& attribute)
    {
        NyString value;
        PresetsFile::Get("Test").Read(
            [&](const NyXmlItem& root) { value = root.GetAttribute(attribute, {}); });
        return value;
    }

    const std::string own = "<r><preset name='Mine' value='1'/><preset name='My PRESET' value='2'/></r>";
    std::vector<std::string> requests;
};

} // namespace

TEST_F(Exchange, NewPresetsComeAndOwnOnesGoOnce)
{
    // Saves a preset while the exchange waits for the answer to what it has sent. The reply is in
    // small letters, with a space and a second line after it, and still counts as consent.
    const auto savesMeanwhile = [](int connection) { Append(9), Says("ok \r\nThanks")(connection); };
    EXPECT_EQ(Run({Offers(Offer), savesMeanwhile}), "2");
    // Own presets get the mark 0, even My PRESET, which is not among those sent. The highest index
    // offered is 7, so the new presets and the root get 7 + 1 = 8. Preset 9 was saved after the
    // data had gone out and stays unmarked, so that the next run sends it.
    EXPECT_EQ(DescribeFile(), "Mine=1#0 My PRESET=2#0 9=9 Three=3#8 F(Seven=7#8)");
    EXPECT_EQ(OfRoot("ExchangeIndex"), "8");
    // Has to stop the test on failure, as the lines below index into the requests.
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_THAT(requests[0], testing::StartsWith("POST /nyonlinepresetexchange.php "));
    EXPECT_THAT(requests[0], EndsWith("\r\n\r\nid=Test&cmd=receive"));
    EXPECT_THAT(requests[1], HasSubstr("\r\n\r\nid=Test&cmd=send&data=78DA"));
    NyXmlItem sent;
    Load(sent, LastFieldOf(requests[1]));
    EXPECT_EQ(Describe(sent), "Mine=1 F()");

    // The root says 8 by now, so index 7 is old and index 8 is new; the preset added gets 8 + 1 =
    // 9. This offer is sent in hex digits without compression, which is read as well.
    const std::string plainOffer =
        "<r><preset name='Old' ExchangeIndex='7'/><preset name='New' value='8' ExchangeIndex='8'/></r>";
    EXPECT_EQ(Run({Says(Hex(plainOffer)), Says("OK")}), "1");
    Load(sent, LastFieldOf(requests.at(1)));
    EXPECT_EQ(Describe(sent), "9=9 F()");

    EXPECT_EQ(Run({Offers("")}), "0") << "there is nothing left to send";
    EXPECT_EQ(DescribeFile(), "Mine=1#0 My PRESET=2#0 9=9#0 Three=3#8 F(Seven=7#8) New=8#9");
    // An offer without any index counts as 0, which gives 0 + 1 = 1 even though higher marks are
    // in the file.
    EXPECT_EQ(OfRoot("ExchangeIndex"), "1") << "the server has started anew";
}

TEST_F(Exchange, OnlyWhatWasSentIsMarked)
{
    const std::string last = "<Directory Name='F'><preset name='D' value='4'/></Directory></r>";
    folder.Write(FileName,
        "<r><preset name='A' value='1'/><preset name='B' value='2'/><preset name='C' value='3'/>" + last);
    // Between the sending and the answer A is deleted, N appears and C changes from 3 to 6.
    // Marking has to compare with what was sent, so B and D alone get the mark; one on C would
    // keep its new value from being sent.
    const auto changesMeanwhile = [&](int connection) {
        folder.Write(FileName,
            "<r><preset name='N' value='5'/><preset name='B' value='2'/><preset name='C' value='6'/>" + last);
        Says("OK")(connection);
    };
    EXPECT_EQ(Run({Offers(""), changesMeanwhile}), "0");
    EXPECT_EQ(DescribeFile(), "N=5 B=2#0 C=6 F(D=4#0)");
}

TEST_F(Exchange, OfABadReplyOnlyItsTimeIsKept)
{
    const std::string whole = "<r>" + std::string(Offer) + "</r>";
    const std::string compressed = Hex(Deflate(whole));
    // 33 MiB when unpacked but far less than the 4 MiB allowed for receiving, so the unpacking
    // itself needs a limit.
    const std::string bomb = Hex(Deflate("<r a='1'>" + std::string(33 << 20, 'a') + "</r>"));
    const auto repeat = [](const std::string& text, int count) {
        std::string all;
        while (count-- > 0)
            all += text;
        return all;
    };
    // Each row is the reply to the first request. Some hold presets that could be read, such as
    // half, which breaks off before mine with Three and F complete; still nothing of them may be
    // taken.
    const std::pair<const char*, LoopbackServer::Answer> cases[] = {
        {"an error", Says(compressed, "500 Sorry")},
        {"nothing", Says("")},
        {"an empty document", Says(Hex("<r/>"))},
        {"rubbish", Says("<html>Log in first</html>")},
        {"half", Says(Hex(whole.substr(0, whole.find("<preset name='mine'"))))},
        {"half, compressed", Says(compressed.substr(0, compressed.size() * 3 / 4))},
        {"a bomb", Says(bomb)},
        {"a bomb in a preset",
            Offers("<preset name='B' compressed='1' ExchangeIndex='1'>" + bomb + "</preset>")},
        {"too many elements", Offers(repeat("<a/>", 600'000))},
        {"too many attributes", Offers("<preset name='A'" + repeat(" a=''", 700'000) + "/>")},
        {"too many presets", Offers(repeat("<preset name='A'/>", 60'000))},
        {"too many folders", Offers(repeat("<Directory Name='F'/>", 12'000))},
        {"too long a name", Offers("<preset name='" + std::string(2000, 'a') + "'/>")},
        {"too deep", Offers(repeat("<Directory Name='F'>", 2000) + repeat("</Directory>", 2000))},
        {"no end", LoopbackServer::Repeats("HTTP/1.0 200 OK\n\n", std::string(65536, '0'), 0ms)},
    };
    // Writes the file anew each time, because the failure before has left its time there and the
    // last check would pass without a new one. The time is what IsDue looks at, so a bad reply
    // also delays the next attempt.
    const auto expectOnlyTheTime = [&](const LoopbackServer::Answer& answer, const NyNetworkLimits& limits) {
        folder.Write(FileName, own);
        EXPECT_EQ(Run({answer}, limits), NoAccess);
        EXPECT_EQ(DescribeFile(), "Mine=1 My PRESET=2");
        EXPECT_EQ(OfRoot("ExchangeIndex"), "");
        EXPECT_NE(OfRoot("LastOnlineExchange"), "");
    };
    for (const auto& [what, answer] : cases) {
        SCOPED_TRACE(what);
        // The endless reply comes without pauses, so it is the 4 MiB that end it.
        expectOnlyTheTime(answer, {.receivedBytes = 4 << 20});
    }
    // A silent server is stopped by the limit on silence, one that keeps sending a little by the
    // limit on the whole request.
    expectOnlyTheTime(LoopbackServer::KeepsSilent, {.silence = 20ms});
    expectOnlyTheTime(LoopbackServer::Repeats("HTTP/1.0 200 OK\n\n", "3", 2ms), {.request = 50ms});
}

TEST_F(Exchange, ALaterFailureLeavesTheFileUntouched)
{
    // Here the first reply can be read and the failure comes later, from an item in it or from the
    // answer to the sending. Then not even the time is written. Not OK contains the word OK, so it
    // is not enough to search the answer for it.
    const std::pair<std::vector<LoopbackServer::Answer>, const char*> cases[] = {
        {{Offers(Offer + std::string("<preset ExchangeIndex='9'/>"))}, NoAccess},
        {{Offers("<Directory Name='F'><Directory/></Directory>")},
            "Could not find required attribute (Name)."},
        {{Offers(Offer), Says("Not OK")}, NoAccess},
        {{Offers(Offer), Says("")}, NoAccess},
        {{Offers(Offer), Says("OK", "404 Not Found")}, NoAccess},
    };
    for (const auto& [answers, failure] : cases) {
        EXPECT_EQ(Run(answers), failure);
        EXPECT_EQ(folder.Read(FileName), own);
    }
}

TEST(ExchangeInterval, HasToBeExceeded)
{
    NyXmlItem root;
    const auto isDueAt = [&](const NyString& now) {
        return PresetExchange::IsDue(root, 7, NyDateTime::Parse(now));
    };
    EXPECT_TRUE(isDueAt("2024-03-04 10:00:00"));
    // From 26 February it is 3 days to the 29th and 4 more to 4 March, exactly the 7 days asked
    // for, which is not yet enough. One second more is.
    root.SetAttribute("LastOnlineExchange", "2024-02-26 10:00:00");
    EXPECT_FALSE(isDueAt("2024-03-04 10:00:00"));
    EXPECT_TRUE(isDueAt("2024-03-04 10:00:01"));
}
