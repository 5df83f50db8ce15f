#pragma once

#include "battle/hud/BattleResultPopup.h"
#include "battle/hud/BattleSettingGroupGUI.h"
#include "battle/hud/BattleUIActionQ.h"
#include "battle/hud/BattleUIReadyCounter.h"
#include "battle/hud/SelectTargetMgr.h"
#include "battle/hud/UIBallPool.h"
#include "battle/hud/UIBallPoolInputPanel.h"
#include "battle/hud/UIBattleQTEGroup.h"
#include "battle/presentation/Battlefield.h"
#include "ui/screens/UIHolder.h"

#ifdef RUVO_DEVELOPER
#include "battle/hud/developer/DebugLogDetail.h"
#endif

namespace ruvo {

/// The battle HUD. Updates its panels on battle events and forwards the player's input to the
/// battle logic.
class BattleUIDisplayMgr final : public UIHolder,
                                 public BattleUI,
                                 public IUiBallPoolInput,
                                 public IBattleUIActionQ {
public:
    enum class UIMode : int32_t {
        Start = 0,
        Input = 1,
        QTE = 2,
        PVP = 3,
        Attack = 4,
        RoundEnd = 5,
        GameEnd = 6
    };

    void OnCreated() override;
    /// Connects the HUD's banner and status displays to the battlefield.
    void ConnectBattlefield(Battlefield& battlefield);
    void Init(MainGameMgr& battle) override;
    /// Creates the result popup and preloads its assets for the player's team. Must be called
    /// before `ShowResult`.
    void PreloadBattleResultTeam(const RuvoList& team);

    void ChangeUIMode(UIMode mode);
    UIMode CurrentMode() const { return currentMode; }
    /// Shows the panels for `mode`, then calls `onShown`. If panels are already shown, does nothing
    /// and doesn't call `onShown`.
    void ShowUI(UIMode mode, Callback onShown);
    /// Hides the panels, then calls `onHidden`. If the panels are already hidden, does nothing and
    /// doesn't call `onHidden`.
    void HideUI(Callback onHidden);

    // Battle events

    void UpdateRound(int32_t round, int32_t maxRound) override;
    void ShowInputPanel(Callback onShown) override { ShowUI(UIMode::Input, std::move(onShown)); }
    void HideUI() override { HideUI(Callback()); }
    void StartReadyCounter(Callback onEnd) override;
    void OnBallEffect(const BattleBallData& ball, Vector2 screenPos) override;
    void OnActionComboChange(int32_t combo) override;
    void OnBallPoolBuffAdd(const RuvoSkillData& skill) override;
    void ShowAttackQueue(const std::vector<BattleActionClipData>& queue,
                         const std::vector<std::vector<int32_t>>& mergeGroups,
                         Callback onEnd) override;
    void OnActionStart(int32_t group) override;
    void OnCountingDown(float current, float max) override;

    void QTEGroup_PlayShowAnim(int32_t qteId, int32_t playerPetId, int32_t enemyPetId,
                               Callback onEnd) override;
    void QTEGroup_ShowResult(QTEResult result, int32_t resultId, int32_t skillId,
                             Callback onEnd) override;
    void QTEGroup_Hide() override;

    void InitStateDisplay(ZeqCharacter& character, float hp) override;
    void ShowAllCharState() override;
    void ChangeHpBarValue(ZeqCharacter& character) override;
    void RemoveCharState(ZeqCharacter& character) override;
    void UpdateSelectTarget(ZeqCharacter* character) override;

    void ShowWaitingPopup() override;
    void ShowKeepWaitingConfirmation(std::function<void(bool)> onAnswer) override;
    void CloseWaitingPopups() override;
    void ShowOpponentLeftNotice() override { opponentLeftNotice->SetActive(true); }
    void OnGameEnd() override;
    void ShowResult(const BattleResultData& result) override;

    // Panel events

    void OnClickBall(int32_t ballUid, Vector2 screenPos) override;
    void OnAddActionEnd() override { actionQ->PlayCombineAction(); }
    void OnCombineActionEnd() override;

    /// Shows or hides the battle log (developer builds only).
    void ShowLogDetail(bool active);

    UIBallPoolInputPanel& UiBallPoolPanel() const { return *ballPoolPanel; }

private:
    /// The duration of panel slide animations, in seconds.
    static constexpr float Duration = 0.3f;

    void InitToggles();
    void InitBallPoolPanel();
    void InitFever();
    void InitQTE();
    void UpdateMonsterCount();
    /// Shows or hides the auto-play toggle. The toggle stays hidden in duels and until the tutorial
    /// is finished.
    void ActiveToggleAuto(bool active);
    /// Positions the buttons above the bottom bar, or level with the top of the action queue if the
    /// bar is hidden.
    void UpdateButtonPosition(bool areBallsVisible);
    /// Updates the camera's safe area: the part of the screen not covered by panels.
    void UpdateCameraSafeArea(bool areBallsVisible) const;
    void ShowBalls();
    /// Slides a panel up from below the screen to the y position `shownY`.
    void SlideIn(host::RectTransform& rect, float shownY) const;
    /// Slides the bottom bar off the screen, then deactivates it.
    void SlideOutBottomBar();
    void OnQTEValueChanged(float score);

    /// A panel that slides in. `shownY` is its y position while visible.
    struct Panel {
        host::Ref<host::RectTransform> rect;
        float shownY;
    };
    std::vector<Panel> panels;
    host::Ref<MainGameMgr> gameMgr;
    UIMode currentMode = UIMode::Start;
    bool isShowing = false;
    Callback readyCounterEnd, OnActionAnimationEnd;
    host::Ref<BattleResultPopup> resultPopup;
    host::Ref<HUD> keepWaitingPopup;
#ifdef RUVO_DEVELOPER
    host::Ref<DebugLogDetail> logDetail;
#endif

    host::Part<CharacterGUI> characterGui{this, ""};
    host::Part<SelectTargetMgr> selectTargetMgr{this, ""};
    host::Part<GameStartAnimation> gameStartAnimation{this, "GameStartAnimation"};
    host::Part<BattleSettingGroupGUI> settingGroup{this, "SettingGroup"};
    host::Part<host::CanvasGroup> enemyStatusGroup{this, "EnemyTeam"};
    host::Part<host::Node> playerStatusGroup{this, "PlayerTeam"};
    host::Part<host::Node> bottomBar{this, "Dock"};
    host::Part<host::Node> rectRightBotGroup{this, "RightBottom"};
    host::Part<host::Toggle> tgSpeedUp{this, "RightBottom/tgSpeedUp"};
    host::Part<host::Toggle> tgAuto{this, "RightBottom/tgAuto"};
    host::Part<UIBallPoolInputPanel> ballPoolPanel{this, "BallPanel"};
    host::Part<UIBallPool> uiBallPool{this, "BallPoolUI"};
    host::Part<BattleUIActionQ> actionQ{this, "ActionQ"};
    host::Part<UIBattleQTEGroup> qteGroup{this, "QTEGroup"};
    host::Part<BattleUIReadyCounter> readyCounter{this, "ReadyCounter"};
    host::Part<host::Node> opponentLeftNotice{this, "RivalLeft"};
};

}  // namespace ruvo
