#pragma once

#include "creatures/model/RuvoList.h"
#include "definitions/def/Creatures.h"
#include "player/model/ItemInstance.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

class GotItemHUD;
class UIHolder;

/// The pages of the in-game help.
enum class GameTipContent : int32_t {
    RuvoInfo = 0,
    Breeding = 1,
    Market = 2,
    Clan = 3,
    Invasion = 4,
    RealTimePVP = 5,
    Hatch = 6
};

/// Popup and navigation functions shared by many screens. Functions that return a popup return null
/// and log an error if its template doesn't exist.
namespace Def {

/// Opens the given shop tab in the current scene.
void OpenShop(ShopContentType tab);

/// Calls `action` once the next scene has opened and no popup is open. Intermediate scenes, such as
/// the loading scene, are ignored. Must be called before the scene change starts.
void RunInNextScene(std::function<void()> action);
/// Shows a message in the next scene. See `RunInNextScene`.
void ShowMessageInNextScene(const std::string& titleKey, const std::string& text);

// Popups that tell the player which resource is missing and offer to open the shop. `count` is the
// missing amount.

void PushNotEnoughMoney(int32_t count);
void PushNotEnoughGem(int32_t count);
void PushNotEnoughPvpPoint();
/// Tells the player that they don't have enough of an item. `count` is the required quantity.
void PushNotEnoughItem(int32_t itemID, int32_t count);
void PushInventoryFullPopup(InventoryType type);
/// Returns true if the player can buy more space for the given inventory type.
bool CanBuyInventorySpace(InventoryType type);

/// Returns true if the player can afford `cost`. Otherwise, shows the shortfall in a popup and
/// returns false. Always returns true for currencies other than coins and gems.
bool CanPay(CurrencyType type, int32_t cost);
/// Returns the player's balance as a sentence, such as "You have 12,480 coins."
std::string GetBalanceText(CurrencyType type);

/// Warns the player that a team member is held captive. If `canGoTeamEdit` is true, offers to edit
/// the team. `teamIdx` is the team's index, or -1 for the most recently edited team.
void PushHaveKidnappedRuvo(std::string_view langKey, int32_t teamIdx, bool canGoTeamEdit);

ruvo::GotItemHUD* PushGotItemHUD(const ItemList& list, const Dictionary& data,
                                 std::string_view titleKey);
void PushTipPopup(GameTipContent type);

/// Opens a creature's detail screen. The player can page through the creatures in `sortList`, which
/// may be empty.
void PushCharacterInfoLayer(UIHolder& ui, std::shared_ptr<Ruvo> current, const RuvoList& sortList,
                            bool ispreview);
/// Plays the cutscene in which a captured creature is taken to prison. The cutscene starts once no
/// battle, popup or other cutscene is open. `isOwn` is true if the creature belongs to the player.
void PushPrisonCutScene(int32_t ruvoID, bool isOwn);

}  // namespace Def
}  // namespace ruvo
