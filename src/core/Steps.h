#pragma once

#include <coroutine>
#include <utility>

#include "host/time/Coroutine.h"

namespace ruvo {

/// A coroutine that is divided into steps. Each `co_yield` ends a step and specifies the condition
/// for starting the next one. After `co_yield {};` or `co_yield NextFrame();`, `SmartStepHelper`
/// may start the next step in the same frame.
class [[nodiscard]] Steps {
public:
    struct promise_type {
        Steps get_return_object() { return Steps(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        std::suspend_always yield_value(host::Wait wait) {
            current = std::move(wait);
            return {};
        }
        void return_void() {}
        void unhandled_exception() { throw; }

        host::Wait current;
    };

    Steps() = default;
    Steps(Steps&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Steps& operator=(Steps&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Steps() {
        if (handle) handle.destroy();
    }

    /// Resumes the coroutine until its next `co_yield`. Returns false if the coroutine has
    /// finished. Exceptions propagate to the caller.
    bool Resume() {
        if (!handle || handle.done()) return false;
        handle.resume();
        return !handle.done();
    }
    /// Returns the condition to wait for before the next step.
    const host::Wait& Current() const { return handle.promise().current; }

private:
    using Handle = std::coroutine_handle<promise_type>;
    explicit Steps(Handle handle) : handle(handle) {}

    Handle handle;
};

}  // namespace ruvo
