#include "core/SmartStepHelper.h"

#include "base/Errors.h"
#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

host::Coroutine Play(std::function<Steps()> sequence) {
    SmartStepHelper::RunSteps steps(std::move(sequence));
    while (steps.Resume()) co_await steps.Current();
}

}  // namespace

host::CoroutineHandle SmartStepHelper::StartSteps(const host::Ref<host::Component>& parent,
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
    : stepsFactory(std::move(steps)), steps(stepsFactory()) {}

bool SmartStepHelper::RunSteps::Resume() {
    while (steps.Resume()) {
        const bool mustWait = Current().kind != host::Wait::Kind::NextFrame;
        if (mustWait || helper.ShouldWaitForNextFrame()) return true;
    }
    Dispose();
    return false;
}

void SmartStepHelper::RunSteps::Dispose() {
    steps = {};
    disposed = true;
}

void SmartStepHelper::RunSteps::Reset() {
    if (disposed) throw ObjectDisposedError("Can't restart steps that have ended");
    steps = stepsFactory();
}

}  // namespace ruvo
