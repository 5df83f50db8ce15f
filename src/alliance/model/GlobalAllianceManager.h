#pragma once

#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"

namespace ruvo {

/// The alliances that the player has searched for, and their ranking. Exists once.
class GlobalAllianceManager {
public:
    using AllianceList = std::vector<std::shared_ptr<SimpleAllianceInfo>>;

    GlobalAllianceManager();

    /// Asks for more than is known already.
    void SearchAlliance(const std::string& name, AllianceInviteMode mode) const;
    /// Asks for the ranking, unless both lists are fresh.
    void SearchRankAlliance(bool isSelfRank);
    /// Takes in what the server has found.
    void AddFound(const AllianceList& alliances);
    /// Takes in the ranking in place of the one before.
    void AddRange(bool selfRank, const AllianceList& alliances);
    /// It can't be joined any more.
    void Remove(const std::string& uid);
    void Clear();
    void ClearSearchList() { searchList.Clear(); }

    AllianceList SearchList() const { return Listed(searchList); }
    /// The best.
    AllianceList GlobalList() const { return Listed(allianceList); }
    /// Those around the player's own alliance.
    AllianceList RankList() const { return Listed(selfRankList); }

    /// The lists can be shown.
    Event<> OnGlobalAllianceDataSetChanged;

private:
    using Alliances = OrderedMap<std::string, std::shared_ptr<SimpleAllianceInfo>>;
    static AllianceList Listed(const Alliances& alliances);

    Alliances searchList, allianceList, selfRankList;
    /// Of the last request for the ranking.
    DateTime lastUpdateDateTime;
};

}  // namespace ruvo
