#pragma once

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <new>

// Counts memory allocations by replacing the global operators `new` and `delete`. Include this in
// only one source file of a program.

inline std::atomic<int64_t> allocationCount = 0;

void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
