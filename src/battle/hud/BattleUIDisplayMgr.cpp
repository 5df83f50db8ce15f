#include "battle/hud/BattleUIDisplayMgr.h"

#include <algorithm>

#include "battle/hud/BattleSettingPopup.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/device/Screen.h"
#include "host/ui/Tweens.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void BattleUIDisplayMgr::OnCreated() {
    UIHolder::OnCreated();
    actionQ->SetHandler(this);
    ballPoolPanel->SetListener(this);
    for (const host::Node* const node :
         {&*bottomBar, &ballPoolPanel->GetNode(), &uiBallPool->GetNode()}) {
        auto* const rect = host::RectTransform::Of(node);
        panels.push_back({rect, rect->AnchoredPosition().y});
    }
    bottomBar->SetActive(false);
    readyCounter->OnEndAnimation = [this] {
        ActiveToggleAuto(false);
        if (const Callback callback = readyCounterEnd) callback();
    };
}

void BattleUIDisplayMgr::ConnectBattlefield(Battlefield& battlefield) {
    battlefield.SetBanner(&*gameStartAnimation);
    battlefield.DisplayPlaybackMgr().SetCharacterGui(&*characterGui);
}

void BattleUIDisplayMgr::Init(MainGameMgr& battle) {
    gameMgr = &battle;
    characterGui->Init(battle);
    selectTargetMgr->Init(battle);
    InitToggles();
    InitBallPoolPanel();
    settingGroup->SetActiveBtn(true);
    InitFever();
    InitQTE();
}

void BattleUIDisplayMgr::InitToggles() {
    // Sets the initial values before subscribing, so that they aren't treated as player input.
    tgSpeedUp->SetIsOn(gameMgr->GetServices().ActiveBattleSpeedUp());
    Listen(tgSpeedUp->ValueChanged, [this](bool isOn) { gameMgr->TriggerSpeedUp(isOn); });
    tgAuto->SetIsOn(gameMgr->IsAutoBattle());
    Listen(tgAuto->ValueChanged, [this](bool isOn) { gameMgr->TriggerAuto(isOn); });
    ActiveToggleAuto(true);
}

void BattleUIDisplayMgr::InitBallPoolPanel() {
    Listen(gameMgr->GetBattle().ballPoolMgr.OnBallChanged,
           [this](BallPoolMgr::BallChangeType type, const BattleBalls& balls) {
               using enum BallPoolMgr::BallChangeType;
               if (type == add) ballPoolPanel->SpawnBall(balls);
               if (type == remove) ballPoolPanel->RemoveCurrentBall(balls);
               if (type == change) ballPoolPanel->ChangeCurrentBall(balls);
           });
    auto& record = gameMgr->GetBattle().ballRecordMgr;
    Listen(record.OnRecordChanged,
           [this](int32_t idx, int32_t ballId) { uiBallPool->UiRecord().AddBall(idx, ballId); });
    Listen(record.OnRecordClear, [this] { uiBallPool->UiRecord().ClearCommand(); });
    Listen(record.OnMaxRecordChange,
           [this](int32_t count) { uiBallPool->OnMaxRecordChange(count); });
    ChangeUIMode(UIMode::Start);
}

void BattleUIDisplayMgr::InitFever() {
    BattleFeverMgr& feverMgr = gameMgr->GetBattle().feverMgr;
    const auto show = [this](BattleFeverMgr::FeverState state, float value) {
        uiBallPool->ActiveFever(state == BattleFeverMgr::FeverState::Active);
        uiBallPool->OnFeverUpdate(value);
    };
    Listen(feverMgr.OnFeverValueChanged, show);
    show(feverMgr.State(), feverMgr.FeverValue());
}

void BattleUIDisplayMgr::InitQTE() {
    qteGroup->GetNode().SetActive(false);
    Listen(gameMgr->BattleQTEManager().OnQTEValueChanged,
           [this](int32_t score) { OnQTEValueChanged(static_cast<float>(score)); });
}

void BattleUIDisplayMgr::OnQTEValueChanged(float score) {
    const BattleQTEBaseHandler& qteHandler = *gameMgr->BattleQTEManager().GetCurrentHandler();
    uiBallPool->OnQTEUpdate(score, static_cast<float>(qteHandler.MeetRequirementScore()));
    uiBallPool->UiQTERequirement().RefreshProgress(qteHandler);
    ballPoolPanel->RefreshHint(qteHandler.GetNextRequirementBall());
}

// UI modes

void BattleUIDisplayMgr::ChangeUIMode(UIMode mode) {
    currentMode = mode;
    const bool areBallsVisible = mode == UIMode::Input || mode == UIMode::QTE;
    if (areBallsVisible) {
        bottomBar->SetActive(true);
        for (const auto& [rect, shownY] : panels) SlideIn(*rect, shownY);
    } else {
        ballPoolPanel->HideUI();
        uiBallPool->HideUI();
        if (bottomBar->IsActive()) SlideOutBottomBar();
    }
    actionQ->GetNode().SetActive(mode == UIMode::Attack);
    UpdateButtonPosition(areBallsVisible);
    // After a QTE, the camera may still show the winner's skill.
    auto* const cameraMgr = CameraMotionMgr::TryGetInstance();
    if (cameraMgr && areBallsVisible) cameraMgr->ReturnToNormalClip();
    switch (mode) {
        case UIMode::Input:
            // A QTE may have defeated or revived creatures.
            UpdateMonsterCount();
            ShowBalls();
            uiBallPool->ChangeDisplay(UIBallPool::DisplayType::Fever);
            ballPoolPanel->ActiveFeverBall(true);
            ballPoolPanel->RefreshFeverBall();
            uiBallPool->ShowUI();
            break;
        case UIMode::QTE: {
            const BattleQTEMgr& qteMgr = gameMgr->BattleQTEManager();
            const BattleQTEBaseHandler& count = *qteMgr.GetCurrentHandler();
            ShowBalls();
            ballPoolPanel->RefreshHint(count.GetNextRequirementBall());
            ballPoolPanel->ActiveFeverBall(false);
            uiBallPool->ChangeDisplay(UIBallPool::DisplayType::QTE);
            uiBallPool->ShowUI();
            uiBallPool->ShowQTECondition(qteMgr.CurrentBattleQTEID());
            uiBallPool->OnQTEUpdate(0, static_cast<float>(count.MeetRequirementScore()));
            break;
        }
        case UIMode::Attack:
            actionQ->Reset();
            break;
        case UIMode::GameEnd:
            rectRightBotGroup->SetActive(false);
            isShowing = false;
            readyCounter->Hide();
            opponentLeftNotice->SetActive(false);
            settingGroup->GetNode().SetActive(false);
            break;
        case UIMode::Start:
        case UIMode::PVP:
        case UIMode::RoundEnd:
            break;
    }
}

void BattleUIDisplayMgr::UpdateButtonPosition(bool areBallsVisible) {
    using host::RectTransform;
    RectTransform& buttons = *RectTransform::Of(&*rectRightBotGroup);
    constexpr float gap = 20;
    const float height = buttons.Height();
    const float top =
        buttons.Parent()->Height() + RectTransform::Of(&actionQ->GetNode())->OffsetMax().y;
    // The position just above the bottom bar, once the bar has slid in.
    const float aboveBottomBar =
        panels.front().shownY + RectTransform::Of(&*bottomBar)->Height() / 2 + gap;
    host::StopTweens(buttons);
    buttons.SetSpan(1, areBallsVisible ? aboveBottomBar : top - height, height);
    UpdateCameraSafeArea(areBallsVisible);
    if (areBallsVisible) SlideIn(buttons, buttons.AnchoredPosition().y);
}

void BattleUIDisplayMgr::UpdateCameraSafeArea(bool areBallsVisible) const {
    auto* const cameraMgr = CameraMotionMgr::TryGetInstance();
    if (!cameraMgr) return;
    const auto getNormalizedBounds = [](const host::Node& node) {
        const auto& rect = *host::RectTransform::Of(&node);
        const Vector2 screen = Service<host::Screen>().Size();
        const auto toNormalized = [&](Vector2 corner) {
            return rect.LocalToScreen(corner) / screen * 2.0f - 1.0f;
        };
        return Rect{toNormalized(rect.GetRect().min), toNormalized(rect.GetRect().max)};
    };
    const Rect buttons = getNormalizedBounds(*rectRightBotGroup),
               order = getNormalizedBounds(actionQ->GetNode());
    const bool isQueueVisible = actionQ->GetNode().IsActive();
    const Rect clear{
        {isQueueVisible ? order.max.x : -1,
         areBallsVisible ? buttons.max.y : getNormalizedBounds(*playerStatusGroup).max.y},
        {1,
         areBallsVisible ? getNormalizedBounds(enemyStatusGroup->GetNode()).min.y : buttons.min.y}};
    constexpr float margin = 0.03f;
    cameraMgr->clear = {clear.min + margin, clear.max - margin};
}

void BattleUIDisplayMgr::SlideIn(host::RectTransform& rect, float shownY) const {
    const float height = host::RectTransform::Of(&*bottomBar)->Height();
    host::StopTweens(rect);
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, shownY - height});
    host::Play(host::MoveY(rect, shownY, Duration));
}

void BattleUIDisplayMgr::SlideOutBottomBar() {
    const auto& [rect, shownY] = panels.front();
    host::StopTweens(*rect);
    host::Play(host::MoveY(*rect, shownY - rect->Height(), Duration).Then([this] {
        bottomBar->SetActive(false);
    }));
}

void BattleUIDisplayMgr::ShowBalls() {
    ballPoolPanel->ShowUI();
    ballPoolPanel->SpawnBall(gameMgr->GetBattle().ballPoolMgr.GetCurrentBallsList());
}

void BattleUIDisplayMgr::ShowUI(UIMode mode, Callback onShown) {
    if (std::exchange(isShowing, true)) return;
    ActiveToggleAuto(true);
    if (onShown) host::Play(host::Pause(*this, Duration).Then(std::move(onShown)));
    ChangeUIMode(mode);
}

void BattleUIDisplayMgr::HideUI(Callback onHidden) {
    if (!std::exchange(isShowing, false)) return;
    uiBallPool->OnTimeUpdate(0, 1);
    ActiveToggleAuto(true);
    if (onHidden) host::Play(host::Pause(*this, Duration).Then(std::move(onHidden)));
    ChangeUIMode(UIMode::RoundEnd);
}

void BattleUIDisplayMgr::ActiveToggleAuto(bool active) {
    tgAuto->GetNode().SetActive(active && gameMgr->GetServices().IsTutorialFinished() &&
                                !gameMgr->GetBattle().IsRealTime());
}

// Rounds

void BattleUIDisplayMgr::UpdateRound(int32_t round, int32_t maxRound) {
    settingGroup->ChangeCurrentRound(round);
    settingGroup->ChangeMaxRound(maxRound);
    UpdateMonsterCount();
}

void BattleUIDisplayMgr::UpdateMonsterCount() {
    const auto enemies = gameMgr->GetBattle().enemyTeam.GetBothCharacters();
    settingGroup->ChangeMonsterCount(
        static_cast<int32_t>(std::ranges::count_if(enemies, std::not_fn(&ZeqCharacter::IsDead))));
}

void BattleUIDisplayMgr::StartReadyCounter(Callback onEnd) {
    readyCounterEnd = std::move(onEnd);
    readyCounter->ActiveBG(false);
    readyCounter->Show();
}

void BattleUIDisplayMgr::OnClickBall(int32_t ballUid, Vector2 screenPos) {
    gameMgr->OnReceiveBallInput(ballUid, screenPos);
}

void BattleUIDisplayMgr::OnBallEffect(const BattleBallData& ball, Vector2 screenPos) {
    uiBallPool->OnBallEffect(screenPos, ball.ballId);
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::DefaultClickID);
}

void BattleUIDisplayMgr::OnActionComboChange(int32_t combo) {
    uiBallPool->OnComboChange(combo);
}

void BattleUIDisplayMgr::OnBallPoolBuffAdd(const RuvoSkillData& skill) {
    uiBallPool->OnBuffAdded(skill.id);
}

void BattleUIDisplayMgr::OnCountingDown(float current, float max) {
    uiBallPool->OnTimeUpdate(current, max);
}

void BattleUIDisplayMgr::ShowAttackQueue(const std::vector<BattleActionClipData>& queue,
                                         const std::vector<std::vector<int32_t>>& mergeGroups,
                                         Callback onEnd) {
    ChangeUIMode(UIMode::Attack);
    OnActionAnimationEnd = std::move(onEnd);
    actionQ->CacheData(queue, mergeGroups);
    actionQ->PlayAddAction();
}

void BattleUIDisplayMgr::OnCombineActionEnd() {
    if (const Callback callback = OnActionAnimationEnd) callback();
}

void BattleUIDisplayMgr::OnActionStart(int32_t group) {
    actionQ->HighlightActions(
        gameMgr->BattleActionManager().GetActionGroupList().at(static_cast<std::size_t>(group)));
}

// QTEs

void BattleUIDisplayMgr::QTEGroup_PlayShowAnim(int32_t qteId, int32_t playerPetId,
                                               int32_t enemyPetId, Callback onEnd) {
    enemyStatusGroup->SetAlpha(0);
    qteGroup->GetNode().SetActive(true);
    qteGroup->BlockRaycast(true);
    qteGroup->SetCallback([this, onEnd = std::move(onEnd)] {
        qteGroup->BlockRaycast(false);
        ShowUI(UIMode::QTE, onEnd);
    });
    qteGroup->SetData(gameMgr->GetBattle().data.GetBattleQTEData()[qteId], playerPetId, enemyPetId);
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::QTE_Start);
}

void BattleUIDisplayMgr::QTEGroup_ShowResult(QTEResult result, int32_t resultId, int32_t skillId,
                                             Callback onEnd) {
    qteGroup->SetCallback([this, onEnd = std::move(onEnd)] {
        // The winner's skill is played next, and may change the enemies' HP.
        enemyStatusGroup->SetAlpha(1);
        if (onEnd) onEnd();
    });
    qteGroup->SetResult(result, resultId, skillId);
}

void BattleUIDisplayMgr::QTEGroup_Hide() {
    ShowLogDetail(false);
    enemyStatusGroup->SetAlpha(1);
    qteGroup->Hide();
}

void BattleUIDisplayMgr::ShowLogDetail([[maybe_unused]] bool active) {
#ifdef RUVO_DEVELOPER
    if (active && !logDetail) {
        logDetail = host::CreateFromTemplate("Prefab/Developer/DebugLogDetail", &GetNode())
                        .Get<DebugLogDetail>();
    }
    if (!logDetail) return;
    logDetail->GetNode().SetActive(active);
    active ? logDetail->Show() : logDetail->Clear();
#endif
}

// Status displays

void BattleUIDisplayMgr::InitStateDisplay(ZeqCharacter& character, float hp) {
    characterGui->InitStateDisplay(character, hp);
}

void BattleUIDisplayMgr::ShowAllCharState() {
    characterGui->ShowAllCharState(true);
    characterGui->SetActiveAllCharState();
}

void BattleUIDisplayMgr::ChangeHpBarValue(ZeqCharacter& character) {
    characterGui->ChangeHpBarValue(character);
}

void BattleUIDisplayMgr::RemoveCharState(ZeqCharacter& character) {
    characterGui->RemoveCharState(character);
}

void BattleUIDisplayMgr::UpdateSelectTarget(ZeqCharacter* character) {
    characterGui->UpdateSelectTarget(character);
    selectTargetMgr->UpdateSelectTarget(character);
}

// Waiting for the rival

void BattleUIDisplayMgr::ShowWaitingPopup() {
    HUDController::createLoadingHUD();
}

void BattleUIDisplayMgr::ShowKeepWaitingConfirmation(std::function<void(bool)> onAnswer) {
    CloseWaitingPopups();
    keepWaitingPopup = ShowConfirmation(
        *this, "battle/waiting/title", LanguageMgr::getText("battle/waiting/text"),
        [onAnswer] { onAnswer(true); }, [onAnswer] { onAnswer(false); });
}

void BattleUIDisplayMgr::CloseWaitingPopups() {
    HUDController::DismissLoadingHUD();
    if (const host::Ref<HUD> popup = std::exchange(keepWaitingPopup, nullptr)) popup->Dismiss();
}

// End of the battle

void BattleUIDisplayMgr::OnGameEnd() {
    CloseWaitingPopups();
    HUDController::Instance().DismissHUD<BattleSettingPopup>();
    ChangeUIMode(UIMode::GameEnd);
    // The player may have left during a QTE, or while it was announced.
    qteGroup->SetCallback({});
    QTEGroup_Hide();
    characterGui->OnGameEnd();
}

void BattleUIDisplayMgr::PreloadBattleResultTeam(const RuvoList& team) {
    resultPopup = dynamic_cast<BattleResultPopup*>(
        HUDController::createHUD("", "", "BattleResultPopup", HUD::HUDType::kCustom));
    if (!resultPopup) return;
    resultPopup->PreloadAssets(team);
    resultPopup->GetNode().SetActive(false);
}

void BattleUIDisplayMgr::ShowResult(const BattleResultData& result) {
    if (!resultPopup) return;
    gameStartAnimation->GetNode().SetActive(false);
    resultPopup->setData({{BattleResultPopup::kResultData, result}});
    resultPopup->push(true);
    Listen(resultPopup->OnStepShown, [this] { gameMgr->GetServices().OnResultShown(); });
    resultPopup->Init();
}

}  // namespace ruvo
