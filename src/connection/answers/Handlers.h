#pragma once

#include <cstdint>

/// What the server's answers do to the player's things, in the order in which they do it. They take
/// over new balances, whatever the old ones were, so that an answer may come twice. But what is
/// claimed, and the trophies that the mail about an invasion tells of, would be added twice.
namespace ruvo {

namespace Def {
enum class GameBattleMode : int32_t;
}

// Creatures

struct S2CRuvoLevelResponse;
struct S2CRuvoCoupleResponse;
struct S2CRuvoStatusUpdateResponse;
struct S2CRuvoSellResponse;
struct S2CHatchBoostResponse;
struct S2CReduceKidnapResponse;
struct S2CPetAdvCoupleTutorialResponse;
struct MPRerollStruct;

void onSocketRuvoLevelUpResponse(const S2CRuvoLevelResponse& answer);
void onSocketRuvoCoupleSuccess(const S2CRuvoCoupleResponse& answer);
void onSocketUpdateRuvoStatus(const S2CRuvoStatusUpdateResponse& answer);
void onSocketSellRuvoRepsonse(const S2CRuvoSellResponse& answer);
void onSocketHatchBoostRepsonse(const S2CHatchBoostResponse& answer);
void onSocketReceivedReduceKidnapTime(const S2CReduceKidnapResponse& answer);
void onSocketCoupleRegenerateAttributeResponse(const MPRerollStruct& answer);
void onSocketCouplePopupTutorialResponse(const S2CPetAdvCoupleTutorialResponse& answer);

// Market, shop, items, mails and quests

struct S2CAuctionSellItemResponse;
struct S2CAuctionItemResponse;
struct S2CAuctionBuyItemResponse;
struct S2CShopBuyItemResponse;
struct S2CUseItemResponse;
struct S2CMailListResponse;
struct S2CMailClaimResponse;
struct S2CQuestClaimRewardResponse;
struct S2CQuestStatusUpdate;
struct MPConditionalDungeonUpdateData;

void onSocketAuctionSellSuccess(const S2CAuctionSellItemResponse& answer);
void onSocketAuctionSearch(const S2CAuctionItemResponse& answer);
void onSocketAuctionBuySuccess(const S2CAuctionBuyItemResponse& answer);
void onSocketShopBuyITemRepsonse(const S2CShopBuyItemResponse& answer);
void onSocketUseITemRepsonse(const S2CUseItemResponse& answer);
void onSocketReceivedUseLpPotionResponse(const S2CUseItemResponse& answer);
void onSocketMailUpdate(const S2CMailListResponse& answer);
void onSocketMailClaimResponse(const S2CMailClaimResponse& answer);
void onSocketClaimQuestResponse(const S2CQuestClaimRewardResponse& answer);
void onSocketQuestStatusUpdate(const S2CQuestStatusUpdate& answer);
void onSocketConditionalDungeonUpdate(const MPConditionalDungeonUpdateData& answer);

// Battles

struct S2CBattleInit;
struct S2CEnterDungeonResponse;
struct S2CLobbyEnterAggressionResponse;
struct S2CBattleRoundEnd;
struct S2CBattleResultResponse;
struct S2CFinishDungeonResponse;
struct S2CFinishAggressionResponse;
struct MPRetryDungeonStruct;
struct BattlePacket;

void onSocketReceivedBattleData(const S2CBattleInit& answer);
void onSocketEnterDungeonResponse(const S2CEnterDungeonResponse& answer);
/// An invasion or a rescue.
void onSocketEnterLocalBattleResponse(const S2CLobbyEnterAggressionResponse& answer,
                                      Def::GameBattleMode mode);
/// What the rival or the server says during a battle. Outside of battles nobody listens.
void onSocketReceivedBattlePVP(const BattlePacket& packet);
inline void onSocketReceivedBattleRoundEnd(const S2CBattleRoundEnd&) {}
void onSocketRetryDungeonResponse(const MPRetryDungeonStruct& answer);
void onSocketFinishDungeonResponse(const S2CFinishDungeonResponse& answer);
void onSocketFinishAggressionResponse(const S2CFinishAggressionResponse& answer);
void onSocketReceivedFinishResqueResponse();
void onSocketReceivedBattlePlayerResult(const S2CBattleResultResponse& answer);

// Alliances

struct S2CAllianceListResponse;
struct S2CAllianceJoinResponse;
struct S2CAllianceCreateResponse;
struct S2CAllianceUpdatePush;
struct S2CAllianceCommentResponse;
struct S2CAllianceRankingResponse;
struct S2CAllianceInfoUpdate;
struct S2CAllianceHatchUpdate;
struct S2CAllianceSkillDonateResponse;
struct S2CAllianceUpdateMemberRole;
struct S2CAllianceHatchPop;

void onSocketAllianceListReponse(const S2CAllianceListResponse& answer);
void onSocketAllianceJoin(const S2CAllianceJoinResponse& answer);
void onSocketAllianceCreate(const S2CAllianceCreateResponse& answer);
void onSocketAllianceUpdatePush(const S2CAllianceUpdatePush& answer);
void onSocketAllianceComment(const S2CAllianceCommentResponse& answer);
void onSocketAllianceRankingResponse(const S2CAllianceRankingResponse& answer);
void onSocketAllianceUpdateInfo(const S2CAllianceInfoUpdate& answer);
void onSocketAllianceHatchUpdate(const S2CAllianceHatchUpdate& answer);
void onSocketAllianceSkillDonateResponse(const S2CAllianceSkillDonateResponse& answer);
void onSocketAllianceUpdateMemeberRole(const S2CAllianceUpdateMemberRole& answer);
void onSocketAllianceHatchPop(const S2CAllianceHatchPop& answer);

// Friends, the lobby and rankings

struct S2CFriendCommonResponse;
struct S2CFriendOnlineStatusChangePush;
struct S2CLobbyRoomOpenResponse;
struct S2CLobbyInvitationResponse;
struct S2CLobbyInvitationRejectResponse;
struct S2CLobbySearchAggressionResponse;
struct S2CSearchResqueResponse;
struct S2CPlayerRankingResponse;
struct S2CSPRankingListResponse;
struct S2CSPRankingClaimResponse;
struct S2CSPRankingHistoryResponse;
struct MPWaitingQueueStruct;

void onSocketFriendStatusChange(const S2CFriendCommonResponse& answer);
void onSocketReceivedFriendOnlineStatusChange(const S2CFriendOnlineStatusChangePush& answer);
void onSocketReceivedOpenRoomResponse(const S2CLobbyRoomOpenResponse& answer);
void onSocketReceivedLobbyInvitation(const S2CLobbyInvitationResponse& answer);
void onSocketReceivedRejectRoomResponse(const S2CLobbyInvitationRejectResponse& answer);
/// Somebody calls everybody. Players who have something else to finish first don't hear it.
void onSocketBoardcastInvitation();
void onSocketReceivedWaitingQueuePush(const MPWaitingQueueStruct& answer);
void onSocketSearchAggressionResponse(const S2CLobbySearchAggressionResponse& answer);
void onSocketReceivedResqueSearchResponse(const S2CSearchResqueResponse& answer);
void onSocketReceivedPlayerRankingResponse(const S2CPlayerRankingResponse& answer);
void onSocketReceivedSPRankingListResponse(const S2CSPRankingListResponse& answer);
void onSocketReceivedSPRankingClaimResponse(const S2CSPRankingClaimResponse& answer);
void onSocketReceivedSPRankingHistoryResponse(const S2CSPRankingHistoryResponse& answer);

}  // namespace ruvo
