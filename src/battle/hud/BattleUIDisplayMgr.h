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

/// The battle HUD (template "UILayer/BattleHUD"). It switches between panels, updates them on
/// battle events, and forwards the player's taps.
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
    /// Lets `field` control the banner and the status displays.
    void ConnectTo(Battlefield& field);
    void Init(MainGameMgr& battle) override;
    /// Preloads the result popup to avoid a delay at the end of the battle. `team` is the player's
    /// team.
    void PreloadBattleResultTeam(const RuvoList& team);

    void ChangeUIMode(UIMode mode);
    UIMode CurrentMode() const { return currentMode; }
    /// Shows the panels for `mode`, then calls `onShown`. Does nothing if panels are already shown.
    void ShowUI(UIMode mode, Callback onShown);
    /// Hides the panels, then calls `onHidden`. Does nothing if they are already hidden.
    void HideUI(Callback onHidden);

    // Battle events

    void UpdateRound(int32_t round, int32_t maxRound) override;
    void ShowInput(Callback onShown) override { ShowUI(UIMode::Input, std::move(onShown)); }
    void HideUI() override { HideUI(Callback()); }
    void StartReadyCounter(Callback onEnd) override;
    void OnBallEffect(const BattleBallData& ball, Vector2 screenPos) override;
    void OnActionComboChange(int32_t combo) override;
    void OnBallPoolBuffAdd(const RuvoSkillData& skill) override;
    void ShowAttackQueue(const std::vector<BattleActionClipData>& queue,
                         const std::vector<std::vector<int32_t>>& joined, Callback onEnd) override;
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
    void ShowRivalLeft() override { rivalLeftNotice->SetActive(true); }
    void OnGameEnd() override;
    void ShowResult(const BattleResultData& result) override;

    // Panel events

    void OnClickBall(int32_t uid, Vector2 screenPos) override;
    void OnAddActionEnd() override { actionQ->PlayCombineAction(); }
    void OnCombineActionEnd() override;

    /// Shows or hides the battle log. Only available in developer builds.
    void ShowLogDetail(bool active);

    /// Used by the tutorial to point at balls.
    UIBallPoolInputPanel& UiBallPoolPanel() const { return *ballPoolPanel; }

private:
    /// The duration of the panels' slide animation, in seconds.
    static constexpr float Duration = 0.3f;

    void InitToggles();
    void InitBallPoolPanel();
    void InitFever();
    void InitQTE();
    void UpdateMonsterCount();
    /// Shows or hides the auto-play toggle. It stays hidden in duels and until the tutorial is
    /// finished.
    void ActiveToggleAuto(bool active);
    /// Places the buttons above the dock. If the dock is hidden, aligns them with the top of the
    /// action queue.
    void PlaceButtons(bool hasBalls);
    /// Notifies the camera of the screen area that isn't covered by panels.
    void UpdateCameraArea(bool hasBalls) const;
    void ShowBalls();
    /// Slides a panel up to its final position `rest`.
    void SlideIn(host::RectTransform& rect, float shownY) const;
    /// Slides out the empty dock.
    void SlideOutDock();
    void OnQTEValueChanged(float score);

    /// The dock or one of its panels. `rest` is its vertical position when shown.
    struct Panel {
        host::Ref<host::RectTransform> rect;
        float shownY;
    };
    std::vector<Panel> panels;
    host::Ref<MainGameMgr> mainMgr;
    UIMode currentMode = UIMode::Start;
    bool isShowing = false;
    Callback readyCounterEnd, OnActionAnimationEnd;
    host::Ref<BattleResultPopup> resultPopup;
    host::Ref<HUD> keepWaitingPopup;
#ifdef RUVO_DEVELOPER
    host::Ref<DebugLogDetail> logDetail;
#endif

    host::Part<CharacterGUI> charGUI{this, ""};
    host::Part<SelectTargetMgr> selectTargetMgr{this, ""};
    host::Part<GameStartAnimation> gameStartAnimation{this, "GameStartAnimation"};
    host::Part<BattleSettingGroupGUI> settingGroup{this, "SettingGroup"};
    host::Part<host::CanvasGroup> uiEnemyTeam{this, "EnemyTeam"};
    host::Part<host::Node> playerTeam{this, "PlayerTeam"};
    host::Part<host::Node> dock{this, "Dock"};
    host::Part<host::Node> rectRightBotGroup{this, "RightBottom"};
    host::Part<host::Toggle> tgSpeedUp{this, "RightBottom/tgSpeedUp"};
    host::Part<host::Toggle> tgAuto{this, "RightBottom/tgAuto"};
    host::Part<UIBallPoolInputPanel> ballPoolPanel{this, "BallPanel"};
    host::Part<UIBallPool> uiBallPool{this, "BallPoolUI"};
    host::Part<BattleUIActionQ> actionQ{this, "ActionQ"};
    host::Part<UIBattleQTEGroup> qteGroup{this, "QTEGroup"};
    host::Part<BattleUIReadyCounter> readyCounter{this, "ReadyCounter"};
    host::Part<host::Node> rivalLeftNotice{this, "RivalLeft"};
};

}  // namespace ruvo
