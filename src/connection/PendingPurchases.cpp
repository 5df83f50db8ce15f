#include "connection/PendingPurchases.h"

#include <algorithm>

namespace ruvo {

namespace {

using enum InnerGamePacketType;

/// Accepting an egg is the end of its purchase. Donations are told to the whole alliance, and
/// `AllianceManager` knows the player's own.
constexpr struct {
    InnerGamePacketType request, answer;
} purchases[] = {
    {kPetLevelUP, kPetLevelUpResponse},
    {kPetCouple, kPetCoupleResponse},
    {kHatchBoost, kHatchBoostResponse},
    {kReduceKidnapTime, kReduceKidnapTimeResponse},
    {kPetReGenerateAttribute, kPetReGenerateAttributeResponse},
    {kPetAttributeConfirm, kPetAttributeConfirmResponse},
    {kPetUseLpPotion, kPetUseLpPotionResponse},
    {kAllianceCreateRequest, kAllianceCreateResponse},
    {kAuctionBuyItem, kAuctionBuyItemResponse},
    {kSearchAggressionRequest, kSearchAggressionResponse},
    {kEnterAggressionRequest, kEnterAggressionResponse},
    {kEnterResqueRequest, kEnterResqueResponse},
    {kGameEnterDungeonRequest, kGameEnterDungeonResponse},
    {kShopBuyItem, kShopBuyItemResponse},
    {kShopUseItem, kShopUseItemResponse},
};

/// `kGameNone` for what costs nothing.
InnerGamePacketType AnswerTo(InnerGamePacketType request) {
    for (const auto& purchase : purchases) {
        if (purchase.request == request) return purchase.answer;
    }
    return kGameNone;
}

}  // namespace

bool PendingPurchases::Contains(InnerGamePacketType request) const {
    return std::ranges::count(answers, AnswerTo(request)) > 0;
}

void PendingPurchases::Add(InnerGamePacketType request) {
    const InnerGamePacketType answer = AnswerTo(request);
    if (answer != kGameNone) answers.push_back(answer);
}

void PendingPurchases::Hear(InnerGamePacketType message) {
    if (message == kReceivedError) answers.clear();
    std::erase(answers, message);
}

}  // namespace ruvo
