#pragma once

#include "app/model/EngineAnalyticsManager.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"

/// Analytics records of player activity outside battles. Each feature updates the open record of
/// its type, and submits it with `PushRecordingEvent` when its screen closes.
namespace ruvo {

struct AuctionSeller;

struct RuvoAnalyticsData {
    std::string petUID;
    int32_t pid = 0;

    static constexpr auto fields =
        Fields(Field("PetUID", &RuvoAnalyticsData::petUID), Field("PID", &RuvoAnalyticsData::pid));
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

/// Level-ups and life point recoveries on the creature screen.
struct PetLvUpAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetInfo;

    struct LvUpAnalyticsData {
        std::string petUID;
        int32_t pid = 0;
        std::vector<int32_t> exp, money;

        static constexpr auto fields = Fields(
            Field("PetUID", &LvUpAnalyticsData::petUID), Field("PID", &LvUpAnalyticsData::pid),
            Field("Exp", &LvUpAnalyticsData::exp), Field("Money", &LvUpAnalyticsData::money));
    };
    struct RecoverLPAnalyticsData {
        std::string petUID;
        int32_t pid = 0;
        std::vector<int32_t> lp, itemID;

        static constexpr auto fields = Fields(Field("PetUID", &RecoverLPAnalyticsData::petUID),
                                              Field("PID", &RecoverLPAnalyticsData::pid),
                                              Field("LP", &RecoverLPAnalyticsData::lp),
                                              Field("ItemID", &RecoverLPAnalyticsData::itemID));
    };

    void AddLvUpDataQ(const std::string& uid, int32_t pid, int32_t exp, int32_t money);
    void AddLPData(const Ruvo& ruvo, int32_t itemId);

    std::vector<LvUpAnalyticsData> dataQ;
    std::vector<RecoverLPAnalyticsData> dataLPQ;

    static constexpr auto fields =
        Fields(Field("DataQ", &PetLvUpAnalytics::dataQ),
               Field("DataLPQ", &PetLvUpAnalytics::dataLPQ), BaseDurationAnalyticsData::fields);
};

struct PetExileAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetExile;

    /// Must be called before the creatures are removed.
    void AddData(const std::vector<std::string>& uids);

    std::vector<RuvoExpAnalyticsData> data;

    static constexpr auto fields = Fields(Field("Data", &PetExileAnalytics::data));
};

struct PetBreedingAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetBreeding;

    struct BreedingAnalyticsData {
        RuvoExpAnalyticsData ruvoL, ruvoR;
        float dna = 0;

        static constexpr auto fields = Fields(Field("RuvoL", &BreedingAnalyticsData::ruvoL),
                                              Field("RuvoR", &BreedingAnalyticsData::ruvoR),
                                              Field("Dna", &BreedingAnalyticsData::dna));
    };

    void AddData(const Ruvo& left, const Ruvo& right, float dna);

    std::vector<BreedingAnalyticsData> dataQ;

    static constexpr auto fields =
        Fields(Field("DataQ", &PetBreedingAnalytics::dataQ), BaseDurationAnalyticsData::fields);
};

struct PetHatchAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PetHatch;

    struct BoostAnalyticsData {
        std::string petUID;
        std::vector<int32_t> boostType, gem;
        /// The remaining time until hatching, in seconds.
        std::vector<int32_t> hatchTime;

        static constexpr auto fields = Fields(Field("PetUID", &BoostAnalyticsData::petUID),
                                              Field("BoostType", &BoostAnalyticsData::boostType),
                                              Field("Gem", &BoostAnalyticsData::gem),
                                              Field("hatchTime", &BoostAnalyticsData::hatchTime));
    };

    void AddHatchEgg(const Ruvo& egg);
    void AddBoostData(Def::HatchBoostType type, int32_t gem, const std::string& eggUid);

    std::vector<RuvoAnalyticsData> hatchEggData;
    std::vector<BoostAnalyticsData> boostData;

    static constexpr auto fields = Fields(Field("HatchEggData", &PetHatchAnalytics::hatchEggData),
                                          Field("BoostData", &PetHatchAnalytics::boostData),
                                          BaseDurationAnalyticsData::fields);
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

    std::vector<BuyItemAnalyticsData> dataQ;

    static constexpr auto fields =
        Fields(Field("DataQ", &ShopAnalytics::dataQ), BaseDurationAnalyticsData::fields);
};

struct BreedingMarketAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::BreedingMarket;

    struct BuyRuvoAnalyticsData {
        int64_t time = 0;
        std::string petUID;
        int32_t pid = 0;

        static constexpr auto fields = Fields(Field("time", &BuyRuvoAnalyticsData::time),
                                              Field("PetUID", &BuyRuvoAnalyticsData::petUID),
                                              Field("PID", &BuyRuvoAnalyticsData::pid));
    };
    struct SellRuvoAnalyticsData : BuyRuvoAnalyticsData {
        int32_t price = 0;

        static constexpr auto fields =
            Fields(BuyRuvoAnalyticsData::fields, Field("Price", &SellRuvoAnalyticsData::price));
    };

    void AddBuyData(const AuctionSeller& seller);
    void AddSellData(const std::string& uid, int32_t price);

    std::vector<BuyRuvoAnalyticsData> buyData;
    std::vector<SellRuvoAnalyticsData> sellData;

    static constexpr auto fields = Fields(Field("BuyData", &BreedingMarketAnalytics::buyData),
                                          Field("SellData", &BreedingMarketAnalytics::sellData),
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

    void OnSendMsg() { ++msgCount; }
    void AddSkillData(int32_t skillID, int32_t coins);
    void AddHatchData(const std::string& uid);

    int32_t msgCount = 0;
    std::vector<ClanSkillAnalyticsData> skillData;
    std::vector<RuvoAnalyticsData> eggData;

    static constexpr auto fields = Fields(Field("msgCount", &ClanAnalytics::msgCount),
                                          Field("skillData", &ClanAnalytics::skillData),
                                          Field("eggData", &ClanAnalytics::eggData));
};

/// The visited screens and the usage counts of certain features.
struct GlobalAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Global;

    /// Appends to the list of visited screens.
    void AddUiQ(std::string uiName);

    // Incremented by the features themselves.

    int32_t checkRank = 0, checkClanRank = 0, worldChat = 0, clanChat = 0, friendUI = 0;
    std::string uiQ;
    int32_t refreshInv = 0;

    static constexpr auto fields =
        Fields(Field("CheckRank", &GlobalAnalytics::checkRank),
               Field("CheckClanRank", &GlobalAnalytics::checkClanRank),
               Field("WorldChat", &GlobalAnalytics::worldChat),
               Field("ClanChat", &GlobalAnalytics::clanChat),
               Field("FriendUI", &GlobalAnalytics::friendUI), Field("uiQ", &GlobalAnalytics::uiQ),
               Field("refreshInv", &GlobalAnalytics::refreshInv));
};

}  // namespace ruvo
