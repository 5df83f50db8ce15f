#include "home/HomeScene.h"

#include "app/NewsManager.h"
#include "app/SoundManager.h"
#include "connection/model/ProfileManager.h"
#include "definitions/LanguageMgr.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void HomeScene::OnStarted() {
    SoundManager::Instance().PlayBgm(Def::BgmID::GameLoop);
    GetUIHolder().Push("HomeGreetingLayer", {}, UIManagerTransition::kAniNone);
    const auto& news = NewsManager::Instance();
    if (!news.IsShowDidToday && news.HasNews() && Service<TutorialMgr>().IsFinish()) {
        HUDController::Instance().pushHUD("GameNewsHUD", true);
    }
}

void HomeGreetingLayer::OnStarted() {
    const Player& me = Service<ProfileManager>().Me();
    txtName->SetText(Format(LanguageMgr::getText("home/welcome"), me.Alias()));
    txtCoins->SetText(Format("{0:N0}", me.Money()));
    txtGems->SetText(Format("{0:N0}", me.Gems()));
}

}  // namespace ruvo
