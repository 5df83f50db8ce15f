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
    UpdateNameWidth();
    const auto& alliance = me.Alliance().CurrentAlliance();
    const bool isMember = me.Alliance().IsMember() && alliance;
    defaultPlayerIcon->SetActive(!isMember);
    alliancePlayerIcon->GetNode().SetActive(isMember);
    if (isMember) coat->SetView(alliance->icon, "");
}

void HomeTitleBar::UpdateNameWidth() {
    // Allows long names to use the space next to the balances.
    constexpr float minWidth = 268, nameMargin = 112, gap = 8;
    const float maxWidth =
        host::RectTransform::Of(&GetNode())->Width() - currencyGroup->Width() - gap;
    const float requiredWidth = txtName->PreferredWidth() + nameMargin;
    playerGroup->SetSize(
        {std::max(minWidth, std::min(requiredWidth, maxWidth)), playerGroup->Height()});
}

}  // namespace ruvo
