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

/// The battle's interface: "UILayer/BattleHUD". It switches its panels by mode, tells them what
/// happens in the battle, and passes on what the player taps.
class BattleUIDisplayMgr final : public UIHolder,
                                 public BattleInterface,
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
    /// Gives the field what belongs to the interface and follows the fight.
    void ConnectTo(Battlefield& field);
    void Init(MainGameMgr& battle) override;
    /// Makes the result ready for the creatures that fight, so that it need not be waited for.
    void PreloadBattleResultTeam(const RuvoList& team);

    void ChangeUIMode(UIMode mode);
    UIMode CurrentMode() const { return currentMode; }
    /// The callback runs when the panels stand. Does nothing while they are shown.
    void ShowUI(UIMode mode, Callback onShown);
    /// Does nothing while they are hidden.
    void HideUI(Callback onHidden);

    // What the battle tells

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

    void ShowWaiting() override;
    void AskToWaitOn(std::function<void(bool)> onAnswer) override;
    void StopAsking() override;
    void TellRivalLeft() override { rivalLeft->SetActive(true); }
    void OnGameEnd() override;
    void ShowResult(const BattleResultData& result) override;

    // What its panels tell

    void OnClickBall(int32_t uid, Vector2 screenPos) override;
    void OnAddActionEnd() override { actionQ->PlayCombineAction(); }
    void OnCombineActionEnd() override;

    /// The log of the battle, which only builds for developers have.
    void ShowLogDetail(bool active);

    /// For the tutorial, which points at balls.
    UIBallPoolInputPanel& UiBallPoolPanel() const { return *ballPoolPanel; }

private:
    /// How long the panels take to come and go.
    static constexpr float Duration = 0.3f;

    void InitToggles();
    void InitBallPoolPanel();
    void InitFever();
    void InitQTE();
    void UpdateMonsterCount();
    /// Shows the toggle for playing on auto, where the player may use it.
    void ActiveToggleAuto(bool active);
    /// The buttons stand above the dock and the fighters above them; without a dock, nobody fights
    /// where the order of actions begins.
    void PlaceButtons(bool hasBalls);
    /// The camera shows the fighters between the panels.
    void LeaveRoom(bool hasBalls) const;
    void ShowBalls();
    /// The dock comes up with all that lies on it and the buttons above, while the camera makes
    /// room.
    void SlideIn(host::RectTransform& rect, float rest) const;
    /// Empty, since the balls go at once.
    void SlideOutDock();
    void OnQTEValueChanged(float score);

    /// What lies on the dock, and how high it rests.
    struct Panel {
        host::Ref<host::RectTransform> rect;
        float rest;
    };
    std::vector<Panel> panels;
    host::Ref<MainGameMgr> mainMgr;
    UIMode currentMode = UIMode::Start;
    bool isShowing = false;
    Callback readyCounterEnd, OnActionAnimationEnd;
    host::Ref<BattleResultPopup> resultPopup;
    host::Ref<HUD> question;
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
    host::Part<host::Node> rivalLeft{this, "RivalLeft"};
};

}  // namespace ruvo
