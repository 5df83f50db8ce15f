#include "dungeons/DailyLoginBonusHUD.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "dungeons/model/DailyRewardManager.h"

namespace ruvo {

void DailyLoginBonusHUD::OnCreated() {
    imgItemMain = bg->GetAllInChildren<UIImageText>();
    Listen(btnConfirm->Clicked, [] {
        NotificationHelper::Instance().notice(NotificationDef::kEventDailyLoginBonusFinish);
    });
    HUD::OnCreated();
}

void DailyLoginBonusHUD::setData(const Dictionary& datas) {
    currentDay = datas.Get(DailyRewardManager::kDay).value_or(currentDay);
}

void DailyLoginBonusHUD::Show() {
    HUD::Show();
    const auto rewards = Service<StaticDataContainer>().GetDailyRewardData();
    for (int32_t i = 0; i < std::ssize(imgItemMain); ++i) {
        const bool hasReward = i < rewards.Count();
        imgItemMain[i]->GetNode().SetActive(hasReward);
        if (hasReward) imgItemMain[i]->SetSprite(rewards[i].itemid, rewards[i].quantity);
    }
    setDayChecked(currentDay);
}

void DailyLoginBonusHUD::setDayChecked(int32_t day) {
    int32_t slot = 0;
    for (UIImageText* const gift : imgItemMain) {
        // Days are numbered from 1.
        ++slot;
        using enum UIImageText::Display;
        gift->ChangeDisplay(slot < day ? RECEIVED : slot == day ? JUST_RECEIVED : NOT_YET);
    }
}

}  // namespace ruvo
