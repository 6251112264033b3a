/*
 * Gives an environment variable another value while the object lives, then restores the old one,
 * or removes the variable if it was not set before.
 */
#pragma once

#include <cstdlib>
#include <optional>
#include <string>

class ScopedVariable {
public:
    ScopedVariable(const char* variable, const std::string& value)
        : name(variable)
    {
        if (const char* current = std::getenv(name))
            before = current;
        setenv(name, value.c_str(), 1);
    }
    ScopedVariable(const ScopedVariable&) = delete;
    ScopedVariable& operator=(const ScopedVariable&) = delete;
    ~ScopedVariable() { before ? setenv(name, before->c_str(), 1) : unsetenv(name); }

private:
    /* Only the pointer is kept, so the characters must outlive the object. */
    const char* name;
    std::optional<std::string> before;
};
