#pragma once

#include <vector>

#include "definitions/rows/Social.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// Manages lessons: short tutorials that start when the player first uses a feature. A singleton.
class PopupTutorialMgr : public AbstractTutorialMgr {
public:
    enum class PopupTutorialType : int32_t {
        none = 0,
        UseLpPotion = 1,
        CoupleTutorial = 2,
        RerollTutorail = 3
    };

    /// Subscribes to logins. Each login aborts the current lesson.
    PopupTutorialMgr();

    /// Returns whether the lesson is finished. Also returns true if the lesson has no steps, or if
    /// no UI listens for `OnShowStep`.
    bool IsFinish(PopupTutorialType type) const;
    /// Starts a lesson at its first step, unless it is already finished.
    void StartLesson(PopupTutorialType type);
    void StartTutorial(PopupTutorialType type);
    /// Returns whether a lesson is active, including the time between two connected lessons.
    bool IsStartingTutorial() const { return startingTutorial; }
    void ShowCurrentTutorialUi(PopupTutorialType type);
    /// Aborts the current lesson and enables all controls. The next call to `StartLesson` starts it
    /// from the beginning.
    void AbortLesson();

    /// Returns whether no lesson is running.
    bool IsFinish() const override;
    const TutorialData& GetCurrentTutorialData() const override;
    void NextStep() override;
    void ShowCurrentTutorialUi() override;
    std::string_view GetLanguageKey() const override { return "popuptutorial/text/"; }
    void OnTargetLost() override { AbortLesson(); }

private:
    void RefreshDataSet(PopupTutorialType type);
    /// Marks the lesson as finished if its last step is completed.
    void HandleStepChanged();

    PopupTutorialType currentTutorialType = PopupTutorialType::none;
    std::vector<TutorialData> dataSet;
    bool startingTutorial = false;
    Subscription signInSubscription;
};

/// Returns whether a tutorial or lesson is running. If so, the player shouldn't be interrupted.
bool IsInTutorial();

}  // namespace ruvo
