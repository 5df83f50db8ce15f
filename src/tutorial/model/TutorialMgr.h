#pragma once

#include <vector>

#include "base/DateTime.h"
#include "definitions/rows/Social.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class Player;

/// The tutorial for new players. The server stores the current step. A singleton.
class TutorialMgr : public AbstractTutorialMgr {
public:
    /// Steps outside the regular sequence.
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
    /// The hatching time displayed for the tutorial's egg.
    static constexpr TimeSpan GetHatchEggTime{2 * 3600 * TimeSpan::ticksPerSecond};

    /// Initialises the tutorial immediately if a player is signed in, and again at every login.
    TutorialMgr();
    void InitTutorial(const Player& player);

    bool IsFinish() const override;
    /// Returns whether the tutorial's egg hasn't hatched yet. Only this egg has a special hatching
    /// time.
    bool IsBeforeFirstHatching() const { return !IsFinish() && currentStep <= FinishGetEgg; }
    const TutorialData& GetCurrentTutorialData() const override;
    void NextStep() override;
    /// Shows the current step. If it belongs to a battle that isn't open yet, pauses the tutorial.
    void ShowCurrentTutorialUi() override;
    std::string_view GetLanguageKey() const override { return "tutorial/text/"; }

    void PauseTutorial();
    /// Resumes the tutorial if `step` is the current one.
    void ResumeTutorial(int32_t step);
    bool IsPause() const { return isPauseTutorial; }
    /// Returns to the last step whose target currently exists. Called if the action that the
    /// tutorial is waiting for has failed.
    void RepeatStep();
    /// Called when the battle has ended and its result is shown.
    void OnBattleResult();
    /// Jumps to a step and shows it, without reporting it to the server.
    void PushSpecificUi(int32_t step);
    /// Shows a step from outside the regular sequence. It stays visible until the player has
    /// completed it.
    void PushSpecialUi(SpecialDataSet idx);
    /// Hides the step that `PushSpecialUi` is showing, if any.
    void EndSpecialUi();
    void SetSpecialHandleData(std::vector<TutorialData> rows) {
        specialHandleData = std::move(rows);
    }

    /// Sets whether to skip the whole tutorial, starting with the next login.
    void SetSkipTutorial(bool value) { skipTutorial = value; }

    Event<int32_t> OnStepChanged;
    Event<> OnTutorialEnd;

private:
    /// Sets the step, reports it to the server, and shows it.
    void GoToStep(int32_t step);

    bool skipTutorial = false;
    bool isPauseTutorial = false;
    SpecialDataSet currentSpecialHandle = SpecialDataSet::none;
    std::vector<TutorialData> specialHandleData;
    Subscription signInSubscription;
};

}  // namespace ruvo
