#include "host/window/Sight.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <wayland-client-protocol.h>

#include <algorithm>
#include <utility>

namespace ruvo::host {

struct Sight::Data {
    ~Data() {
        if (question) wl_callback_destroy(question);
    }

    static void Answer(void* sight, wl_callback* question, uint32_t) {
        wl_callback_destroy(question);
        auto& data = *static_cast<Data*>(sight);
        data.question = nullptr;
        if (data.fits && data.fits()) data.fits = nullptr;
    }

    std::function<bool()> fits;
    wl_surface* surface = nullptr;
    wl_callback* question = nullptr;
    /// In milliseconds: how long the last question is ago, and when the program last looked.
    uint64_t waited = 0, lastLook = 0;
};

Sight::Sight(SDL_Window* window, std::function<bool()> fits) : data(std::make_unique<Data>()) {
    data->fits = std::move(fits);
    SDL_SysWMinfo desktop;
    SDL_VERSION(&desktop.version);
    if (SDL_GetWindowWMInfo(window, &desktop) && desktop.subsystem == SDL_SYSWM_WAYLAND) {
        data->surface = desktop.info.wl.surface;
    }
}

Sight::~Sight() = default;

void Sight::Ask() {
    if (!data->surface || data->question) return;
    static constexpr wl_callback_listener listener{.done = Data::Answer};
    data->question = wl_surface_frame(data->surface);
    wl_callback_add_listener(data->question, &listener, data.get());
    data->waited = 0;
}

bool Sight::WantsPicture() const {
    constexpr uint64_t pause = 1000;
    return data->surface && !data->question && data->waited >= pause;
}

bool Sight::IsSeen() {
    const uint64_t now = SDL_GetTicks64();
    // While the program is held up it hears no answer.
    constexpr uint64_t longestFrame = 100;
    data->waited += std::min(now - std::exchange(data->lastLook, now), longestFrame);
    // Some desktops still ask once a second for what is covered.
    constexpr uint64_t longest = 2000;
    return !data->question || data->waited < longest;
}

}  // namespace ruvo::host
