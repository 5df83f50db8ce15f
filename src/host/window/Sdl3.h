#pragma once

#include <SDL2/SDL_version.h>

namespace ruvo::host {

/// True if SDL2 is only a compatibility layer on top of SDL3, as on newer systems. The version
/// numbers of this layer start at 2.32.50.
inline bool IsSdl3() {
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

}  // namespace ruvo::host
