#pragma once

#include <vector>

#include "definitions/rows/Social.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// A singleton that manages lessons, which are short tutorials that start when the player first
/// uses a feature.
class PopupTutorialMgr : public AbstractTutorialMgr {
public:
    enum class PopupTutorialType : int32_t {
        none = 0,
        UseLpPotion = 1,
        CoupleTutorial = 2,
        RerollTutorail = 3
    };

    /// Subscribes to the sign-in event so that each login aborts the current lesson.
    PopupTutorialMgr();

    /// Returns true if the player has finished the given lesson. Also returns true if the lesson
    /// has no steps, or if no UI is listening for `OnShowStep`.
    bool IsFinish(PopupTutorialType type) const;
    /// Starts a lesson at its first step. Does nothing if the lesson is already finished.
    void StartLesson(PopupTutorialType type);
    /// Marks a lesson as active before its first step is shown. Does nothing if the lesson is
    /// already finished.
    void StartTutorial(PopupTutorialType type);
    /// Returns true if a lesson is active. Remains true between two consecutive lessons.
    bool IsStartingTutorial() const { return startingTutorial; }
    void ShowCurrentTutorialUi(PopupTutorialType type);
    /// Aborts the current lesson and enables all controls. The next call to `StartLesson` restarts
    /// the lesson from the beginning.
    void AbortLesson();

    /// Returns true if no lesson is running.
    bool IsFinish() const override;
    const TutorialData& GetCurrentTutorialData() const override;
    void NextStep() override;
    void ShowCurrentTutorialUi() override;
    std::string_view GetLanguageKey() const override { return "popuptutorial/text/"; }
    void OnTargetTimeout() override { AbortLesson(); }

private:
    void RefreshDataSet(PopupTutorialType type);
    /// Marks the lesson as finished if its last step is complete.
    void HandleStepChanged();

    PopupTutorialType currentTutorialType = PopupTutorialType::none;
    std::vector<TutorialData> dataSet;
    bool startingTutorial = false;
    Subscription signInSubscription;
};

/// Returns true if the player is in the tutorial or a lesson and shouldn't be interrupted.
bool IsInTutorial();

}  // namespace ruvo
