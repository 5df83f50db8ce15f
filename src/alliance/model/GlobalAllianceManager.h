#pragma once

#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"

namespace ruvo {

/// A singleton that caches alliance search results and rankings.
class GlobalAllianceManager {
public:
    using AllianceList = std::vector<std::shared_ptr<SimpleAllianceInfo>>;

    GlobalAllianceManager();

    /// Requests the next page of search results.
    void SearchAlliance(const std::string& name, AllianceInviteMode mode) const;
    /// Requests a ranking. If both rankings are still recent, raises the event immediately instead.
    void SearchRankAlliance(bool isSelfRank);
    /// Adds search results from the server.
    void AddSearchResults(const AllianceList& alliances);
    /// Replaces the ranking around the player's own alliance if `selfRank` is true, otherwise the
    /// top ranking.
    void AddRange(bool selfRank, const AllianceList& alliances);
    /// Removes an alliance from the search results when it can no longer be joined.
    void Remove(const std::string& uid);
    void Clear();
    void ClearSearchList() { searchResults.Clear(); }

    AllianceList GetSearchResults() const { return ToAllianceList(searchResults); }
    /// Returns the top alliances.
    AllianceList GlobalList() const { return ToAllianceList(allianceList); }
    /// Returns the alliances ranked near the player's own.
    AllianceList RankList() const { return ToAllianceList(selfRankList); }

    /// Raised when the lists have been updated.
    Event<> OnGlobalAllianceDataSetChanged;

private:
    using Alliances = OrderedMap<std::string, std::shared_ptr<SimpleAllianceInfo>>;
    static AllianceList ToAllianceList(const Alliances& alliances);

    Alliances searchResults, allianceList, selfRankList;
    /// When a ranking was last requested.
    DateTime lastUpdateDateTime;
};

}  // namespace ruvo
