#pragma once

#include <functional>
#include <stdexcept>
#include <type_traits>
#include <utility>

/// Hands work to the main thread.
namespace ruvo::ThreadHelper {

/// Makes the object that runs the queued work, unless it exists. To be called on the main thread
/// before another thread hands work over.
void InitThreadHandler();

bool IsInMainThread();

/// Calls back at once when called on the main thread, else in one of the next frames, in the order
/// of the calls. The arguments are copied now.
template <class Callback, class... Args>
void RunInMainThread(Callback callback, Args... args);

/// A function like `callback` that may be called on any thread and runs on the main thread.
template <class Callback>
auto WrapCallback(Callback callback);

/// How many seconds of a frame queued work may take; 0 for the longest frame step.
float Theshold();
void SetTheshold(float seconds);

namespace detail {

void Enqueue(std::function<void()> method);

template <class Callback>
void RefuseNone(const Callback& callback) {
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
    detail::RefuseNone(callback);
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
    detail::RefuseNone(callback);
    return detail::Wrap(std::function(std::move(callback)));
}

}  // namespace ruvo::ThreadHelper
