#include "host/window/Mixer.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <cmath>
#include <utility>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"

namespace ruvo::host {

namespace {

constexpr int anyChannel = -1;

void LogUnplayable(const std::filesystem::path& file) {
    Log::Warning("The sound " + file.string() + " cannot be played: " + Mix_GetError());
}

}  // namespace

Mixer::Mixer() {
    constexpr int rate = 44100, stereo = 2, samplesAhead = 512;
    isOpen = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 &&
             Mix_OpenAudio(rate, MIX_DEFAULT_FORMAT, stereo, samplesAhead) == 0;
    if (isOpen) {
        Service<Sounds>().Connect(this);
    } else {
        Log::Info(std::string("There is no sound: ") + SDL_GetError());
    }
}

Mixer::~Mixer() {
    if (isOpen) {
        if (Application::IsRunning()) Service<Sounds>().Connect(nullptr);
        Mixer::StopMusic();
        for (const auto& [file, sound] : sounds) Mix_FreeChunk(sound);
        Mix_CloseAudio();
    }
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Mixer::Play(const std::filesystem::path& file) {
    const auto [place, isNew] = sounds.try_emplace(file, nullptr);
    if (isNew) {
        place->second = Mix_LoadWAV(file.c_str());
        if (!place->second) LogUnplayable(file);
    }
    constexpr int once = 0;
    if (place->second) Mix_PlayChannel(anyChannel, place->second, once);
}

void Mixer::PlayMusic(const std::filesystem::path& file) {
    StopMusic();
    constexpr int forEver = -1;
    music = Mix_LoadMUS(file.c_str());
    if (!music || Mix_PlayMusic(music, forEver) != 0) LogUnplayable(file);
}

void Mixer::StopMusic() {
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(std::exchange(music, nullptr));
}

void Mixer::SetVolumes(float forSounds, float forMusic) {
    Mix_Volume(anyChannel, static_cast<int>(std::lround(forSounds * MIX_MAX_VOLUME)));
    Mix_VolumeMusic(static_cast<int>(std::lround(forMusic * MIX_MAX_VOLUME)));
}

}  // namespace ruvo::host
