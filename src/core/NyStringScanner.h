#pragma once

#include "core/NyString.h"

#include <cstdint>
#include <memory>

// Reads a text back along a pattern of NyStringFormatter: fields are read one after the other as numbers.
class NyStringScanner {
public:
    NyStringScanner(const NyString& pattern, const NyString& text);
    NyStringScanner(const NyStringScanner&) = default;
    ~NyStringScanner();

    // The number of fields that the text has filled, up to the first one that could not be read.
    int FieldCount() const;

    // Each reads the next field, and does nothing when there is none. An integer field that holds no number
    // gives 0 and ends the reading.
    void Read(std::int64_t& value);
    void Read(std::int32_t& value);
    void Read(std::int16_t& value);
    void Read(std::uint8_t& value);
    void Read(double& value);

private:
    struct State;
    bool HasField() const;
    template <class Integer>
    void ReadAs(Integer& value);

    std::shared_ptr<State> state;
};
