#pragma once

namespace ruvo {

/// The delegate of a `BattleTimer`. Provides the duration and handles the end of the countdown.
class IBattleTimer {
public:
    virtual ~IBattleTimer() = default;
    /// Returns the countdown's duration in seconds.
    virtual float GetCountDownTime() = 0;
    virtual void OnTimeEnd() = 0;
};

class IBattleTimerDisplay {
public:
    virtual ~IBattleTimerDisplay() = default;
    virtual void OnCountingDown(float current, float max) = 0;
};

/// A countdown timer. Initially paused.
class BattleTimer {
public:
    void SetHandlerMgr(IBattleTimer* value) { handler = value; }
    void SetDisplay(IBattleTimerDisplay* value) { uiHandler = value; }

    /// Resets the remaining time to the full duration without pausing or resuming the countdown.
    void ResetTimer();
    /// Resumes the countdown, or restarts it if no time is left. If the duration is 0, the
    /// countdown ends immediately.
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
