#include "home/HomeScene.h"

#include "home/news/NewsManager.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/Team.h"
#include "definitions/LanguageMgr.h"
#include "definitions/StaticDataContainer.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/SoundManager.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

namespace {

/// The first level of the story that the player has not won, or its last one.
int32_t NextLevel(Player& me) {
    const auto& data = Service<StaticDataContainer>();
    int32_t last = 0;
    for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
        if (data.GetDungeonEventData(id)) continue;
        for (const DungeonLevelData& level : chapter->levels) {
            last = level.id;
            if (!me.CompleteDungeon().Contain(Def::DungeonType::kDungeonStory, last)) return last;
        }
    }
    return last;
}

}  // namespace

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
    Listen(btnBattle->Clicked, [this] { Fight(); });
#ifdef RUVO_DEVELOPER
    OfferDuels();
#endif
}

void HomeGreetingLayer::Fight() {
    if (isWaitingForRival) WaitForRival(false);
    Player& me = Service<ProfileManager>().Me();
    Service<ServerLink>().send(
        C2SEnterDungeonRequest::Build(NextLevel(me), {}, me.Teams().LastSelectedTeam()));
}

void HomeGreetingLayer::OfferDuels() {
    btnDuel->Show();
    Listen(btnDuel->Clicked, [this] { WaitForRival(!isWaitingForRival); });
    Listen(Service<LobbyController>().OnLobbyReceivedRival, [](const std::shared_ptr<Friend>&) {
        Service<ServerLink>().send(
            C2SBattleReady::Build(Service<ProfileManager>().Me().Teams().LastSelectedTeam()));
    });
    // A rival who leaves before the battle begins makes room for the next one.
    Listen(NotificationHelper::Instance().getNotificationEventList(
               NotificationDef::kEventBattlePlayerBecomeDisconnect),
           [this](const AnyRef&) {
               if (isWaitingForRival) WaitForRival(true);
           });
}

void HomeGreetingLayer::WaitForRival(bool value) {
    isWaitingForRival = value;
    btnDuel->setText(value ? "Stop waiting" : "Duel");
    auto& lobby = Service<LobbyController>();
    value ? lobby.EnterLobby(LobbyController::LobbyMode::Random, {}, false) : lobby.QuitLobby();
}

}  // namespace ruvo
