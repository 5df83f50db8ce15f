#include "home/HomeScene.h"

#include "app/SoundManager.h"
#include "connection/model/ProfileManager.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

void HomeScene::OnStarted() {
    SoundManager::Instance().PlayBgm(Def::BgmID::GameLoop);
    GetUIHolder().Push("HomeGreetingLayer", {}, UIManagerTransition::kAniNone);
}

void HomeGreetingLayer::OnStarted() {
    const Player& me = Service<ProfileManager>().Me();
    txtName->SetText(Format(LanguageMgr::getText("home/welcome"), me.Alias()));
    txtCoins->SetText(Format("{0:N0}", me.Money()));
    txtGems->SetText(Format("{0:N0}", me.Gems()));
}

}  // namespace ruvo
