#pragma once

#include <SDL2/SDL_version.h>

namespace ruvo::host {

/// Returns true if the SDL2 library is sdl2-compat, the compatibility layer on top of SDL3. The
/// layer's version numbers start at 2.32.50.
inline bool IsSdl3() {
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

}  // namespace ruvo::host
