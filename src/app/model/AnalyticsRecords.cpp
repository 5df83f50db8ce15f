#include "app/model/AnalyticsRecords.h"

#include <algorithm>

#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "economy/model/Auction.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

/// Returns the first entry with this key, or appends a new one.
template <class Entry, class Key>
Entry& FindOrAddEntry(std::vector<Entry>& entries, Key Entry::* key, const Key& value) {
    const auto found = std::ranges::find(entries, value, key);
    if (found != entries.end()) return *found;
    entries.emplace_back().*key = value;
    return entries.back();
}

/// Returns the player's creature, or null.
std::shared_ptr<Ruvo> FindPlayerRuvo(const std::string& uid) {
    return Me().Ruvos().getRuvo(uid);
}

RuvoExpAnalyticsData CreateExpData(const Ruvo& ruvo) {
    return {{ruvo.UID(), ruvo.SpeciesId()}, ruvo.Exp()};
}

}  // namespace

void PetLvUpAnalytics::AddLvUpDataQ(const std::string& uid, int32_t speciesId, int32_t exp,
                                    int32_t money) {
    auto& entry = FindOrAddEntry(levelUps, &LvUpAnalyticsData::petUid, uid);
    entry.speciesId = speciesId;
    entry.exp.push_back(exp);
    entry.money.push_back(money);
}

void PetLvUpAnalytics::AddLPData(const Ruvo& ruvo, int32_t itemId) {
    auto& entry = FindOrAddEntry(lpRecoveries, &RecoverLPAnalyticsData::petUid, ruvo.UID());
    entry.speciesId = ruvo.SpeciesId();
    entry.lp.push_back(ruvo.LP());
    entry.itemID.push_back(itemId);
}

void PetExileAnalytics::AddData(const std::vector<std::string>& uids) {
    for (const std::string& uid : uids) {
        if (const auto ruvo = FindPlayerRuvo(uid)) data.push_back(CreateExpData(*ruvo));
    }
}

void PetBreedingAnalytics::AddData(const Ruvo& left, const Ruvo& right, float dna) {
    breedings.push_back({CreateExpData(left), CreateExpData(right), dna});
}

void PetHatchAnalytics::AddHatchEgg(const Ruvo& egg) {
    hatchingEggs.push_back({egg.UID(), egg.SpeciesId()});
}

void PetHatchAnalytics::AddBoostData(Def::HatchBoostType type, int32_t gemCost,
                                     const std::string& eggUid) {
    const auto egg = FindPlayerRuvo(eggUid);
    if (!egg) return;
    auto& entry = FindOrAddEntry(boosts, &BoostAnalyticsData::petUid, eggUid);
    entry.boostTypes.push_back(static_cast<int32_t>(type));
    entry.gemCosts.push_back(gemCost);
    entry.hatchTime.push_back(
        static_cast<int32_t>(egg->HatchTimeStamp() - Service<ServerTime>().NowTicks()));
}

void ShopAnalytics::AddBuyItem(int32_t shopID, int32_t count) {
    auto& entry = FindOrAddEntry(purchases, &BuyItemAnalyticsData::shopID, shopID);
    entry.time.push_back(DateTimeHelper::UnixNow());
    entry.count.push_back(count);
}

void BreedingMarketAnalytics::AddBuyData(const AuctionSeller& seller) {
    purchases.push_back(
        {DateTimeHelper::UnixNow(), seller.snapshot->UID(), seller.snapshot->SpeciesId()});
}

void BreedingMarketAnalytics::AddSellData(const std::string& uid, int32_t price) {
    if (const auto ruvo = FindPlayerRuvo(uid))
        sales.push_back({{DateTimeHelper::UnixNow(), uid, ruvo->SpeciesId()}, price});
}

void ClanAnalytics::AddSkillData(int32_t skillID, int32_t coins) {
    auto& entry = FindOrAddEntry(skillData, &ClanSkillAnalyticsData::skillID, skillID);
    entry.coins.push_back(coins);
    entry.time.push_back(DateTimeHelper::UnixNow());
}

void ClanAnalytics::AddHatchData(const std::string& uid) {
    if (const auto egg = FindPlayerRuvo(uid)) eggData.push_back({uid, egg->SpeciesId()});
}

void GlobalAnalytics::AddUiQ(std::string uiName) {
    if (uiName == "HomeDefaultOverlay") return;
    visitedScreens += ReplaceAll(uiName, "Layer", "") + "/";
}

}  // namespace ruvo
