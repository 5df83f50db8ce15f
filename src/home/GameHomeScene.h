#pragma once

#include "home/HomeSubButtonPanel.h"
#include "home/town/MenuScene3D.h"
#include "ui/env/HomeReplaceEnv.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Where players arrive and come back to: a town, and the ways to all screens.
class GameHomeScene final : public WufScene {
public:
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;
    bool OnBackPressed() override;
    bool CloseFront() override;

    /// Shows a screen. False when nothing opens.
    bool PushUI(std::string_view path, const Dictionary& data = {});
    /// The same, but from the town the camera first flies to the screen's building.
    void OnClickUIShortCut(const std::string& pushUi);
    /// Opens or closes a group of buttons above the bottom menu.
    void ActiveTeamPanel(HomeSubButtonPanel::SubBtnType type, bool b);

private:
    void FillWays();
    void ToggleTeamPanel(HomeSubButtonPanel::SubBtnType type);
    void GoHome();

    /// What waits for the player comes up one after the other: an interrupted battle or an
    /// unfinished egg, the reward of the day, the news. Who goes back into the battle hears of the
    /// rest on the next arrival, and who goes to the egg when they are back in the town. What comes
    /// while the player is here is shown there, too.
    host::Routine Arrive();
    host::Routine Greet();
    void PushNewsHUD() const;

    void OnSelectedScene3D(SceneHitObject& hit);
    void Enter(const SceneHitObject& building);
    void OnUiTransitionStart(const UIBaseView* view);
    void FollowTutorial();
    bool IsAtTown() const;
    /// With nothing to read, and not about to leave.
    bool IsIdleInTown() const;

    host::Ref<UIHolder> topUIHolder;
    host::Ref<MenuScene3D> menuScene3D;
    host::Ref<HomeReplaceEnv> homeEnv;
    host::Ref<UIBaseView> chatPanel;
    std::string startPushUi;
    Dictionary startPushUiData;
    /// What opens when the camera has arrived at a building; empty for the building's own screen.
    std::string lastPushUI;
    bool isLeaving = false;

public:
    static constexpr auto fields =
        Fields(Field("topUIHolder", &GameHomeScene::topUIHolder),
               Field("menuScene3D", &GameHomeScene::menuScene3D),
               Field("homeEnv", &GameHomeScene::homeEnv), WufScene::fields);
};

}  // namespace ruvo
