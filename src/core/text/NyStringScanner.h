#pragma once

#include "core/text/FormatPattern.h"

#include <array>
#include <cstdint>

// Reads a text back along a pattern of NyStringFormatter: fields are read one after the other as numbers.
class NyStringScanner {
public:
    NyStringScanner(const NyString& pattern, const NyString& scanned);

    // The number of fields that the text has filled, up to the first one that could not be read.
    int FieldCount() const { return fieldCount; }

    // Each reads the next field, and does nothing when there is none. A field that holds no number gives 0
    // and ends the reading.
    void Read(std::int64_t& value);
    void Read(std::int32_t& value);
    void Read(std::int16_t& value);
    void Read(std::uint8_t& value);
    void Read(double& value);
    // Where the others wrap around, it gives the largest or the smallest number.
    void ReadSaturated(std::int64_t& value);

private:
    struct Field {
        NyString text;
        bool hexadecimal = false;
    };

    bool Match(const NyString& literal);
    void SkipBlanks();
    void TakeField(const FormatPattern& placeholder);
    bool HasField() const { return next < fieldCount && next < MaxFormatArguments; }
    template <class Integer>
    void ReadAs(Integer& value);

    std::array<Field, MaxFormatArguments> fields;
    NyString text;
    int position = 0; // in the text
    int fieldCount = 0;
    int next = 0;
};
