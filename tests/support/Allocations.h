#pragma once

// Counts what the calling thread allocates while it lives. It replaces the allocation functions of the test
// program.

#include <cstdlib>
#include <new>

inline thread_local long allocationsOfThread = 0;

class AllocationCounter {
public:
    long Count() const { return allocationsOfThread - before; }

private:
    long before = allocationsOfThread;
};

#ifndef QUELLMERE_SANITIZED

extern "C" {
void* __libc_malloc(std::size_t size);
void* __libc_realloc(void* memory, std::size_t size);
void* __libc_calloc(std::size_t count, std::size_t size);

[[gnu::weak]] void* malloc(std::size_t size)
{
    ++allocationsOfThread;
    return __libc_malloc(size);
}

[[gnu::weak]] void* realloc(void* memory, std::size_t size)
{
    ++allocationsOfThread;
    return __libc_realloc(memory, size);
}

[[gnu::weak]] void* calloc(std::size_t count, std::size_t size)
{
    ++allocationsOfThread;
    return __libc_calloc(count, size);
}
}

#endif
