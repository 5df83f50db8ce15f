#pragma once

#include <functional>

#include "base/DateTime.h"
#include "core/Steps.h"
#include "host/objects/Component.h"

namespace ruvo {

/// Spreads the steps of a `Steps` coroutine over several frames. The time budget per frame is
/// `Clock::maxFrameDelta`.
class SmartStepHelper {
public:
    class RunSteps;

    /// Starts a coroutine on `parent` that runs the sequence returned by `steps`. Does nothing if
    /// `parent` or `steps` is null.
    static host::CoroutineHandle StartSteps(const host::Ref<host::Component>& parent,
                                            std::function<Steps()> steps);

    SmartStepHelper() { SetUpdated(); }

    /// Resets the time budget.
    void SetUpdated();
    /// Returns whether the time since the last reset has reached the budget. If so, resets it.
    bool ShouldWaitForNextFrame();

private:
    DateTime lastUpdateTime;
};

/// Runs `Steps`, yielding only if a step has to wait or the frame's time budget is exhausted.
class SmartStepHelper::RunSteps {
public:
    explicit RunSteps(std::function<Steps()> steps);
    RunSteps(const RunSteps&) = delete;
    RunSteps& operator=(const RunSteps&) = delete;

    /// Runs the sequence until it has to yield. Returns false if the sequence has finished.
    bool Resume();
    /// Returns the condition to wait for before resuming the sequence.
    const host::Wait& Current() const { return steps.Current(); }
    void Dispose();
    /// Restarts the sequence. Throws `ObjectDisposedError` if it has already finished.
    void Reset();

private:
    /// The function that created `steps`. Kept alive because the coroutine may use its captures.
    std::function<Steps()> stepsFactory;
    Steps steps;
    SmartStepHelper helper;
    bool disposed = false;
};

}  // namespace ruvo
