#pragma once

#include <string>

#include "definitions/def/Creatures.h"
#include "definitions/rows/Items.h"

/// Whether the player can pay and has room. Those who can't are told why.
namespace ruvo::Def {

/// "You have 12,480 coins." for questions about prices.
std::string GetBalanceText(CurrencyType type);
bool CanPay(CurrencyType type, int32_t cost);
bool IsInventoryFull(InventoryType type, bool showHUD);
/// Whether one more item of this kind would pass the limit of what it enlarges.
bool IsAlreadyMax(ItemCategory type);

/// Buys an offer of the shop for coins or gems, once the player has agreed.
void SendBuyItemRequest(const ShopData& data);

}  // namespace ruvo::Def
