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

/// Popups and navigation shared by many screens, in addition to `ShowMessage` and
/// `ShowConfirmation`. Functions that return a popup return null and log an error if its template
/// doesn't exist.
namespace Def {

/// Opens a tab of the shop in the current scene.
void OpenShop(ShopContentType tab);

/// Calls `action` once the next scene is open with no popup in front of it. Intermediate scenes,
/// such as the loading screen, don't count.
void RunInNextScene(std::function<void()> action);
/// Calls `ShowMessage` once the next scene is open.
void ShowMessageInNextScene(const std::string& titleKey, const std::string& text);

// Popups that report missing resources and offer to open the shop. `count` is the missing amount.

void PushNotEnoughMoney(int32_t count);
void PushNotEnoughGem(int32_t count);
void PushNotEnoughPvpPoint();
/// `count` is the required amount, not the missing one.
void PushNotEnoughItem(int32_t itemID, int32_t count);
void PushInventoryFullPopup(InventoryType type);
/// True if the player can still buy more space for this inventory.
bool CanBuySpace(InventoryType type);

/// Returns true if the player can pay. Otherwise, shows a popup with the missing amount. Only coins
/// and gems are checked.
bool CanPay(CurrencyType type, int32_t cost);
/// Returns a text such as "You have 12,480 coins." for questions about prices.
std::string GetBalanceText(CurrencyType type);

/// Warns that a team member is held captive. If `canGoTeamEdit` is set, offers to edit the team.
/// `teamIdx` is the team's index, or -1 for the last edited team.
void PushHaveKidnappedRuvo(std::string_view langKey, int32_t teamIdx, bool canGoTeamEdit);

ruvo::GotItemHUD* PushGotItemHUD(const ItemList& list, const Dictionary& data,
                                 std::string_view titleKey);
void PushTipPopup(GameTipContent type);

/// Opens the details of a creature, and lets the player browse through `sortList`, if any.
void PushCharacterInfoLayer(UIHolder& ui, std::shared_ptr<Ruvo> current, const RuvoList& sortList,
                            bool ispreview);
/// Plays the cutscene of a creature being taken to prison, once no battle, popup or other cutscene
/// is open. `isOwn` is true for the player's own creature, false for a rival's.
void PushPrisonCutScene(int32_t ruvoID, bool isOwn);

}  // namespace Def
}  // namespace ruvo
