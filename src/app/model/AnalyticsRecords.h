#pragma once

#include "app/model/EngineAnalyticsManager.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"

/// Analytics records for player activity outside battles. Most are updated while a screen is open,
/// and submitted with `PushRecordingEvent` when it closes.
namespace ruvo {

struct AuctionSeller;

struct RuvoAnalyticsData {
    std::string petUid;
    int32_t speciesId = 0;

    static constexpr auto fields = Fields(Field("PetUID", &RuvoAnalyticsData::petUid),
                                          Field("PID", &RuvoAnalyticsData::speciesId));
};

struct RuvoExpAnalyticsData : RuvoAnalyticsData {
    int32_t exp = 0;

    static constexpr auto fields =
        Fields(Field("Exp", &RuvoExpAnalyticsData::exp), RuvoAnalyticsData::fields);
};

struct LoginAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Login;
    static constexpr auto fields = Fields();
};

/// A record of level-ups and life point recoveries.
struct PetLvUpAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetInfo;

    struct LvUpAnalyticsData {
        std::string petUid;
        int32_t speciesId = 0;
        std::vector<int32_t> exp, money;

        static constexpr auto fields = Fields(Field("PetUID", &LvUpAnalyticsData::petUid),
                                              Field("PID", &LvUpAnalyticsData::speciesId),
                                              Field("Exp", &LvUpAnalyticsData::exp),
                                              Field("Money", &LvUpAnalyticsData::money));
    };
    struct RecoverLPAnalyticsData {
        std::string petUid;
        int32_t speciesId = 0;
        std::vector<int32_t> lp, itemID;

        static constexpr auto fields = Fields(Field("PetUID", &RecoverLPAnalyticsData::petUid),
                                              Field("PID", &RecoverLPAnalyticsData::speciesId),
                                              Field("LP", &RecoverLPAnalyticsData::lp),
                                              Field("ItemID", &RecoverLPAnalyticsData::itemID));
    };

    void AddLvUpDataQ(const std::string& uid, int32_t speciesId, int32_t exp, int32_t money);
    void AddLPData(const Ruvo& ruvo, int32_t itemId);

    std::vector<LvUpAnalyticsData> levelUps;
    std::vector<RecoverLPAnalyticsData> lpRecoveries;

    static constexpr auto fields = Fields(Field("DataQ", &PetLvUpAnalytics::levelUps),
                                          Field("DataLPQ", &PetLvUpAnalytics::lpRecoveries),
                                          BaseDurationAnalyticsData::fields);
};

struct PetExileAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetExile;

    /// Records creatures that are about to be released. Must be called before they are removed.
    void AddData(const std::vector<std::string>& uids);

    std::vector<RuvoExpAnalyticsData> data;

    static constexpr auto fields = Fields(Field("Data", &PetExileAnalytics::data));
};

struct PetBreedingAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetBreeding;

    struct BreedingAnalyticsData {
        RuvoExpAnalyticsData leftRuvo, rightRuvo;
        float dna = 0;

        static constexpr auto fields = Fields(Field("RuvoL", &BreedingAnalyticsData::leftRuvo),
                                              Field("RuvoR", &BreedingAnalyticsData::rightRuvo),
                                              Field("Dna", &BreedingAnalyticsData::dna));
    };

    void AddData(const Ruvo& left, const Ruvo& right, float dna);

    std::vector<BreedingAnalyticsData> breedings;

    static constexpr auto fields =
        Fields(Field("DataQ", &PetBreedingAnalytics::breedings), BaseDurationAnalyticsData::fields);
};

struct PetHatchAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetHatch;

    struct BoostAnalyticsData {
        std::string petUid;
        std::vector<int32_t> boostTypes, gemCosts;
        /// The remaining hatching time at each use of a boost, in seconds.
        std::vector<int32_t> hatchTime;

        static constexpr auto fields = Fields(Field("PetUID", &BoostAnalyticsData::petUid),
                                              Field("BoostType", &BoostAnalyticsData::boostTypes),
                                              Field("Gem", &BoostAnalyticsData::gemCosts),
                                              Field("hatchTime", &BoostAnalyticsData::hatchTime));
    };

    void AddHatchEgg(const Ruvo& egg);
    void AddBoostData(Def::HatchBoostType type, int32_t gemCost, const std::string& eggUid);

    std::vector<RuvoAnalyticsData> hatchingEggs;
    std::vector<BoostAnalyticsData> boosts;

    static constexpr auto fields =
        Fields(Field("HatchEggData", &PetHatchAnalytics::hatchingEggs),
               Field("BoostData", &PetHatchAnalytics::boosts), BaseDurationAnalyticsData::fields);
};

struct ShopAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Shop;

    struct BuyItemAnalyticsData {
        int32_t shopID = 0;
        std::vector<int64_t> time;
        std::vector<int32_t> count;

        static constexpr auto fields = Fields(Field("shopID", &BuyItemAnalyticsData::shopID),
                                              Field("time", &BuyItemAnalyticsData::time),
                                              Field("count", &BuyItemAnalyticsData::count));
    };

    void AddBuyItem(int32_t shopID, int32_t count);

    std::vector<BuyItemAnalyticsData> purchases;

    static constexpr auto fields =
        Fields(Field("DataQ", &ShopAnalytics::purchases), BaseDurationAnalyticsData::fields);
};

struct BreedingMarketAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::BreedingMarket;

    struct BuyRuvoAnalyticsData {
        int64_t time = 0;
        std::string petUid;
        int32_t speciesId = 0;

        static constexpr auto fields = Fields(Field("time", &BuyRuvoAnalyticsData::time),
                                              Field("PetUID", &BuyRuvoAnalyticsData::petUid),
                                              Field("PID", &BuyRuvoAnalyticsData::speciesId));
    };
    struct SellRuvoAnalyticsData : BuyRuvoAnalyticsData {
        int32_t price = 0;

        static constexpr auto fields =
            Fields(BuyRuvoAnalyticsData::fields, Field("Price", &SellRuvoAnalyticsData::price));
    };

    void AddBuyData(const AuctionSeller& seller);
    void AddSellData(const std::string& uid, int32_t price);

    std::vector<BuyRuvoAnalyticsData> purchases;
    std::vector<SellRuvoAnalyticsData> sales;

    static constexpr auto fields = Fields(Field("BuyData", &BreedingMarketAnalytics::purchases),
                                          Field("SellData", &BreedingMarketAnalytics::sales),
                                          BaseDurationAnalyticsData::fields);
};

struct ClanAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Clan;

    struct ClanSkillAnalyticsData {
        int32_t skillID = 0;
        std::vector<int32_t> coins;
        std::vector<int64_t> time;

        static constexpr auto fields = Fields(Field("skillID", &ClanSkillAnalyticsData::skillID),
                                              Field("coins", &ClanSkillAnalyticsData::coins),
                                              Field("time", &ClanSkillAnalyticsData::time));
    };

    void OnSendMsg() { ++messageCount; }
    void AddSkillData(int32_t skillID, int32_t coins);
    void AddHatchData(const std::string& uid);

    int32_t messageCount = 0;
    std::vector<ClanSkillAnalyticsData> skillData;
    std::vector<RuvoAnalyticsData> eggData;

    static constexpr auto fields = Fields(Field("msgCount", &ClanAnalytics::messageCount),
                                          Field("skillData", &ClanAnalytics::skillData),
                                          Field("eggData", &ClanAnalytics::eggData));
};

/// A record of the screens that the player visits and how often certain features are used.
struct GlobalAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Global;

    /// Appends a screen to the list of visited screens.
    void AddUiQ(std::string uiName);

    // Usage counts, incremented directly by the features, and the list of visited screens.

    int32_t rankingViewCount = 0, allianceRankingViewCount = 0, publicMessageCount = 0,
            allianceMessageCount = 0, friendScreenViewCount = 0;
    std::string visitedScreens;
    int32_t invasionRefreshCount = 0;

    static constexpr auto fields =
        Fields(Field("CheckRank", &GlobalAnalytics::rankingViewCount),
               Field("CheckClanRank", &GlobalAnalytics::allianceRankingViewCount),
               Field("WorldChat", &GlobalAnalytics::publicMessageCount),
               Field("ClanChat", &GlobalAnalytics::allianceMessageCount),
               Field("FriendUI", &GlobalAnalytics::friendScreenViewCount),
               Field("uiQ", &GlobalAnalytics::visitedScreens),
               Field("refreshInv", &GlobalAnalytics::invasionRefreshCount));
};

}  // namespace ruvo
