#pragma once

#include <SDL2/SDL_version.h>

namespace ruvo::host {

/// Whether SDL3 does the work and SDL2 only translates, as on newer systems. Such versions begin at
/// 2.32.50.
inline bool IsSdl3() {
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

}  // namespace ruvo::host
