#pragma once

#include <cstdint>

#include "base/DateTime.h"

namespace ruvo {

/// The clock of the game server, whatever date the device has. Known from the first login on.
class ServerTime {
public:
    static constexpr int64_t secondsPerDay = 86'400;

    /// Takes the server's present time in Unix seconds.
    void UpdateServerTime(int64_t serverSeconds);

    DateTime Now() const;
    /// In Unix seconds, whatever its name says.
    int64_t NowTicks() const;

private:
    /// What the server's clock showed when the program started, in ticks since 1970.
    int64_t timeDiff = 0;
};

}  // namespace ruvo
