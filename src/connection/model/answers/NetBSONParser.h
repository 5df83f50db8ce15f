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

/// The server's records as objects of the models.
///
/// A nil that must not be is refused with MalformedData, an id that the static data does not know
/// and a time that no date can show with std::out_of_range.
namespace ruvo::NetBSONParser {

std::shared_ptr<Ruvo> ParseRuvo(const MPRuvoStruct& record);
/// A copy has life points always.
std::shared_ptr<RuvoSnapshot> ParseRuvoSnapShot(const MPRuvoSnapshot& record);
/// With the category of the static data.
ItemInstance ParseItem(const MPItemInstance& record);
/// None, with a log entry, for an egg that lacks what a parent passed on: no screen can show it.
std::optional<UnfinishedEgg> ParseMPLastCoupleRecord(const MPLastCoupleRecord& record);
Team ParseTeam(const MPTeamStruct& record, int32_t index);

std::shared_ptr<Friend> ParseFriend(const MPFriendStruct& record);
std::shared_ptr<Mail> ParseMail(const MPMail& record, UnknownIds unknown = UnknownIds::Refuse);
PublicProfile ParsePlayerRanking(const MPPlayerRankProfile& record, int32_t rank);
SPRankingData ParseSPRanking(const MPSPRankingData& record);
SPRankingHistoryData ParseSPRankingHistory(const MPSPRankingHistoryStruct& record);

AuctionItem ParseAuctionItem(const MPAuctionItemStruct& record);
AuctionSeller ParseAuctionSeller(const MPAuctionSellerStruct& record);
AuctionBuyer ParseAuctionBuyer(const MPAuctionBuyerStruct& record);

/// Takes the short record, and refuses the full one.
std::shared_ptr<SimpleAllianceInfo> ParseSimpleAllianceInfo(const AllianceInfoUnion& record);
/// Takes the full record, and refuses the short one. Skills that nobody has donated for are there.
std::shared_ptr<AllianceInfo> ParseAllianceInfo(const AllianceInfoUnion& record,
                                                UnknownIds unknown = UnknownIds::Refuse);
std::shared_ptr<AllianceProfile> ParseAllianceProfile(const MPAllianceProfileMemberStruct& record);
AllianceBoardComment ParseAllianceBoardComment(const MPAllianceBoardCommentStruct& record);
AllianceSkill ParseAllianceSkill(const MPAllianceSkillStruct& record);
/// Brings it to six numbers that are not negative.
AllianceBadge ParseBadge(const std::vector<int32_t>& numbers);

/// The quests of all groups. Unknown ones are left out.
std::vector<PlayerQuestData> ParseQuestDataEvents(const std::vector<MPQuestGroupData>& groups);

Character ParseEnemy(const MPCharacterStruct& record);
/// Without the cost, which only real-time battles take over.
NetBattleData ParseBattleData(const MPBattleData& record);
AIStageSetting ParseAIStageSetting(const MPAIStruct& record);

}  // namespace ruvo::NetBSONParser
