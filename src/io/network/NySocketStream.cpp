#include "io/network/NySocketStream.h"

#include "core/NyException.h"

#include <cerrno>

#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

void NySocketStream::CheckOpen() const
{
    if (socket < 0)
        throw NyException(NyError::Network, "The network socket stream has not been initialized.");
}

std::size_t NySocketStream::Read(void* buffer, std::size_t size)
{
    CheckOpen();
    std::size_t total = 0;
    while (total < size) {
        watch.Check();
        const ssize_t count = recv(socket, static_cast<char*>(buffer) + total, size - total, 0);
        if (count > 0) {
            total += static_cast<std::size_t>(count);
            watch.CountReceived(static_cast<std::size_t>(count));
        } else if (count == 0 || !MayTryAgain(POLLIN)) {
            break;
        }
    }
    return total;
}

void NySocketStream::Write(const void* data, std::size_t size)
{
    if (socket < 0)
        throw NyException(NyError::Network, "Could not write to socket stream.");
    std::size_t total = 0;
    while (total < size) {
        watch.Check();
        const ssize_t count =
            send(socket, static_cast<const char*>(data) + total, size - total, MSG_NOSIGNAL);
        if (count > 0)
            total += static_cast<std::size_t>(count);
        else if (count < 0 && MayTryAgain(POLLOUT))
            continue;
        else if (total == 0)
            throw NyException(NyError::Network, "All data were not sent before target disconnected.");
        else
            throw NyException(NyError::Network, "Not all data have been sent.");
    }
}

// After a call that failed. A silent peer throws: a short read would pass for the end of its data.
bool NySocketStream::MayTryAgain(short events) const
{
    if (errno != EAGAIN && errno != EINTR)
        return false;
    if (!watch.WaitFor(socket, events, watch.limits.silence))
        NyNetworkWatch::ThrowTimeOut();
    return true;
}

int NySocketStream::Close()
{
    return socket < 0 ? -1 : close(std::exchange(socket, -1));
}

void NyTCPClient::ConnectTo(std::uint16_t remotePort, const NyString& remoteHost)
{
    watch = NyNetworkWatch(watch.limits);
    Reconnect(remotePort, remoteHost);
}

void NyTCPClient::Reconnect(std::uint16_t remotePort, const NyString& remoteHost)
{
    watch.Check();
    CreateSocket();
    std::uint32_t dotted = 0;
    const bool isName = ParseIPv4Address(remoteHost, dotted);
    if (isName)
        remote.Resolve(remoteHost, watch);
    else
        remote.SetFromAddress(dotted);
    Connect(remotePort);
}

void NyTCPClient::CreateSocket()
{
    Close();
    socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP);
    if (socket < 0)
        throw NyException(NyError::Network, "Could not create TCP socket.");
    ResolveLocalHost();
}

void NyTCPClient::Connect(std::uint16_t remotePort)
{
    if (remotePort != 0)
        remote.port = remotePort;
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(remote.port);
    target.sin_addr.s_addr = remote.address;
    const int answer = connect(socket, reinterpret_cast<const sockaddr*>(&target), sizeof target);
    if (answer != 0 && !(errno == EINPROGRESS && WaitForConnection())) {
        throw NyException(NyError::Network,
            "Could not connect to a TCP server (host {0}, port {1}, code {2}).",
            FormatIPv4Address(remote.address), remote.port, answer);
    }
}

bool NyTCPClient::WaitForConnection() const
{
    int error = 0;
    socklen_t size = sizeof error;
    return watch.WaitFor(socket, POLLOUT, watch.limits.connecting)
        && getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}
