#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace ruvo::host {

/// A wait condition for a coroutine, as in `co_await Seconds(2);`.
struct Wait {
    enum class Kind { NextFrame, EndOfFrame, GameTime, RealTime, Condition };
    Kind kind = Kind::NextFrame;
    double seconds = 0;
    std::function<bool()> isMet;
};

Wait NextFrame();
/// Waits until the current frame has been drawn.
Wait EndOfFrame();
/// Waits for a number of seconds in game time. Game time stops while the game is paused.
Wait Seconds(double seconds);
Wait RealSeconds(double seconds);
/// Waits until `isMet` returns true. It is called once per frame, starting with the next frame.
Wait Until(std::function<bool()> isMet);

namespace detail {
struct CoroutineTask;
}

/// A coroutine that can span several frames. It doesn't run until a component starts it or another
/// coroutine awaits it. Exceptions propagate to the awaiting coroutine.
///
/// Pass data as by-value parameters, not as lambda captures. Captures may be destroyed while the
/// coroutine is suspended.
class [[nodiscard]] Coroutine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Coroutine() = default;
    explicit Coroutine(Handle handle) : handle(handle) {}
    Coroutine(Coroutine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Coroutine& operator=(Coroutine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Coroutine() {
        if (handle) handle.destroy();
    }
    explicit operator bool() const { return static_cast<bool>(handle); }

    auto operator co_await() &&;

private:
    friend class CoroutineScheduler;
    friend struct detail::CoroutineTask;

    Handle handle;
};

/// A handle to a coroutine that has been started.
class CoroutineHandle {
public:
    CoroutineHandle() = default;
    explicit CoroutineHandle(std::weak_ptr<detail::CoroutineTask> task) : task(std::move(task)) {}

    bool IsRunning() const;
    void Stop();

private:
    std::weak_ptr<detail::CoroutineTask> task;
};

struct Coroutine::promise_type {
    /// The awaiter returned by `final_suspend`. Resumes the coroutine that awaits this coroutine,
    /// if any.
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

    Coroutine get_return_object() { return Coroutine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() { return {}; }
    Finish final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
    Pause await_transform(Wait wait) { return {std::move(wait)}; }
    Coroutine&& await_transform(Coroutine&& inner) { return std::move(inner); }

    void Enrol(Handle waiting, Wait wait);

    detail::CoroutineTask* task = nullptr;
    std::coroutine_handle<> caller;
    std::exception_ptr error;
};

inline auto Coroutine::operator co_await() && {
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
        Coroutine inner;
    };
    return Awaiter{std::move(*this)};
}

}  // namespace ruvo::host
