#pragma once

#include <array>
#include <cstdint>

/// Functions that identify the current machine and process.
namespace ruvo::host {

/// Returns the MAC address of the first active network interface, or all zeros if there is none.
std::array<uint8_t, 6> MacAddress();

int32_t ProcessId();

}  // namespace ruvo::host
