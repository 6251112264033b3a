#pragma once

#include "io/encodings/NyEncoding.h"

#include <array>
#include <span>
#include <string_view>

namespace NyEncoding {

// A single-byte encoding. Bytes below 0x80 are ASCII.
class TableCodec final : public Codec {
public:
    // The characters are those of the last bytes; the bytes from 0x80 up to them stand for themselves.
    constexpr TableCodec(std::array<const char*, 6> pageNames, std::u16string_view lastCharacters)
        : names(pageNames)
    {
        const std::size_t first = characters.size() - lastCharacters.size();
        for (std::size_t i = 0; i < characters.size(); ++i)
            characters[i] = i < first ? static_cast<char16_t>(0x80 + i) : lastCharacters[i - first];
    }

    bool HasName(const NyString& name) const;

    NyString Name() const override { return NyString::FromConstant(names[0]); }
    NyString Decode(const NySharedMemory& bytes) const override;
    void Append(const NyString& text, std::string& bytes) const override;

private:
    std::array<const char*, 6> names; // the unused ones are null
    std::array<char16_t, 128> characters{};
};

std::span<const TableCodec> GetCodePages();

} // namespace NyEncoding
