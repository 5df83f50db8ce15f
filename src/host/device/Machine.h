#pragma once

#include <array>
#include <cstdint>

/// What tells this machine and this process apart from others.
namespace ruvo::host {

/// Of the first network interface that works; all 0 without one.
std::array<uint8_t, 6> PhysicalAddress();

int32_t ProcessId();

}  // namespace ruvo::host
