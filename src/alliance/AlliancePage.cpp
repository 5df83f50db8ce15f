#include "alliance/AlliancePage.h"

#include "core/NotificationHelper.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void SetAllianceTitle(std::string_view titleKey) {
    NotificationHelper::Instance().notice(
        titleBarChanged, AllianceUISetting{.title = LanguageMgr::getText(titleKey)});
}

void NestHolder(UIHolder& child, UIHolder* parent) {
    child.SetParentHolder(parent);
    if (parent) parent->SetChild(&child);
}

AllianceManager& MyAlliance() {
    return Me().Alliance();
}

void AlliancePage::OnEnabled() {
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus status, AllianceRole) {
                           if (status == AllianceStatus::kAllianceStatusJoined) UpdateContent();
                       });
    ListenWhileEnabled(
        MyAlliance().OnAllianceInfoChanged,
        [this](const AllianceManager::InfoChange& change) { OnAllianceInfoChanged(change); });
}

void AlliancePage::Show() {
    UIBaseView::Show();
    SetAllianceTitle(titleKey);
    UpdateContent();
}

}  // namespace ruvo
