#include "home/HomeTitleBar.h"

#include "alliance/model/AllianceManager.h"
#include "base/Services.h"
#include "creatures/model/Team.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void HomeTitleBar::OnCreated() {
    alliancePlayerIcon = &AllianceCoatObject::Create(*coatLocator);
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Player& me = Service<ProfileManager>().Me();
    Listen(me.OnPlayerPropertyChanged, [this](PlayerProperty, int32_t) { refreshProfile(); });
    Listen(me.OnPlayerNameChanged, [this](const std::string&) { refreshProfile(); });
    Listen(me.Teams().OnTeamsChanged, [this](const Team&) { refreshProfile(); });
    Listen(me.Alliance().OnAllianceStatusChanged,
           [this](AllianceStatus, AllianceRole) { refreshProfile(); });
    Listen(Service<LanguageMgr>().OnLanguageChanged,
           [this](LanguageMgr::LanguageType) { refreshProfile(); });
}

void HomeTitleBar::refreshProfile() {
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Player& me = Service<ProfileManager>().Me();
    txtPlayerTitle->SetText(me.GetPlayerTitleString());
    txtName->SetText(me.Alias());
    const auto alliance = me.Alliance().FullInfo();
    defaultPlayerIcon->SetActive(!alliance);
    coatLocator->GetNode().SetActive(alliance != nullptr);
    if (alliance) alliancePlayerIcon->SetView(alliance->icon, "");
}

}  // namespace ruvo
