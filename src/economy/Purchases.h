#pragma once

#include "definitions/def/Creatures.h"
#include "definitions/rows/Items.h"
#include "ui/popups/SharedPopups.h"

/// Functions for buying shop offers and checking whether the player can receive the items.
namespace ruvo::Def {

/// Returns true if the given inventory is full. If `showHUD` is true, also shows a message in that
/// case.
bool IsInventoryFull(InventoryType type, bool showHUD);
/// Returns true if the player has room for the item. Otherwise, shows a message. Only creatures,
/// eggs and breeding partners take up space.
bool EnsureRoomFor(int32_t itemId);
/// Returns true and shows a message if the player has reached the limit for an item category. Only
/// invasions and capacity upgrades have a limit.
bool IsAlreadyMax(ItemCategory type);

/// Asks the player for confirmation, then buys a shop offer.
void SendBuyItemRequest(const ShopData& data);
/// Buys `count` units of a shop offer without asking for confirmation.
void BuyOffer(const ShopData& offer, int32_t count);

}  // namespace ruvo::Def
