#pragma once

#include <atomic>
#include <cstddef>

// Memory for the elements of a document. They are made one after the other and mostly go together, so they
// lie side by side in blocks, each of which goes with its last element.
class XmlItemBlocks {
public:
    XmlItemBlocks() = default;
    XmlItemBlocks(const XmlItemBlocks&) = delete;
    XmlItemBlocks& operator=(const XmlItemBlocks&) = delete;
    ~XmlItemBlocks() { LeaveBlock(); }

    // All of one size.
    void* Allocate(std::size_t size);
    // For an element outside of any block.
    static void* AllocateAlone(std::size_t size);
    static void Free(void* place) noexcept;

private:
    struct alignas(std::max_align_t) Block {
        std::atomic<int> uses; // places that are not free again, and one for whoever still hands them out
    };
    // Lies directly before each place.
    struct Header {
        Block* block;
    };
    static constexpr int PlacesInBlock = 64;

    static void* StartPlace(void* memory, Block* block);
    static void EndUses(Block& block, int count) noexcept;
    void LeaveBlock() noexcept;

    Block* block = nullptr;
    int taken = 0;
};
