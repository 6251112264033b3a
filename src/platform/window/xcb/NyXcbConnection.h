#pragma once

#include "platform/window/NyDisplay.h"

#include <deque>
#include <functional>
#include <map>
#include <string_view>

#include <xcb/xcb.h>

// A reply or an event: XCB allocates it, and whoever gets it frees it. Null after an error.
template <class Record>
class NyXcbRecord : public std::unique_ptr<Record, void (*)(void*)> {
public:
    explicit NyXcbRecord(Record* record = nullptr)
        : std::unique_ptr<Record, void (*)(void*)>(record, std::free)
    {
    }
};
using NyXcbEvent = NyXcbRecord<xcb_generic_event_t>;

// The connection to an X server, with its atoms, properties and raw events. When it is broken, or never was
// made, requests do nothing and have no reply.
class NyXcbConnection {
public:
    struct Property {
        xcb_atom_t type = XCB_NONE;
        std::string bytes;
    };
    // No request is longer: every server takes these.
    static constexpr std::size_t LongestData = 250'000;

    NyXcbConnection();
    NyXcbConnection(const NyXcbConnection&) = delete;
    NyXcbConnection& operator=(const NyXcbConnection&) = delete;
    ~NyXcbConnection() { xcb_disconnect(connection); }

    operator xcb_connection_t*() const { return connection; }
    bool IsAlive() const { return xcb_connection_has_error(connection) == 0; }
    // A request of an extension that is not there would break the connection.
    bool Has(xcb_extension_t& extension) const;
    xcb_atom_t Atom(std::string_view name);
    std::string NameOf(xcb_atom_t atom) const;

    Property GetProperty(xcb_window_t window, xcb_atom_t property, bool deletes = false) const;
    std::vector<std::uint32_t> GetNumbers(xcb_window_t window, std::string_view property);
    void SetBytes(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, std::string_view bytes) const;
    void SetNumbers(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
        const std::vector<std::uint32_t>& numbers) const;

    // Without a mask it goes to the program that has made the window.
    template <class Event>
    void Send(xcb_window_t window, const Event& event, std::uint32_t mask = XCB_EVENT_MASK_NO_EVENT) const
    {
        char bytes[32] = {}; // every event is sent with so many
        std::copy_n(reinterpret_cast<const char*>(&event), sizeof event, bytes);
        xcb_send_event(connection, false, window, mask, bytes);
    }
    xcb_client_message_event_t MakeMessage(
        xcb_window_t window, std::string_view type, std::initializer_list<std::uint32_t> data);

    // Null when none waits.
    NyXcbEvent NextEvent();
    // Until an event waits, the other descriptor is readable or the time is over.
    void Sleep(int otherDescriptor, int timeout);
    // The first new event that is wanted, or null after the time. The others stay for NextEvent.
    NyXcbEvent WaitFor(const std::function<bool(const xcb_generic_event_t&)>& isWanted, int timeout);

    static int TypeOf(const xcb_generic_event_t& event) { return event.response_type & ~SentMark; }
    static bool IsSent(const xcb_generic_event_t& event) { return event.response_type & SentMark; }

    xcb_screen_t screen{};
    const xcb_screen_t* screenInSetup = nullptr; // followed by its visuals

private:
    static constexpr int SentMark = 0x80;

    xcb_connection_t* connection = nullptr;
    std::map<std::string, xcb_atom_t, std::less<>> atoms;
    std::deque<NyXcbEvent> heldEvents;
    bool isLossKnown = false;
};

template <class Event>
const Event& As(const xcb_generic_event_t& event)
{
    return reinterpret_cast<const Event&>(event);
}
