#pragma once

namespace ruvo {

// Each function registers the components of one folder for use in templates. It is defined in a
// Components.cpp in or below that folder.

void RegisterUiComponents();
void RegisterCreatureComponents();
void RegisterConnectionComponents();
void RegisterBattleComponents();
void RegisterHomeComponents();
void RegisterDungeonComponents();
void RegisterShopComponents();
void RegisterItemComponents();
void RegisterMarketComponents();
void RegisterBreedingComponents();
void RegisterHatchingComponents();
void RegisterAllianceComponents();
void RegisterFriendComponents();
void RegisterChatComponents();
void RegisterMailComponents();
void RegisterRankingComponents();
void RegisterLobbyComponents();
void RegisterInvasionComponents();
void RegisterTutorialComponents();
void RegisterAppComponents();

}  // namespace ruvo
