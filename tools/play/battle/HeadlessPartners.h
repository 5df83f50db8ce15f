#pragma once

#include <functional>
#include <vector>

#include "battle/rules/flow/MainGameMgr.h"

/// Headless implementations of the battle's interfaces. They display nothing, and report the end of
/// each animation immediately or on the next tick.
namespace ruvo {

/// A queue of callbacks to invoke on the next tick. If `isImmediate` is true, callbacks are invoked
/// immediately instead.
class TickQueue {
public:
    explicit TickQueue(bool isImmediate) : isImmediate(isImmediate) {}

    void Enqueue(Callback callback) {
        if (isImmediate) return callback();
        pendingCallbacks.push_back(std::move(callback));
    }
    /// Invokes all queued callbacks. Returns false if there were none.
    bool RunDue() {
        dueCallbacks.clear();
        dueCallbacks.swap(pendingCallbacks);
        for (const Callback& callback : dueCallbacks) callback();
        return !dueCallbacks.empty();
    }

private:
    bool isImmediate;
    std::vector<Callback> pendingCallbacks, dueCallbacks;
};

class HeadlessStage : public BattleStage {
public:
    explicit HeadlessStage(TickQueue& tickQueue) : tickQueue(tickQueue) {}

    void Init(Battle&, int32_t) override {}
    void PlayGameStartClip(Callback onEnd) override { tickQueue.Enqueue(std::move(onEnd)); }
    void PlayGameNormalClip() override {}
    void PlayGameEndClip(Callback onEnd) override { tickQueue.Enqueue(std::move(onEnd)); }
    void PlayBanner(BattleBanner, Callback onEnd) override { tickQueue.Enqueue(std::move(onEnd)); }
    void Play(BattleDisplayDetailData, Callback onEnd) override {
        tickQueue.Enqueue(std::move(onEnd));
    }
    void PlayEntrance(ZeqCharacter&) override {}
    void PlayDead(ZeqCharacter&) override {}
    void FadeOut(ZeqCharacter&, Callback onEnd) override { tickQueue.Enqueue(std::move(onEnd)); }
    void Resurrect(ZeqCharacter&) override {}
    void PlayWinAnimation(ZeqCharacter&) override {}
    void OnGameEnd() override {}

private:
    TickQueue& tickQueue;
};

class HeadlessUI : public BattleUI {
public:
    explicit HeadlessUI(TickQueue& tickQueue) : tickQueue(tickQueue) {}

    void Init(MainGameMgr&) override {}
    void UpdateRound(int32_t, int32_t) override {}
    void OnCountingDown(float, float) override {}
    void ShowInputPanel(Callback onShown) override { tickQueue.Enqueue(std::move(onShown)); }
    void OnBallEffect(const BattleBallData&, Vector2) override {}
    void OnActionComboChange(int32_t) override {}
    void OnBallPoolBuffAdd(const RuvoSkillData&) override {}
    void StartReadyCounter(Callback onEnd) override { tickQueue.Enqueue(std::move(onEnd)); }
    void ShowAttackQueue(const std::vector<BattleActionClipData>&,
                         const std::vector<std::vector<int32_t>>&, Callback onEnd) override {
        tickQueue.Enqueue(std::move(onEnd));
    }
    void OnActionStart(int32_t) override {}
    void HideUI() override {}
    void QTEGroup_PlayShowAnim(int32_t, int32_t, int32_t, Callback onEnd) override {
        tickQueue.Enqueue(std::move(onEnd));
    }
    void QTEGroup_ShowResult(QTEResult, int32_t, int32_t, Callback onEnd) override {
        tickQueue.Enqueue(std::move(onEnd));
    }
    void QTEGroup_Hide() override {}
    void InitStateDisplay(ZeqCharacter&, float) override {}
    void ShowAllCharState() override {}
    void ChangeHpBarValue(ZeqCharacter&) override {}
    void RemoveCharState(ZeqCharacter&) override {}
    void UpdateSelectTarget(ZeqCharacter*) override {}
    void ShowWaitingPopup() override {}
    void ShowKeepWaitingConfirmation(std::function<void(bool)>) override {}
    void CloseWaitingPopups() override {}
    void ShowOpponentLeftNotice() override {}
    void OnGameEnd() override {}
    void ShowResult(const BattleResultData&) override {}

private:
    TickQueue& tickQueue;
};

/// The battle services for a player in auto-play mode. Requests to the server are discarded.
class HeadlessServices : public BattleServices {
public:
    bool Send(const BattleRequest&) override { return true; }
    bool BattleAuto() const override { return true; }
    void SetAutoBattle(bool) override {}
    bool ActiveBattleSpeedUp() const override { return false; }
    void SetBattleSpeedUp(bool) override {}
    float GetRandomCommandDelay() override { return 0.5f; }
    bool IsTutorialFinished() const override { return true; }
};

}  // namespace ruvo
