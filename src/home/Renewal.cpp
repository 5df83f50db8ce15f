#include "home/Renewal.h"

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

/// In seconds. Not all may ask at the first stroke of midnight, and none before the server's.
int64_t PatienceOf(const std::string& player) {
    constexpr std::size_t least = 5, most = 15;
    return static_cast<int64_t>(least + std::hash<std::string>()(player) % (most - least));
}

}  // namespace

void Renewal::OnCreated() {
    // The last answer may have come before midnight, and a long battle or talk after it.
    constexpr int64_t longestAbsence = 3600;
    lastAsked = Service<ServerTime>().NowTicks() - longestAbsence;
    Keep(NotificationHelper::Instance().On(
        NotificationDef::kEventSearchResqueResponse,
        [this](const std::vector<RescueProfile>& captors) { LearnEnds(captors); }));
    Start(Watch());
}

void Renewal::LearnEnds(const std::vector<RescueProfile>& captors) {
    for (const RescueProfile& captor : captors) {
        // Others' captives are told, too.
        const auto own = captivityEnds.find(captor.KidnappedRuvouid());
        if (own != captivityEnds.end()) own->second = captor.Kidnappedendtime();
    }
}

host::Routine Renewal::Watch() {
    const int64_t patience = PatienceOf(Me().UniqueIdentitifer());
    // The month may have ended during a battle.
    Me().SPRankHistory().RequestNewResults();
    while (true) {
        co_await host::RealSeconds(1);
        const int64_t now = Service<ServerTime>().NowTicks();
        if (!IsAnythingOver(now - patience)) continue;
        lastAsked = now;
        // The answer to this request also tells how long captivities last.
        Service<ServerLink>().SendUnseen(C2SSearchResqueRequest::Build(-1));
        Me().SPRankHistory().RequestNewResults();
    }
}

bool Renewal::IsAnythingOver(int64_t now) {
    const auto isOver = [&](int64_t end) { return lastAsked < end && end <= now; };
    bool isAnyOver = isOver(now - now % ServerTime::secondsPerDay);
    for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
        if (ruvo->Status() == RuvoStatus::kKidnapped) {
            const auto [end, isNew] = captivityEnds.try_emplace(ruvo->UID());
            isAnyOver |= isNew || isOver(end->second);
        } else {
            // The list on display may still offer to free it.
            isAnyOver |= captivityEnds.erase(ruvo->UID()) > 0;
            isAnyOver |= isOver(DateTimeHelper::ToUnixTime(ruvo->GetPostingTimeStamp()));
        }
    }
    return isAnyOver;
}

}  // namespace ruvo
