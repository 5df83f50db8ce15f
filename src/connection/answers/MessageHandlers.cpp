#include "connection/answers/MessageHandlers.h"

#include <algorithm>

#include "battle/rules/flow/BattleMessages.h"
#include "connection/answers/Handlers.h"
#include "connection/answers/MainGameControl.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/CreatureAnswers.h"
#include "connection/model/answers/MarketAnswers.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "player/model/NetProfile.h"
#include "wire/messages/InnerGamePacketType.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

namespace {

/// Posts an event on the event bus. `PostEventWithData` includes the message as the event's data.
template <const auto& event>
void PostEvent() {
    NotificationHelper::Instance().notice(event);
}
template <const auto& event, class Response>
void PostEventWithData(const Response& response) {
    NotificationHelper::Instance().notice(event, response);
}

/// Passes a message to the current battle. `NotifyBattle` is for messages without data.
template <InnerGamePacketType type, class Record>
void ForwardToBattle(const Record& record) {
    onSocketReceivedBattlePVP({type, record});
}
template <InnerGamePacketType type>
void NotifyBattle() {
    onSocketReceivedBattlePVP({type, {}});
}
template <Def::GameBattleMode mode>
void EnterLocalBattle(const S2CLobbyEnterAggressionResponse& response) {
    onSocketEnterLocalBattleResponse(response, mode);
}

using enum InnerGamePacketType;
using namespace NotificationDef;

constexpr MessageHandler handlers[] = {
    {kAccountReceived, HandleWith<MainGameControl::onSocketRecivedProfile>},
    {kAccountTransferPetReceived, HandleWith<MainGameControl::onSocketAccountAddPet>},
    {kAccountGenerateOTPReceived, HandleWith<MainGameControl::onSocketAccountGenerateOPT>},
    {kAccountTeamEdit, HandleWith<MainGameControl::onSocketAccountTeamEdit>},
    {kAccountChangeNameReceived, HandleWith<MainGameControl::onSocketChangeNameResponse>},
    {kCommonFriendResponse, HandleWith<onSocketFriendStatusChange>},
    {kfriendOnlineStatusChanged, HandleWith<onSocketReceivedFriendOnlineStatusChange>},
    {kPetLevelUpResponse, HandleWith<onSocketRuvoLevelUpResponse>},
    {kPetCoupleResponse, HandleWith<onSocketRuvoCoupleSuccess>},
    {kPetStatusUpdateResponse, HandleWith<onSocketUpdateRuvoStatus>},
    {kPetSellResponse, HandleWith<onSocketSellRuvoRepsonse>},
    {kHatchBoostResponse, HandleWith<onSocketHatchBoostRepsonse>},
    {kPetUseLpPotionResponse, HandleWith<onSocketReceivedUseLpPotionResponse>},
    {kReduceKidnapTimeResponse, HandleWith<onSocketReceivedReduceKidnapTime>},
    {kPetCoupleViewAttributeResponse, HandleWith<PostEvent<kEventOnCoupleViewAttribute>>},
    {kPetReGenerateAttributeResponse, HandleWith<onSocketCoupleRegenerateAttributeResponse>},
    {kPetAttributeConfirmResponse, HandleWith<PostEvent<kEventOnCoupleAttributeConfirm>>},
    {kAllianceListResponse, HandleWith<onSocketAllianceListReponse>},
    {kAllianceJoinResponse, HandleWith<onSocketAllianceJoin>},
    {kAllianceCreateResponse, HandleWith<onSocketAllianceCreate>},
    {kAllianceUpdatePush, HandleWith<onSocketAllianceUpdatePush>},
    {kAllianceCommentResponse, HandleWith<onSocketAllianceComment>},
    {kAllianceRankingResponse, HandleWith<onSocketAllianceRankingResponse>},
    {kAllianceInfoUpdate, HandleWith<onSocketAllianceUpdateInfo>},
    {kAllianceHatchUpdate, HandleWith<onSocketAllianceHatchUpdate>},
    {kAllianceSkillDonateResponse, HandleWith<onSocketAllianceSkillDonateResponse>},
    {kAllianceMemberUpdate, HandleWith<onSocketAllianceUpdateMemeberRole>},
    {kAllianceHatchPop, HandleWith<onSocketAllianceHatchPop>},
    {kGameBattleResourcesInit, HandleWith<onSocketReceivedBattleData>},
    {kGameBattleStart, HandleWith<ForwardToBattle<kGameBattleStart, MPBattleStart>>},
    {kGameBattleEndRound, HandleWith<onSocketReceivedBattleRoundEnd>},
    {kGameBattleFinishResponse, HandleWith<onSocketReceivedBattlePlayerResult>},
    {PvpInputSkillResponse, HandleWith<NotifyBattle<PvpInputSkillResponse>>},
    {kPvpInputSkillReceivePush,
     HandleWith<ForwardToBattle<kPvpInputSkillReceivePush, MPPvpInputSkill>>},
    {kPvpInputEndReceive, HandleWith<ForwardToBattle<kPvpInputEndReceive, MPPvpInputEnd>>},
    {kGamePvpQTEInputEndResponse,
     HandleWith<ForwardToBattle<kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd>>},
    {kGamePvpQTEResultEndResponse, HandleWith<NotifyBattle<kGamePvpQTEResultEndResponse>>},
    {kGameBattlePlayerDisconnect, HandleWith<PostEvent<kEventBattlePlayerBecomeDisconnect>>},
    {kAuctionSellItemResponse, HandleWith<onSocketAuctionSellSuccess>},
    {kAuctionSearchItemResponse, HandleWith<onSocketAuctionSearch>},
    {kAuctionBuyItemResponse, HandleWith<onSocketAuctionBuySuccess>},
    {kOpenedRoomResponse, HandleWith<onSocketReceivedOpenRoomResponse>},
    {kInvitationLobbyPush, HandleWith<onSocketReceivedLobbyInvitation>},
    {kPlayerRankingResponse, HandleWith<onSocketReceivedPlayerRankingResponse>},
    {kRejectInvitation, HandleWith<onSocketReceivedRejectRoomResponse>},
    {kSearchAggressionResponse, HandleWith<onSocketSearchAggressionResponse>},
    {kEnterAggressionResponse, HandleWith<EnterLocalBattle<Def::GameBattleMode::PVPAggression>>},
    {kFinishAggressionResponse, HandleWith<onSocketFinishAggressionResponse>},
    {kEnterResqueResponse, HandleWith<EnterLocalBattle<Def::GameBattleMode::PVPRescue>>},
    {kFinishResqueResponse, HandleWith<onSocketReceivedFinishResqueResponse>},
    {kSearchResqueResponse, HandleWith<onSocketReceivedResqueSearchResponse>},
    {kBoardcastInvitationPush, HandleWith<onSocketBroadcastInvitation>},
    {kWaitingQueuePush, HandleWith<onSocketReceivedWaitingQueuePush>},
    {kChatReceived, HandleWith<PostEventWithData<kEventChatReceive, SimpleChatReceive>>},
    {kChatHistoryResponse,
     HandleWith<PostEventWithData<kEventChatHistoryReceive, SimpleChatHistoryResponse>>},
    {kMailListResponse, HandleWith<onSocketMailUpdate>},
    {kMailClaimResponse, HandleWith<onSocketMailClaimResponse>},
    {kReceivedError, HandleWith<MainGameControl::onSocketError>},
    {kGameEnterDungeonResponse, HandleWith<onSocketEnterDungeonResponse>},
    {kGameFinishDungeonResponse, HandleWith<onSocketFinishDungeonResponse>},
    {kGameRetryDungeonResponse, HandleWith<onSocketRetryDungeonResponse>},
    {kConditionalDungeonUpdate, HandleWith<onSocketConditionalDungeonUpdate>},
    {kShopBuyItemResponse, HandleWith<onSocketShopBuyITemRepsonse>},
    {kShopUseItemResponse, HandleWith<onSocketUseITemRepsonse>},
    {kSPRankingResponse, HandleWith<onSocketReceivedSPRankingListResponse>},
    {kSPRankingRankingClamResponse, HandleWith<onSocketReceivedSPRankingClaimResponse>},
    {kSPRankingHistoryResponse, HandleWith<onSocketReceivedSPRankingHistoryResponse>},
    {kClaimQuestResponse, HandleWith<onSocketClaimQuestResponse>},
    {kQuestStatusUpdate, HandleWith<onSocketQuestStatusUpdate>},
    {kPetAdvCoupleTutorialResponse, HandleWith<onSocketCouplePopupTutorialResponse>},
};

}  // namespace

const MessageHandler* FindMessageHandler(InnerGamePacketType type) {
    const auto found = std::ranges::lower_bound(handlers, type, {}, &MessageHandler::type);
    return found != std::end(handlers) && found->type == type ? found : nullptr;
}

std::span<const MessageHandler> GetMessageHandlers() {
    return handlers;
}

}  // namespace ruvo
