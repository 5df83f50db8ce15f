#pragma once

#include <vector>

#include "base/DateTime.h"
#include "definitions/rows/Social.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class Player;

/// Leads new players through the game. The server remembers the step. Exists once.
class TutorialMgr : public AbstractTutorialMgr {
public:
    /// Rows outside the sequence.
    enum class SpecialDataSet : int32_t { none = -1, ResumeDungeon = 0, TapOn = 1 };
    /// Steps with rules of their own.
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
    /// How long the tutorial's egg seems to take.
    static constexpr TimeSpan GetHatchEggTime{2 * 3600 * TimeSpan::ticksPerSecond};

    /// From now on every login sets the step.
    TutorialMgr();
    void InitTutorial(const Player& player);

    bool IsFinish() const override;
    /// The first egg's time is the tutorial's own. Later ones take theirs, however long the
    /// tutorial goes on.
    bool IsBeforeFirstHatching() const { return !IsFinish() && currentStep <= FinishGetEgg; }
    const TutorialData& GetCurrentTutorialData() const override;
    void NextStep() override;
    /// What belongs to the battle waits for it.
    void ShowCurrentTutorialUi() override;
    std::string_view GetLanguageKey() const override { return "tutorial/text/"; }

    void PauseTutorial();
    /// Only when the tutorial is at this very step.
    void ResumeTutorial(int32_t step);
    bool IsPause() const { return isPauseTutorial; }
    /// The server has refused what the tutorial waits for: the last step that can be done again,
    /// where the player is now, comes again.
    void RepeatStep();
    /// The battle is over, and its result is shown.
    void OnBattleResult();
    /// Jumps to a step that the interface has reached by itself.
    void PushSpecificUi(int32_t step);
    /// Shows a row outside the sequence until the player has done what it asks for.
    void PushSpecialUi(SpecialDataSet idx);
    /// Does nothing when none is shown.
    void EndSpecialUi();
    void SetSpecialHandleData(std::vector<TutorialData> rows) {
        specialHandleData = std::move(rows);
    }

    /// From the next login on the tutorial counts as finished, or no longer does.
    void SetSkipTutorial(bool value) { skipTutorial = value; }

    Event<int32_t> OnStepChanged;
    Event<> OnTutorialEnd;

private:
    /// Stores the step, tells the server, and shows what it is about.
    void GoTo(int32_t step);

    bool skipTutorial = false;
    bool isPauseTutorial = false;
    SpecialDataSet currentSpecialHandle = SpecialDataSet::none;
    std::vector<TutorialData> specialHandleData;
    Subscription signedIn;
};

}  // namespace ruvo
