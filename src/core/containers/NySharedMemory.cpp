#include "core/containers/NySharedMemory.h"

#include "core/NyException.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <utility>

void NyMemoryBlock::Resize(std::size_t newSize)
{
    if (borrowed) {
        const std::uint8_t* source = data;
        const std::size_t kept = std::min(size, newSize);
        data = nullptr;
        size = 0;
        borrowed = false;
        Resize(newSize);
        if (kept)
            std::memcpy(data, source, kept);
        return;
    }
    if (newSize > capacity) {
        constexpr std::size_t Largest = std::size_t{1} << 46;
        void* grown = newSize > Largest ? nullptr : std::realloc(data, std::bit_ceil(newSize));
        if (!grown)
            throw NyException("Out of memory.");
        data = static_cast<std::uint8_t*>(grown);
        capacity = std::bit_ceil(newSize);
    }
    size = newSize;
}

void NyMemoryBlock::Borrow(const void* bytes, std::size_t byteCount)
{
    Free();
    data = static_cast<std::uint8_t*>(const_cast<void*>(bytes));
    size = byteCount;
    borrowed = true;
}

void NyMemoryBlock::Free()
{
    if (!borrowed)
        std::free(data);
    data = nullptr;
    size = capacity = 0;
    borrowed = false;
}

NySharedMemory::NySharedMemory()
    : block(std::make_shared<NyMemoryBlock>())
{
}

NySharedMemory::NySharedMemory(std::size_t size)
    : NySharedMemory()
{
    block->Resize(size);
}

NySharedMemory::NySharedMemory(const void* bytes, std::size_t size)
    : NySharedMemory(size)
{
    if (size)
        std::memcpy(Data(), bytes, size);
}

NySharedMemory NySharedMemory::Borrowed(const void* bytes, std::size_t size)
{
    NySharedMemory memory;
    memory.block->Borrow(bytes, size);
    return memory;
}
