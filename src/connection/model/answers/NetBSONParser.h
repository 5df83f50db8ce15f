#pragma once

#include "alliance/model/AllianceInfo.h"
#include "connection/model/answers/Conversion.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/Team.h"
#include "definitions/NetBattleData.h"
#include "definitions/rows/Battles.h"
#include "dungeons/model/PlayerQuestData.h"
#include "economy/model/Auction.h"
#include "economy/model/UnfinishedEgg.h"
#include "social/model/Friend.h"
#include "social/model/Mail.h"
#include "social/model/SPRankingData.h"
#include "wire/records/AccountRecords.h"

/// Functions that convert server records to model objects.
///
/// They throw `MalformedDataError` if a required value is nil, and `std::out_of_range` for unknown
/// IDs and for times outside the range of `DateTime`.
namespace ruvo::NetBSONParser {

std::shared_ptr<Ruvo> ParseRuvo(const MPRuvoStruct& record);
/// Converts a creature snapshot. Sets the creature's life points to 1, because the server doesn't
/// include them in snapshots.
std::shared_ptr<RuvoSnapshot> ParseRuvoSnapShot(const MPRuvoSnapshot& record);
/// Converts an item record, looking up the item's category in the static data.
ItemInstance ParseItem(const MPItemInstance& record);
/// Converts an unfinished egg. If an inherited attribute is missing, logs a warning and returns
/// `std::nullopt`.
std::optional<UnfinishedEgg> ParseMPLastCoupleRecord(const MPLastCoupleRecord& record);
Team ParseTeam(const MPTeamStruct& record, int32_t index);

std::shared_ptr<Friend> ParseFriend(const MPFriendStruct& record);
std::shared_ptr<Mail> ParseMail(const MPMail& record,
                                InvalidRecordPolicy policy = InvalidRecordPolicy::Throw);
PublicProfile ParsePlayerRanking(const MPPlayerRankProfile& record, int32_t rank);
SPRankingData ParseSPRanking(const MPSPRankingData& record);
SPRankingHistoryData ParseSPRankingHistory(const MPSPRankingHistoryStruct& record);

AuctionItem ParseAuctionItem(const MPAuctionItemStruct& record);
AuctionSeller ParseAuctionSeller(const MPAuctionSellerStruct& record);
AuctionBuyer ParseAuctionBuyer(const MPAuctionBuyerStruct& record);

/// Converts a short alliance record. Throws if `record` is nil or contains a full alliance record.
std::shared_ptr<SimpleAllianceInfo> ParseSimpleAllianceInfo(const AllianceInfoUnion& record);
/// Converts a full alliance record. Adds the skills that have no donations yet, because the server
/// omits them. Throws if `record` is nil or contains a short alliance record.
std::shared_ptr<AllianceInfo> ParseAllianceInfo(
    const AllianceInfoUnion& record, InvalidRecordPolicy policy = InvalidRecordPolicy::Throw);
std::shared_ptr<AllianceProfile> ParseAllianceProfile(const MPAllianceProfileMemberStruct& record);
AllianceBoardComment ParseAllianceBoardComment(const MPAllianceBoardCommentStruct& record);
AllianceSkill ParseAllianceSkill(const MPAllianceSkillStruct& record);
/// Converts a coat of arms. Truncates or pads `numbers` to six elements and replaces negative
/// numbers with 0.
CoatOfArms ParseBadge(const std::vector<int32_t>& numbers);

/// Converts the quests from all groups into a single list. Skips unknown and invalid quests.
std::vector<PlayerQuestData> ParseQuestDataEvents(const std::vector<MPQuestGroupData>& groups);

Character ParseEnemy(const MPCharacterStruct& record);
/// Converts a creature in a battle line-up. Ignores the creature's deployment cost, which is only
/// used in real-time battles.
NetBattleData ParseBattleData(const MPBattleData& record);
AIStageSetting ParseAIStageSetting(const MPAIStruct& record);

}  // namespace ruvo::NetBSONParser
