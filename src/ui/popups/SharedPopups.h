#pragma once

#include "creatures/model/RuvoList.h"
#include "definitions/def/Creatures.h"
#include "player/model/ItemInstance.h"
#include "ui/model/PopupLink.h"

namespace ruvo {

class GotItemHUD;
class UIHolder;

/// The pages of the help.
enum class GameTipContent : int32_t {
    RuvoInfo = 0,
    Breeding = 1,
    Market = 2,
    Clan = 3,
    Invasion = 4,
    RealTimePVP = 5,
    Hatch = 6
};

/// The popups and ways that many screens share, beside `Tell` and `Ask`. Those that return a popup
/// give none, with a log entry, when its template is missing.
namespace Def {

/// To a tab of the shop, on the scene's screens.
void OpenShop(ShopContentType tab);

/// Waits until the next scene is open and nothing lies in front of it. The scene for loading
/// doesn't count.
void DoInNextScene(std::function<void()> action);
/// Tells something there.
void TellInNextScene(const std::string& titleKey, const std::string& text);

// What the player lacks, with a way to the shop. A count is how much is missing.

void PushNotEnoughMoney(int32_t count);
void PushNotEnoughGem(int32_t count);
void PushNotEnoughPvpPoint();
/// `count` is how many are needed.
void PushNotEnoughItem(int32_t itemID, int32_t count);
void PushInventoryFullPopup(InventoryType type);
/// Whether the shop still has room to add to it.
bool CanGrow(InventoryType type);

/// Those who can't pay coins or gems are told what is missing. Other currencies always pass.
bool CanPay(CurrencyType type, int32_t cost);
/// "You have 12,480 coins." for questions about prices.
std::string GetBalanceText(CurrencyType type);

/// A team member is captured. `teamIdx` is the team to edit, or -1.
void PushHaveKidnappedRuvo(std::string_view langKey, int32_t teamIdx, bool canGoTeamEdit);

ruvo::GotItemHUD* PushGotItemHUD(const ItemList& list, const Dictionary& data,
                                 std::string_view titleKey);
void PushTipPopup(GameTipContent type);

/// Shows a creature. With a list, the player can turn to its neighbours.
void PushCharacterInfoLayer(UIHolder& ui, std::shared_ptr<Ruvo> current, const RuvoList& sortList,
                            bool ispreview);
/// The creature is taken to prison, over the current scene. It is the player's own or the rival's.
void PushPrisonCutScene(int32_t ruvoID, bool isOwn);

}  // namespace Def
}  // namespace ruvo
