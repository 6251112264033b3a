/*
 * Wraps a connection to an X server: its atoms, window properties, client messages and events.
 * Methods that read wait for the reply, and a missing reply becomes an empty result. Events that
 * Sleep or WaitFor reads without using them go into heldEvents, and NextEvent hands these out
 * before it polls for new ones, which keeps their order.
 */
#include "platform/window/xcb/NyXcbConnection.h"

#include <chrono>
#include <cstring>

#include <poll.h>

namespace {

// The formats of properties and messages: how many bits each of their items has.
constexpr std::uint8_t OfBytes = 8;
constexpr std::uint8_t OfNumbers = 32;

} // namespace

NyXcbConnection::NyXcbConnection()
{
    int number = 0;
    connection = xcb_connect(nullptr, &number);
    // Even after a failure xcb_connect gives an object that xcb_disconnect accepts; screenInSetup
    // then stays null.
    if (!IsAlive())
        return;
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
    // Steps on to the screen that the DISPLAY variable names.
    while (number-- > 0)
        xcb_screen_next(&screens);
    // This points into data that XCB owns, valid as long as the connection. The visuals can be
    // reached only from here, not from the copy.
    screenInSetup = screens.data;
    screen = *screenInSetup;
}

bool NyXcbConnection::Has(xcb_extension_t& extension) const
{
    const xcb_query_extension_reply_t* const reply = xcb_get_extension_data(connection, &extension);
    return reply && reply->present;
}

xcb_atom_t NyXcbConnection::Atom(std::string_view name)
{
    if (const auto known = atoms.find(name); known != atoms.end())
        return known->second;
    const auto request =
        xcb_intern_atom(connection, false, static_cast<std::uint16_t>(name.size()), name.data());
    const NyXcbRecord reply(xcb_intern_atom_reply(connection, request, nullptr));
    // A failure is stored as XCB_NONE, so the same name is not asked for again.
    return atoms[std::string(name)] = reply ? reply->atom : XCB_NONE;
}

std::string NyXcbConnection::NameOf(xcb_atom_t atom) const
{
    const NyXcbRecord reply(
        xcb_get_atom_name_reply(connection, xcb_get_atom_name(connection, atom), nullptr));
    if (!reply)
        return {};
    return {xcb_get_atom_name_name(reply.get()), std::size_t{reply->name_len}};
}

NyXcbConnection::Property NyXcbConnection::GetProperty(
    xcb_window_t window, xcb_atom_t property, bool deletes) const
{
    // The length counts units of four bytes. 536870911 of them are 2147483644 bytes, which still
    // fit the int that XCB returns as size.
    constexpr std::uint32_t MostWords = INT32_MAX / 4;
    const auto request = xcb_get_property(connection, deletes, window, property, XCB_ATOM_ANY, 0, MostWords);
    const NyXcbRecord reply(xcb_get_property_reply(connection, request, nullptr));
    if (!reply)
        return {};
    const auto size = static_cast<std::size_t>(xcb_get_property_value_length(reply.get()));
    return {reply->type, {static_cast<const char*>(xcb_get_property_value(reply.get())), size}};
}

std::vector<std::uint32_t> NyXcbConnection::GetNumbers(xcb_window_t window, std::string_view property)
{
    const std::string bytes = GetProperty(window, Atom(property)).bytes;
    // Bytes after the last whole number are dropped: 10 bytes give 2 numbers.
    std::vector<std::uint32_t> numbers(bytes.size() / sizeof(std::uint32_t));
    for (std::size_t i = 0; i < numbers.size(); ++i)
        std::memcpy(&numbers[i], bytes.data() + i * sizeof(std::uint32_t), sizeof(std::uint32_t));
    return numbers;
}

void NyXcbConnection::SetBytes(
    xcb_window_t window, xcb_atom_t property, xcb_atom_t type, std::string_view bytes) const
{
    std::uint8_t mode = XCB_PROP_MODE_REPLACE;
    // Runs once even without bytes, so that the property becomes empty. 600'000 bytes go as
    // 250'000, 250'000 and 100'000, the first replacing the old value and the others appended.
    do {
        const std::string_view piece = bytes.substr(0, LongestData);
        xcb_change_property(connection, mode, window, property, type, OfBytes,
            static_cast<std::uint32_t>(piece.size()), piece.data());
        bytes.remove_prefix(piece.size());
        mode = XCB_PROP_MODE_APPEND;
    } while (!bytes.empty());
}

void NyXcbConnection::SetNumbers(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
    const std::vector<std::uint32_t>& numbers) const
{
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, property, type, OfNumbers,
        static_cast<std::uint32_t>(numbers.size()), numbers.data());
}

xcb_client_message_event_t NyXcbConnection::MakeMessage(
    xcb_window_t window, std::string_view type, std::initializer_list<std::uint32_t> data)
{
    xcb_client_message_event_t message{XCB_CLIENT_MESSAGE, OfNumbers, 0, window, Atom(type), {}};
    // There is room for five numbers, and data must not hold more. Those left out stay 0.
    std::ranges::copy(data, message.data.data32);
    return message;
}

NyXcbEvent NyXcbConnection::NextEvent()
{
    xcb_flush(connection);
    if (heldEvents.empty()) {
        NyXcbEvent event(xcb_poll_for_event(connection));
        isLossKnown = !IsAlive();
        return event;
    }
    NyXcbEvent event = std::move(heldEvents.front());
    heldEvents.pop_front();
    return event;
}

// Every reply and every flush may have read events that the descriptor no longer shows.
void NyXcbConnection::Sleep(int otherDescriptor, int timeout)
{
    xcb_flush(connection);
    if (NyXcbEvent event{xcb_poll_for_queued_event(connection)})
        heldEvents.push_back(std::move(event));
    // A broken connection ends the sleep at once until NextEvent has noticed the loss; after that
    // the sleep lasts as usual.
    if (!heldEvents.empty() || (!IsAlive() && !isLossKnown))
        return;
    // poll skips a negative descriptor.
    const int ownDescriptor = IsAlive() ? xcb_get_file_descriptor(connection) : -1; // else always readable
    pollfd descriptors[] = {{ownDescriptor, POLLIN, 0}, {otherDescriptor, POLLIN, 0}};
    poll(descriptors, std::size(descriptors), timeout);
}

NyXcbEvent NyXcbConnection::WaitFor(
    const std::function<bool(const xcb_generic_event_t&)>& isWanted, int timeout)
{
    using namespace std::chrono;
    const auto end = steady_clock::now() + milliseconds(timeout);
    for (;;) {
        // Requests still in the buffer must leave first, or the awaited answer might never come.
        xcb_flush(connection);
        while (NyXcbEvent event{xcb_poll_for_event(connection)}) {
            if (isWanted(*event))
                return event;
            heldEvents.push_back(std::move(event));
        }
        // Rounded up, so that a remaining 0.4 ms waits 1 ms instead of spinning with a timeout of
        // 0.
        const auto rest = ceil<milliseconds>(end - steady_clock::now()).count();
        if (rest <= 0 || !IsAlive())
            return NyXcbEvent();
        pollfd descriptor{xcb_get_file_descriptor(connection), POLLIN, 0};
        poll(&descriptor, 1, static_cast<int>(rest));
    }
}
