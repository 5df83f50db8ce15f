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
#include "home/ResumeBattle.h"
#include "home/TimedDataRefresher.h"
#include "home/news/NewsHUD.h"
#include "home/news/NewsManager.h"
#include "host/objects/Templates.h"
#include "player/model/CreatureTransferManager.h"
#include "player/model/ProfileManager.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUiHolderHandler.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

bool Contains(const std::vector<std::string>& names, std::string_view name) {
    return std::ranges::find(names, name) != names.end();
}

/// Whether the last event in the static data has ended since the player signed in. New events are
/// only downloaded in the title scene.
bool AreNewEventsDue() {
    const auto& data = Service<StaticDataContainer>();
    int64_t end = 0;
    for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
        if (data.HasEventData(id)) end = std::max(end, chapter->endTime);
    }
    // The server may need several minutes to provide the new events.
    constexpr int64_t delay = 900;
    return Service<ProfileManager>().SignInTime() - delay < end &&
           end <= Service<ServerTime>().NowTicks() - delay && Service<TutorialMgr>().IsFinish();
}

}  // namespace

void GameHomeScene::OnCreated() {
    WufScene::OnCreated();
    RegisterButtonActions();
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
    GetNode().Add<TimedDataRefresher>();
    GetUIHolder().GetNode().Add<TutorialUiHolderHandler>();
    ObserveTutorial();
}

void GameHomeScene::RegisterButtonActions() {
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
        buttonActions[button] = [this, screen = std::string(screen)] { OnClickUIShortCut(screen); };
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
        buttonActions[button] = [this, screen = std::string(screen)] { PushUI(screen); };
    }
    using enum HomeSubButtonPanel::SubBtnType;
    buttonActions["BtnCastle"] = [this] { ToggleSubmenu(Castle); };
    buttonActions["BtnBattle"] = [this] { ToggleSubmenu(Battle); };
    buttonActions["BtnBreeding"] = [this] { ToggleSubmenu(Breeding); };
    buttonActions["BtnTrade"] = [this] { ToggleSubmenu(Trade); };
    buttonActions["BtnChating"] = [this] { chatPanel->Show(); };
    buttonActions["BtnNews"] = [] { OpenPopup<NewsHUD>(); };
    buttonActions["BtnHome"] = [this] { ReturnToTown(); };
}

void GameHomeScene::onSceneLoaded(const Dictionary& data) {
    const auto screen = data.Get(kPushUI);
    if (!screen) return;
    startPushUi = *screen;
    startPushUiData = data.Get(kUIData).value_or(Dictionary());
}

void GameHomeScene::OnStarted() {
    Start(ShowPendingPopups());
    topUIHolder->Push(Def::HomeDefaultOverlay, {}, UIManagerTransition::kAniNone);
    std::vector<std::pair<std::string, Dictionary>> screens = {
        {std::string(Def::HomeDefaultLayer), {}}};
    if (!startPushUi.empty()) screens.emplace_back(startPushUi, startPushUiData);
    GetUIHolder().PushStack(screens);
}

host::Coroutine GameHomeScene::ShowPendingPopups() {
    RerollEggUILayer::DiscardMissingEgg();
    if (ShowResumeBattleConfirmation(*this, [this] { isLeaving = true; }) ||
        RerollEggUILayer::ShowResumePrompt(GetUIHolder())) {
        co_await host::Until([this] { return IsIdleInTown(); });
    }
    if (!isLeaving) {
        co_await ShowRewardsAndNews();
        Service<CreatureTransferManager>().ResumeTransferPetFromV1();
    }
    while (true) {
        co_await host::RealSeconds(0.5);
        if (IsIdleInTown()) co_await ShowRewardsAndNews();
    }
}

host::Coroutine GameHomeScene::ShowRewardsAndNews() {
    if (Service<DailyRewardManager>().Trigger()) {
        co_await host::Until([] { return !HUDController::Instance().AnyAlert(); });
    }
    if (AreNewEventsDue()) {
        ShowMessage("mission/tab/event", LanguageMgr::getText("home/newEvents"),
                    [] { NetworkHelper::Instance().Disconnect(true); });
    } else {
        PushNewsHUD();
    }
}

void GameHomeScene::PushNewsHUD() const {
    auto& news = NewsManager::Instance();
    if (news.IsShowDidToday || !news.HasNews() || !Service<TutorialMgr>().IsFinish()) return;
    // The pages may have ended during the tutorial.
    news.ReloadNewsElement();
    if (news.HasNews()) OpenPopup<NewsHUD>();
}

void GameHomeScene::ReturnToTown() {
    menuScene3D->PopAll();
    PushUI(Def::HomeDefaultLayer);
    Service<CreatureTransferManager>().ResumeTransferPetFromV1();
}

bool GameHomeScene::IsInTown() const {
    const UIBaseView* const current = GetUIHolder().Current();
    return current && current->GetNode().Name() == Def::HomeDefaultLayer;
}

bool GameHomeScene::IsIdleInTown() const {
    return IsInTown() && !HUDController::Instance().AnyAlert() &&
           !SceneManager::Instance().IsLoading();
}

bool GameHomeScene::PushUI(std::string_view path, const Dictionary& data) {
    return GetUIHolder().Push(path, data);
}

void GameHomeScene::OnClickUIShortCut(const std::string& pushUi) {
    const UIBaseView* const current = GetUIHolder().Current();
    if (current && current->GetNode().Name() == pushUi) return;
    const std::string building = Service<UIExtraData>().GetScene3DNameByUI(pushUi);
    if (!IsInTown() || building.empty()) {
        PushUI(pushUi);
        return;
    }
    lastPushUI = pushUi;
    menuScene3D->ZoomToBuilding(building);
}

void GameHomeScene::ToggleSubmenu(HomeSubButtonPanel::SubBtnType type) {
    const auto* const overlay = dynamic_cast<HomeDefaultOverlay*>(topUIHolder->Current());
    if (overlay) ActiveTeamPanel(type, !overlay->TeamPanel().IsActive());
}

void GameHomeScene::ActiveTeamPanel(HomeSubButtonPanel::SubBtnType type, bool isOpen) {
    const auto* const overlay = dynamic_cast<HomeDefaultOverlay*>(topUIHolder->Current());
    if (overlay) overlay->TeamPanel().ActiveTeamPanel(type, isOpen);
}

void GameHomeScene::OnSelectedScene3D(SceneHitObject& hit) {
    Start([](GameHomeScene& scene, host::Ref<SceneHitObject> building) -> host::Coroutine {
        // Waits, because screens that are pushed during a transition are ignored.
        const UIHolder& screens = scene.GetUIHolder();
        if (screens.IsAnimating()) co_await host::Until([&] { return !screens.IsAnimating(); });
        if (building) scene.EnterBuilding(*building);
    }(*this, &hit));
}

void GameHomeScene::EnterBuilding(const SceneHitObject& building) {
    const std::string requestedScreen = std::exchange(lastPushUI, "");
    // The player may have opened another screen while the camera was moving.
    if (!IsInTown()) return;
    auto& tutorial = Service<TutorialMgr>();
    if (tutorial.FindTargetObj() == &building.GetNode()) tutorial.NextStep();
    const std::string& name = building.GetNode().Name();
    std::string screen = Service<UIExtraData>().GetUiNameByScene3D(name, 0);
    const Team* const firstTeam = Me().Teams().GetTeam(0);
    if (name == "arena" && (!firstTeam || firstTeam->GetMembersCount() == 0))
        screen = "TeamEditLayer";
    if (!PushUI(requestedScreen.empty() ? screen : requestedScreen)) menuScene3D->PopAll();
}

bool GameHomeScene::CloseOverlay() {
    if (WufScene::CloseOverlay()) return true;
    if (!chatPanel->GetNode().IsActive()) return false;
    chatPanel->Hide();
    return true;
}

bool GameHomeScene::OnBackPressed() {
    if (CloseOverlay()) return true;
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
    // Captures an image of the town for blurred backgrounds. Afterwards, stops rendering the town
    // behind screens that hide it.
    host::Node& cameraNode = homeEnv->RenderCam().GetNode();
    cameraNode.SetActive(true);
    auto& cameraTexture = *cameraNode.Get<CameraTexture>();
    cameraTexture.Prepare([this, &cameraNode, &cameraTexture, &rules] {
        auto* const blur =
            dynamic_cast<UIBackgroundBlur*>(GetUIHolder().BackgroundController().Current());
        if (blur) blur->SetImage(cameraTexture);
        const UIBaseView* const current = GetUIHolder().Current();
        cameraNode.SetActive(!current ||
                             !Contains(rules.DisableRenderLayer(), current->GetNode().Name()));
    });
    UIBaseView* const overlay = topUIHolder->Current();
    if (!overlay) return;
    const bool isCovered = view && Contains(rules.DisableRenderTopLayer(), view->GetNode().Name());
    isCovered ? overlay->Hide() : overlay->Show();
}

void GameHomeScene::ObserveTutorial() {
    auto* const gate = Service<host::Scenes>().FindComponent<TutorialGate>();
    if (!gate) return;
    const auto updateBuildings = [this, gate] {
        // Only the first tutorial takes place in the town.
        const bool isTutorialActive = !Service<TutorialMgr>().IsFinish();
        for (const SceneHitObject* const building : menuScene3D->HitObject()) {
            building->Hitbox().SetEnabled(!isTutorialActive || gate->CanPress(building->GetNode()));
        }
        // After a resumed battle, another screen may cover the building that the tutorial
        // highlights.
        const host::Node* const target = gate->GetCurrentTargetObject();
        if (isTutorialActive && target && !host::RectTransform::Of(target) && !IsInTown())
            ReturnToTown();
    };
    Listen(gate->OnPushUi, updateBuildings);
    Listen(gate->OnControlsUnlocked, updateBuildings);
    Listen(Service<TutorialMgr>().OnTutorialEnd, [this] {
        // Opens the screen for the next battle, which the tutorial has just announced.
        PushUI(Def::DungeonSelectLayer, {{DungeonSelectLayer::kOpenDungeon,
                                          LocalDataMgr::Instance().LastSelectedDungeonChapter()}});
    });
}

}  // namespace ruvo
