#pragma once

#include "definitions/def/Creatures.h"
#include "definitions/rows/Items.h"
#include "ui/popups/SharedPopups.h"

/// Functions for buying shop offers and for checking whether the player has room for them. Failed
/// checks show a message.
namespace ruvo::Def {

/// Shows a message only if `showHUD` is true.
bool IsInventoryFull(InventoryType type, bool showHUD);
/// True if the player has room for an item. Only creatures and eggs take up space.
bool HasRoomFor(int32_t itemId);
/// True if the player has already reached the limit for a category.
bool IsAlreadyMax(ItemCategory type);

/// Asks the player to confirm a purchase, then buys the shop offer.
void SendBuyItemRequest(const ShopData& data);
/// Buys a shop offer without asking for confirmation.
void BuyOffer(const ShopData& offer, int32_t count);

}  // namespace ruvo::Def
