#pragma once

#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/MarketRequests.h"

/// Data and actions of players that several tests need.
namespace ruvo {

inline void FinishTutorial(practice::Account& account) {
    account.profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
}

/// Returns the egg that every new player has, or the creature that has hatched from it.
inline const MPRuvoStruct& GetEgg(const MPProfile& profile) {
    return *profile.ruvos->at(3);
}

inline const RuvoData& GetSpecies(const MPBaseRuvoStruct& ruvo) {
    return Service<StaticDataContainer>().GetRuvoData()[ruvo.id];
}

/// Waits until the server sends a player's changed creature, and returns it.
inline MPRuvoStruct AwaitRuvo(Player& player) {
    using enum InnerGamePacketType;
    return *player.Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data->at(0);
}

/// Places an egg in a nest, and returns it.
inline MPRuvoStruct PlaceInNest(Player& player, const MPRuvoStruct& egg, Def::HatchNestType nest) {
    player.Send(C2SHatchEgg::Build(*egg.uid, nest));
    return AwaitRuvo(player);
}

/// Levels a creature up for the price that the client displays.
inline MPRuvoLevelUpStruct LevelUp(Player& player, const MPRuvoStruct& ruvo) {
    const int32_t price = Def::FindLevelUpCost(GetSpecies(ruvo), ruvo.exp).value();
    return player.Request<MPRuvoLevelUpStruct>(C2SRuvoLevelUp::Build(price, *ruvo.uid));
}

/// Returns the offers on the market that match all filters, except the first `offset` ones.
inline std::vector<MPAuctionSellerStruct> SearchMarket(
    Player& player, const std::vector<AuctionFilterCondition>& filters = {}, int32_t offset = 0) {
    const auto request = C2SAuctionSearchItem::Build(filters, offset);
    return *player.Request<MPAuctionSearchItemStruct>(request).auctionSellers;
}

}  // namespace ruvo
