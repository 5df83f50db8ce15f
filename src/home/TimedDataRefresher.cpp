#include "home/TimedDataRefresher.h"

#include <functional>

#include "connection/model/ServerLink.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "player/model/ProfileManager.h"
#include "social/model/SPRankingMgr.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

/// Returns the delay before a request, in seconds. It varies by player to avoid a load spike at
/// midnight, and allows for clocks that are ahead of the server's.
int64_t GetRequestDelay(const std::string& player) {
    constexpr std::size_t minDelay = 5, maxDelay = 15;
    return static_cast<int64_t>(minDelay +
                                std::hash<std::string>()(player) % (maxDelay - minDelay));
}

}  // namespace

void TimedDataRefresher::OnCreated() {
    // Also covers the past hour, since something may have ended during a battle.
    constexpr int64_t maxAbsence = 3600;
    lastRequestTime = Service<ServerTime>().NowTicks() - maxAbsence;
    Keep(NotificationHelper::Instance().On(
        NotificationDef::kEventSearchResqueResponse,
        [this](const std::vector<RescueProfile>& captors) { UpdateReleaseTimes(captors); }));
    Start(RefreshExpiredData());
}

void TimedDataRefresher::UpdateReleaseTimes(const std::vector<RescueProfile>& captors) {
    for (const RescueProfile& captor : captors) {
        // The list also contains other players' creatures.
        const auto own = releaseTimes.find(captor.KidnappedRuvouid());
        if (own != releaseTimes.end()) own->second = captor.Kidnappedendtime();
    }
}

host::Coroutine TimedDataRefresher::RefreshExpiredData() {
    const int64_t delay = GetRequestDelay(Me().UniqueIdentitifer());
    // A monthly contest may have ended during a battle.
    Me().SPRankHistory().RequestNewResults();
    while (true) {
        co_await host::RealSeconds(1);
        const int64_t now = Service<ServerTime>().NowTicks();
        if (!CheckForExpiredData(now - delay)) continue;
        lastRequestTime = now;
        // The response also contains the end times of captivities.
        Service<ServerLink>().SendInBackground(C2SSearchResqueRequest::Build(-1));
        Me().SPRankHistory().RequestNewResults();
    }
}

bool TimedDataRefresher::CheckForExpiredData(int64_t now) {
    const auto hasExpired = [&](int64_t end) { return lastRequestTime < end && end <= now; };
    bool hasAnyExpired = hasExpired(now - now % ServerTime::secondsPerDay);
    for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
        if (ruvo->Status() == RuvoStatus::kKidnapped) {
            const auto [end, isNew] = releaseTimes.try_emplace(ruvo->UID());
            hasAnyExpired |= isNew || hasExpired(end->second);
        } else {
            // The screen may still list the creature as captured, although it is free again.
            hasAnyExpired |= releaseTimes.erase(ruvo->UID()) > 0;
            hasAnyExpired |= hasExpired(DateTimeHelper::ToUnixTime(ruvo->GetPostingTimeStamp()));
        }
    }
    return hasAnyExpired;
}

}  // namespace ruvo
