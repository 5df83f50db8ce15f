#include "home/GameHomeScene.h"

#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "connection/NetworkHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/DungeonSelectLayer.h"
#include "dungeons/model/DailyRewardManager.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "home/HomeDefaultOverlay.h"
#include "home/HomeInvitations.h"
#include "home/Renewal.h"
#include "home/ResumeBattle.h"
#include "home/news/NewsHUD.h"
#include "home/news/NewsManager.h"
#include "host/objects/Templates.h"
#include "player/model/ProfileManager.h"
#include "player/model/TransferPets.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUiHolderHandler.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

bool Contains(const std::vector<std::string>& names, std::string_view name) {
    return std::ranges::find(names, name) != names.end();
}

/// The tables name the events of some weeks, and are fetched by the title.
bool AreNewEventsDue() {
    const auto& data = Service<StaticDataContainer>();
    int64_t end = 0;
    for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
        if (data.ContainEventDataChapter(id)) end = std::max(end, chapter->endTime);
    }
    // The server may need several minutes to provide the new events.
    constexpr int64_t delay = 900;
    return Service<ProfileManager>().SignedInSince() - delay < end &&
           end <= Service<ServerTime>().NowTicks() - delay && Service<TutorialMgr>().IsFinish();
}

}  // namespace

void GameHomeScene::OnCreated() {
    WufScene::OnCreated();
    FillWays();
    SoundManager::Instance().PlayBgm(Def::BgmID::GameLoop);
    for (SceneHitObject* const building : menuScene3D->HitObject()) {
        Listen(building->OnTapped, [this] { lastPushUI.clear(); });
        Listen(building->OnSelected, [this](SceneHitObject& hit) { OnSelectedScene3D(hit); });
    }
    chatPanel = host::CreateFromTemplate("Prefab/Chat/ChatingCanvas", &topUIHolder->GetNode())
                    .Get<UIBaseView>();
    chatPanel->Hide();
    Listen(GetUIHolder().OnViewTransitionInStartCallback,
           [this](UIHolder&, UIBaseView* view) { OnUiTransitionStart(view); });
    GetNode().Add<HomeInvitations>();
    GetNode().Add<Renewal>();
    GetUIHolder().GetNode().Add<TutorialUiHolderHandler>();
    FollowTutorial();
}

void GameHomeScene::FillWays() {
    constexpr std::pair<const char*, const char*> shortcuts[] = {
        {"BtnTeam", "TeamEditLayer"},
        {"BtnAdmin", "GameInventoryLayer"},
        {"BtnItems", "GameInventoryLayer_Item"},
        {"BtnMaze", "DungeonSelectLayer"},
        {"BtnInvasion", "GameAggressionLayer"},
        {"BtnRealtime", "GameInvitationLayer"},
        {"BtnHomeCouple", "GameCoupleLayer"},
        {"BtnHatchery", "GameHatchLayer"},
        {"BtnHouse", "GameOnceRuvoLayer"},
        {"BtnGuild", "AllianceMainLayer"}};
    for (const auto& [button, screen] : shortcuts) {
        ways[button] = [this, screen = std::string(screen)] { OnClickUIShortCut(screen); };
    }
    constexpr std::pair<const char*, const char*> pushes[] = {
        {"BtnBook", "GeneralCharacterHandBookLayer"},
        {"BtnMarket", "TradeLayer"},
        {"BtnShop", "ShopLayer"},
        {"BtnSetting", "GameMainMenu"},
        {"BtnMission", "GameMissionLayer"},
        {"BtnFriends", "GameFriendLayer"},
        {"BtnMails", "GameMailListLayer"},
        {"BtnSpRanking", "SPRankingLayer"}};
    for (const auto& [button, screen] : pushes) {
        ways[button] = [this, screen = std::string(screen)] { PushUI(screen); };
    }
    using enum HomeSubButtonPanel::SubBtnType;
    ways["BtnCastle"] = [this] { ToggleTeamPanel(Castle); };
    ways["BtnBattle"] = [this] { ToggleTeamPanel(Battle); };
    ways["BtnBreeding"] = [this] { ToggleTeamPanel(Breeding); };
    ways["BtnTrade"] = [this] { ToggleTeamPanel(Trade); };
    ways["BtnChating"] = [this] { chatPanel->Show(); };
    ways["BtnNews"] = [] { OpenPopup<NewsHUD>(); };
    ways["BtnHome"] = [this] { GoHome(); };
}

void GameHomeScene::onSceneLoaded(const Dictionary& data) {
    const auto screen = data.Get(kPushUI);
    if (!screen) return;
    startPushUi = *screen;
    startPushUiData = data.Get(kUIData).value_or(Dictionary());
}

void GameHomeScene::OnStarted() {
    Start(Arrive());
    topUIHolder->Push(Def::HomeDefaultOverlay, {}, UIManagerTransition::kAniNone);
    std::vector<std::pair<std::string, Dictionary>> screens = {
        {std::string(Def::HomeDefaultLayer), {}}};
    if (!startPushUi.empty()) screens.emplace_back(startPushUi, startPushUiData);
    GetUIHolder().PushStack(screens);
}

host::Routine GameHomeScene::Arrive() {
    RerollEggUILayer::ForgetMissingEgg();
    if (AskToResumeBattle(*this, [this] { isLeaving = true; }) ||
        RerollEggUILayer::OfferUnfinishedEgg(GetUIHolder())) {
        co_await host::Until([this] { return IsIdleInTown(); });
    }
    if (!isLeaving) {
        co_await Greet();
        Service<TransferPets>().ResumeTransferPetFromV1();
    }
    while (true) {
        co_await host::RealSeconds(0.5);
        if (IsIdleInTown()) co_await Greet();
    }
}

host::Routine GameHomeScene::Greet() {
    if (Service<DailyRewardManager>().Trigger()) {
        co_await host::Until([] { return !HUDController::Instance().AnyAlert(); });
    }
    if (AreNewEventsDue()) {
        Tell("mission/tab/event", LanguageMgr::getText("home/newEvents"),
             [] { NetworkHelper::Instance().Disconnect(true); });
    } else {
        PushNewsHUD();
    }
}

void GameHomeScene::PushNewsHUD() const {
    const auto& news = NewsManager::Instance();
    if (news.IsShowDidToday || !news.HasNews() || !Service<TutorialMgr>().IsFinish()) return;
    OpenPopup<NewsHUD>();
}

void GameHomeScene::GoHome() {
    menuScene3D->PopAll();
    PushUI(Def::HomeDefaultLayer);
    Service<TransferPets>().ResumeTransferPetFromV1();
}

bool GameHomeScene::IsAtTown() const {
    const UIBaseView* const current = GetUIHolder().Current();
    return current && current->GetNode().Name() == Def::HomeDefaultLayer;
}

bool GameHomeScene::IsIdleInTown() const {
    return IsAtTown() && !HUDController::Instance().AnyAlert() &&
           !SceneManager::Instance().IsLoading();
}

bool GameHomeScene::PushUI(std::string_view path, const Dictionary& data) {
    return GetUIHolder().Push(path, data);
}

void GameHomeScene::OnClickUIShortCut(const std::string& pushUi) {
    const UIBaseView* const current = GetUIHolder().Current();
    if (current && current->GetNode().Name() == pushUi) return;
    const std::string building = Service<UIExtraData>().GetScene3DNameByUI(pushUi);
    if (!IsAtTown() || building.empty()) {
        PushUI(pushUi);
        return;
    }
    lastPushUI = pushUi;
    menuScene3D->ZoomToBuilding(building);
}

void GameHomeScene::ToggleTeamPanel(HomeSubButtonPanel::SubBtnType type) {
    const auto* const overlay = dynamic_cast<HomeDefaultOverlay*>(topUIHolder->Current());
    if (overlay) ActiveTeamPanel(type, !overlay->TeamPanel().IsActive());
}

void GameHomeScene::ActiveTeamPanel(HomeSubButtonPanel::SubBtnType type, bool b) {
    const auto* const overlay = dynamic_cast<HomeDefaultOverlay*>(topUIHolder->Current());
    if (overlay) overlay->TeamPanel().ActiveTeamPanel(type, b);
}

void GameHomeScene::OnSelectedScene3D(SceneHitObject& hit) {
    Start([](GameHomeScene& scene, host::Ref<SceneHitObject> building) -> host::Routine {
        // A screen that is pushed while others are changing would be dropped.
        const UIHolder& screens = scene.GetUIHolder();
        if (screens.IsAnimating()) co_await host::Until([&] { return !screens.IsAnimating(); });
        if (building) scene.Enter(*building);
    }(*this, &hit));
}

void GameHomeScene::Enter(const SceneHitObject& building) {
    const std::string wanted = std::exchange(lastPushUI, "");
    // The player may have gone elsewhere while the camera was on its way.
    if (!IsAtTown()) return;
    auto& tutorial = Service<TutorialMgr>();
    if (tutorial.FindTargetObj() == &building.GetNode()) tutorial.NextStep();
    const std::string& name = building.GetNode().Name();
    std::string screen = Service<UIExtraData>().GetUiNameByScene3D(name, 0);
    const Team* const first = Me().Teams().GetTeam(0);
    if (name == "arena" && (!first || first->GetMembersCount() == 0)) screen = "TeamEditLayer";
    if (!PushUI(wanted.empty() ? screen : wanted)) menuScene3D->PopAll();
}

bool GameHomeScene::CloseFront() {
    if (WufScene::CloseFront()) return true;
    if (!chatPanel->GetNode().IsActive()) return false;
    chatPanel->Hide();
    return true;
}

bool GameHomeScene::OnBackPressed() {
    if (CloseFront()) return true;
    UIHolder& screens = GetUIHolder();
    UIBaseView* const current = screens.Current();
    if (!current) return false;
    if (current->OnBackPressed()) return true;
    if (screens.isLast()) return false;
    screens.Back();
    return true;
}

void GameHomeScene::OnUiTransitionStart(const UIBaseView* view) {
    const auto& rules = Service<UIExtraData>();
    // Blurred backgrounds show the town as it is now; then it need not be drawn any more.
    host::Node& eye = homeEnv->RenderCam().GetNode();
    eye.SetActive(true);
    auto& picture = *eye.Get<CameraTexture>();
    picture.Prepare([this, &eye, &picture, &rules] {
        auto* const blur =
            dynamic_cast<UIBackgroundBlur*>(GetUIHolder().BackgroundController().Current());
        if (blur) blur->SetImage(picture);
        const UIBaseView* const current = GetUIHolder().Current();
        eye.SetActive(!current || !Contains(rules.DisableRenderLayer(), current->GetNode().Name()));
    });
    UIBaseView* const overlay = topUIHolder->Current();
    if (!overlay) return;
    const bool isCovered = view && Contains(rules.DisableRenderTopLayer(), view->GetNode().Name());
    isCovered ? overlay->Hide() : overlay->Show();
}

void GameHomeScene::FollowTutorial() {
    auto* const gate = Service<host::Scenes>().FindComponent<TutorialGate>();
    if (!gate) return;
    const auto followGate = [this, gate] {
        // Only the first tutorial leads through the town.
        const bool isLed = !Service<TutorialMgr>().IsFinish();
        for (const SceneHitObject* const building : menuScene3D->HitObject()) {
            building->Hitbox().SetEnabled(!isLed || gate->MayPress(building->GetNode()));
        }
        // A battle that was resumed may have led to a screen that covers the building.
        const host::Node* const target = gate->GetCurrentTargetObject();
        if (isLed && target && !host::RectTransform::Of(target) && !IsAtTown()) GoHome();
    };
    Listen(gate->OnPushUi, followGate);
    Listen(gate->OnUnlocked, followGate);
    Listen(Service<TutorialMgr>().OnTutorialEnd, [this] {
        // The guide's last words are about the next battle.
        PushUI(Def::DungeonSelectLayer, {{DungeonSelectLayer::kOpenDungeon,
                                          LocalDataMgr::Instance().LastSelectedDungeonChapter()}});
    });
}

}  // namespace ruvo
