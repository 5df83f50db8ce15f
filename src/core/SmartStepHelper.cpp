#include "core/SmartStepHelper.h"

#include "base/Errors.h"
#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

host::Routine Play(std::function<Steps()> sequence) {
    SmartStepHelper::RunSteps steps(std::move(sequence));
    while (steps.Step()) co_await steps.Current();
}

}  // namespace

host::RoutineHandle SmartStepHelper::StartSteps(const host::Ref<host::Component>& parent,
                                                std::function<Steps()> steps) {
    if (!parent || !steps) return {};
    return parent->Start(Play(std::move(steps)));
}

void SmartStepHelper::SetUpdated() {
    lastUpdateTime = Service<host::Clock>().UtcNow();
}

bool SmartStepHelper::ShouldWaitForNextFrame() {
    const TimeSpan elapsed = Service<host::Clock>().UtcNow() - lastUpdateTime;
    constexpr float budget = host::Clock::maxFrameDelta * TimeSpan::ticksPerSecond;
    if (static_cast<float>(elapsed.ticks) < budget) return false;
    SetUpdated();
    return true;
}

SmartStepHelper::RunSteps::RunSteps(std::function<Steps()> steps)
    : begin(std::move(steps)), steps(begin()) {}

bool SmartStepHelper::RunSteps::Step() {
    while (steps.Step()) {
        const bool waits = Current().kind != host::Wait::Kind::Frame;
        if (waits || helper.ShouldWaitForNextFrame()) return true;
    }
    End();
    return false;
}

void SmartStepHelper::RunSteps::End() {
    steps = {};
    disposed = true;
}

void SmartStepHelper::RunSteps::Reset() {
    if (disposed) throw ObjectDisposedError("Can't restart steps that have ended");
    steps = begin();
}

}  // namespace ruvo
