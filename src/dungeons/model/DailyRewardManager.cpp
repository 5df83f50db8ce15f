#include "dungeons/model/DailyRewardManager.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "definitions/LanguageMgr.h"
#include "player/model/ProfileManager.h"
#include "social/model/MailsManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupLink.h"

namespace ruvo {

DailyRewardManager::DailyRewardManager() {
    signedOut = Service<ProfileManager>().OnSignedOut.Subscribe([this] { pendingDay.reset(); });
}

void DailyRewardManager::CheckDailyBonus(const MailList& mails) {
    const auto bonus =
        std::ranges::find(mails, MailsManager::MailDailyRewardTitle,
                          [](const auto& mail) { return std::string_view(mail->title); });
    if (bonus == mails.end() || (*bonus)->parameters.empty()) return;
    if (const auto day = MailsManager::GetNumber(**bonus, 0)) {
        pendingDay = day;
    } else {
        Log::Warning("A daily reward names no day.");
    }
}

bool DailyRewardManager::Trigger() {
    if (!pendingDay || !Service<TutorialMgr>().IsFinish()) return false;
    Log::Info("[Daily reward] Trigger");
    const int32_t day = *std::exchange(pendingDay, std::nullopt);
    Service<PopupLink>().show({.kind = PopupRequest::Kind::Custom,
                               .title = LanguageMgr::getText("commom/quit/title"),
                               .rsc = "DailyLoginBonus",
                               .data = {{kDays, day}}});
    return true;
}

}  // namespace ruvo
