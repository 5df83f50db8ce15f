#pragma once

#include <vector>

#include "base/DateTime.h"
#include "base/Event.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// The best players, and those around the player's own place. Exists once.
class GlobalPlayerRankManager {
public:
    GlobalPlayerRankManager();

    /// Asks the server, unless the list is fresh.
    void SearchPlayerRank(bool isSelfRank);
    /// Takes in what the server answers.
    void AddRange(std::vector<PublicProfile> data, bool isMyRank);

    // By rank.

    const std::vector<PublicProfile>& GetGlobalRankingList() const { return globalRankList; }
    const std::vector<PublicProfile>& GetSelfRankingList() const { return myRankList; }

    /// The list that was asked for can be shown.
    Event<> onChangedPlayerRanking;

private:
    std::vector<PublicProfile> globalRankList, myRankList;
    /// Each list has its own age: the player's own is usually asked for just after the other.
    DateTime globalRankAsked, myRankAsked;
    Subscription accountChanging;
};

}  // namespace ruvo
