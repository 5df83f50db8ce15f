#pragma once

#include <map>
#include <memory>
#include <string_view>

#include "base/Event.h"
#include "definitions/rows/Social.h"
#include "host/objects/Node.h"

namespace ruvo {

/// Has the rules of a chapter.
class TutorialBaseHandler {
public:
    virtual ~TutorialBaseHandler() = default;
    virtual void OnTutorialStepChanged(int32_t) {}
};

/// What all tutorials share: they lead from step to step, and while a step is shown, the player can
/// only use its target. The interface follows the events.
class AbstractTutorialMgr {
public:
    enum TutorialChapter : int32_t { Battle = 2 };

    virtual ~AbstractTutorialMgr() = default;

    virtual bool IsFinish() const = 0;
    /// The step's row; the neutral one when the tutorial is over.
    virtual const TutorialData& GetCurrentTutorialData() const = 0;
    virtual void NextStep() = 0;
    virtual void ShowCurrentTutorialUi() = 0;
    /// The keys of the steps' texts begin with it.
    virtual std::string_view GetLanguageKey() const = 0;
    /// The step's target doesn't come, and the player has everything back. Unless the tutorial ends
    /// here, the step goes on whenever its target is there again.
    virtual void OnTargetLost() {}

    /// The object that the player has to use now, or none as long as it isn't there.
    host::Node* FindTargetObj() const;

    int32_t GetCurrentStep() const { return currentStep; }
    /// The rules of the current chapter, or none.
    TutorialBaseHandler* CurrentHandler() const;
    /// Takes the place of the one before.
    void SetHandler(int32_t chapter, std::unique_ptr<TutorialBaseHandler> handler) {
        handlers[chapter] = std::move(handler);
    }

    /// The current step is to be seen.
    Event<> OnShowStep;
    /// Nothing is to be seen of it, but what it has switched off stays so.
    Event<> OnHideUi;
    /// Everything can be used again.
    Event<> OnRelease;

protected:
    int32_t currentStep = 1;

private:
    std::map<int32_t, std::unique_ptr<TutorialBaseHandler>> handlers;
};

}  // namespace ruvo
