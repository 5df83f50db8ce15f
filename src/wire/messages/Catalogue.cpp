#include "wire/messages/Catalogue.h"

#include <algorithm>

namespace ruvo {

namespace {

using enum InnerGamePacketType;

constexpr OutgoingMessage noResponse(std::string_view request) {
    return {request, OutgoingMessage::Kind::NoResponse};
}
constexpr OutgoingMessage awaited(std::string_view request, InnerGamePacketType response,
                                  InnerGamePacketType alternativeResponse = {}) {
    return {request, OutgoingMessage::Kind::Awaited, response, alternativeResponse};
}
constexpr OutgoingMessage paid(std::string_view request, InnerGamePacketType response) {
    return {request, OutgoingMessage::Kind::Paid, response};
}

constexpr IncomingMessage ignored{};
constexpr IncomingMessage response(std::string_view record = "") {
    return {record, IncomingMessage::Kind::Response};
}
constexpr IncomingMessage shared(std::string_view record) {
    return {record, IncomingMessage::Kind::Shared};
}
constexpr IncomingMessage push(std::string_view record = "") {
    return {record, IncomingMessage::Kind::Push};
}

#define MESSAGE(type, ...) {type, #type, __VA_ARGS__}

constexpr CatalogueEntry catalogue[] = {
    MESSAGE(kAccountCreate, awaited("C2SCreateAccount", kAccountReceived)),
    MESSAGE(kAccountLogin, awaited("C2SLoginAccount", kAccountReceived)),
    MESSAGE(kAccountReceived, response("MPProfile")),
    MESSAGE(kAccountTransferPet, awaited("C2STransferPet", kAccountTransferPetReceived)),
    MESSAGE(kAccountTransferPetReceived, response("MPPetStatusUpdate")),
    MESSAGE(kAccountGenerateOTP, awaited("C2SRequestOTP", kAccountGenerateOTPReceived)),
    MESSAGE(kAccountGenerateOTPReceived, response("MP_OTP")),
    MESSAGE(kAccountTeamEdit, awaited("C2STeamEdit", kAccountTeamEdit), response()),
    MESSAGE(kAccountChangeName, awaited("C2SChangeName", kAccountChangeNameReceived)),
    MESSAGE(kAccountChangeNameReceived, noResponse("C2SChangeName"), response()),
    MESSAGE(kAccountTutorialUpdateRequest, noResponse("C2STutorialUpdateRequest")),
    MESSAGE(kAccountTutorialUpdateResponse, ignored),
    MESSAGE(kAccountQuestListRequest, ignored),
    MESSAGE(kAccountQuestListResponse, ignored),
    MESSAGE(kAddFriend, awaited("C2SAcceptFriend", kCommonFriendResponse)),
    MESSAGE(kCommonFriendResponse, shared("MPFriendStatusChangeStruct")),
    MESSAGE(kRemoveFriend, awaited("C2SRemoveFriend", kCommonFriendResponse)),
    MESSAGE(kBlacklistFriend, awaited("C2SblackListFriend", kCommonFriendResponse)),
    MESSAGE(kUnBlacklistFriend, awaited("C2SBlackList", kCommonFriendResponse)),
    MESSAGE(kViewBlackList, ignored),
    MESSAGE(kViewBlackListReceived, ignored),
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
    MESSAGE(kPetLevelUpResponse, response("MPRuvoLevelUpStruct")),
    MESSAGE(kPetCoupleResponse, response("MPCoupleStruct")),
    MESSAGE(kPetStatusUpdateResponse, shared("MPRuvoStatusUpdateStruct")),
    MESSAGE(kPetSellResponse, response("MPRuvoSellStruct")),
    MESSAGE(kPetHatchResponse, ignored),
    MESSAGE(kHatchBoostResponse, response("MPRuvoHatchBoostStruct")),
    MESSAGE(kPetUseLpPotion, paid("C2SPetUsePotionRequest", kPetUseLpPotionResponse)),
    MESSAGE(kPetUseLpPotionResponse, response("MPItemUsedStruct")),
    MESSAGE(kReduceKidnapTimeResponse, response("MPKidnapReduceTimeStruct")),
    MESSAGE(kPetCoupleViewAttributeResponse, response()),
    MESSAGE(kPetReGenerateAttributeResponse, response("MPRerollStruct")),
    MESSAGE(kPetAttributeConfirmResponse, response()),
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
    MESSAGE(kAllianceListResponse, response("MPAllianceListStruct")),
    MESSAGE(kAllianceJoinResponse, response("MPAllianceJoinStruct")),
    MESSAGE(kAllianceCreateResponse, response("MPAllianceCreateStruct")),
    MESSAGE(kAllianceUpdatePush, push("MPAllianceUpdatePushStruct")),
    MESSAGE(kAllianceCommentResponse, shared("MPAllianceCommentStruct")),
    MESSAGE(kAllianceRankingResponse, response("MPAllianceRankingStruct")),
    MESSAGE(kAllianceInfoUpdate, push("MPAllianceInfoUpdateStruct")),
    MESSAGE(kAllianceHatchUpdate, push("MPAllianceHatchUpdateStruct")),
    MESSAGE(kAllianceSkillDonateResponse, shared("MPAllianceDonateStruct")),
    MESSAGE(kAllianceMemberUpdate, shared("MPAllianceUpdateMemberRoleStruct")),
    MESSAGE(kAllianceHatchPop, push("MPAllianceHatchPopStruct")),
    MESSAGE(kGameNone, ignored),
    MESSAGE(kGameBattleReady, noResponse("C2SBattleReady")),
    MESSAGE(kGameBattleResourceReady, noResponse("C2SBattleInitFinish")),
    MESSAGE(kGameBattlePushInput, noResponse("C2SBattleVerifyInput")),
    MESSAGE(kGameBattleNextRound, noResponse("C2SBattleRoundNext")),
    MESSAGE(kPvpInputSkill, noResponse("C2SPvpInputSkill")),
    MESSAGE(kPvpInputEnd, noResponse("C2SPvpInputEnd")),
    MESSAGE(kGamePvpQTEInputEnd, noResponse("C2SPvpQTEInputEnd")),
    MESSAGE(kGamePvpQTEResultEnd, noResponse("C2SPvpQTEResultEnd")),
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
    MESSAGE(kAuctionSellItemResponse, response("MPAuctionSellItemStruct")),
    MESSAGE(kAuctionSearchItemResponse, response("MPAuctionSearchItemStruct")),
    MESSAGE(kAuctionBuyItemResponse, response("MPAuctionBuyItemStruct")),
    MESSAGE(kEnterLobby, noResponse("C2SLobbyEnter")),
    MESSAGE(kQuitLobby, noResponse("C2SLobbyQuit")),
    MESSAGE(kOpenedRoomResponse, push("MPLobbyRoomOpenStruct")),
    MESSAGE(kInvitationLobbyPush, push("MPLobbyInvitationStruct")),
    MESSAGE(kPlayerRankingRequest, awaited("C2SPlayerRankingRequest", kPlayerRankingResponse)),
    MESSAGE(kPlayerRankingResponse, response("MPPlayerRankingStruct")),
    MESSAGE(kRejectInvitation, noResponse("C2SLobbyInvitationReject"),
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
    MESSAGE(kBoardcastInvitationPushRequest, noResponse("C2SBoardcastInvitationPushRequest")),
    MESSAGE(kSearchAggressionResponse, response("MPLobbySearchAggressionStruct")),
    MESSAGE(kEnterAggressionResponse, response("MPLobbyEnterAggressionStruct")),
    MESSAGE(kFinishAggressionResponse, response("MPFinishAggressionStruct")),
    MESSAGE(kEnterResqueResponse, response("MPLobbyEnterAggressionStruct")),
    MESSAGE(kFinishResqueResponse, response("MPFinishAggressionStruct")),
    MESSAGE(kSearchResqueResponse, response("MPResqueRivalDataList")),
    MESSAGE(kBoardcastInvitationPush, push()),
    MESSAGE(kWaitingQueuePush, push("MPWaitingQueueStruct")),
    MESSAGE(kChatSend, noResponse("SimpleChatSend")),
    MESSAGE(kChatReceived, push("MPChatStruct")),
    MESSAGE(kChatHistoryRequest, awaited("SimpleChatHistoryRequest", kChatHistoryResponse)),
    MESSAGE(kChatHistoryResponse, response("MPChatHistoryStruct")),
    MESSAGE(kMailListRequest, awaited("C2SMailListRequest", kMailListResponse)),
    MESSAGE(kMailListResponse, push("MPMail")),
    MESSAGE(kMailOpenRequest, awaited("C2SReceivedMailRequest", kMailOpenResponse)),
    MESSAGE(kMailOpenResponse, ignored),
    MESSAGE(kMailClaimRequest, awaited("C2SMailClaimRequest", kMailClaimResponse)),
    MESSAGE(kMailClaimResponse, response("MPMailClaimStruct")),
    MESSAGE(kGetDebugRuvo, noResponse("C2SGetDebugRuvo")),
    MESSAGE(kReceivedError, push("MPError")),
    MESSAGE(kGameEnterDungeonRequest, paid("C2SEnterDungeonRequest", kGameEnterDungeonResponse)),
    MESSAGE(kGameFinishDungeonRequest,
            awaited("C2SFinishDungeonRequest", kGameFinishDungeonResponse)),
    MESSAGE(kGameRetryDungeonRequest, awaited("C2SRetryDungeonRequest", kGameRetryDungeonResponse)),
    MESSAGE(kGameEnterDungeonResponse, response("MPEnterDungeonStruct")),
    MESSAGE(kGameFinishDungeonResponse, response("MPFinishDungeonStruct")),
    MESSAGE(kGameRetryDungeonResponse, response("MPRetryDungeonStruct")),
    MESSAGE(kConditionalDungeonUpdate, push("MPConditionalDungeonUpdateData")),
    MESSAGE(kShopBuyItem, paid("C2SBuyItem", kShopBuyItemResponse)),
    MESSAGE(kShopUseItem, paid("C2SUseItem", kShopUseItemResponse)),
    MESSAGE(kShopBuyItemResponse, response("MPShopBuyStruct")),
    MESSAGE(kShopUseItemResponse, push("MPItemUsedStruct")),
    MESSAGE(kSPRankingRequest, awaited("C2SSPRankingListRequest", kSPRankingResponse)),
    MESSAGE(kSPRankingRankingClamRequest,
            awaited("C2SSPRankingClaimRequest", kSPRankingRankingClamResponse)),
    MESSAGE(kSPRankingHistoryRequest,
            awaited("C2SSPRankingHistoryRequest", kSPRankingHistoryResponse)),
    MESSAGE(kSPRankingResponse, response("MPSPRankingStruct")),
    MESSAGE(kSPRankingRankingClamResponse, response("MPSPRankingClaimStruct")),
    MESSAGE(kSPRankingHistoryResponse, response("MPSPRankingHistoryUpdateStruct")),
    MESSAGE(kClaimQuest, awaited("C2SQuestClaimRewardRequest", kClaimQuestResponse)),
    MESSAGE(kClaimQuestResponse, response("MPClaimQuestData")),
    MESSAGE(kQuestStatusUpdate, push("MPQuestStatusUpdateData")),
    MESSAGE(kPetAdvCoupleTutorialRequest,
            paid("C2SPetAdvCoupleTutorialRequest", kPetAdvCoupleTutorialResponse)),
    MESSAGE(kPetAdvCoupleTutorialResponse, response("MPCouplePopupTutorialStruct")),
};

#undef MESSAGE

constexpr bool IsExpectedResponse(InnerGamePacketType type) {
    return std::ranges::any_of(catalogue, [=](const CatalogueEntry& entry) {
        return entry.outgoingKind != OutgoingMessage::Kind::NoResponse && entry.response == type;
    });
}
static_assert(std::ranges::all_of(catalogue,
                                  [](const CatalogueEntry& entry) {
                                      return entry.incomingKind == IncomingMessage::Kind::Ignored ||
                                             entry.incomingKind == IncomingMessage::Kind::Push ||
                                             IsExpectedResponse(entry.type);
                                  }),
              "Messages that no request awaits must be pushes");

}  // namespace

std::span<const CatalogueEntry> GetMessageCatalogue() {
    return catalogue;
}

const CatalogueEntry* FindCatalogueEntry(InnerGamePacketType type) {
    const auto found = std::ranges::lower_bound(catalogue, type, {}, &CatalogueEntry::type);
    return found != std::end(catalogue) && found->type == type ? found : nullptr;
}

}  // namespace ruvo
