#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace ruvo::host {

/// A wait condition for a routine, as in `co_await Seconds(2);`.
struct Wait {
    enum class Kind { Frame, FrameEnd, Scaled, Real, Condition };
    Kind kind = Kind::Frame;
    double seconds = 0;
    std::function<bool()> isMet;
};

Wait NextFrame();
/// Waits until this frame has been drawn.
Wait EndOfFrame();
/// Waits in game time, which stops while the game is paused.
Wait Seconds(double seconds);
Wait RealSeconds(double seconds);
/// Checks `isMet` once per frame, from the next frame on.
Wait Until(std::function<bool()> isMet);

namespace detail {
struct RoutineTask;
}

/// A coroutine that can run over several frames.
///
/// It runs when a component starts it or another routine awaits it. Exceptions propagate to the
/// awaiting routine.
///
/// Pass data as by-value parameters, which live as long as the routine. Lambda captures may be
/// destroyed at the first wait.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine() = default;
    explicit Routine(Handle handle) : handle(handle) {}
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }
    explicit operator bool() const { return static_cast<bool>(handle); }

    auto operator co_await() &&;

private:
    friend class Routines;
    friend struct detail::RoutineTask;

    Handle handle;
};

/// A handle for stopping a routine.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::weak_ptr<detail::RoutineTask> task) : task(std::move(task)) {}

    bool IsRunning() const;
    void Stop();

private:
    std::weak_ptr<detail::RoutineTask> task;
};

struct Routine::promise_type {
    /// Resumes the awaiting routine when this one has finished.
    struct Finish {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle finished) noexcept {
            const auto& caller = finished.promise().caller;
            return caller ? caller : std::noop_coroutine();
        }
        void await_resume() noexcept {}
    };
    struct Pause {
        bool await_ready() { return false; }
        void await_suspend(Handle waiting) { waiting.promise().Enrol(waiting, std::move(wait)); }
        void await_resume() {}
        Wait wait;
    };

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() { return {}; }
    Finish final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
    Pause await_transform(Wait wait) { return {std::move(wait)}; }
    Routine&& await_transform(Routine&& inner) { return std::move(inner); }

    void Enrol(Handle waiting, Wait wait);

    detail::RoutineTask* task = nullptr;
    std::coroutine_handle<> caller;
    std::exception_ptr error;
};

inline auto Routine::operator co_await() && {
    struct Awaiter {
        bool await_ready() { return !inner; }
        std::coroutine_handle<> await_suspend(Handle caller) {
            inner.handle.promise().task = caller.promise().task;
            inner.handle.promise().caller = caller;
            return inner.handle;
        }
        void await_resume() {
            if (inner && inner.handle.promise().error) {
                std::rethrow_exception(inner.handle.promise().error);
            }
        }
        Routine inner;
    };
    return Awaiter{std::move(*this)};
}

}  // namespace ruvo::host
