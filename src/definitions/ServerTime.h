#pragma once

#include <cstdint>

#include "base/DateTime.h"

namespace ruvo {

/// The game server's clock, independent of the device's date. Only valid after the first login.
class ServerTime {
public:
    static constexpr int64_t secondsPerDay = 86'400;

    /// Synchronises the clock with the server's current time, in Unix seconds.
    void UpdateServerTime(int64_t serverSeconds);

    DateTime Now() const;
    /// Returns the time in Unix seconds, despite the function's name.
    int64_t NowTicks() const;

private:
    /// The server's time at program start, in ticks since 1970.
    int64_t timeDiff = 0;
};

}  // namespace ruvo
