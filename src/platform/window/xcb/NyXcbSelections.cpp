/*
 * Exchanges the clipboard and dragged files through X selections: the owner of a selection
 * converts its data on request, and the asker reads the result from a property of its own window.
 * One hidden window, made at first use, acts for this program as owner and as asker. Copied bytes
 * stay here, and Serve hands them out while other programs ask. GetClipboard and Drop both fetch
 * foreign data through Read, which waits for the owner. FollowDrag remembers the source and the
 * position from earlier messages, since the drop relies on them.
 */
#include "platform/window/xcb/NyXcbSelections.h"

#include <charconv>
#include <ranges>
#include <utility>

namespace {

constexpr int AnswerTime = 1000;
constexpr std::size_t MostBytes = 256 << 20; // an owner may never stop sending
constexpr std::uint32_t DragVersion = 5;
constexpr std::string_view FileList = "text/uri-list";

std::string WithoutEscapes(std::string_view text)
{
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char* const digits = text.data() + i + 1;
        unsigned char byte = 0;
        // Both digits must be there and be hexadecimal: "%20" becomes a blank and skips two more
        // characters, while "%4z" and a "%" at the end stay as they are.
        const bool isEscape = text[i] == '%' && i + 2 < text.size()
            && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        bytes += isEscape ? static_cast<char>(byte) : text[i];
        i += isEscape ? 2 : 0;
    }
    return bytes;
}

// Each line is "file:///path", with or without a host's name or the first two slashes.
std::vector<std::string> ParseFileList(std::string_view list)
{
    constexpr std::string_view Scheme = "file:";
    std::vector<std::string> paths;
    for (const auto line : std::views::split(list, '\n')) {
        std::string_view address(line.begin(), line.end());
        // Lines end in "\r\n", so the "\r" is still there after the split. The length of 2 is
        // needed because the set itself contains a zero byte.
        address = address.substr(0, address.find_first_of(std::string_view("\r\0", 2)));
        if (!address.starts_with(Scheme))
            continue;
        address.remove_prefix(Scheme.size());
        // Drops the host: "//host/a" and "///a" both become "/a". With no further slash nothing is
        // left, and the check below rejects the line.
        if (address.starts_with("//"))
            address.remove_prefix(std::min(address.find('/', 2), address.size()));
        std::string path = WithoutEscapes(address);
        // An escape "%00" turns into a zero byte, at which a C string would end too early.
        if (path.starts_with('/') && path.find('\0') == std::string::npos)
            paths.push_back(std::move(path));
    }
    return paths;
}

} // namespace

xcb_window_t NyXcbSelections::Mailbox()
{
    if (mailbox == XCB_NONE) {
        // ReadPieces waits for changes of this window's properties, which the server reports only
        // if they are asked for.
        const std::uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        mailbox = xcb_generate_id(server);
        xcb_create_window(server, 0, mailbox, server.screen.root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
            XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    }
    return mailbox;
}

bool NyXcbSelections::PutClipboard(const std::string& format, std::string bytes)
{
    // Format and bytes are in place before the ownership changes, as requests can arrive from then
    // on.
    ownFormat = server.Atom(format);
    ownBytes = std::move(bytes);
    xcb_set_selection_owner(server, Mailbox(), server.Atom("CLIPBOARD"), XCB_CURRENT_TIME);
    // Taking a selection has no reply of its own, so success shows only by asking who owns it.
    return OwnsClipboard();
}

bool NyXcbSelections::OwnsClipboard()
{
    const auto request = xcb_get_selection_owner(server, server.Atom("CLIPBOARD"));
    const NyXcbRecord reply(xcb_get_selection_owner_reply(server, request, nullptr));
    return reply && reply->owner == Mailbox();
}

// We may have copied again since the server sent this, so it is asked who owns the clipboard now.
void NyXcbSelections::LoseClipboard()
{
    if (!OwnsClipboard())
        std::string().swap(ownBytes);
}

std::optional<std::string> NyXcbSelections::GetClipboard(const std::string& format)
{
    // Our own bytes are returned directly. Through the server, this call would wait for an answer
    // that this program itself has to give.
    if (OwnsClipboard())
        return server.Atom(format) == ownFormat ? std::optional(ownBytes) : std::nullopt;
    return Read(server.Atom("CLIPBOARD"), server.Atom(format), XCB_CURRENT_TIME);
}

void NyXcbSelections::Serve(const xcb_selection_request_event_t& request)
{
    const xcb_atom_t formats = server.Atom("TARGETS");
    // Old clients name no property; by convention the target's name then serves as one.
    xcb_atom_t property = request.property != XCB_NONE ? request.property : request.target;
    if (request.target == formats)
        server.SetNumbers(request.requestor, property, XCB_ATOM_ATOM, {formats, ownFormat});
    else if (request.target == ownFormat)
        server.SetBytes(request.requestor, property, ownFormat, ownBytes);
    else
        property = XCB_NONE;
    // Sent in every case, so that the asker does not wait in vain. A property of none means that
    // the format was refused.
    server.Send(request.requestor,
        xcb_selection_notify_event_t{XCB_SELECTION_NOTIFY, 0, 0, request.time, request.requestor,
            request.selection, request.target, property});
}

std::optional<std::string> NyXcbSelections::Read(
    xcb_atom_t selection, xcb_atom_t format, xcb_timestamp_t time)
{
    const xcb_atom_t property = server.Atom("NY_SELECTION");
    xcb_convert_selection(server, Mailbox(), selection, format, property, time);
    const NyXcbEvent answer = server.WaitFor(
        [&](const xcb_generic_event_t& event) {
            // The cast only binds a reference; its fields are read after the type has been
            // checked.
            const auto& notice = As<xcb_selection_notify_event_t>(event);
            return NyXcbConnection::TypeOf(event) == XCB_SELECTION_NOTIFY && notice.selection == selection
                && notice.target == format;
        },
        AnswerTime);
    // Silence until the time is up and a refusal by the owner look the same to the caller.
    if (!answer || As<xcb_selection_notify_event_t>(*answer).property == XCB_NONE)
        return std::nullopt;

    NyXcbConnection::Property content = server.GetProperty(mailbox, property, true);
    // Such a property holds no data but announces a transfer in pieces, which starts once it has
    // been deleted.
    if (content.type == server.Atom("INCR"))
        return ReadPieces(property);
    return content.type == XCB_NONE ? std::nullopt : std::optional(std::move(content.bytes));
}

// The owner writes the next piece when the last one was deleted, and an empty one at the end.
std::optional<std::string> NyXcbSelections::ReadPieces(xcb_atom_t property)
{
    const auto isNextPiece = [&](const xcb_generic_event_t& event) {
        const auto& change = As<xcb_property_notify_event_t>(event);
        // Deletions are reported as well, among them those caused by reading, so only new values
        // count.
        return NyXcbConnection::TypeOf(event) == XCB_PROPERTY_NOTIFY && change.atom == property
            && change.state == XCB_PROPERTY_NEW_VALUE;
    };
    std::string bytes;
    // The limit is checked before each piece, so the last one may go beyond it. Past the limit, or
    // when a piece does not come in time, all that was gathered is dropped.
    while (bytes.size() <= MostBytes && server.WaitFor(isNextPiece, AnswerTime)) {
        const NyXcbConnection::Property piece = server.GetProperty(mailbox, property, true);
        // Only a property that exists and is empty ends the transfer. One without a type is just
        // absent, as when a late notice speaks of a value that was read before.
        if (piece.type != XCB_NONE && piece.bytes.empty())
            return bytes;
        bytes += piece.bytes;
    }
    return std::nullopt;
}

void NyXcbSelections::AcceptFiles(xcb_window_t window, bool accepts)
{
    // Programs that drag look for this property on a window to learn whether it takes drops, and
    // by which version of the protocol.
    if (accepts)
        server.SetNumbers(window, server.Atom("XdndAware"), XCB_ATOM_ATOM, {DragVersion});
    else
        xcb_delete_property(server, window, server.Atom("XdndAware"));
}

std::optional<NyDisplayEvent> NyXcbSelections::FollowDrag(const xcb_client_message_event_t& message)
{
    const std::uint32_t* const data = message.data.data32;
    const xcb_window_t source = data[0];
    if (message.type == server.Atom("XdndEnter")) {
        dragSource = OffersFiles(message) ? source : XCB_NONE;
    } else if (message.type == server.Atom("XdndPosition")) {
        // Both coordinates share a number, x in the upper half. The casts keep the sign:
        // 0x0064FFF6 is x 100 and y -10.
        dragPosition = {static_cast<std::int16_t>(data[2] >> 16), static_cast<std::int16_t>(data[2])};
        const bool accepts = source == dragSource;
        const xcb_atom_t action = accepts ? server.Atom("XdndActionCopy") : XCB_NONE;
        // The source expects an answer to each position, also when the files are not wanted.
        server.Send(
            source, server.MakeMessage(source, "XdndStatus", {message.window, accepts, 0, 0, action}));
    } else if (message.type == server.Atom("XdndDrop")) {
        return Drop(message);
    }
    return std::nullopt;
}

// The message has room for three formats; a longer list is a property.
bool NyXcbSelections::OffersFiles(const xcb_client_message_event_t& enter)
{
    const std::uint32_t* const data = enter.data.data32;
    const bool hasList = data[1] & 1;
    const auto formats =
        hasList ? server.GetNumbers(data[0], "XdndTypeList") : std::vector(data + 2, data + 5);
    return std::ranges::count(formats, server.Atom(FileList)) > 0;
}

std::optional<NyDisplayEvent> NyXcbSelections::Drop(const xcb_client_message_event_t& message)
{
    const xcb_window_t source = message.data.data32[0];
    const xcb_timestamp_t time = message.data.data32[2];
    NyDisplayEvent event{.kind = NyDisplayEvent::Kind::FilesDropped, .window = message.window};
    event.pointer.position = dragPosition;
    // The drag is forgotten before the wait for its data, so it cannot be dropped twice. A failed
    // read gives an empty list and thus no paths.
    if (std::exchange(dragSource, XCB_NONE) == source)
        event.paths =
            ParseFileList(Read(server.Atom("XdndSelection"), server.Atom(FileList), time).value_or(""));

    const bool isTaken = !event.paths.empty();
    const xcb_atom_t action = isTaken ? server.Atom("XdndActionCopy") : XCB_NONE;
    // Sent after the reading, because the source may let go of its data once it hears this. A drop
    // that was not taken is answered too.
    server.Send(source, server.MakeMessage(source, "XdndFinished", {message.window, isTaken, action}));
    return isTaken ? std::optional(std::move(event)) : std::nullopt;
}
