#include "home/HomeTitleBar.h"

#include <algorithm>

#include "alliance/model/AllianceManager.h"
#include "base/Services.h"
#include "creatures/model/Team.h"
#include "host/ui/Canvas.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void HomeTitleBar::OnCreated() {
    coat = &AllianceCoatObject::Create(*alliancePlayerIcon);
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Player& me = Me();
    Listen(me.OnPlayerPropertyChanged, [this](PlayerProperty, int32_t) { refreshProfile(); });
    Listen(me.OnPlayerNameChanged, [this](const std::string&) { refreshProfile(); });
    Listen(me.Teams().OnTeamsChanged, [this](const Team&) { refreshProfile(); });
    Listen(me.Alliance().OnAllianceStatusChanged,
           [this](AllianceStatus, AllianceRole) { refreshProfile(); });
    Listen(me.Alliance().OnAllianceInfoChanged,
           [this](const AllianceManager::InfoChange&) { refreshProfile(); });
    Listen(Service<LanguageMgr>().OnLanguageChanged,
           [this](LanguageMgr::LanguageType) { refreshProfile(); });
}

void HomeTitleBar::refreshProfile() {
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Player& me = Me();
    const std::string title = me.GetPlayerTitleString();
    txtPlayerTitle->SetText(title);
    // If there is no title, the layout centres the name.
    txtPlayerTitle->GetNode().SetActive(!title.empty());
    txtName->SetText(me.Alias());
    FitName();
    const auto& alliance = me.Alliance().CurrentAlliance();
    const bool isMember = me.Alliance().IsMember() && alliance;
    defaultPlayerIcon->SetActive(!isMember);
    alliancePlayerIcon->GetNode().SetActive(isMember);
    if (isMember) coat->SetView(alliance->icon, "");
}

void HomeTitleBar::FitName() {
    // Allows long names to use the space next to the balances.
    constexpr float usual = 268, besideName = 112, gap = 8;
    const float maxWidth = host::RectTransform::Of(&GetNode())->Width() - balances->Width() - gap;
    const float wanted = txtName->PreferredWidth() + besideName;
    playerGroup->SetSize({std::max(usual, std::min(wanted, maxWidth)), playerGroup->Height()});
}

}  // namespace ruvo
