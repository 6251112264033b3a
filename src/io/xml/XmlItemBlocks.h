#pragma once

#include <atomic>
#include <cstddef>

// Memory for XML elements. Those of a document are made one after the other and mostly go together, so they
// lie side by side in blocks, each of which goes with its last element.
class XmlItemBlocks {
public:
    explicit XmlItemBlocks(int placesInBlock = 64)
        : places(placesInBlock)
        , taken(placesInBlock)
    {
    }
    XmlItemBlocks(const XmlItemBlocks&) = delete;
    XmlItemBlocks& operator=(const XmlItemBlocks&) = delete;
    ~XmlItemBlocks() { LeaveBlock(); }

    // All of one size.
    void* Allocate(std::size_t size);
    static void Free(void* place) noexcept;

private:
    struct alignas(std::max_align_t) Block {
        std::atomic<int> uses; // places that are not free again, and one for whoever still hands them out
    };
    // Lies directly before each place.
    struct alignas(std::max_align_t) Header {
        Block* block;
    };

    static void EndUses(Block& block, int count) noexcept;
    void LeaveBlock() noexcept;

    const int places;
    int taken;
    Block* block = nullptr;
};
