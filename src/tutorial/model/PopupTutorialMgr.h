#pragma once

#include <vector>

#include "definitions/rows/Social.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// Teaches single features when the player first meets them. Exists once.
class PopupTutorialMgr : public AbstractTutorialMgr {
public:
    enum class PopupTutorialType : int32_t {
        none = 0,
        UseLpPotion = 1,
        CoupleTutorial = 2,
        RerollTutorail = 3
    };

    /// From now on every login begins afresh.
    PopupTutorialMgr();

    /// Whether there is nothing left to teach, which is also so when there are no steps or nothing
    /// shows them.
    bool IsFinish(PopupTutorialType type) const;
    /// Teaches it from its first step on, unless that has been done.
    void Teach(PopupTutorialType type);
    void StartTutorial(PopupTutorialType type);
    /// Some things have to wait until the player has learnt all that belongs together.
    bool IsStartingTutorial() const { return startingTutorial; }
    void ShowCurrentTutorialUi(PopupTutorialType type);
    /// The player has everything back. What is unfinished begins anew when it is met again.
    void BreakOff();

    /// Of the steps at hand.
    bool IsFinish() const override;
    const TutorialData& GetCurrentTutorialData() const override;
    void NextStep() override;
    void ShowCurrentTutorialUi() override;
    std::string_view GetLanguageKey() const override { return "popuptutorial/text/"; }
    void OnTargetLost() override { BreakOff(); }

private:
    void RefreshDataSet(PopupTutorialType type);
    /// Remembers that the last step is done.
    void HandleStepChanged();

    PopupTutorialType currentTutorialType = PopupTutorialType::none;
    std::vector<TutorialData> dataSet;
    bool startingTutorial = false;
    Subscription signedIn;
};

/// Whether the player is being taught anything now, and should not be called away.
bool IsInTutorial();

}  // namespace ruvo
