#pragma once

#include <coroutine>
#include <utility>

#include "host/time/Routine.h"

namespace ruvo {

/// A coroutine that runs step by step. `co_yield` ends a step and specifies the condition for
/// starting the next one. After `co_yield {};` or `co_yield NextFrame();`, the next step can start
/// immediately.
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

    /// Runs the next step. Returns false if the coroutine has finished. Exceptions propagate to the
    /// caller.
    bool Step() {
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
