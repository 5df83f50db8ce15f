#include "social/model/GlobalPlayerRankManager.h"

#include <algorithm>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

GlobalPlayerRankManager::GlobalPlayerRankManager() {
    accountSubscription = Service<ProfileManager>().OnAccountChanged.Subscribe([this] {
        globalRankList.clear();
        myRankList.clear();
    });
}

void GlobalPlayerRankManager::SearchPlayerRank(bool isSelfRank) {
    const DateTime now = Service<ServerTime>().Now();
    const auto& cachedRanking = isSelfRank ? myRankList : globalRankList;
    DateTime& lastRequestTime = isSelfRank ? lastSelfRankRequestTime : lastTopRankRequestTime;
    const double elapsed = static_cast<double>((now - lastRequestTime).ticks) /
                           static_cast<double>(TimeSpan::ticksPerSecond);
    if (!cachedRanking.empty() &&
        elapsed <= Service<StaticDataContainer>().GetGMSetting("AllianceRankRefreshInterval")) {
        onChangedPlayerRanking();
        return;
    }
    Service<ServerLink>().send(C2SPlayerRankingRequest::Build(isSelfRank));
    lastRequestTime = now;
}

void GlobalPlayerRankManager::AddRange(std::vector<PublicProfile> data, bool isMyRank) {
    std::ranges::stable_sort(data, std::less(), &PublicProfile::PlayerRank);
    (isMyRank ? myRankList : globalRankList) = std::move(data);
    onChangedPlayerRanking();
}

}  // namespace ruvo
