#pragma once

#include <vector>

#include "base/DateTime.h"
#include "base/Event.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// A singleton that caches two player rankings: the top players, and those around the player's own
/// rank.
class GlobalPlayerRankManager {
public:
    GlobalPlayerRankManager();

    /// Requests a ranking. If the cached one is still recent, raises `onChangedPlayerRanking`
    /// immediately instead.
    void SearchPlayerRank(bool isSelfRank);
    /// Stores a ranking received from the server, replacing the cached one.
    void AddRange(std::vector<PublicProfile> data, bool isMyRank);

    // The cached rankings, sorted by rank.

    const std::vector<PublicProfile>& GetGlobalRankingList() const { return globalRankList; }
    const std::vector<PublicProfile>& GetSelfRankingList() const { return myRankList; }

    /// Raised when the requested ranking is available.
    Event<> onChangedPlayerRanking;

private:
    std::vector<PublicProfile> globalRankList, myRankList;
    /// When each ranking was last requested.
    DateTime lastGlobalRankRequest, lastOwnRankRequest;
    Subscription accountSubscription;
};

}  // namespace ruvo
