#pragma once

#include <vector>

#include "base/DateTime.h"
#include "definitions/rows/Social.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class Player;

/// A singleton that manages the new-player tutorial. The current step is stored on the server.
class TutorialMgr : public AbstractTutorialMgr {
public:
    /// Tutorial steps outside the regular sequence.
    enum class SpecialDataSet : int32_t { none = -1, ResumeDungeon = 0, TapOn = 1 };
    /// The IDs of steps with special rules.
    enum SpecialCheckPoint : int32_t {
        StartBattle = 8,
        BattleStartTapBall = 13,
        BattleSelectIntro = 17,
        BattleTapPause = 19,
        BattleFillFever = 23,
        BattleFightNow = 24,
        BattleClickFeverBall = 25,
        FinishBattleIntro = 26,
        FinishBattleResult = 27,
        introduceHatch = 28,
        EnterHatchery = 29,
        DragEgg = 31,
        IntroHatchTimeSkip = 34,
        ClickEgg = 35,
        SkipHatchTime = 36,
        GetEgg = 37,
        FinishGetEgg = 38
    };
    /// The hatching time displayed for the tutorial egg.
    static constexpr TimeSpan GetHatchEggTime{2 * 3600 * TimeSpan::ticksPerSecond};

    /// Initialises the tutorial after each login, or immediately if a player is already signed in.
    TutorialMgr();
    void InitTutorial(const Player& player);

    bool IsFinish() const override;
    /// Returns true until the player hatches the tutorial egg, which has its own hatching time.
    bool IsBeforeFirstHatching() const { return !IsFinish() && currentStep <= FinishGetEgg; }
    const TutorialData& GetCurrentTutorialData() const override;
    void NextStep() override;
    /// Shows the current step unless the tutorial is paused. If the step belongs to a battle that
    /// hasn't loaded yet, pauses the tutorial instead.
    void ShowCurrentTutorialUi() override;
    std::string_view GetLanguageKey() const override { return "tutorial/text/"; }

    void PauseTutorial();
    /// Resumes the tutorial if `step` is the current step.
    void ResumeTutorial(int32_t step);
    bool IsPause() const { return isPauseTutorial; }
    /// If paused, goes back to the most recent step whose target currently exists. Called when the
    /// action required by the current step fails.
    void RetryStep();
    /// Continues the tutorial after the tutorial battle.
    void OnBattleResult();
    /// Jumps to the given step without reporting it to the server. Shows the step unless paused.
    void PushSpecificUi(int32_t step);
    /// Shows a step outside the regular sequence until the player completes it.
    void PushSpecialUi(SpecialDataSet type);
    /// Hides the step shown by `PushSpecialUi`, if any.
    void EndSpecialUi();
    /// Sets the data for the steps outside the regular sequence, indexed by `SpecialDataSet`.
    void SetSpecialHandleData(std::vector<TutorialData> rows) {
        specialHandleData = std::move(rows);
    }

    /// Sets whether to skip the entire tutorial. Takes effect at the next login.
    void SetSkipTutorial(bool value) { skipTutorial = value; }

    Event<int32_t> OnStepChanged;
    Event<> OnTutorialEnd;

private:
    /// Changes the current step and reports it to the server. Shows the step or pauses there.
    void GoToStep(int32_t step);

    bool skipTutorial = false;
    bool isPauseTutorial = false;
    SpecialDataSet currentSpecialHandle = SpecialDataSet::none;
    std::vector<TutorialData> specialHandleData;
    Subscription signInSubscription;
};

}  // namespace ruvo
