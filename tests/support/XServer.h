#pragma once

#include "tests/support/ScopedVariable.h"

#include <csignal>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

// A program that runs while the object lives, and never longer than the thread that has started it.
class ChildProcess {
public:
    // What it prints can be read; its errors are not shown.
    explicit ChildProcess(std::vector<std::string> words)
    {
        std::vector<char*> arguments;
        for (std::string& word : words)
            arguments.push_back(word.data());
        arguments.push_back(nullptr);
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0 || (id = fork()) < 0)
            throw std::runtime_error("Could not start " + words.front() + ".");
        if (id == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            dup2(ends[1], STDOUT_FILENO);
            dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
            execvp(arguments.front(), arguments.data());
            _exit(EXIT_FAILURE);
        }
        close(ends[1]);
        output = ends[0];
    }
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;
    // A program that is told to end just as it goes to sleep may sleep on, so it is told until it has gone.
    ~ChildProcess()
    {
        constexpr useconds_t Pause = 20'000;
        do {
            Signal(SIGTERM);
            Signal(SIGCONT);
            usleep(Pause);
        } while (waitpid(id, nullptr, WNOHANG) == 0);
        close(output);
    }

    void Signal(int signal) const { kill(id, signal); }
    // Up to this character, or until the program ends.
    std::string Read(char last = 0) const
    {
        std::string text;
        char piece[4096];
        while (text.empty() || text.back() != last) {
            const ssize_t size = read(output, piece, sizeof piece);
            if (size <= 0)
                break;
            text.append(piece, static_cast<std::size_t>(size));
        }
        return text;
    }

private:
    pid_t id = 0;
    int output = -1;
};

// An X server without a screen, which is the display of this process while the object lives.
class XServer {
public:
    XServer()
        : name(ReadName(*process))
    {
    }

    void Freeze(bool isFrozen) const { process->Signal(isFrozen ? SIGSTOP : SIGCONT); }
    void End() { process.reset(); }

private:
    static std::string ReadName(const ChildProcess& server)
    {
        const std::string number = server.Read('\n');
        if (number.empty())
            throw std::runtime_error("Could not start Xvfb.");
        return ":" + number.substr(0, number.size() - 1);
    }

    std::optional<ChildProcess> process{
        std::vector<std::string>{"Xvfb", "-displayfd", "1", "-screen", "0", "1600x1000x24", "-noreset"}};
    const std::string name;
    const ScopedVariable display{"DISPLAY", name};
    const ScopedVariable noWayland{"WAYLAND_DISPLAY", ""};
};
