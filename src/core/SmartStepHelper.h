#pragma once

#include <functional>

#include "base/DateTime.h"
#include "core/Steps.h"
#include "host/objects/Component.h"

namespace ruvo {

/// Spreads `Steps` over several frames. Each frame runs as many steps as fit into
/// `Clock::maxFrameDelta`.
class SmartStepHelper {
public:
    class RunSteps;

    /// Starts `steps` as a coroutine on `parent`. Does nothing if either is null.
    static host::RoutineHandle StartSteps(const host::Ref<host::Component>& parent,
                                          std::function<Steps()> steps);

    SmartStepHelper() { SetUpdated(); }

    /// Resets the time budget.
    void SetUpdated();
    /// Returns whether the time budget is used up. If so, resets it.
    bool ShouldWaitForNextFrame();

private:
    DateTime lastUpdateTime;
};

/// Runs `Steps`, pausing only if a step has to wait or the time budget is used up.
class SmartStepHelper::RunSteps {
public:
    explicit RunSteps(std::function<Steps()> steps);
    RunSteps(const RunSteps&) = delete;
    RunSteps& operator=(const RunSteps&) = delete;

    /// Runs until the next pause. Returns false if the sequence has ended.
    bool Step();
    /// Returns the condition to wait for before calling `Step` again.
    const host::Wait& Current() const { return steps.Current(); }
    void End();
    /// Restarts the sequence. Throws `ObjectDisposedError` if it has ended.
    void Reset();

private:
    /// Kept alive because the coroutine may use the function's captures.
    std::function<Steps()> begin;
    Steps steps;
    SmartStepHelper helper;
    bool disposed = false;
};

}  // namespace ruvo
