#pragma once

#include <cstdint>

#include "base/DateTime.h"

namespace ruvo {

/// A clock synchronised with the server and independent of the system clock. Only valid after the
/// first login.
class ServerTime {
public:
    static constexpr int64_t secondsPerDay = 86'400;

    /// Synchronises the clock with the server's current time, a Unix timestamp in seconds.
    void UpdateServerTime(int64_t serverSeconds);

    DateTime Now() const;
    /// Returns the server's current time as a Unix timestamp in seconds (not in ticks, despite the
    /// name).
    int64_t NowTicks() const;

private:
    /// The server's Unix time minus `Clock::RealTicks()`, in 100 ns ticks.
    int64_t timeDiff = 0;
};

}  // namespace ruvo
