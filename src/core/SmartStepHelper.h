#pragma once

#include <functional>

#include "base/DateTime.h"
#include "core/Steps.h"
#include "host/objects/Component.h"

namespace ruvo {

/// Runs as many steps of a sequence in a frame as fit into the longest frame step.
class SmartStepHelper {
public:
    class RunSteps;

    /// Runs a sequence as a routine of `parent`. Nothing starts when either is missing.
    static host::RoutineHandle StartSteps(const host::Ref<host::Component>& parent,
                                          std::function<Steps()> steps);

    SmartStepHelper() { SetUpdated(); }

    void SetUpdated();
    /// Whether the budget is spent; a new one begins then.
    bool ShouldWaitForNextFrame();

private:
    DateTime lastUpdateTime;
};

/// Steps through a sequence, and pauses only when it waits for something or the budget is spent.
class SmartStepHelper::RunSteps {
public:
    explicit RunSteps(std::function<Steps()> steps);
    RunSteps(const RunSteps&) = delete;
    RunSteps& operator=(const RunSteps&) = delete;

    /// False once the sequence has finished or was ended.
    bool Step();
    /// What to wait for before the next step.
    const host::Wait& Current() const { return steps.Current(); }
    void End();
    /// Back to the beginning; not after the end.
    void Reset();

private:
    /// Kept, since the sequence may use what this function holds.
    std::function<Steps()> begin;
    Steps steps;
    SmartStepHelper helper;
    bool disposed = false;
};

}  // namespace ruvo
