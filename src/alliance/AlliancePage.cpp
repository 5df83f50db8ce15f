#include "alliance/AlliancePage.h"

#include "core/NotificationHelper.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void ShowAllianceTitle(std::string_view key) {
    NotificationHelper::Instance().notice(innerPageChanged,
                                          AllianceUISetting{.title = LanguageMgr::getText(key)});
}

void NestHolder(UIHolder& inner, UIHolder* outer) {
    inner.SetParentHolder(outer);
    if (outer) outer->SetChild(&inner);
}

AllianceManager& MyAlliance() {
    return Me().Alliance();
}

void AlliancePage::OnEnabled() {
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus now, AllianceRole) {
                           if (now == AllianceStatus::kAllianceStatusJoined) Redraw();
                       });
    ListenWhileEnabled(
        MyAlliance().OnAllianceInfoChanged,
        [this](const AllianceManager::InfoChange& change) { OnAllianceInfoChanged(change); });
}

void AlliancePage::Show() {
    UIBaseView::Show();
    ShowAllianceTitle(titleKey);
    Redraw();
}

}  // namespace ruvo
