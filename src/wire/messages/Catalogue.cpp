#include "wire/messages/Catalogue.h"

#include <algorithm>

namespace ruvo {

namespace {

using enum InnerGamePacketType;

constexpr SentMessage silent(std::string_view request) {
    return {request, SentMessage::Kind::Silent};
}
constexpr SentMessage awaited(std::string_view request, InnerGamePacketType answer,
                              InnerGamePacketType otherAnswer = {}) {
    return {request, SentMessage::Kind::Awaited, answer, otherAnswer};
}
constexpr SentMessage paid(std::string_view request, InnerGamePacketType answer) {
    return {request, SentMessage::Kind::Paid, answer};
}

constexpr HeardMessage unread{};
constexpr HeardMessage answer(std::string_view record = "") {
    return {record, HeardMessage::Kind::Answer};
}
constexpr HeardMessage shared(std::string_view record) {
    return {record, HeardMessage::Kind::Shared};
}
constexpr HeardMessage push(std::string_view record = "") {
    return {record, HeardMessage::Kind::Push};
}

#define MESSAGE(type, ...) {type, #type, __VA_ARGS__}

constexpr CatalogueEntry catalogue[] = {
    MESSAGE(kAccountCreate, awaited("C2SCreateAccount", kAccountReceived)),
    MESSAGE(kAccountLogin, awaited("C2SLoginAccount", kAccountReceived)),
    MESSAGE(kAccountReceived, answer("MPProfile")),
    MESSAGE(kAccountTransferPet, awaited("C2STransferPet", kAccountTransferPetReceived)),
    MESSAGE(kAccountTransferPetReceived, answer("MPPetStatusUpdate")),
    MESSAGE(kAccountGenerateOTP, awaited("C2SRequestOTP", kAccountGenerateOTPReceived)),
    MESSAGE(kAccountGenerateOTPReceived, answer("MP_OTP")),
    MESSAGE(kAccountTeamEdit, awaited("C2STeamEdit", kAccountTeamEdit), answer()),
    MESSAGE(kAccountChangeName, awaited("C2SChangeName", kAccountChangeNameReceived)),
    MESSAGE(kAccountChangeNameReceived, silent("C2SChangeName"), answer()),
    MESSAGE(kAccountTutorialUpdateRequest, silent("C2STutorialUpdateRequest")),
    MESSAGE(kAccountTutorialUpdateResponse, unread),
    MESSAGE(kAccountQuestListRequest, unread),
    MESSAGE(kAccountQuestListResponse, unread),
    MESSAGE(kAddFriend, awaited("C2SAcceptFriend", kCommonFriendResponse)),
    MESSAGE(kCommonFriendResponse, shared("MPFriendStatusChangeStruct")),
    MESSAGE(kRemoveFriend, awaited("C2SRemoveFriend", kCommonFriendResponse)),
    MESSAGE(kBlacklistFriend, awaited("C2SblackListFriend", kCommonFriendResponse)),
    MESSAGE(kUnBlacklistFriend, awaited("C2SBlackList", kCommonFriendResponse)),
    MESSAGE(kViewBlackList, unread),
    MESSAGE(kViewBlackListReceived, unread),
    MESSAGE(kfriendOnlineStatusChanged, push("MPFriendOnlineChangeStruct")),
    MESSAGE(kSearchFriend, awaited("C2SSearchFriend", kCommonFriendResponse)),
    MESSAGE(kPetLevelUP, paid("C2SRuvoLevelUp", kPetLevelUpResponse)),
    MESSAGE(kPetCouple, paid("C2SCouple", kPetCoupleResponse)),
    MESSAGE(kPetStatusUpdate, awaited("C2SRuvoStatusUpdate", kPetStatusUpdateResponse)),
    MESSAGE(kPetSell, awaited("C2SRuvoSellRequest", kPetSellResponse)),
    MESSAGE(kPetHatch, awaited("C2SHatchEgg", kPetStatusUpdateResponse, kPetHatchResponse)),
    MESSAGE(kHatchBoost, paid("C2SHatchBoost", kHatchBoostResponse)),
    MESSAGE(kReduceKidnapTime, paid("C2SRedeuceKidnapRequest", kReduceKidnapTimeResponse)),
    MESSAGE(kPetCoupleViewAttribue,
            awaited("C2SCoupleViewAttribueRequest", kPetCoupleViewAttributeResponse)),
    MESSAGE(kPetReGenerateAttribute,
            paid("C2SCoupleRegenerateAttributeRequest", kPetReGenerateAttributeResponse)),
    MESSAGE(kPetAttributeConfirm,
            paid("C2SCoupleAttributeConfirmRequest", kPetAttributeConfirmResponse)),
    MESSAGE(kPetLevelUpResponse, answer("MPRuvoLevelUpStruct")),
    MESSAGE(kPetCoupleResponse, answer("MPCoupleStruct")),
    MESSAGE(kPetStatusUpdateResponse, shared("MPRuvoStatusUpdateStruct")),
    MESSAGE(kPetSellResponse, answer("MPRuvoSellStruct")),
    MESSAGE(kPetHatchResponse, unread),
    MESSAGE(kHatchBoostResponse, answer("MPRuvoHatchBoostStruct")),
    MESSAGE(kPetUseLpPotion, paid("C2SPetUsePotionRequest", kPetUseLpPotionResponse)),
    MESSAGE(kPetUseLpPotionResponse, answer("MPItemUsedStruct")),
    MESSAGE(kReduceKidnapTimeResponse, answer("MPKidnapReduceTimeStruct")),
    MESSAGE(kPetCoupleViewAttributeResponse, answer()),
    MESSAGE(kPetReGenerateAttributeResponse, answer("MPRerollStruct")),
    MESSAGE(kPetAttributeConfirmResponse, answer()),
    MESSAGE(kAllianceListRequest, awaited("C2SAllianceListRequest", kAllianceListResponse)),
    MESSAGE(kAllianceJoinRequest, awaited("C2SAllianceJoinRequest", kAllianceJoinResponse)),
    MESSAGE(kAllianceCreateRequest, paid("C2SAllianceCreateRequest", kAllianceCreateResponse)),
    MESSAGE(kAllianceRankingRequest,
            awaited("C2SAllianceRankingRequest", kAllianceRankingResponse)),
    MESSAGE(kAllianceInfoRequest, awaited("C2SAllianceInfoRequest", kAllianceUpdatePush)),
    MESSAGE(kAllianceCommentRequest,
            awaited("C2SAllianceCommentRequest", kAllianceCommentResponse)),
    MESSAGE(kAllianceUpdateMemberRoleRequest,
            awaited("C2SAllianceUpdateMemberRoleRequest", kAllianceMemberUpdate)),
    MESSAGE(kAllianceInfoEditRequest, awaited("C2SAllianceInfoUpdateRequest", kAllianceInfoUpdate)),
    MESSAGE(kAllianceSkillDonateRequest,
            paid("C2SAllianceSkillDonateRequest", kAllianceSkillDonateResponse)),
    MESSAGE(kAllianceDismissRequest,
            awaited("C2SAllianceDismissRequest", kAllianceMemberUpdate, kAllianceJoinResponse)),
    MESSAGE(kAllianceListResponse, answer("MPAllianceListStruct")),
    MESSAGE(kAllianceJoinResponse, answer("MPAllianceJoinStruct")),
    MESSAGE(kAllianceCreateResponse, answer("MPAllianceCreateStruct")),
    MESSAGE(kAllianceUpdatePush, push("MPAllianceUpdatePushStruct")),
    MESSAGE(kAllianceCommentResponse, shared("MPAllianceCommentStruct")),
    MESSAGE(kAllianceRankingResponse, answer("MPAllianceRankingStruct")),
    MESSAGE(kAllianceInfoUpdate, push("MPAllianceInfoUpdateStruct")),
    MESSAGE(kAllianceHatchUpdate, push("MPAllianceHatchUpdateStruct")),
    MESSAGE(kAllianceSkillDonateResponse, shared("MPAllianceDonateStruct")),
    MESSAGE(kAllianceMemberUpdate, shared("MPAllianceUpdateMemberRoleStruct")),
    MESSAGE(kAllianceHatchPop, push("MPAllianceHatchPopStruct")),
    MESSAGE(kGameNone, unread),
    MESSAGE(kGameBattleReady, silent("C2SBattleReady")),
    MESSAGE(kGameBattleResourceReady, silent("C2SBattleInitFinish")),
    MESSAGE(kGameBattlePushInput, silent("C2SBattleVerifyInput")),
    MESSAGE(kGameBattleNextRound, silent("C2SBattleRoundNext")),
    MESSAGE(kPvpInputSkill, silent("C2SPvpInputSkill")),
    MESSAGE(kPvpInputEnd, silent("C2SPvpInputEnd")),
    MESSAGE(kGamePvpQTEInputEnd, silent("C2SPvpQTEInputEnd")),
    MESSAGE(kGamePvpQTEResultEnd, silent("C2SPvpQTEResultEnd")),
    MESSAGE(kGameBattleResourcesInit, push("MPBattleInitStruct")),
    MESSAGE(kGameBattleStart, push("MPBattleStart")),
    MESSAGE(kGameBattleEndRound, push("MPBattleEndStruct")),
    MESSAGE(kGameBattleFinishResponse, push("MPBattleFinishStruct")),
    MESSAGE(PvpInputSkillResponse, push()),
    MESSAGE(kPvpInputSkillReceivePush, push("MPPvpInputSkill")),
    MESSAGE(kPvpInputEndReceive, push("MPPvpInputEnd")),
    MESSAGE(kGamePvpQTEInputEndResponse, push("MPPvpQTEInputEnd")),
    MESSAGE(kGamePvpQTEResultEndResponse, push()),
    MESSAGE(kGameBattlePlayerDisconnect, push()),
    MESSAGE(kAuctionSellItem, awaited("C2SAuctionSellItem", kAuctionSellItemResponse)),
    MESSAGE(kAuctionSearchItem, awaited("C2SAuctionSearchItem", kAuctionSearchItemResponse)),
    MESSAGE(kAuctionBuyItem, paid("C2SAuctionBuyItem", kAuctionBuyItemResponse)),
    MESSAGE(kAuctionCancelItem, awaited("C2SAuctionCancelSellItem", kAuctionSellItemResponse)),
    MESSAGE(kAuctionSellItemResponse, answer("MPAuctionSellItemStruct")),
    MESSAGE(kAuctionSearchItemResponse, answer("MPAuctionSearchItemStruct")),
    MESSAGE(kAuctionBuyItemResponse, answer("MPAuctionBuyItemStruct")),
    MESSAGE(kEnterLobby, silent("C2SLobbyEnter")),
    MESSAGE(kQuitLobby, silent("C2SLobbyQuit")),
    MESSAGE(kOpenedRoomResponse, push("MPLobbyRoomOpenStruct")),
    MESSAGE(kInvitationLobbyPush, push("MPLobbyInvitationStruct")),
    MESSAGE(kPlayerRankingRequest, awaited("C2SPlayerRankingRequest", kPlayerRankingResponse)),
    MESSAGE(kPlayerRankingResponse, answer("MPPlayerRankingStruct")),
    MESSAGE(kRejectInvitation, silent("C2SLobbyInvitationReject"),
            push("MPLobbyInvitationRejectStruct")),
    MESSAGE(kSearchAggressionRequest,
            paid("C2SLobbySearchAggressionRequest", kSearchAggressionResponse)),
    MESSAGE(kEnterAggressionRequest,
            paid("C2SLobbyEnterAggressionRequest", kEnterAggressionResponse)),
    MESSAGE(kFinishAggressionRequest,
            awaited("C2SFinishAggressionRequest", kFinishAggressionResponse)),
    MESSAGE(kEnterResqueRequest, paid("C2SEnterResqueRequest", kEnterResqueResponse)),
    MESSAGE(kFinishResqueRequest, awaited("C2SFinishResqueRequest", kFinishResqueResponse)),
    MESSAGE(kSearchResqueRequest, awaited("C2SSearchResqueRequest", kSearchResqueResponse)),
    MESSAGE(kBoardcastInvitationPushRequest, silent("C2SBoardcastInvitationPushRequest")),
    MESSAGE(kSearchAggressionResponse, answer("MPLobbySearchAggressionStruct")),
    MESSAGE(kEnterAggressionResponse, answer("MPLobbyEnterAggressionStruct")),
    MESSAGE(kFinishAggressionResponse, answer("MPFinishAggressionStruct")),
    MESSAGE(kEnterResqueResponse, answer("MPLobbyEnterAggressionStruct")),
    MESSAGE(kFinishResqueResponse, answer("MPFinishAggressionStruct")),
    MESSAGE(kSearchResqueResponse, answer("MPResqueRivalDataList")),
    MESSAGE(kBoardcastInvitationPush, push()),
    MESSAGE(kWaitingQueuePush, push("MPWaitingQueueStruct")),
    MESSAGE(kChatSend, silent("SimpleChatSend")),
    MESSAGE(kChatReceived, push("MPChatStruct")),
    MESSAGE(kChatHistoryRequest, awaited("SimpleChatHistoryRequest", kChatHistoryResponse)),
    MESSAGE(kChatHistoryResponse, answer("MPChatHistoryStruct")),
    MESSAGE(kMailListRequest, awaited("C2SMailListRequest", kMailListResponse)),
    MESSAGE(kMailListResponse, push("MPMail")),
    MESSAGE(kMailOpenRequest, awaited("C2SReceivedMailRequest", kMailOpenResponse)),
    MESSAGE(kMailOpenResponse, unread),
    MESSAGE(kMailClaimRequest, awaited("C2SMailClaimRequest", kMailClaimResponse)),
    MESSAGE(kMailClaimResponse, answer("MPMailClaimStruct")),
    MESSAGE(kGetDebugRuvo, silent("C2SGetDebugRuvo")),
    MESSAGE(kReceivedError, push("MPError")),
    MESSAGE(kGameEnterDungeonRequest, paid("C2SEnterDungeonRequest", kGameEnterDungeonResponse)),
    MESSAGE(kGameFinishDungeonRequest,
            awaited("C2SFinishDungeonRequest", kGameFinishDungeonResponse)),
    MESSAGE(kGameRetryDungeonRequest, awaited("C2SRetryDungeonRequest", kGameRetryDungeonResponse)),
    MESSAGE(kGameEnterDungeonResponse, answer("MPEnterDungeonStruct")),
    MESSAGE(kGameFinishDungeonResponse, answer("MPFinishDungeonStruct")),
    MESSAGE(kGameRetryDungeonResponse, answer("MPRetryDungeonStruct")),
    MESSAGE(kConditionalDungeonUpdate, push("MPConditionalDungeonUpdateData")),
    MESSAGE(kShopBuyItem, paid("C2SBuyItem", kShopBuyItemResponse)),
    MESSAGE(kShopUseItem, paid("C2SUseItem", kShopUseItemResponse)),
    MESSAGE(kShopBuyItemResponse, answer("MPShopBuyStruct")),
    MESSAGE(kShopUseItemResponse, push("MPItemUsedStruct")),
    MESSAGE(kSPRankingRequest, awaited("C2SSPRankingListRequest", kSPRankingResponse)),
    MESSAGE(kSPRankingRankingClamRequest,
            awaited("C2SSPRankingClaimRequest", kSPRankingRankingClamResponse)),
    MESSAGE(kSPRankingHistoryRequest,
            awaited("C2SSPRankingHistoryRequest", kSPRankingHistoryResponse)),
    MESSAGE(kSPRankingResponse, answer("MPSPRankingStruct")),
    MESSAGE(kSPRankingRankingClamResponse, answer("MPSPRankingClaimStruct")),
    MESSAGE(kSPRankingHistoryResponse, answer("MPSPRankingHistoryUpdateStruct")),
    MESSAGE(kClaimQuest, awaited("C2SQuestClaimRewardRequest", kClaimQuestResponse)),
    MESSAGE(kClaimQuestResponse, answer("MPClaimQuestData")),
    MESSAGE(kQuestStatusUpdate, push("MPQuestStatusUpdateData")),
    MESSAGE(kPetAdvCoupleTutorialRequest,
            paid("C2SPetAdvCoupleTutorialRequest", kPetAdvCoupleTutorialResponse)),
    MESSAGE(kPetAdvCoupleTutorialResponse, answer("MPCouplePopupTutorialStruct")),
};

#undef MESSAGE

constexpr bool IsAwaited(InnerGamePacketType type) {
    return std::ranges::any_of(catalogue, [=](const CatalogueEntry& entry) {
        return entry.sent != SentMessage::Kind::Silent && entry.answer == type;
    });
}
static_assert(std::ranges::all_of(catalogue,
                                  [](const CatalogueEntry& entry) {
                                      return entry.heard == HeardMessage::Kind::Unread ||
                                             entry.heard == HeardMessage::Kind::Push ||
                                             IsAwaited(entry.type);
                                  }),
              "What no request awaits is no answer but a push.");

}  // namespace

std::span<const CatalogueEntry> MessageCatalogue() {
    return catalogue;
}

const CatalogueEntry* FindMessage(InnerGamePacketType type) {
    const auto found = std::ranges::lower_bound(catalogue, type, {}, &CatalogueEntry::type);
    return found != std::end(catalogue) && found->type == type ? found : nullptr;
}

}  // namespace ruvo
