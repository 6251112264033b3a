#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "core/text/ASCII.h"

#include <cerrno>
#include <csignal>
#include <cstddef>
#include <memory>
#include <sched.h>
#include <spawn.h>
#include <string>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr char Opener[] = "xdg-open"; // opens files and addresses with the programs that the user has chosen

// A program to start, with the signals in their normal state: the host may have blocked or ignored some. It
// gets none of the host's open files, which it would keep open after the host has gone.
class Program {
public:
    Program(const NyString& file, const NyStringList& arguments)
    {
        texts.push_back(ToSystemPath(file));
        for (const NyString& argument : arguments)
            texts.push_back(ToSystemPath(argument));
        for (std::string& text : texts)
            pointers.push_back(text.data());
        pointers.push_back(nullptr);

        sigset_t none;
        sigset_t all;
        sigemptyset(&none);
        sigfillset(&all);
        posix_spawnattr_init(&attributes);
        posix_spawnattr_setsigmask(&attributes, &none);
        posix_spawnattr_setsigdefault(&attributes, &all);
        posix_spawnattr_setflags(&attributes, SignalFlags);
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;
    ~Program()
    {
        posix_spawn_file_actions_destroy(&files);
        posix_spawnattr_destroy(&attributes);
    }

    // False, with the system's error kept, when it cannot be started.
    bool RunToEnd(int& exitCode)
    {
        if (!KeepError(Spawn()))
            return false;
        int status = -1; // stays so when the host takes the result before us
        while (waitpid(process, &status, 0) < 0 && errno == EINTR) { }
        exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return true;
    }

    // The program is started by a process that ends at once, so that the system cleans up after it and the
    // host keeps no dead child. That process borrows our memory while we wait: copying a large host's would
    // make its audio stutter. In a session of its own the program outlives the terminal of the host.
    bool RunAlone()
    {
        posix_spawnattr_setflags(&attributes, SignalFlags | POSIX_SPAWN_SETSID);
        constexpr std::size_t StackSize = 256 * 1024;
        const auto stack = std::make_unique_for_overwrite<std::byte[]>(StackSize);

        // None of the host's signal handlers may run in the starter.
        sigset_t all;
        sigset_t before;
        sigfillset(&all);
        pthread_sigmask(SIG_SETMASK, &all, &before);
        const int starter = clone(StartInChild, stack.get() + StackSize, CLONE_VM | CLONE_VFORK, this);
        const int cloneError = errno;
        pthread_sigmask(SIG_SETMASK, &before, nullptr);
        if (starter < 0)
            return KeepError(cloneError);

        while (waitpid(starter, nullptr, __WCLONE) < 0 && errno == EINTR) { }
        return KeepError(startError);
    }

private:
    static constexpr short SignalFlags = POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF;

    int Spawn() { return posix_spawnp(&process, pointers[0], &files, &attributes, pointers.data(), environ); }

    static int StartInChild(void* program)
    {
        auto* self = static_cast<Program*>(program);
        self->startError = self->Spawn();
        return 0;
    }

    static bool KeepError(int error)
    {
        if (error != 0)
            KeepSystemError(error);
        return error == 0;
    }

    std::vector<std::string> texts;
    std::vector<char*> pointers;
    posix_spawnattr_t attributes;
    posix_spawn_file_actions_t files;
    pid_t process = 0;
    int startError = 0;
};

bool Run(const NyString& file, const NyStringList& arguments, bool wait, int& exitCode)
{
    Program program(file, arguments);
    return wait ? program.RunToEnd(exitCode) : program.RunAlone();
}

bool Open(const NyString& fileOrAddress)
{
    return Program(Opener, {fileOrAddress}).RunAlone();
}

bool IsAddress(const NyString& text)
{
    return text.Find(u':') >= 0;
}

NyException CouldNotExecute(const NyString& file)
{
    return NyException::WithSystemText("Could not execute file \"{0}\".", file);
}

NyString PercentEncode(const NyString& text)
{
    constexpr std::string_view Kept = "-._~@";
    NyString encoded;
    for (const char c : text.ToUTF8String()) {
        const auto byte = static_cast<unsigned char>(c);
        if (IsLetter(byte) || IsDigit(byte) || Kept.find(c) != Kept.npos)
            encoded.Append(byte);
        else
            encoded.Append(FormatText("%{0x;02}", byte));
    }
    return encoded;
}

} // namespace

int NyFile::Execute(const NyString& file, const NyStringList& arguments, const NyString& directory, bool wait)
{
    if (!directory.IsEmpty() && chdir(ToSystemPath(directory).c_str()) != 0) {
        KeepSystemError();
        throw CouldNotExecute(file);
    }
    int exitCode = 0;
    if (Run(file, arguments, wait, exitCode))
        return exitCode;

    // It may be a document. The opener would not tell us that there is none.
    const bool isDocument = !file.IsEmpty() && Exists(file);
    if (isDocument && Run(Opener, {NormalizePath(file)}, wait, exitCode))
        return exitCode;
    if (!isDocument && IsAddress(file) && Run(Opener, {file}, wait, exitCode))
        return exitCode;
    throw CouldNotExecute(file);
}

bool NyFile::ExecuteWWW(const NyString& address)
{
    return GuardEntrance("NyFile::ExecuteWWW", false, [&] {
        const bool isComplete = IsAddress(address) || IsAbsolutePath(address);
        return !address.IsEmpty() && Open(isComplete ? address : "http://" + address);
    });
}

bool NyFile::ExecuteMail(const NyString& address, const NyString& subject)
{
    return GuardEntrance("NyFile::ExecuteMail", false, [&] {
        NyString mail = "mailto:" + PercentEncode(address);
        if (!subject.IsEmpty())
            mail.Append("?subject=").Append(PercentEncode(subject));
        return Open(mail);
    });
}
