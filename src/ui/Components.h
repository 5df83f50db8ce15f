#pragma once

namespace ruvo {

// Each folder gives its components their names for templates, in a Components.cpp of its own.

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
