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

/// Converts the server's records to model objects.
///
/// Throws `MalformedDataError` if a required value is nil, and `std::out_of_range` for unknown IDs
/// and for times outside the range of `DateTime`.
namespace ruvo::NetBSONParser {

std::shared_ptr<Ruvo> ParseRuvo(const MPRuvoStruct& record);
/// Sets the life points to 1, because snapshots have none.
std::shared_ptr<RuvoSnapshot> ParseRuvoSnapShot(const MPRuvoSnapshot& record);
/// Takes the item's category from the static data.
ItemInstance ParseItem(const MPItemInstance& record);
/// Returns `std::nullopt` and logs a warning if an inherited attribute is missing, because the egg
/// can't be displayed without it.
std::optional<UnfinishedEgg> ParseMPLastCoupleRecord(const MPLastCoupleRecord& record);
Team ParseTeam(const MPTeamStruct& record, int32_t index);

std::shared_ptr<Friend> ParseFriend(const MPFriendStruct& record);
std::shared_ptr<Mail> ParseMail(const MPMail& record,
                                InvalidRecords invalid = InvalidRecords::Throw);
PublicProfile ParsePlayerRanking(const MPPlayerRankProfile& record, int32_t rank);
SPRankingData ParseSPRanking(const MPSPRankingData& record);
SPRankingHistoryData ParseSPRankingHistory(const MPSPRankingHistoryStruct& record);

AuctionItem ParseAuctionItem(const MPAuctionItemStruct& record);
AuctionSeller ParseAuctionSeller(const MPAuctionSellerStruct& record);
AuctionBuyer ParseAuctionBuyer(const MPAuctionBuyerStruct& record);

/// Throws unless `record` contains the short record.
std::shared_ptr<SimpleAllianceInfo> ParseSimpleAllianceInfo(const AllianceInfoUnion& record);
/// Throws unless `record` contains the full record. Adds skills without donations, because the
/// server omits them.
std::shared_ptr<AllianceInfo> ParseAllianceInfo(const AllianceInfoUnion& record,
                                                InvalidRecords invalid = InvalidRecords::Throw);
std::shared_ptr<AllianceProfile> ParseAllianceProfile(const MPAllianceProfileMemberStruct& record);
AllianceBoardComment ParseAllianceBoardComment(const MPAllianceBoardCommentStruct& record);
AllianceSkill ParseAllianceSkill(const MPAllianceSkillStruct& record);
/// Truncates or pads the badge to six numbers, and replaces negative ones with 0.
AllianceBadge ParseBadge(const std::vector<int32_t>& numbers);

/// Returns the quests of all groups. Skips unknown quests.
std::vector<PlayerQuestData> ParseQuestDataEvents(const std::vector<MPQuestGroupData>& groups);

Character ParseEnemy(const MPCharacterStruct& record);
/// Ignores the cost, which only real-time battles use.
NetBattleData ParseBattleData(const MPBattleData& record);
AIStageSetting ParseAIStageSetting(const MPAIStruct& record);

}  // namespace ruvo::NetBSONParser
