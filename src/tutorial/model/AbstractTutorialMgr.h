#pragma once

#include <map>
#include <memory>
#include <string_view>

#include "base/Event.h"
#include "definitions/rows/Social.h"
#include "host/objects/Node.h"

namespace ruvo {

/// Base class for handlers that implement chapter-specific tutorial rules.
class TutorialBaseHandler {
public:
    virtual ~TutorialBaseHandler() = default;
    virtual void OnTutorialStepChanged(int32_t) {}
};

/// Base class for tutorials, which are sequences of steps displayed by `TutorialGate`.
class AbstractTutorialMgr {
public:
    enum TutorialChapter : int32_t { Battle = 2 };

    virtual ~AbstractTutorialMgr() = default;

    virtual bool IsFinish() const = 0;
    /// Returns the data of the current step, or a default-constructed row if the tutorial is
    /// finished.
    virtual const TutorialData& GetCurrentTutorialData() const = 0;
    virtual void NextStep() = 0;
    virtual void ShowCurrentTutorialUi() = 0;
    /// Returns the localisation key prefix for the step texts.
    virtual std::string_view GetLanguageKey() const = 0;
    /// Called if the current step's target doesn't appear in time, after all controls have been
    /// enabled again. By default, the step continues once its target appears.
    virtual void OnTargetTimeout() {}

    /// Returns the target of the current step, or null if the target doesn't currently exist.
    host::Node* FindTargetObj() const;

    int32_t GetCurrentStep() const { return currentStep; }
    /// Returns the current chapter's handler, or null if the chapter has no special rules.
    TutorialBaseHandler* CurrentHandler() const;
    void SetHandler(int32_t chapter, std::unique_ptr<TutorialBaseHandler> handler) {
        handlers[chapter] = std::move(handler);
    }

    /// Raised to show the current step.
    Event<> OnShowStep;
    /// Raised to hide the current step. Controls disabled for the step stay disabled.
    Event<> OnHideUi;
    /// Raised to hide the tutorial and re-enable all controls.
    Event<> OnUnlockControls;

protected:
    int32_t currentStep = 1;

private:
    std::map<int32_t, std::unique_ptr<TutorialBaseHandler>> handlers;
};

}  // namespace ruvo
