/*
 * Keeps a cancel both as a flag and as a readable eventfd.
 */
#include "core/threads/NyCancellation.h"

#include "core/NyException.h"

#include <sys/eventfd.h>
#include <unistd.h>

NyCancellation::NyCancellation()
    : descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    if (descriptor < 0) {
        KeepSystemError();
        throw NyException::WithSystemText("Could not create system event.");
    }
}

NyCancellation::~NyCancellation()
{
    close(descriptor);
}

void NyCancellation::Cancel()
{
    // Set before the write, so that a worker woken by the descriptor finds it.
    isCancelled = true;
    eventfd_write(descriptor, 1);
}
