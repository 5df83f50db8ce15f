#pragma once

#include "home/HomeSubButtonPanel.h"
#include "home/town/MenuScene3D.h"
#include "ui/env/HomeReplaceEnv.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The home scene. The player can open all other screens from its town.
class GameHomeScene final : public WufScene {
public:
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;
    bool OnBackPressed() override;
    bool CloseFront() override;

    /// Opens a screen. Returns false if it couldn't be opened.
    bool PushUI(std::string_view path, const Dictionary& data = {});
    /// Like `PushUI`, but if the town is visible, first moves the camera to the screen's building.
    void OnClickUIShortCut(const std::string& pushUi);
    /// Opens or closes a submenu of the bottom menu.
    void ActiveTeamPanel(HomeSubButtonPanel::SubBtnType type, bool b);

private:
    void RegisterButtonActions();
    void ToggleTeamPanel(HomeSubButtonPanel::SubBtnType type);
    void ReturnToTown();

    /// Shows all pending popups in order: an interrupted battle or an unfinished egg, the daily
    /// reward, and the news. If the player leaves the town, the rest follows when they return.
    /// Afterwards, keeps checking for new rewards and news.
    host::Routine ShowPendingPopups();
    host::Routine ShowRewardsAndNews();
    void PushNewsHUD() const;

    void OnSelectedScene3D(SceneHitObject& hit);
    void EnterBuilding(const SceneHitObject& building);
    void OnUiTransitionStart(const UIBaseView* view);
    void ObserveTutorial();
    bool IsInTown() const;
    /// True if the town is shown, no popup is open and no scene is loading.
    bool IsIdleInTown() const;

    host::Ref<UIHolder> topUIHolder;
    host::Ref<MenuScene3D> menuScene3D;
    host::Ref<HomeReplaceEnv> homeEnv;
    host::Ref<UIBaseView> chatPanel;
    std::string startPushUi;
    Dictionary startPushUiData;
    /// The screen to open when the camera reaches a building. If empty, opens the building's
    /// default screen.
    std::string lastPushUI;
    bool isLeaving = false;

public:
    static constexpr auto fields =
        Fields(Field("topUIHolder", &GameHomeScene::topUIHolder),
               Field("menuScene3D", &GameHomeScene::menuScene3D),
               Field("homeEnv", &GameHomeScene::homeEnv), WufScene::fields);
};

}  // namespace ruvo
