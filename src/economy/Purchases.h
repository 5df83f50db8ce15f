#pragma once

#include "definitions/def/Creatures.h"
#include "definitions/rows/Items.h"
#include "ui/popups/SharedPopups.h"

/// Buying, and whether the player has room for it. Those who haven't are told so.
namespace ruvo::Def {

/// Tells the player only with `showHUD`.
bool IsInventoryFull(InventoryType type, bool showHUD);
/// Whether what an item brings finds a place, as all but creatures do.
bool HasRoomFor(int32_t itemId);
/// Whether one more item of this kind would pass its limit.
bool IsAlreadyMax(ItemCategory type);

/// Buys an offer of the shop for coins or gems, once the player has agreed.
void SendBuyItemRequest(const ShopData& data);
/// Buys it at once.
void BuyOffer(const ShopData& offer, int32_t count);

}  // namespace ruvo::Def
