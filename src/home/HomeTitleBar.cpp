#include "home/HomeTitleBar.h"

#include "creatures/model/Team.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void HomeTitleBar::OnCreated() {
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Player& me = Service<ProfileManager>().Me();
    Listen(me.OnPlayerPropertyChanged, [this](PlayerProperty, int32_t) { refreshProfile(); });
    Listen(me.OnPlayerNameChanged, [this](const std::string&) { refreshProfile(); });
    Listen(me.Teams().OnTeamsChanged, [this](const Team&) { refreshProfile(); });
    Listen(Service<LanguageMgr>().OnLanguageChanged,
           [this](LanguageMgr::LanguageType) { refreshProfile(); });
}

void HomeTitleBar::refreshProfile() {
    if (!Service<ProfileManager>().IsSignedIn()) return;
    const Player& me = Service<ProfileManager>().Me();
    txtPlayerTitle->SetText(me.GetPlayerTitleString());
    txtName->SetText(me.Alias());
}

}  // namespace ruvo
