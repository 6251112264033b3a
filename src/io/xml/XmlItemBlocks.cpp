/*
 * Hands out places from counted blocks. The header before a place leads back to its block, so Free
 * needs no allocator, and whichever use ends last frees the memory.
 */
#include "io/xml/XmlItemBlocks.h"

#include "core/NyException.h"

#include <cstdlib>
#include <new>

void* XmlItemBlocks::Allocate(std::size_t size)
{
    const std::size_t distance = sizeof(Header) + size;
    if (taken == places) {
        LeaveBlock();
        void* const memory = std::malloc(sizeof(Block) + static_cast<std::size_t>(places) * distance);
        if (!memory)
            throw NyException("Out of memory.");
        block = new (memory) Block{places + 1};
        taken = 0;
    }
    char* const first = reinterpret_cast<char*>(block + 1);
    return new (first + static_cast<std::size_t>(taken++) * distance) Header{block} + 1;
}

void XmlItemBlocks::Free(void* place) noexcept
{
    if (place)
        EndUses(*(static_cast<Header*>(place) - 1)->block, 1);
}

void XmlItemBlocks::EndUses(Block& block, int count) noexcept
{
    if (block.uses.fetch_sub(count, std::memory_order_acq_rel) == count)
        std::free(&block);
}

void XmlItemBlocks::LeaveBlock() noexcept
{
    // With 64 places and 10 taken, 55 of the 65 uses end here, which leaves one for each place
    // handed out.
    if (block)
        EndUses(*block, places - taken + 1);
    block = nullptr;
}
