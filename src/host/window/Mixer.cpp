#include "host/window/Mixer.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "host/window/Sdl3.h"

namespace ruvo::host {

namespace {

constexpr int anyChannel = -1, closeStream = 1;
constexpr int rate = 44100, stereo = 2;
constexpr int samplesInSecond = rate * stereo;

int NoticeLoss(void* isLost, SDL_Event* event) {
    if (event->type != SDL_AUDIODEVICEREMOVED || event->adevice.iscapture) return 0;
    // Devices that the program doesn't use have no number. With SDL3, neither has the one it uses.
    if (event->adevice.which != 0 || IsSdl3()) *static_cast<std::atomic<bool>*>(isLost) = true;
    return 0;
}

void LogUnplayable(const std::filesystem::path& file) {
    Log::Warning("The sound " + file.string() + " cannot be played: " + Mix_GetError());
}

/// It may lie in a download. The bytes have to last as long as the stream.
SDL_RWops* Read(const std::filesystem::path& file, std::string& bytes) {
    try {
        bytes = ReadFile(file).value_or("");
    } catch (...) {
        Log::CurrentException("The sound " + file.string() + " cannot be read");
        bytes.clear();
    }
    return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
}

}  // namespace

Mixer::Mixer() {
    // With SDL3, the window would wait for each new device until the one being opened has answered.
    SDL_EventState(SDL_AUDIODEVICEADDED, SDL_IGNORE);
    frame = Application::Current().During(FramePhase::Input, [this] { Follow(); });
}

Mixer::~Mixer() {
    if (opening.valid()) isOpen = opening.get().empty();
    if (Application::IsRunning()) Service<Sounds>().Connect(nullptr);
    if (isOpen) Close();
    for (const auto& [file, sound] : sounds) Mix_FreeChunk(sound.samples);
}

void Mixer::Follow() {
    const double now = Service<Clock>().RealTime();
    if (opening.valid()) {
        if (opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        const std::string problem = opening.get();
        if (problem.empty()) {
            Service<Sounds>().Connect(this);
            isOpen = true;
            return;
        }
        constexpr double pause = 3;
        nextTry = now + pause;
        if (!std::exchange(hasComplained, true)) Log::Info("There is no sound: " + problem);
    } else if (isOpen ? isLost.load() : now >= nextTry) {
        Service<Sounds>().Connect(nullptr);
        opening = std::async(std::launch::async, [this, wasOpen = isOpen.exchange(false)] {
            if (wasOpen) Close();
            std::string problem = Open();
            SDL_TLSCleanup();
            return problem;
        });
    } else if (isOpen) {
        BalanceMusic();
    }
}

std::string Mixer::Open() {
    // On its own way to PipeWire, SDL3 doesn't notice when that starts anew. On PulseAudio's, which
    // leads there too, it does.
    if (IsSdl3() && !SDL_GetHint(SDL_HINT_AUDIODRIVER)) {
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "pulseaudio,pipewire,alsa,jack");
    }
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return SDL_GetError();
    constexpr int samplesAhead = 1024, soundsAtOnce = 32, exactly = 0;
    isLost = false;
    SDL_AddEventWatch(NoticeLoss, &isLost);
    // Only real numbers may go beyond what can be played until the limiter has seen them. Without
    // a device, trying one fills the terminal with complaints.
    if (SDL_GetNumAudioDevices(false) == 0 ||
        Mix_OpenAudioDevice(rate, AUDIO_F32SYS, stereo, samplesAhead, nullptr, exactly) != 0) {
        const std::string problem = SDL_GetError();
        Close();
        return problem.empty() ? "no loudspeakers" : problem;
    }
    // While a sound server starts anew, any other way would take its loudspeakers away from it.
    SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
    Mix_AllocateChannels(soundsAtOnce);
    const auto finish = [](void* mixer, Uint8* samples, int bytes) {
        static_cast<Mixer*>(mixer)->Finish(
            {reinterpret_cast<float*>(samples), static_cast<std::size_t>(bytes) / sizeof(float)});
    };
    Mix_SetPostMix(finish, this);
    return {};
}

void Mixer::Close() {
    FreeMusic();
    // The library would keep the callback, and call it once somebody else has opened a device.
    Mix_SetPostMix(nullptr, nullptr);
    Mix_CloseAudio();
    SDL_DelEventWatch(NoticeLoss, &isLost);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    loudness = 0;
}

void Mixer::Finish(std::span<float> samples) {
    limiter.Apply(samples);
    constexpr float outSeconds = 0.1f, inSeconds = 1;
    // The music has begun by the time that the device counts as open, and so begins softly.
    const float step = (isSilent || !isOpen ? -1 / outSeconds : 1 / inSeconds) / samplesInSecond;
    for (float& sample : samples) {
        loudness = std::clamp(loudness + step, 0.0f, 1.0f);
        sample *= loudness;
    }
}

void Mixer::Play(const std::filesystem::path& file) {
    const auto [place, isNew] = sounds.try_emplace(file);
    Sound& sound = place->second;
    if (isNew) {
        std::string bytes;
        sound.samples = Mix_LoadWAV_RW(Read(file, bytes), closeStream);
        if (!sound.samples) LogUnplayable(file);
    }
    const int64_t frame = Service<Clock>().FrameCount();
    constexpr int once = 0;
    if (!sound.samples || std::exchange(sound.frame, frame) == frame) return;
    Mix_PlayChannel(anyChannel, sound.samples, once);
    constexpr double shortestTune = 4;
    const double seconds =
        static_cast<double>(sound.samples->alen) / (sizeof(float) * samplesInSecond);
    if (seconds > shortestTune) tuneEnd = Service<Clock>().RealTime() + seconds;
}

void Mixer::PlayMusic(const std::filesystem::path& file) {
    FreeMusic();
    constexpr int forEver = -1;
    music = Mix_LoadMUS_RW(Read(file, musicFile), closeStream);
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
    musicVolume = forMusic;
    ApplyMusicVolume();
}

void Mixer::ApplyMusicVolume() {
    Mix_VolumeMusic(static_cast<int>(std::lround(musicVolume * musicShare * MIX_MAX_VOLUME)));
}

void Mixer::BalanceMusic() {
    const auto& clock = Service<Clock>();
    constexpr float least = 0.35f, downSeconds = 0.3f, upSeconds = 2;
    const bool isTuneHeard = clock.RealTime() < tuneEnd && Service<Sounds>().Volume() > 0;
    const float change = isTuneHeard ? -1 / downSeconds : 1 / upSeconds;
    const float share = std::clamp(musicShare + change * clock.UnscaledDeltaTime(), least, 1.0f);
    if (std::exchange(musicShare, share) != share) ApplyMusicVolume();
}

}  // namespace ruvo::host
