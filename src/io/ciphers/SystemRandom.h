#pragma once

#include <cstddef>
#include <span>

// Bytes from the system's own source, which nobody can foresee: for keys and primes.
void FillFromSystemRandom(std::span<std::byte> bytes);
