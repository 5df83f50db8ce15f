#pragma once

#include "alliance/model/AllianceInfo.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/Team.h"
#include "dungeons/model/PlayerQuestData.h"
#include "economy/model/Auction.h"
#include "economy/model/UnfinishedEgg.h"
#include "social/model/Friend.h"
#include "social/model/Mail.h"
#include "social/model/SPRankingData.h"
#include "wire/records/ProgressRecords.h"

namespace ruvo {

struct MPProfile;

/// The player data that the server sends at login, used to initialise `Player`. Times are Unix
/// timestamps in seconds.
struct NetProfile {
    std::string uuid, alias;
    int32_t exp = 0, money = 0, gems = 0, trophies = 0;
    int32_t ruvoCapacity = 0, coupleRuvoCapacity = 0;
    int32_t pvpWinCombos = 0, aggressionCount = 0;
    int64_t shieldTimeStamp = 0, serverTimeStamp = 0, firstWinCapture = 0;
    int32_t resumeDungeonid = 0, resumeDungeonTeam = 0;
    int32_t tutorialStep = 0;
    std::vector<int32_t> finishPopupTutorial;
    int32_t playerTitle = 0;

    RuvoList ruvos;
    /// The player's single-use breeding partners.
    std::vector<std::shared_ptr<RuvoSnapshot>> onceRuvos;
    std::vector<Team> teams;
    ItemList inventory;
    FriendList friends;
    MailList mails;
    std::vector<AuctionItem> myAuctionItems;

    AllianceRole allianceRole{};
    /// The player's alliance: an `AllianceInfo` for members, a `SimpleAllianceInfo` for applicants,
    /// otherwise null.
    std::shared_ptr<SimpleAllianceInfo> allianceInfo;

    std::vector<MPDungeonFormat> completedDungeons;
    std::vector<MPConditionalDungeonData> conditionalDungeon;
    std::vector<PlayerQuestData> quests;
    std::vector<SPRankingHistoryData> rankingHistory;
    std::optional<UnfinishedEgg> lastCoupleRecord;

    /// Parses a profile record from the server. An invalid alliance and most invalid list entries
    /// are logged and skipped. Throws if any other data is invalid.
    static NetProfile Parse(const MPProfile& record);
};

}  // namespace ruvo
