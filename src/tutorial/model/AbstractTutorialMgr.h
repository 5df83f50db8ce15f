#pragma once

#include <map>
#include <memory>
#include <string_view>

#include "base/Event.h"
#include "definitions/rows/Social.h"
#include "host/objects/Node.h"

namespace ruvo {

/// Handles the special rules of one tutorial chapter.
class TutorialBaseHandler {
public:
    virtual ~TutorialBaseHandler() = default;
    virtual void OnTutorialStepChanged(int32_t) {}
};

/// The base class of tutorials, which are sequences of steps. While a step is shown, the player can
/// use only its target. `TutorialGate` listens for the events and displays the steps.
class AbstractTutorialMgr {
public:
    enum TutorialChapter : int32_t { Battle = 2 };

    virtual ~AbstractTutorialMgr() = default;

    virtual bool IsFinish() const = 0;
    /// Returns the data of the current step, or the default row if the tutorial is finished.
    virtual const TutorialData& GetCurrentTutorialData() const = 0;
    virtual void NextStep() = 0;
    virtual void ShowCurrentTutorialUi() = 0;
    /// Returns the prefix of the steps' localisation keys.
    virtual std::string_view GetLanguageKey() const = 0;
    /// Called when the target hasn't appeared in time, after all controls have been enabled again.
    /// By default, the step continues once its target appears.
    virtual void OnTargetLost() {}

    /// Returns the target of the current step, or null if it doesn't currently exist.
    host::Node* FindTargetObj() const;

    int32_t GetCurrentStep() const { return currentStep; }
    /// Returns the handler of the current chapter, or null.
    TutorialBaseHandler* CurrentHandler() const;
    void SetHandler(int32_t chapter, std::unique_ptr<TutorialBaseHandler> handler) {
        handlers[chapter] = std::move(handler);
    }

    /// Raised to show the current step.
    Event<> OnShowStep;
    /// Raised to hide the current step. Controls that the step has disabled stay disabled.
    Event<> OnHideUi;
    /// Raised to hide the tutorial and enable all controls again.
    Event<> OnRelease;

protected:
    int32_t currentStep = 1;

private:
    std::map<int32_t, std::unique_ptr<TutorialBaseHandler>> handlers;
};

}  // namespace ruvo
