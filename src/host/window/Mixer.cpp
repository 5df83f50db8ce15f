#include "host/window/Mixer.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <cmath>
#include <utility>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/time/Clock.h"

namespace ruvo::host {

namespace {

constexpr int anyChannel = -1;

void Limit(void* limiter, Uint8* samples, int bytes) {
    static_cast<Limiter*>(limiter)->Apply(
        {reinterpret_cast<float*>(samples), static_cast<std::size_t>(bytes) / sizeof(float)});
}

void LogUnplayable(const std::filesystem::path& file) {
    Log::Warning("The sound " + file.string() + " cannot be played: " + Mix_GetError());
}

}  // namespace

Mixer::Mixer() {
    // Only real numbers may go beyond what can be played until the limiter has seen them.
    constexpr int rate = 44100, stereo = 2, samplesAhead = 512, soundsAtOnce = 32;
    isOpen = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 &&
             Mix_OpenAudio(rate, AUDIO_F32SYS, stereo, samplesAhead) == 0;
    if (isOpen) {
        Mix_AllocateChannels(soundsAtOnce);
        Mix_SetPostMix(Limit, &limiter);
        Service<Sounds>().Connect(this);
    } else {
        Log::Info(std::string("There is no sound: ") + SDL_GetError());
    }
}

Mixer::~Mixer() {
    if (isOpen) {
        if (Application::IsRunning()) Service<Sounds>().Connect(nullptr);
        FreeMusic();
        for (const auto& [file, sound] : sounds) Mix_FreeChunk(sound.samples);
        Mix_CloseAudio();
    }
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Mixer::Play(const std::filesystem::path& file) {
    const auto [place, isNew] = sounds.try_emplace(file);
    Sound& sound = place->second;
    if (isNew) {
        sound.samples = Mix_LoadWAV(file.c_str());
        if (!sound.samples) LogUnplayable(file);
    }
    const int64_t frame = Service<Clock>().FrameCount();
    constexpr int once = 0;
    if (!sound.samples || std::exchange(sound.frame, frame) == frame) return;
    Mix_PlayChannel(anyChannel, sound.samples, once);
}

void Mixer::PlayMusic(const std::filesystem::path& file) {
    FreeMusic();
    constexpr int forEver = -1;
    music = Mix_LoadMUS(file.c_str());
    if (!music || Mix_PlayMusic(music, forEver) != 0) LogUnplayable(file);
}

void Mixer::StopMusic() {
    constexpr int milliseconds = 100;
    Mix_FadeOutMusic(milliseconds);
}

void Mixer::FreeMusic() {
    // Otherwise it would wait until the music has faded out.
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(std::exchange(music, nullptr));
}

void Mixer::SetVolumes(float forSounds, float forMusic) {
    Mix_Volume(anyChannel, static_cast<int>(std::lround(forSounds * MIX_MAX_VOLUME)));
    Mix_VolumeMusic(static_cast<int>(std::lround(forMusic * MIX_MAX_VOLUME)));
}

}  // namespace ruvo::host
