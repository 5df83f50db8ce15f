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

/// Shows what the player has gained, and adds it.
void Receive(const ItemList& gained) {
    Def::PushGotItemHUD(gained, {}, "gotItem/title");
    Me().UpdateItems(Me().AdjustItemQuantity(gained));
}

void ShowInCamp(const std::shared_ptr<Ruvo>& partner) {
    constexpr auto category = Def::ItemCategory::RuvoSnapshot;
    const int32_t item = Service<StaticDataContainer>().GetItemData(category, partner->PID()).id;
    Def::PushGotItemHUD({{item, category, 1, partner}}, {}, "trade/bought");
}

}  // namespace

// The market

void onSocketAuctionSellSuccess(const S2CAuctionSellItemResponse& answer) {
    auto& market = Service<AuctionManager>();
    const AuctionBuyer& posting = answer.auctionData;
    Me().Ruvos().updateRuvos({posting.ruvo});
    Me().SetMoney(answer.money);
    if (answer.isCancel || posting.ruvo->Status() != RuvoStatus::kLocateAuctions) {
        market.RemoveMySellList(posting);
    } else {
        market.AddRangeMySellList(posting);
    }
}

void onSocketAuctionSearch(const S2CAuctionItemResponse& answer) {
    Service<AuctionManager>().AddRange(answer.sellers);
}

void onSocketAuctionBuySuccess(const S2CAuctionBuyItemResponse& answer) {
    auto& partners = Me().OnceRuvos();
    Me().SetMoney(answer.money);
    partners.Add(answer.ruvo->UID(), answer.ruvo);
    ShowInCamp(answer.ruvo);
    Service<AuctionManager>().ForceUpdateSellerList();
    std::string held;
    for (const auto& partner : partners.GetAll()) held += " " + partner->UID();
    Log::Info("Partners for one breeding:" + held);
}

// Shop and items

void onSocketShopBuyITemRepsonse(const S2CShopBuyItemResponse& answer) {
    Player& me = Me();
    me.SetMoney(answer.money);
    me.SetGems(answer.gems);
    me.UpdateItems(answer.items);
    // Some servers say of the invasions in the list only how many were bought.
    me.SetAggressionCount(answer.aggressionCount);
    Service<AdsRemoval>().OnSold();
    // Creatures don't go into the bag with all else.
    ItemList creatures = answer.items;
    std::erase_if(creatures, [](const ItemInstance& item) { return !item.extra; });
    if (creatures.empty() || creatures.size() < answer.items.size()) {
        Tell("common/thanks", LanguageMgr::getText("common/buy/item/sucess"));
    }
    if (!creatures.empty()) Def::PushGotItemHUD(creatures, {}, "gotItem/title");
}

void onSocketUseITemRepsonse(const S2CUseItemResponse& answer) {
    if (answer.item) Me().UpdateItems({*answer.item});
    Me().updateShieldTimeStamp(answer.shieldTimeStamp);
}

void onSocketReceivedUseLpPotionResponse(const S2CUseItemResponse& answer) {
    const ItemInstance& potion = Needed(answer.item);
    if (Service<TutorialMgr>().IsFinish()) {
        Tell("commom/quit/title", LanguageMgr::getText("popup/lprecover/succss"));
    }
    const bool wasPresent = potion.quantity == Me().QuantityOf(potion.id);
    Me().UpdateItems({potion});
    constexpr auto lesson = PopupTutorialMgr::PopupTutorialType::UseLpPotion;
    auto& lessons = Service<PopupTutorialMgr>();
    const bool isTaught = lessons.IsStartingTutorial() && !lessons.IsFinish(lesson);
    // The lesson's present comes once, also to those who wake a creature before they are taught.
    if (wasPresent) Me().AddFinishPopupTutorial(static_cast<int32_t>(lesson));
    if (isTaught) lessons.ShowCurrentTutorialUi(lesson);
}

// Mails

void onSocketMailUpdate(const S2CMailListResponse& answer) {
    Me().Mails().addMails(answer.mails);
    for (const auto& mail : answer.mails) {
        if (mail->title != MailsManager::MailInvadedTitle) continue;
        if (const auto change = MailsManager::GetNumber(*mail, 0)) Me().updateTrophies(*change);
    }
    Service<DailyRewardManager>().CheckDailyBonus(answer.mails);
}

void onSocketMailClaimResponse(const S2CMailClaimResponse& answer) {
    MailsManager& mails = Me().Mails();
    MailList claimed;
    for (const std::string& id : answer.mailid) {
        if (const auto mail = mails.getMail(id)) claimed.push_back(mail);
    }
    if (!claimed.empty()) mails.readMail(claimed);
    if (!answer.items.empty()) Receive(answer.items);
}

// Quests and dungeons

void onSocketClaimQuestResponse(const S2CQuestClaimRewardResponse& answer) {
    Receive(answer.items);
}

void onSocketQuestStatusUpdate(const S2CQuestStatusUpdate& answer) {
    Me().Quests().UpdateQuestList(answer.quests);
}

void onSocketConditionalDungeonUpdate(const MPConditionalDungeonUpdateData& answer) {
    Me().CompleteDungeon().UpdateConditionalDungeonData(OrEmpty(answer.update));
}

}  // namespace ruvo
