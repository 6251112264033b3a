#pragma once

// The root of the class tree: whatever is deleted through a base derives from it.
class NyObject {
public:
    virtual ~NyObject() = default;
};
