/*
 * Fills the span in a loop, because getrandom may deliver fewer bytes than asked for, or none when
 * a signal interrupts it, which simply leads to another try.
 */
#include "io/ciphers/SystemRandom.h"

#include "core/NyException.h"

#include <sys/random.h>

#include <cerrno>

void FillFromSystemRandom(std::span<std::byte> bytes)
{
    while (!bytes.empty()) {
        const ssize_t count = getrandom(bytes.data(), bytes.size(), 0);
        if (count >= 0) {
            bytes = bytes.subspan(static_cast<std::size_t>(count));
        } else if (errno != EINTR) {
            KeepSystemError();
            throw NyException::WithSystemText("Could not get random numbers.");
        }
    }
}
