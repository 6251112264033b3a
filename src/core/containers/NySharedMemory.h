#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

// A run of bytes that is owned, or borrowed from somebody who outlives it.
class NyMemoryBlock {
public:
    NyMemoryBlock() = default;
    NyMemoryBlock(const NyMemoryBlock&) = delete;
    NyMemoryBlock& operator=(const NyMemoryBlock&) = delete;
    ~NyMemoryBlock() { Free(); }

    std::uint8_t* Data() { return data; }
    const std::uint8_t* Data() const { return data; }
    std::size_t Size() const { return size; }
    std::size_t Capacity() const { return capacity; }
    bool IsBorrowed() const { return borrowed; }

    // Keeps the bytes that fit. A borrowed block becomes an owned copy. New bytes are not set.
    void Resize(std::size_t newSize);
    void Borrow(const void* bytes, std::size_t byteCount);
    void Free();

private:
    std::uint8_t* data = nullptr;
    std::size_t size = 0;
    std::size_t capacity = 0;
    bool borrowed = false;
};

// A handle to bytes that its copies share. The copies may live on different threads; the bytes are not
// guarded.
class NySharedMemory {
public:
    NySharedMemory();
    explicit NySharedMemory(std::size_t size);           // bytes not set
    NySharedMemory(const void* bytes, std::size_t size); // a copy of the bytes
    static NySharedMemory Borrowed(const void* bytes, std::size_t size);

    NyMemoryBlock& Block() { return *block; }
    const NyMemoryBlock& Block() const { return *block; }
    std::uint8_t* Data() { return block->Data(); }
    const std::uint8_t* Data() const { return block->Data(); }
    std::size_t Size() const { return block->Size(); }
    bool IsShared() const { return block.use_count() > 1; }
    std::span<const std::uint8_t> Bytes() const { return {Data(), Size()}; }
    std::string_view Text() const { return {reinterpret_cast<const char*>(Data()), Size()}; }

private:
    std::shared_ptr<NyMemoryBlock> block;
};
