#include "host/window/Mixer.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Sounds.h"

namespace ruvo::host {

Mixer::Mixer() {
    constexpr int rate = 44100, stereo = 2, samplesAhead = 512;
    isOpen = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 &&
             Mix_OpenAudio(rate, MIX_DEFAULT_FORMAT, stereo, samplesAhead) == 0;
    if (isOpen) {
        Service<Sounds>().Connect([this](const auto& file) { Play(file); });
    } else {
        Log::Info(std::string("There is no sound: ") + SDL_GetError());
    }
}

Mixer::~Mixer() {
    if (isOpen) {
        if (Application::IsRunning()) Service<Sounds>().Connect({});
        for (const auto& [file, sound] : sounds) Mix_FreeChunk(sound);
        Mix_CloseAudio();
    }
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Mixer::Play(const std::filesystem::path& file) {
    const auto [place, isNew] = sounds.try_emplace(file, nullptr);
    if (isNew) {
        place->second = Mix_LoadWAV(file.c_str());
        if (!place->second) {
            Log::Warning("The sound " + file.string() + " cannot be played: " + Mix_GetError());
        }
    }
    constexpr int anyChannel = -1, once = 0;
    if (place->second) Mix_PlayChannel(anyChannel, place->second, once);
}

}  // namespace ruvo::host
