#pragma once

namespace ruvo {

/// Whoever needs a countdown.
class IBattleTimer {
public:
    virtual ~IBattleTimer() = default;
    /// In seconds.
    virtual float GetCountDownTime() = 0;
    virtual void OnTimeEnd() = 0;
};

/// Whoever shows one.
class IBattleTimerDisplay {
public:
    virtual ~IBattleTimerDisplay() = default;
    virtual void OnCountingDown(float current, float max) = 0;
};

/// The countdown of a battle. It stands still until it is started.
class BattleTimer {
public:
    void SetHandlerMgr(IBattleTimer* value) { handler = value; }
    void SetHandlerUI(IBattleTimerDisplay* value) { uiHandler = value; }

    /// Sets the full time without starting.
    void ResetTimer();
    /// Goes on with the time that is left, or with the full time. A countdown without any time ends
    /// at once.
    void CountDownStart();
    void SkipTime();
    void PauseCountDown(bool pause) { isPause = pause; }
    void OnGameEnd() { isPause = true; }
    void Update(float deltaTime);

    float TotalTime() const { return totalTime; }
    float TimeLeft() const { return countDown; }

private:
    void StopCountDown();
    void Show();

    float totalTime = 0, countDown = 0;
    IBattleTimer* handler = nullptr;
    IBattleTimerDisplay* uiHandler = nullptr;
    bool isPause = true;
};

}  // namespace ruvo
