#pragma once

#include "home/HomeSubButtonPanel.h"
#include "home/town/MenuScene3D.h"
#include "ui/env/HomeReplaceEnv.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The home scene. Shows the town and provides access to all other screens.
class GameHomeScene final : public WufScene {
public:
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;
    bool OnBackPressed() override;
    bool CloseOverlay() override;

    /// Opens a screen. Returns false if it couldn't be opened.
    bool PushUI(std::string_view path, const Dictionary& data = {});
    /// Opens a screen. If the town is visible, moves the camera to the screen's building first.
    void OnClickUIShortCut(const std::string& pushUi);
    /// Opens or closes a submenu of the bottom menu.
    void ActiveTeamPanel(HomeSubButtonPanel::SubBtnType type, bool isOpen);

private:
    void RegisterButtonActions();
    void ToggleSubmenu(HomeSubButtonPanel::SubBtnType type);
    void ReturnToTown();

    /// Shows pending popups one after another: an interrupted battle or unfinished egg, then the
    /// daily reward, then the news. Afterwards, keeps checking for new rewards, events and news.
    host::Coroutine ShowPendingPopups();
    host::Coroutine ShowRewardsAndNews();
    void PushNewsHUD() const;

    void OnSelectedScene3D(SceneHitObject& hit);
    void EnterBuilding(const SceneHitObject& building);
    void OnUiTransitionStart(const UIBaseView* view);
    void ObserveTutorial();
    bool IsInTown() const;
    /// Returns true if the town is visible, no popup is open and no scene is loading.
    bool IsIdleInTown() const;

    host::Ref<UIHolder> topUIHolder;
    host::Ref<MenuScene3D> menuScene3D;
    host::Ref<HomeReplaceEnv> homeEnv;
    host::Ref<UIBaseView> chatPanel;
    std::string startPushUi;
    Dictionary startPushUiData;
    /// The screen to open when the camera reaches a building, or empty for the building's default
    /// screen.
    std::string lastPushUI;
    bool isLeaving = false;

public:
    static constexpr auto fields =
        Fields(Field("topUIHolder", &GameHomeScene::topUIHolder),
               Field("menuScene3D", &GameHomeScene::menuScene3D),
               Field("homeEnv", &GameHomeScene::homeEnv), WufScene::fields);
};

}  // namespace ruvo
