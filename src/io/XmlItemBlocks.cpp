/*
 * Places are cut one after another from a malloc block, and an atomic count shared by them frees
 * the block once each place is free again and the allocator has left it.
 */
#include "io/XmlItemBlocks.h"

#include "core/NyException.h"

#include <cstdlib>
#include <new>

namespace {

void* AllocateMemory(std::size_t size)
{
    void* const memory = std::malloc(size);
    if (!memory)
        throw NyException("Out of memory.");
    return memory;
}

} // namespace

void* XmlItemBlocks::Allocate(std::size_t size)
{
    if (!block || taken == PlacesInBlock) {
        LeaveBlock();
        // LeaveBlock has already cleared the pointer, so if this throws, the next call simply
        // starts a new block.
        void* const memory = AllocateMemory(sizeof(Block) + PlacesInBlock * (sizeof(Header) + size));
        // Counts all 64 places in advance, and one for the allocator, so handing out a place needs
        // no atomic step.
        block = new (memory) Block{PlacesInBlock + 1};
        taken = 0;
    }
    char* const places = reinterpret_cast<char*>(block + 1);
    return StartPlace(places + static_cast<std::size_t>(taken++) * (sizeof(Header) + size), block);
}

void* XmlItemBlocks::AllocateAlone(std::size_t size)
{
    return StartPlace(AllocateMemory(sizeof(Header) + size), nullptr);
}

void* XmlItemBlocks::StartPlace(void* memory, Block* block)
{
    return new (memory) Header{block} + 1;
}

void XmlItemBlocks::Free(void* place) noexcept
{
    if (!place)
        return;
    Header* const header = static_cast<Header*>(place) - 1;
    if (header->block)
        EndUses(*header->block, 1);
    else
        std::free(header);
}

void XmlItemBlocks::EndUses(Block& block, int count) noexcept
{
    if (block.uses.fetch_sub(count, std::memory_order_acq_rel) == count)
        std::free(&block);
}

void XmlItemBlocks::LeaveBlock() noexcept
{
    // Gives back the allocator's own share and the places never handed out: with 10 taken, 64 - 10
    // + 1 = 55 uses end here, and the other 10 end through Free.
    if (block)
        EndUses(*block, PlacesInBlock - taken + 1);
    block = nullptr;
}
