#pragma once

#include <functional>
#include <stdexcept>
#include <type_traits>
#include <utility>

/// Functions for running callbacks on the main thread.
namespace ruvo::ThreadHelper {

/// Creates the node that runs queued callbacks, unless it already exists. Must be called on the
/// main thread before other threads queue callbacks.
void InitThreadHandler();

bool IsInMainThread();

/// Runs `callback` on the main thread. If called from another thread, queues the callback and
/// returns immediately. Queued callbacks run in FIFO order.
template <class Callback, class... Args>
void RunInMainThread(Callback callback, Args... args);

/// Wraps `callback` so that it always runs on the main thread, regardless of the calling thread.
template <class Callback>
auto WrapCallback(Callback callback);

/// Returns the per-frame time budget for queued callbacks, in seconds. 0 means the default,
/// `Clock::maxFrameDelta`.
float Theshold();
void SetTheshold(float seconds);

namespace detail {

void Enqueue(std::function<void()> method);

template <class Callback>
void RequireCallable(const Callback& callback) {
    if constexpr (std::is_constructible_v<bool, const Callback&>) {
        if (!callback) throw std::invalid_argument("callback");
    }
}

template <class... Args>
std::function<void(Args...)> Wrap(std::function<void(Args...)> callback) {
    return [callback = std::move(callback)](Args... args) {
        RunInMainThread<std::function<void(Args...)>, std::decay_t<Args>...>(
            callback, std::forward<Args>(args)...);
    };
}

}  // namespace detail

template <class Callback, class... Args>
void RunInMainThread(Callback callback, Args... args) {
    detail::RequireCallable(callback);
    if (IsInMainThread()) {
        std::invoke(callback, std::move(args)...);
    } else {
        detail::Enqueue([callback = std::move(callback), ... args = std::move(args)]() mutable {
            std::invoke(callback, std::move(args)...);
        });
    }
}

template <class Callback>
auto WrapCallback(Callback callback) {
    detail::RequireCallable(callback);
    return detail::Wrap(std::function(std::move(callback)));
}

}  // namespace ruvo::ThreadHelper
