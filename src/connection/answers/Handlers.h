#pragma once

#include <cstdint>

/// Server message handlers that update the player's data. Amounts in messages are new totals,
/// except for some gains, such as claimed items and the trophies in invasion mails.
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

void onSocketRuvoLevelUpResponse(const S2CRuvoLevelResponse& message);
void onSocketRuvoCoupleSuccess(const S2CRuvoCoupleResponse& message);
void onSocketUpdateRuvoStatus(const S2CRuvoStatusUpdateResponse& message);
void onSocketSellRuvoRepsonse(const S2CRuvoSellResponse& message);
void onSocketHatchBoostRepsonse(const S2CHatchBoostResponse& message);
void onSocketReceivedReduceKidnapTime(const S2CReduceKidnapResponse& message);
void onSocketCoupleRegenerateAttributeResponse(const MPRerollStruct& message);
void onSocketCouplePopupTutorialResponse(const S2CPetAdvCoupleTutorialResponse& message);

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

void onSocketAuctionSellSuccess(const S2CAuctionSellItemResponse& message);
void onSocketAuctionSearch(const S2CAuctionItemResponse& message);
void onSocketAuctionBuySuccess(const S2CAuctionBuyItemResponse& message);
void onSocketShopBuyITemRepsonse(const S2CShopBuyItemResponse& message);
void onSocketUseITemRepsonse(const S2CUseItemResponse& message);
void onSocketReceivedUseLpPotionResponse(const S2CUseItemResponse& message);
void onSocketMailUpdate(const S2CMailListResponse& message);
void onSocketMailClaimResponse(const S2CMailClaimResponse& message);
void onSocketClaimQuestResponse(const S2CQuestClaimRewardResponse& message);
void onSocketQuestStatusUpdate(const S2CQuestStatusUpdate& message);
void onSocketConditionalDungeonUpdate(const MPConditionalDungeonUpdateData& message);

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

void onSocketReceivedBattleData(const S2CBattleInit& message);
void onSocketEnterDungeonResponse(const S2CEnterDungeonResponse& message);
/// Starts the invasion or rescue battle confirmed by the server.
void onSocketEnterLocalBattleResponse(const S2CLobbyEnterAggressionResponse& message,
                                      Def::GameBattleMode mode);
/// Forwards a real-time battle message to the current battle, if any.
void onSocketReceivedBattlePVP(const BattlePacket& packet);
inline void onSocketReceivedBattleRoundEnd(const S2CBattleRoundEnd&) {}
void onSocketRetryDungeonResponse(const MPRetryDungeonStruct& message);
void onSocketFinishDungeonResponse(const S2CFinishDungeonResponse& message);
void onSocketFinishAggressionResponse(const S2CFinishAggressionResponse& message);
void onSocketReceivedFinishResqueResponse();
void onSocketReceivedBattlePlayerResult(const S2CBattleResultResponse& message);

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

void onSocketAllianceListReponse(const S2CAllianceListResponse& message);
void onSocketAllianceJoin(const S2CAllianceJoinResponse& message);
void onSocketAllianceCreate(const S2CAllianceCreateResponse& message);
void onSocketAllianceUpdatePush(const S2CAllianceUpdatePush& message);
void onSocketAllianceComment(const S2CAllianceCommentResponse& message);
void onSocketAllianceRankingResponse(const S2CAllianceRankingResponse& message);
void onSocketAllianceUpdateInfo(const S2CAllianceInfoUpdate& message);
void onSocketAllianceHatchUpdate(const S2CAllianceHatchUpdate& message);
void onSocketAllianceSkillDonateResponse(const S2CAllianceSkillDonateResponse& message);
void onSocketAllianceUpdateMemeberRole(const S2CAllianceUpdateMemberRole& message);
void onSocketAllianceHatchPop(const S2CAllianceHatchPop& message);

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

void onSocketFriendStatusChange(const S2CFriendCommonResponse& message);
void onSocketReceivedFriendOnlineStatusChange(const S2CFriendOnlineStatusChangePush& message);
void onSocketReceivedOpenRoomResponse(const S2CLobbyRoomOpenResponse& message);
void onSocketReceivedLobbyInvitation(const S2CLobbyInvitationResponse& message);
void onSocketReceivedRejectRoomResponse(const S2CLobbyInvitationRejectResponse& message);
/// Notifies the home scene of a duel invitation that was broadcast to all players. Does nothing if
/// the player has disabled invitations, is in a tutorial, or has an unfinished egg or battle.
void onSocketBroadcastInvitation();
void onSocketReceivedWaitingQueuePush(const MPWaitingQueueStruct& message);
void onSocketSearchAggressionResponse(const S2CLobbySearchAggressionResponse& message);
void onSocketReceivedResqueSearchResponse(const S2CSearchResqueResponse& message);
void onSocketReceivedPlayerRankingResponse(const S2CPlayerRankingResponse& message);
void onSocketReceivedSPRankingListResponse(const S2CSPRankingListResponse& message);
void onSocketReceivedSPRankingClaimResponse(const S2CSPRankingClaimResponse& message);
void onSocketReceivedSPRankingHistoryResponse(const S2CSPRankingHistoryResponse& message);

}  // namespace ruvo
