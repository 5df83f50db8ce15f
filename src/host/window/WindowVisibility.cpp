#include "host/window/WindowVisibility.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <wayland-client-protocol.h>

#include <algorithm>
#include <utility>

namespace ruvo::host {

struct WindowVisibility::Data {
    ~Data() {
        if (frameCallback) wl_callback_destroy(frameCallback);
    }

    static void OnFrameCallback(void* userData, wl_callback* callback, uint32_t) {
        wl_callback_destroy(callback);
        auto& data = *static_cast<Data*>(userData);
        data.frameCallback = nullptr;
        if (data.fitToDisplay && data.fitToDisplay()) data.fitToDisplay = nullptr;
    }

    std::function<bool()> fitToDisplay;
    wl_surface* surface = nullptr;
    wl_callback* frameCallback = nullptr;
    /// The time since the last request, and the time of the last `IsVisible` call, in milliseconds.
    uint64_t waitingTime = 0, lastCheckTime = 0;
};

WindowVisibility::WindowVisibility(SDL_Window* window, std::function<bool()> fitToDisplay)
    : data(std::make_unique<Data>()) {
    data->fitToDisplay = std::move(fitToDisplay);
    SDL_SysWMinfo windowInfo;
    SDL_VERSION(&windowInfo.version);
    if (SDL_GetWindowWMInfo(window, &windowInfo) && windowInfo.subsystem == SDL_SYSWM_WAYLAND) {
        data->surface = windowInfo.info.wl.surface;
    }
}

WindowVisibility::~WindowVisibility() = default;

void WindowVisibility::RequestFrameCallback() {
    if (!data->surface || data->frameCallback) return;
    static constexpr wl_callback_listener listener{.done = Data::OnFrameCallback};
    data->frameCallback = wl_surface_frame(data->surface);
    wl_callback_add_listener(data->frameCallback, &listener, data.get());
    data->waitingTime = 0;
}

bool WindowVisibility::NeedsFrame() const {
    constexpr uint64_t pause = 1000;
    return data->surface && !data->frameCallback && data->waitingTime >= pause;
}

bool WindowVisibility::IsVisible() {
    const uint64_t now = SDL_GetTicks64();
    // Clamps long frames, during which no callback can arrive.
    constexpr uint64_t maxFrameTime = 100;
    data->waitingTime += std::min(now - std::exchange(data->lastCheckTime, now), maxFrameTime);
    // More than a second, since some desktops request one frame per second for covered windows.
    constexpr uint64_t maxWaitingTime = 2000;
    return !data->frameCallback || data->waitingTime < maxWaitingTime;
}

}  // namespace ruvo::host
