#pragma once

#include <functional>
#include <vector>

#include "battle/rules/flow/MainGameMgr.h"

/// Headless implementations of the battle's interfaces. They display nothing, and call their
/// callbacks immediately or on the next tick.
namespace ruvo {

/// A queue of callbacks for the next tick. If `insideTheCall` is true, it calls them immediately
/// instead.
class TickQueue {
public:
    explicit TickQueue(bool insideTheCall) : isImmediate(insideTheCall) {}

    void Add(Callback callback) {
        if (isImmediate) return callback();
        pending.push_back(std::move(callback));
    }
    /// Calls all queued callbacks. Returns false if there were none.
    bool Run() {
        due.clear();
        due.swap(pending);
        for (const Callback& callback : due) callback();
        return !due.empty();
    }

private:
    bool isImmediate;
    std::vector<Callback> pending, due;
};

class HeadlessStage : public BattleStage {
public:
    explicit HeadlessStage(TickQueue& ticks) : ticks(ticks) {}

    void Init(Battle&, int32_t) override {}
    void PlayGameStartClip(Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void PlayGameNormalClip() override {}
    void PlayGameEndClip(Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void PlayBanner(BattleBanner, Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void Play(BattleDisplayDetailData, Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void ShowReserveEntry(ZeqCharacter&) override {}
    void PlayDead(ZeqCharacter&) override {}
    void FadeOut(ZeqCharacter&, Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void Resurrect(ZeqCharacter&) override {}
    void PlayWin(ZeqCharacter&) override {}
    void OnGameEnd() override {}

private:
    TickQueue& ticks;
};

class HeadlessUI : public BattleUI {
public:
    explicit HeadlessUI(TickQueue& ticks) : ticks(ticks) {}

    void Init(MainGameMgr&) override {}
    void UpdateRound(int32_t, int32_t) override {}
    void OnCountingDown(float, float) override {}
    void ShowInput(Callback onShown) override { ticks.Add(std::move(onShown)); }
    void OnBallEffect(const BattleBallData&, Vector2) override {}
    void OnActionComboChange(int32_t) override {}
    void OnBallPoolBuffAdd(const RuvoSkillData&) override {}
    void StartReadyCounter(Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void ShowAttackQueue(const std::vector<BattleActionClipData>&,
                         const std::vector<std::vector<int32_t>>&, Callback onEnd) override {
        ticks.Add(std::move(onEnd));
    }
    void OnActionStart(int32_t) override {}
    void HideUI() override {}
    void QTEGroup_PlayShowAnim(int32_t, int32_t, int32_t, Callback onEnd) override {
        ticks.Add(std::move(onEnd));
    }
    void QTEGroup_ShowResult(QTEResult, int32_t, int32_t, Callback onEnd) override {
        ticks.Add(std::move(onEnd));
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
    void ShowRivalLeft() override {}
    void OnGameEnd() override {}
    void ShowResult(const BattleResultData&) override {}

private:
    TickQueue& ticks;
};

/// A player on auto play, with a connection that accepts all requests.
class HeadlessServices : public BattleServices {
public:
    bool Send(const BattleRequest&) override { return true; }
    bool BattleAuto() const override { return true; }
    void SetBattleAuto(bool) override {}
    bool ActiveBattleSpeedUp() const override { return false; }
    void SetActiveBattleSpeedUp(bool) override {}
    float RandomStartOffset() override { return 0.5f; }
    bool IsTutorialFinished() const override { return true; }
};

}  // namespace ruvo
