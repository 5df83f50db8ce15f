#include "dungeons/model/DailyRewardManager.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "definitions/LanguageMgr.h"
#include "player/model/ProfileManager.h"
#include "social/model/MailsManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

DailyRewardManager::DailyRewardManager() {
    signOutSubscription =
        Service<ProfileManager>().OnSignedOut.Subscribe([this] { pendingRewardDay.reset(); });
}

void DailyRewardManager::CheckDailyBonus(const MailList& mails) {
    const auto bonus =
        std::ranges::find(mails, MailsManager::MailDailyRewardTitle,
                          [](const auto& mail) { return std::string_view(mail->title); });
    if (bonus == mails.end() || (*bonus)->parameters.empty()) return;
    if (const auto day = MailsManager::GetIntParameter(**bonus, 0)) {
        pendingRewardDay = day;
    } else {
        Log::Warning("The mail with the daily reward doesn't specify the day");
    }
}

bool DailyRewardManager::Trigger() {
    if (!pendingRewardDay || !Service<TutorialMgr>().IsFinish()) return false;
    Log::Info("[Daily reward] Trigger");
    const int32_t day = *std::exchange(pendingRewardDay, std::nullopt);
    Service<PopupPresenter>().show({.kind = PopupRequest::Kind::Custom,
                                    .title = LanguageMgr::getText("commom/quit/title"),
                                    .templateName = "DailyLoginBonus",
                                    .data = {{kDay, day}}});
    return true;
}

}  // namespace ruvo
