#pragma once

#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"

namespace ruvo {

/// A singleton that caches alliance search results and rankings.
class GlobalAllianceManager {
public:
    using AllianceList = std::vector<std::shared_ptr<SimpleAllianceInfo>>;

    GlobalAllianceManager();

    /// Requests the next page of search results. Call `ClearSearchList` before a new search.
    void SearchAlliance(const std::string& name, AllianceInviteMode mode) const;
    /// Requests a ranking from the server. If both cached rankings are still fresh, raises
    /// `OnGlobalAllianceDataSetChanged` immediately instead.
    void SearchRankAlliance(bool isSelfRank);
    /// Adds search results received from the server.
    void AddSearchResults(const AllianceList& alliances);
    /// Replaces a cached ranking: the one around the player's own alliance if `selfRank` is true,
    /// or the top ranking if it is false.
    void AddRange(bool selfRank, const AllianceList& alliances);
    /// Removes an alliance from the search results because it can no longer be joined.
    void Remove(const std::string& uid);
    void Clear();
    void ClearSearchList() { searchResults.Clear(); }

    AllianceList GetSearchResults() const { return ToAllianceList(searchResults); }
    /// Returns the top-ranked alliances.
    AllianceList GlobalList() const { return ToAllianceList(allianceList); }
    /// Returns the alliances ranked closest to the player's own.
    AllianceList RankList() const { return ToAllianceList(selfRankList); }

    /// Raised when the search results or rankings are updated.
    Event<> OnGlobalAllianceDataSetChanged;

private:
    using AllianceMap = OrderedMap<std::string, std::shared_ptr<SimpleAllianceInfo>>;
    static AllianceList ToAllianceList(const AllianceMap& alliances);

    AllianceMap searchResults, allianceList, selfRankList;
    /// The time of the last ranking request.
    DateTime lastUpdateDateTime;
};

}  // namespace ruvo
