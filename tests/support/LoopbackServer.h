/*
 * Plays a scripted server inside the test process. The constructor opens a listening socket and
 * starts a background task, which takes connections one at a time: it reads a request, runs the
 * next answer and closes the connection. The task ends when the answers run out or Finish shuts
 * the listener down, and only then are the collected requests handed over.
 */
#pragma once

#include "core/NyException.h"

#include <functional>
#include <future>
#include <string>
#include <thread>
#include <vector>

#include <netinet/in.h>
#include <unistd.h>

// A web server on the loopback address, which gives each connection the next of its answers.
class LoopbackServer {
public:
    using Answer = std::function<void(int connection)>;

    static Answer Sends(std::string bytes)
    {
        // MSG_NOSIGNAL makes send fail when the client has left, where SIGPIPE would end the test
        // process.
        return [=](int connection) { send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL); };
    }
    // The start, then the piece again and again until the client leaves.
    static Answer Repeats(std::string start, std::string piece, std::chrono::milliseconds pause)
    {
        return [=](int connection) {
            Sends(start)(connection);
            while (send(connection, piece.data(), piece.size(), MSG_NOSIGNAL) > 0)
                std::this_thread::sleep_for(pause);
        };
    }
    // Until the client leaves.
    static void KeepsSilent(int connection)
    {
        char byte;
        recv(connection, &byte, 1, 0);
    }

    explicit LoopbackServer(std::vector<Answer> answers)
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        auto* const general = reinterpret_cast<sockaddr*>(&address);
        // The address asks for port 0, so the system picks a free one and getsockname tells which.
        if (bind(listener, general, size) || listen(listener, 4) || getsockname(listener, general, &size))
            throw NyException("The test has no port.");
        port = ntohs(address.sin_port);
        // Comes last, as the task uses the listener at once. The future is shared because a test
        // and the destructor may both call Finish, and a plain one gives its result only once.
        requests = std::async(std::launch::async, &LoopbackServer::Serve, this, std::move(answers)).share();
    }
    ~LoopbackServer()
    {
        Finish();
        close(listener);
    }

    NyString GetAddress(const NyString& path) const { return FormatText("127.0.0.1:{0}{1}", port, path); }
    // Takes no more connections, and tells what the earlier ones have sent.
    std::vector<std::string> Finish()
    {
        // Wakes a waiting accept, which then fails and ends the loop. An answer that is still
        // running is waited for.
        shutdown(listener, SHUT_RDWR);
        return requests.get();
    }

    std::uint16_t port = 0;

private:
    std::vector<std::string> Serve(const std::vector<Answer>& answers) const
    {
        std::vector<std::string> received;
        for (const Answer& answer : answers) {
            const int connection = accept(listener, nullptr, nullptr);
            if (connection < 0)
                break;
            received.push_back(ReadRequest(connection));
            answer(connection);
            close(connection);
        }
        return received;
    }

    static std::string ReadRequest(int connection)
    {
        std::string request;
        char byte;
        // Byte by byte, so that nothing of the body is swallowed with the headers.
        while (!request.ends_with("\r\n\r\n") && recv(connection, &byte, 1, 0) == 1)
            request += byte;
        const std::string field = "Content-Length: ";
        const std::size_t place = request.find(field);
        // For "Content-Length: 12" the number ends at the line break and the body gets 12 bytes to
        // fill. Without the field it stays empty.
        std::string body(
            place == std::string::npos ? 0 : std::stoul(request.substr(place + field.size())), 0);
        if (!body.empty())
            recv(connection, body.data(), body.size(), MSG_WAITALL);
        return request + body;
    }

    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::shared_future<std::vector<std::string>> requests;
};
