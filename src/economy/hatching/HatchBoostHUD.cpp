#include "economy/hatching/HatchBoostHUD.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

void HatchBoostHUD::OnCreated() {
    HUD::OnCreated();
    icon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
    Listen(btnGem->Clicked, [this] { SelectBoost(Def::HatchBoostType::Gem); });
    Listen(btnVideo->Clicked, [this] { SelectBoost(Def::HatchBoostType::Video); });
}

void HatchBoostHUD::SelectBoost(Def::HatchBoostType type) {
    const auto callback = std::exchange(boostCallback, nullptr);
    Dismiss();
    if (callback) callback(type);
}

void HatchBoostHUD::setData(const Dictionary& data) {
    if (const auto itemId = data.Get(kItemId)) RefreshIcon(*itemId);
    UpdateGemText(data.Get(kBoostGem));
    if (const auto sound = data.Get(kGemBtnSound)) btnGem->OverrideClickSound(*sound);
}

void HatchBoostHUD::RefreshIcon(int32_t itemId) {
    const auto& data = Service<StaticDataContainer>();
    const ItemData& item = data.GetItemData()[itemId];
    const bool isEgg = item.category == Def::ItemCategory::Egg;
    const float seconds = data.GetGMSetting(isEgg ? "HatchVideoSkipTime" : "KidnapVideoSkipTime");
    videoLabel->SetText(Format(LanguageMgr::getText("hatch/boostVideo"), seconds / 60));
    if (isEgg) {
        txtTitle->SetText(Def::GetItemName(itemId));
        txtGemLabel->SetText(LanguageMgr::getText("hatch/boostGem"));
        icon->SetEggData(item.refId);
    } else {
        txtTitle->SetText(
            Format(LanguageMgr::getText("popup/boostRescue/title"), Def::GetItemName(itemId)));
        txtGemLabel->SetText(LanguageMgr::getText("boostRescue/boostGem"));
        icon->SetJailRuvo(item.refId);
    }
}

void HatchBoostHUD::UpdateGemText(std::optional<int32_t> gems) {
    const bool isTutorial = !Service<TutorialMgr>().IsFinish();
    const bool isFree = !isTutorial && gems && *gems < 1;
    btnGem->SetInteractable(isTutorial || gems);
    imgGem->GetNode().SetActive(!isFree);
    if (isTutorial) {
        txtGem->SetText("0");
    } else if (isFree) {
        txtGem->SetText(LanguageMgr::getText("hatch/boostFree"));
    } else {
        txtGem->SetText(gems ? std::to_string(*gems) : "-");
    }
}

}  // namespace ruvo
