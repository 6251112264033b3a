#pragma once

#include "core/PlainText.h"
#include "io/NyTextReader.h"

template <class Convert>
class SingleByteDecoder {
public:
    explicit SingleByteDecoder(Convert toCharacter)
        : convert(toCharacter)
    {
    }
    static constexpr bool KeepsPlainText() { return true; }
    template <class Emit>
    void Push(char byte, Emit&& emit) const
    {
        emit(convert(byte));
    }

private:
    Convert convert;
};

// Decodes up to the end of a line. A decoder is given single bytes; plain text, which is most of it, goes in
// blocks past those that keep it.
template <class Decoder>
bool DecodeLine(NyTextReader& reader, NyString& line, Decoder decoder)
{
    std::u16string text;
    bool isOpen = true;
    const auto emit = [&](char16_t unit) {
        if (unit == u'\n' || unit == 0)
            isOpen = false;
        else if (unit != u'\r')
            text.push_back(unit);
    };

    while (isOpen) {
        const std::string_view bytes = reader.GetUnread();
        if (bytes.empty())
            break;
        std::size_t used = 0;
        while (isOpen && used < bytes.size()) {
            if (decoder.KeepsPlainText())
                used += AppendPlainText(text, bytes.data() + used, bytes.size() - used);
            if (used < bytes.size())
                decoder.Push(bytes[used++], emit);
        }
        reader.Skip(used);
    }
    line = NyString(std::u16string_view(text));
    return !isOpen || !text.empty();
}
