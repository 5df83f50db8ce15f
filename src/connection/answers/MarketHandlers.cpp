#include "base/Log.h"
#include "connection/answers/Effects.h"
#include "connection/answers/Handlers.h"
#include "connection/model/answers/Conversion.h"
#include "connection/model/answers/MarketAnswers.h"
#include "connection/model/answers/SocialAnswers.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/DailyRewardManager.h"
#include "dungeons/model/QuestManager.h"
#include "economy/model/AdsRemoval.h"
#include "economy/model/AuctionManager.h"
#include "player/model/ProfileManager.h"
#include "social/model/MailsManager.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/SharedPopups.h"
#include "wire/records/ProgressRecords.h"

namespace ruvo {

namespace {

/// Shows the items that the player has gained and adds them to the inventory.
void AddGainedItems(const ItemList& gained) {
    Def::PushGotItemHUD(gained, {}, "gotItem/title");
    Me().UpdateItems(Me().AdjustItemQuantity(gained));
}

void ShowBoughtPartner(const std::shared_ptr<Ruvo>& partner) {
    constexpr auto category = Def::ItemCategory::RuvoSnapshot;
    const int32_t item =
        Service<StaticDataContainer>().GetItemData(category, partner->SpeciesId()).id;
    Def::PushGotItemHUD({{item, category, 1, partner}}, {}, "trade/bought");
}

}  // namespace

// The market

void onSocketAuctionSellSuccess(const S2CAuctionSellItemResponse& message) {
    auto& market = Service<AuctionManager>();
    const AuctionBuyer& posting = message.auctionData;
    Me().Ruvos().updateRuvos({posting.ruvo});
    Me().SetMoney(message.money);
    if (message.isCancel || posting.ruvo->Status() != RuvoStatus::kLocateAuctions) {
        market.RemoveMySellList(posting);
    } else {
        market.AddRangeMySellList(posting);
    }
}

void onSocketAuctionSearch(const S2CAuctionItemResponse& message) {
    Service<AuctionManager>().AddRange(message.sellers);
}

void onSocketAuctionBuySuccess(const S2CAuctionBuyItemResponse& message) {
    auto& partners = Me().OnceRuvos();
    Me().SetMoney(message.money);
    partners.Add(message.ruvo->UID(), message.ruvo);
    ShowBoughtPartner(message.ruvo);
    Service<AuctionManager>().ForceUpdateSellerList();
    std::string partnerUids;
    for (const auto& partner : partners.GetAll()) partnerUids += " " + partner->UID();
    Log::Info("One-time breeding partners:" + partnerUids);
}

// Shop and items

void onSocketShopBuyITemRepsonse(const S2CShopBuyItemResponse& message) {
    Player& me = Me();
    me.SetMoney(message.money);
    me.SetGems(message.gems);
    me.UpdateItems(message.items);
    // Some servers only include the number of purchased invasions in the items, so the total is set
    // separately.
    me.SetAggressionCount(message.aggressionCount);
    Service<AdsRemoval>().OnPurchaseConfirmed();
    // Creatures don't go into the bag, so they get their own popup.
    ItemList creatures = message.items;
    std::erase_if(creatures, [](const ItemInstance& item) { return !item.extra; });
    if (creatures.empty() || creatures.size() < message.items.size()) {
        ShowMessage("common/thanks", LanguageMgr::getText("common/buy/item/sucess"));
    }
    if (!creatures.empty()) Def::PushGotItemHUD(creatures, {}, "gotItem/title");
}

void onSocketUseITemRepsonse(const S2CUseItemResponse& message) {
    if (message.item) Me().UpdateItems({*message.item});
    Me().updateShieldTimeStamp(message.shieldTimeStamp);
}

void onSocketReceivedUseLpPotionResponse(const S2CUseItemResponse& message) {
    const ItemInstance& potion = Require(message.item);
    if (Service<TutorialMgr>().IsFinish()) {
        ShowMessage("commom/quit/title", LanguageMgr::getText("popup/lprecover/succss"));
    }
    const bool isFreePotion = potion.quantity == Me().GetQuantity(potion.id);
    Me().UpdateItems({potion});
    constexpr auto tutorialType = PopupTutorialMgr::PopupTutorialType::UseLpPotion;
    auto& tutorials = Service<PopupTutorialMgr>();
    const bool isTutorialActive =
        tutorials.IsStartingTutorial() && !tutorials.IsFinish(tutorialType);
    // If the quantity is unchanged, this was the tutorial's free potion. It is only granted once,
    // so the tutorial counts as finished even if the player hasn't reached it yet.
    if (isFreePotion) Me().AddFinishPopupTutorial(static_cast<int32_t>(tutorialType));
    if (isTutorialActive) tutorials.ShowCurrentTutorialUi(tutorialType);
}

// Mails

void onSocketMailUpdate(const S2CMailListResponse& message) {
    Me().Mails().addMails(message.mails);
    for (const auto& mail : message.mails) {
        if (mail->title != MailsManager::MailInvadedTitle) continue;
        if (const auto change = MailsManager::GetIntParameter(*mail, 0))
            Me().updateTrophies(*change);
    }
    Service<DailyRewardManager>().CheckDailyBonus(message.mails);
}

void onSocketMailClaimResponse(const S2CMailClaimResponse& message) {
    MailsManager& mails = Me().Mails();
    MailList claimed;
    for (const std::string& id : message.mailid) {
        if (const auto mail = mails.getMail(id)) claimed.push_back(mail);
    }
    if (!claimed.empty()) mails.readMail(claimed);
    if (!message.items.empty()) AddGainedItems(message.items);
}

// Quests and dungeons

void onSocketClaimQuestResponse(const S2CQuestClaimRewardResponse& message) {
    AddGainedItems(message.items);
}

void onSocketQuestStatusUpdate(const S2CQuestStatusUpdate& message) {
    Me().Quests().UpdateQuestList(message.quests);
}

void onSocketConditionalDungeonUpdate(const MPConditionalDungeonUpdateData& message) {
    Me().CompleteDungeon().UpdateConditionalDungeonData(OrEmpty(message.update));
}

}  // namespace ruvo
