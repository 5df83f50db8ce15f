#pragma once

#include <functional>
#include <vector>

#include "battle/rules/flow/MainGameMgr.h"

/// Partners of a battle that show nothing and are done at once or on the next tick.
namespace ruvo {

/// Keeps what is to be called on the next tick.
class Ticks {
public:
    explicit Ticks(bool insideTheCall) : insideTheCall(insideTheCall) {}

    void Add(Callback callback) {
        if (insideTheCall) return callback();
        waiting.push_back(std::move(callback));
    }
    /// False when nothing waited.
    bool Run() {
        due.clear();
        due.swap(waiting);
        for (const Callback& callback : due) callback();
        return !due.empty();
    }

private:
    bool insideTheCall;
    std::vector<Callback> waiting, due;
};

class HeadlessStage : public BattleStage {
public:
    explicit HeadlessStage(Ticks& ticks) : ticks(ticks) {}

    void Init(Battle&, int32_t) override {}
    void PlayGameStartClip(Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void PlayGameNormalClip() override {}
    void PlayGameEndClip(Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void PlayBanner(BattleBanner, Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void Play(BattleDisplayDetailData, Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void Fill(ZeqCharacter&) override {}
    void PlayDead(ZeqCharacter&) override {}
    void Destroy(ZeqCharacter&, Callback onEnd) override { ticks.Add(std::move(onEnd)); }
    void Resurrect(ZeqCharacter&) override {}
    void PlayWin(ZeqCharacter&) override {}
    void OnGameEnd() override {}

private:
    Ticks& ticks;
};

class HeadlessInterface : public BattleInterface {
public:
    explicit HeadlessInterface(Ticks& ticks) : ticks(ticks) {}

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
    void ShowWaiting() override {}
    void AskToWaitOn(std::function<void(bool)>) override {}
    void StopAsking() override {}
    void TellRivalLeft() override {}
    void OnGameEnd() override {}
    void ShowResult(const BattleResultData&) override {}

private:
    Ticks& ticks;
};

/// A device on auto play whose connection takes everything.
class HeadlessOutside : public BattleOutside {
public:
    bool Send(const BattleRequest&) override { return true; }
    bool BattleAuto() const override { return true; }
    void SetBattleAuto(bool) override {}
    bool ActiveBattleSpeedUp() const override { return false; }
    void SetActiveBattleSpeedUp(bool) override {}
    float DrawStartOffset() override { return 0.5f; }
    bool IsTutorialFinished() const override { return true; }
};

}  // namespace ruvo
