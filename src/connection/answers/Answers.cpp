#include "connection/answers/Answers.h"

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

/// Hands a message to whoever listens on the event bus.
template <const auto& event>
void Post() {
    NotificationHelper::Instance().notice(event);
}
template <const auto& event, class Response>
void PostWith(const Response& response) {
    NotificationHelper::Instance().notice(event, response);
}

/// Hands a message to the battle. Some say nothing but their number.
template <InnerGamePacketType type, class Record>
void PassToBattle(const Record& record) {
    onSocketReceivedBattlePVP({type, record});
}
template <InnerGamePacketType type>
void TellBattle() {
    onSocketReceivedBattlePVP({type, {}});
}
template <Def::GameBattleMode mode>
void EnterLocalBattle(const S2CLobbyEnterAggressionResponse& response) {
    onSocketEnterLocalBattleResponse(response, mode);
}

using enum InnerGamePacketType;
using namespace NotificationDef;

constexpr AnswerRow answers[] = {
    {kAccountReceived, answer<MainGameControl::onSocketRecivedProfile>},
    {kAccountTransferPetReceived, answer<MainGameControl::onSocketAccountAddPet>},
    {kAccountGenerateOTPReceived, answer<MainGameControl::onSocketAccountGenerateOPT>},
    {kAccountTeamEdit, answer<MainGameControl::onSocketAccountTeamEdit>},
    {kAccountChangeNameReceived, answer<MainGameControl::onSocketChangeNameResponse>},
    {kCommonFriendResponse, answer<onSocketFriendStatusChange>},
    {kfriendOnlineStatusChanged, answer<onSocketReceivedFriendOnlineStatusChange>},
    {kPetLevelUpResponse, answer<onSocketRuvoLevelUpResponse>},
    {kPetCoupleResponse, answer<onSocketRuvoCoupleSuccess>},
    {kPetStatusUpdateResponse, answer<onSocketUpdateRuvoStatus>},
    {kPetSellResponse, answer<onSocketSellRuvoRepsonse>},
    {kHatchBoostResponse, answer<onSocketHatchBoostRepsonse>},
    {kPetUseLpPotionResponse, answer<onSocketReceivedUseLpPotionResponse>},
    {kReduceKidnapTimeResponse, answer<onSocketReceivedReduceKidnapTime>},
    {kPetCoupleViewAttributeResponse, answer<Post<kEventOnCoupleViewAttribute>>},
    {kPetReGenerateAttributeResponse, answer<onSocketCoupleRegenerateAttributeResponse>},
    {kPetAttributeConfirmResponse, answer<Post<kEventOnCoupleAttributeConfirm>>},
    {kAllianceListResponse, answer<onSocketAllianceListReponse>},
    {kAllianceJoinResponse, answer<onSocketAllianceJoin>},
    {kAllianceCreateResponse, answer<onSocketAllianceCreate>},
    {kAllianceUpdatePush, answer<onSocketAllianceUpdatePush>},
    {kAllianceCommentResponse, answer<onSocketAllianceComment>},
    {kAllianceRankingResponse, answer<onSocketAllianceRankingResponse>},
    {kAllianceInfoUpdate, answer<onSocketAllianceUpdateInfo>},
    {kAllianceHatchUpdate, answer<onSocketAllianceHatchUpdate>},
    {kAllianceSkillDonateResponse, answer<onSocketAllianceSkillDonateResponse>},
    {kAllianceMemberUpdate, answer<onSocketAllianceUpdateMemeberRole>},
    {kAllianceHatchPop, answer<onSocketAllianceHatchPop>},
    {kGameBattleResourcesInit, answer<onSocketReceivedBattleData>},
    {kGameBattleStart, answer<PassToBattle<kGameBattleStart, MPBattleStart>>},
    {kGameBattleEndRound, answer<onSocketReceivedBattleRoundEnd>},
    {kGameBattleFinishResponse, answer<onSocketReceivedBattlePlayerResult>},
    {PvpInputSkillResponse, answer<TellBattle<PvpInputSkillResponse>>},
    {kPvpInputSkillReceivePush, answer<PassToBattle<kPvpInputSkillReceivePush, MPPvpInputSkill>>},
    {kPvpInputEndReceive, answer<PassToBattle<kPvpInputEndReceive, MPPvpInputEnd>>},
    {kGamePvpQTEInputEndResponse,
     answer<PassToBattle<kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd>>},
    {kGamePvpQTEResultEndResponse, answer<TellBattle<kGamePvpQTEResultEndResponse>>},
    {kGameBattlePlayerDisconnect, answer<Post<kEventBattlePlayerBecomeDisconnect>>},
    {kAuctionSellItemResponse, answer<onSocketAuctionSellSuccess>},
    {kAuctionSearchItemResponse, answer<onSocketAuctionSearch>},
    {kAuctionBuyItemResponse, answer<onSocketAuctionBuySuccess>},
    {kOpenedRoomResponse, answer<onSocketReceivedOpenRoomResponse>},
    {kInvitationLobbyPush, answer<onSocketReceivedLobbyInvitation>},
    {kPlayerRankingResponse, answer<onSocketReceivedPlayerRankingResponse>},
    {kRejectInvitation, answer<onSocketReceivedRejectRoomResponse>},
    {kSearchAggressionResponse, answer<onSocketSearchAggressionResponse>},
    {kEnterAggressionResponse, answer<EnterLocalBattle<Def::GameBattleMode::PVPAggression>>},
    {kFinishAggressionResponse, answer<onSocketFinishAggressionResponse>},
    {kEnterResqueResponse, answer<EnterLocalBattle<Def::GameBattleMode::PVPRescue>>},
    {kFinishResqueResponse, answer<onSocketReceivedFinishResqueResponse>},
    {kSearchResqueResponse, answer<onSocketReceivedResqueSearchResponse>},
    {kBoardcastInvitationPush, answer<onSocketBoardcastInvitation>},
    {kWaitingQueuePush, answer<onSocketReceivedWaitingQueuePush>},
    {kChatReceived, answer<PostWith<kEventChatReceive, SimpleChatReceive>>},
    {kChatHistoryResponse, answer<PostWith<kEventChatHistoryReceive, SimpleChatHistoryResponse>>},
    {kMailListResponse, answer<onSocketMailUpdate>},
    {kMailClaimResponse, answer<onSocketMailClaimResponse>},
    {kReceivedError, answer<MainGameControl::onSocketError>},
    {kGameEnterDungeonResponse, answer<onSocketEnterDungeonResponse>},
    {kGameFinishDungeonResponse, answer<onSocketFinishDungeonResponse>},
    {kGameRetryDungeonResponse, answer<onSocketRetryDungeonResponse>},
    {kConditionalDungeonUpdate, answer<onSocketConditionalDungeonUpdate>},
    {kShopBuyItemResponse, answer<onSocketShopBuyITemRepsonse>},
    {kShopUseItemResponse, answer<onSocketUseITemRepsonse>},
    {kSPRankingResponse, answer<onSocketReceivedSPRankingListResponse>},
    {kSPRankingRankingClamResponse, answer<onSocketReceivedSPRankingClaimResponse>},
    {kSPRankingHistoryResponse, answer<onSocketReceivedSPRankingHistoryResponse>},
    {kClaimQuestResponse, answer<onSocketClaimQuestResponse>},
    {kQuestStatusUpdate, answer<onSocketQuestStatusUpdate>},
    {kPetAdvCoupleTutorialResponse, answer<onSocketCouplePopupTutorialResponse>},
};

}  // namespace

const AnswerRow* FindAnswer(InnerGamePacketType type) {
    const auto found = std::ranges::lower_bound(answers, type, {}, &AnswerRow::type);
    return found != std::end(answers) && found->type == type ? found : nullptr;
}

std::span<const AnswerRow> AllAnswers() {
    return answers;
}

}  // namespace ruvo
