#pragma once

#include "io/network/NyNetEntity.h"
#include "io/streams/NyStream.h"

// A connection as a stream, and its local end. No call waits beyond the limits.
class NySocketStream : public NyStream, public NyNetEntity {
public:
    explicit NySocketStream(const NyNetworkLimits& limits = {})
        : watch(limits)
    {
    }
    NySocketStream(const NySocketStream&) = delete;
    NySocketStream& operator=(const NySocketStream&) = delete;
    ~NySocketStream() override { Close(); }

    void CheckOpen() const;
    // Fewer bytes than asked come only when the connection has ended or failed.
    std::size_t Read(void* buffer, std::size_t size) override;
    void Write(const void* data, std::size_t size) override;
    // The system's answer, or -1 when there was no socket.
    int Close();

protected:
    int socket = -1; // it never blocks: the watch does the waiting
    NyNetworkWatch watch;

private:
    bool MayTryAgain(short events) const;
};

// The stream of a connection that this side opens.
class NyTCPClient : public NySocketStream {
public:
    using NySocketStream::NySocketStream;

    // Starts the limits anew. The host is a name or a dotted address.
    void ConnectTo(std::uint16_t remotePort, const NyString& remoteHost);

    // Its steps, between which the remote end is set. Port 0 keeps the port of before.
    void CreateSocket();
    void Connect(std::uint16_t remotePort);

    NyNetEntity remote;

protected:
    // Another connection for the same request, within the limits that are left.
    void Reconnect(std::uint16_t remotePort, const NyString& remoteHost);

private:
    bool WaitForConnection() const;
};
