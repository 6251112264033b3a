#pragma once

#include "core/text/NyString.h"
#include "io/network/NyNetworkLimits.h"

struct addrinfo;

// One end of an IPv4 connection.
struct NyNetEntity {
    // The first address of the resolver's answer, and the official name.
    void SetFromHostEntry(const addrinfo& entry);
    // The name becomes empty: nobody would wait for a reverse look-up.
    void SetFromAddress(std::uint32_t newAddress);
    void Resolve(const NyString& name, const NyNetworkWatch& watch = NyNetworkWatch());
    // This machine's name, with the loopback address. Many machines cannot look up their own name.
    void ResolveLocalHost();

    bool valid = false;
    NyString hostName;
    std::uint32_t address = 0; // the first octet in the lowest byte
    std::uint16_t port = 0;
};

// True when the text is NOT a dotted address.
bool ParseIPv4Address(const NyString& text, std::uint32_t& address);
NyString FormatIPv4Address(std::uint32_t address);
