#pragma once

#include "platform/window/NyDesktop.h"
#include "platform/window/NySystemWindow.h"

#include <bitset>

// Turns a server's pointer and key events into messages, and decides who gets them.
class NyInputRules {
public:
    explicit NyInputRules(NyDesktop& ofDesktop)
        : desktop(ofDesktop)
    {
    }

    // Adds to its position the warps that came after it. Every event passes here first, in their order.
    void ShiftByWarps(NyDisplayEvent& event);
    void Handle(NySystemWindow& window, const NyDisplayEvent& event);
    // A press that has activated its window in the turn before. False without one.
    bool DeliverHeldPress();

    NyPointerState Pointer();
    void ForgetPointer() { pointer.reset(); }
    bool Warp(NyWindowPoint position);

    void SetCapture(NySystemWindow& window, bool captures);
    void LoseCapture();
    bool IsCapturedBy(const NySystemWindow& window) const { return capture == &window; }
    // When the connection goes.
    void Reset();

private:
    struct Shift {
        std::uint32_t request;
        NyWindowPoint distance;
    };

    void Press(NySystemWindow& window, const NyDisplayEvent& event);
    void DeliverPress(NySystemWindow& window, const NyDisplayEvent& event);
    bool IsBesidePopups(NySystemWindow& window, const NyDisplayEvent& event) const;
    bool IsOwnerOfActive(const NySystemWindow& window) const;
    bool FollowsFirstClick(const NyDisplayEvent& press) const;
    void Release(NySystemWindow& window, const NyDisplayEvent& event);
    void Move(NySystemWindow& window, const NyDisplayEvent& event);
    void KeyDown(NySystemWindow& window, const NyDisplayEvent& event);
    void KeyUp(NySystemWindow& window, const NyDisplayEvent& event);
    NySystemWindow& PointerTarget(NySystemWindow& window) const { return capture ? *capture : window; }
    static bool Deliver(NySystemWindow& window, NyWindowMessage::Kind kind, const NyDisplayEvent& event,
        char32_t character = 0);

    NyDesktop& desktop;
    std::optional<NyPointerState> pointer; // as known in this turn
    std::deque<Shift> warps;               // the events that come now are older than these
    std::optional<NyDisplayEvent> heldPress;
    std::optional<NyDisplayEvent> firstClick;
    std::uint8_t droppedButtons = 0; // their press was not delivered, so their release is not either
    NySystemWindow* capture = nullptr;
    std::uint8_t captureButtons = 0;
    std::bitset<256> keysOfHost; // by scan code: the press went to the host, so the release goes there too
};
