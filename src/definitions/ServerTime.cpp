#include "definitions/ServerTime.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "host/time/Clock.h"

namespace ruvo {

void ServerTime::UpdateServerTime(int64_t serverSeconds) {
    const int64_t server = std::clamp<int64_t>(serverSeconds, 0, DateTimeHelper::maxUnixTime);
    const int64_t device = DateTimeHelper::UnixNow();
    // The server's time is truncated to seconds, so this clock may be slightly behind the server's.
    // It is never ahead, otherwise requests might be sent too early.
    timeDiff = server * TimeSpan::ticksPerSecond - Service<host::Clock>().RealTicks();
    Log::Info(Format("Current Time: {0}, Server Time: {1}, Difference: {2}", device, server,
                     server - device));
}

DateTime ServerTime::Now() const {
    return DateTimeHelper::FromUnixTime(0) +
           TimeSpan{timeDiff + Service<host::Clock>().RealTicks()};
}

int64_t ServerTime::NowTicks() const {
    return DateTimeHelper::ToUnixTime(Now());
}

}  // namespace ruvo
