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
    timeDiff = server - Service<host::Clock>().RealTicks() / TimeSpan::ticksPerSecond;
    Log::Info(Format("Current Time: {0}, Server Time: {1}, Difference: {2}", device, server,
                     server - device));
}

DateTime ServerTime::Now() const {
    return DateTimeHelper::FromUnixTime(timeDiff) + TimeSpan{Service<host::Clock>().RealTicks()};
}

int64_t ServerTime::NowTicks() const {
    return DateTimeHelper::ToUnixTime(Now());
}

}  // namespace ruvo
