#include "alliance/model/GlobalAllianceManager.h"

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "wire/messages/AllianceRequests.h"

namespace ruvo {

GlobalAllianceManager::GlobalAllianceManager() : lastUpdateDateTime(Service<ServerTime>().Now()) {}

void GlobalAllianceManager::SearchAlliance(const std::string& name, AllianceInviteMode mode) const {
    Service<ServerLink>().send(
        C2SAllianceListRequest::Build(name, mode, static_cast<int32_t>(searchResults.Count())));
}

void GlobalAllianceManager::SearchRankAlliance(bool isSelfRank) {
    const DateTime now = Service<ServerTime>().Now();
    const double elapsed = static_cast<double>((now - lastUpdateDateTime).ticks) /
                           static_cast<double>(TimeSpan::ticksPerSecond);
    const bool isFresh =
        elapsed <= Service<StaticDataContainer>().GetGMSetting("AllianceRankRefreshInterval");
    if (isFresh && !allianceList.IsEmpty() && !selfRankList.IsEmpty()) {
        OnGlobalAllianceDataSetChanged();
        return;
    }
    Service<ServerLink>().send(C2SAllianceRankingRequest::Build(0, isSelfRank));
    lastUpdateDateTime = now;
}

void GlobalAllianceManager::AddSearchResults(const AllianceList& alliances) {
    for (const auto& alliance : alliances) searchResults.Set(alliance->uid, alliance);
    OnGlobalAllianceDataSetChanged();
}

void GlobalAllianceManager::AddRange(bool selfRank, const AllianceList& alliances) {
    AllianceMap& ranking = selfRank ? selfRankList : allianceList;
    // Alliances missing from the new ranking may have been disbanded.
    ranking.Clear();
    for (const auto& alliance : alliances) ranking.Set(alliance->uid, alliance);
    OnGlobalAllianceDataSetChanged();
}

void GlobalAllianceManager::Remove(const std::string& uid) {
    searchResults.Remove(uid);
    OnGlobalAllianceDataSetChanged();
}

void GlobalAllianceManager::Clear() {
    searchResults.Clear();
    allianceList.Clear();
    selfRankList.Clear();
}

GlobalAllianceManager::AllianceList GlobalAllianceManager::ToAllianceList(
    const AllianceMap& alliances) {
    AllianceList list;
    for (const auto& [uid, alliance] : alliances) list.push_back(alliance);
    return list;
}

}  // namespace ruvo
