#include "creatures/UseLpPotionHUD.h"

#include "app/model/AnalyticsRecords.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

int32_t GetPotionCount(int32_t itemId) {
    const auto item = Me().Inventory().Get(std::to_string(itemId));
    return item ? item->quantity : 0;
}

}  // namespace

void UseLpPotionHUDItemCell::OnCreated() {
    item = &Def::CreateGameCharacterGridViewItemCell(*itemAnchor);
    Listen(useButton->Clicked, [this] {
        if (onClickUse) onClickUse(itemId);
    });
}

void UseLpPotionHUDItemCell::SetData(int32_t newItemId, int32_t newFreePotionCount) {
    itemId = newItemId;
    freePotionCount = newFreePotionCount;
    RefreshView();
}

void UseLpPotionHUDItemCell::RefreshView() {
    const int32_t count = std::max(freePotionCount, GetPotionCount(itemId));
    item->SetItemData(itemId, true);
    txtCount->SetText(Format(LanguageMgr::getText("popup/useItem/remain"), count,
                             Service<StaticDataContainer>().GetItemData()[itemId].amount));
    useButtonText->SetText(LanguageMgr::getText(count < 1 ? "shop/buy" : "common/useItem"));
    useButton->OverrideClickSound(count < 1 ? Def::SoundID::DefaultClickID
                                            : Def::SoundID::Use_Item);
}

void UseLpPotionHUD::OnCreated() {
    HUD::OnCreated();
    for (const auto& cell : itemCell) {
        cell->onClickUse = [this](int32_t itemId) { OnClickUse(itemId); };
    }
}

void UseLpPotionHUD::setData(const Dictionary& datas) {
    ruvoUid = datas.Get(kRuvoUid).value_or("");
}

void UseLpPotionHUD::Show() {
    HUD::Show();
    Player& me = Me();
    StopListening(me.OnPlayerInventoryChanged);
    Listen(me.OnPlayerInventoryChanged, [this](const ItemList&) { RefreshView(); });
    // The tutorial's free potion disappears once the creature has life points again.
    StopListening(me.Ruvos().OnRuvoChanged);
    Listen(me.Ruvos().OnRuvoChanged, [this](const RuvoList&) { RefreshView(); });
    RefreshView();
}

void UseLpPotionHUD::RefreshView() {
    itemCell[0]->SetData(Def::LpPotion, IsInTutorial() ? 1 : 0);
    itemCell[1]->SetData(Def::LpPotionLarge);
}

bool UseLpPotionHUD::IsInTutorial() const {
    const auto ruvo = Me().Ruvos().getRuvo(ruvoUid);
    const auto& lessons = Service<PopupTutorialMgr>();
    return ruvo && ruvo->LP() == 0 && lessons.IsStartingTutorial() &&
           !lessons.IsFinish(PopupTutorialMgr::PopupTutorialType::UseLpPotion);
}

void UseLpPotionHUD::OnClickUse(int32_t itemId) {
    const auto ruvo = Me().Ruvos().getRuvo(ruvoUid);
    if (!ruvo) return;
    if (itemId == Def::LpPotion && IsInTutorial()) return SendUseRequest(itemId);
    if (GetPotionCount(itemId) == 0) {
        Def::OpenShop(Def::ShopContentType::Item);
        return OnAlertButtonDidClickEvent(*this, shopButtonId);
    }
    const int32_t missingLp = ruvo->MaxLP() - ruvo->LP();
    const int32_t amount = Service<StaticDataContainer>().GetItemData()[itemId].amount;
    if (missingLp >= amount) return SendUseRequest(itemId);
    if (missingLp <= 0) {
        return ShowMessage("popup/lpFull/title", LanguageMgr::getText("popup/lpFull/disc"));
    }
    ShowConfirmation(*this, "popup/tooMuchLp/title",
                     Format(LanguageMgr::getText("popup/tooMuchLp/disc"), missingLp),
                     [this, itemId] { SendUseRequest(itemId); },
                     {{CommonHUD::kYesText, LanguageMgr::getText("common/continue")}});
}

void UseLpPotionHUD::SendUseRequest(int32_t itemId) const {
    const auto ruvo = Me().Ruvos().getRuvo(ruvoUid);
    const bool isSent = Service<ServerLink>().send(C2SPetUsePotionRequest::Build(ruvoUid, itemId));
    if (!ruvo || !isSent) return;
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetLvUpAnalytics>().AddLPData(*ruvo,
                                                                                       itemId);
}

ruvo::UseLpPotionHUD* Def::PushUseLpPotionHUD(const Ruvo& ruvo) {
    return OpenPopup<ruvo::UseLpPotionHUD>({{ruvo::UseLpPotionHUD::kRuvoUid, ruvo.UID()}});
}

}  // namespace ruvo
