#pragma once

#include <vector>

#include "base/DateTime.h"
#include "base/Event.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// A singleton that caches two rankings: the top players and the players ranked near the signed-in
/// player.
class GlobalPlayerRankManager {
public:
    GlobalPlayerRankManager();

    /// Requests a ranking from the server, or immediately raises `onChangedPlayerRanking` if the
    /// cached ranking is recent enough.
    void SearchPlayerRank(bool isSelfRank);
    /// Replaces the cached top players or, if `isMyRank` is true, the players ranked near the
    /// signed-in player.
    void AddRange(std::vector<PublicProfile> data, bool isMyRank);

    // The cached rankings, sorted by rank.

    const std::vector<PublicProfile>& GetGlobalRankingList() const { return globalRankList; }
    const std::vector<PublicProfile>& GetSelfRankingList() const { return myRankList; }

    /// Raised when the requested ranking is available.
    Event<> onChangedPlayerRanking;

private:
    std::vector<PublicProfile> globalRankList, myRankList;
    /// When each ranking was last requested.
    DateTime lastTopRankRequestTime, lastSelfRankRequestTime;
    Subscription accountSubscription;
};

}  // namespace ruvo
