#pragma once

#include "platform/window/xcb/NyXcbConnection.h"

// The two ways in which programs hand bytes to each other: the clipboard, and files that are dragged.
class NyXcbSelections {
public:
    explicit NyXcbSelections(NyXcbConnection& connection)
        : server(connection)
    {
    }

    bool PutClipboard(const std::string& format, std::string bytes);
    std::optional<std::string> GetClipboard(const std::string& format);
    void Serve(const xcb_selection_request_event_t& request);
    void LoseClipboard();

    void AcceptFiles(xcb_window_t window, bool accepts);
    // Answers the program that drags. The message of the drop gives an event.
    std::optional<NyDisplayEvent> FollowDrag(const xcb_client_message_event_t& message);

private:
    xcb_window_t Mailbox();
    bool OwnsClipboard();
    std::optional<std::string> Read(xcb_atom_t selection, xcb_atom_t format, xcb_timestamp_t time);
    std::optional<std::string> ReadPieces(xcb_atom_t property);
    bool OffersFiles(const xcb_client_message_event_t& enter);
    std::optional<NyDisplayEvent> Drop(const xcb_client_message_event_t& message);

    NyXcbConnection& server;
    xcb_window_t mailbox = XCB_NONE; // never shown
    xcb_atom_t ownFormat = XCB_NONE;
    std::string ownBytes;
    xcb_window_t dragSource = XCB_NONE; // while it has files to give
    NyWindowPoint dragPosition;
};
