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
constexpr int samplesPerSecond = rate * stereo;

int OnDeviceRemoved(void* isDeviceLost, SDL_Event* event) {
    if (event->type != SDL_AUDIODEVICEREMOVED || event->adevice.iscapture) return 0;
    // The ID is 0 for devices that the program doesn't use. With SDL3, it is always 0.
    if (event->adevice.which != 0 || IsSdl3())
        *static_cast<std::atomic<bool>*>(isDeviceLost) = true;
    return 0;
}

void LogPlaybackError(const std::filesystem::path& file) {
    Log::Warning("Can't play the sound " + file.string() + ": " + Mix_GetError());
}

/// Opens a file as a stream, even if it is in a downloaded bundle. `bytes` receives the contents
/// and must outlive the stream.
SDL_RWops* OpenStream(const std::filesystem::path& file, std::string& bytes) {
    try {
        bytes = ReadFile(file).value_or("");
    } catch (...) {
        Log::CurrentException("Can't read the sound " + file.string());
        bytes.clear();
    }
    return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
}

}  // namespace

Mixer::Mixer() {
    // With SDL3, this event would block the window while an audio device is being opened.
    SDL_EventState(SDL_AUDIODEVICEADDED, SDL_IGNORE);
    updateSubscription = Application::Current().Subscribe(FramePhase::Input, [this] { Update(); });
}

Mixer::~Mixer() {
    if (pendingOpen.valid()) isOpen = pendingOpen.get().empty();
    if (Application::IsRunning()) Service<AudioPlayer>().SetOutput(nullptr);
    if (isOpen) Close();
    for (const auto& [file, sound] : sounds) Mix_FreeChunk(sound.samples);
}

void Mixer::Update() {
    const double now = Service<Clock>().RealTime();
    if (pendingOpen.valid()) {
        if (pendingOpen.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        const std::string problem = pendingOpen.get();
        if (problem.empty()) {
            Service<AudioPlayer>().SetOutput(this);
            isOpen = true;
            return;
        }
        constexpr double pause = 3;
        nextOpenAttemptTime = now + pause;
        if (!std::exchange(hasLoggedError, true)) Log::Info("Sound isn't available: " + problem);
    } else if (isOpen ? isDeviceLost.load() : now >= nextOpenAttemptTime) {
        Service<AudioPlayer>().SetOutput(nullptr);
        pendingOpen = std::async(std::launch::async, [this, wasOpen = isOpen.exchange(false)] {
            if (wasOpen) Close();
            std::string problem = Open();
            SDL_TLSCleanup();
            return problem;
        });
    } else if (isOpen) {
        UpdateDucking();
    }
}

std::string Mixer::Open() {
    // SDL3's PipeWire driver doesn't notice when the sound server restarts. Its PulseAudio driver
    // does, and also works with PipeWire.
    if (IsSdl3() && !SDL_GetHint(SDL_HINT_AUDIODRIVER)) {
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "pulseaudio,pipewire,alsa,jack");
    }
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return SDL_GetError();
    constexpr int bufferedSamples = 1024, maxSounds = 32, allowedChanges = 0;
    isDeviceLost = false;
    SDL_AddEventWatch(OnDeviceRemoved, &isDeviceLost);
    // Uses floating-point samples, which don't clip before they reach the limiter. Checks the
    // number of devices first, because SDL would otherwise print errors to the terminal at each
    // attempt.
    if (SDL_GetNumAudioDevices(false) == 0 ||
        Mix_OpenAudioDevice(rate, AUDIO_F32SYS, stereo, bufferedSamples, nullptr, allowedChanges) !=
            0) {
        const std::string problem = SDL_GetError();
        Close();
        return problem.empty() ? "no audio device" : problem;
    }
    // Keeps this driver for later attempts. While a sound server restarts, any other driver would
    // take the audio device away from it.
    SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
    Mix_AllocateChannels(maxSounds);
    const auto finish = [](void* mixer, Uint8* samples, int bytes) {
        static_cast<Mixer*>(mixer)->Finish(
            {reinterpret_cast<float*>(samples), static_cast<std::size_t>(bytes) / sizeof(float)});
    };
    Mix_SetPostMix(finish, this);
    return {};
}

void Mixer::Close() {
    FreeMusic();
    // Otherwise SDL_mixer would keep the callback, and call it for the next device that is opened.
    Mix_SetPostMix(nullptr, nullptr);
    Mix_CloseAudio();
    SDL_DelEventWatch(OnDeviceRemoved, &isDeviceLost);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    fadeGain = 0;
}

void Mixer::Finish(std::span<float> samples) {
    limiter.Apply(samples);
    constexpr float outSeconds = 0.1f, inSeconds = 1;
    // `isOpen` is only set once the music has started, so that the music fades in.
    const float step = (isMuted || !isOpen ? -1 / outSeconds : 1 / inSeconds) / samplesPerSecond;
    for (float& sample : samples) {
        fadeGain = std::clamp(fadeGain + step, 0.0f, 1.0f);
        sample *= fadeGain;
    }
}

void Mixer::Play(const std::filesystem::path& file) {
    const auto [place, isNew] = sounds.try_emplace(file);
    Sound& sound = place->second;
    if (isNew) {
        std::string bytes;
        sound.samples = Mix_LoadWAV_RW(OpenStream(file, bytes), closeStream);
        if (!sound.samples) LogPlaybackError(file);
    }
    const int64_t frame = Service<Clock>().FrameCount();
    constexpr int once = 0;
    if (!sound.samples || std::exchange(sound.lastPlayedFrame, frame) == frame) return;
    Mix_PlayChannel(anyChannel, sound.samples, once);
    constexpr double minTuneSeconds = 4;
    const double seconds =
        static_cast<double>(sound.samples->alen) / (sizeof(float) * samplesPerSecond);
    if (seconds > minTuneSeconds) longSoundEndTime = Service<Clock>().RealTime() + seconds;
}

void Mixer::PlayMusic(const std::filesystem::path& file) {
    FreeMusic();
    constexpr int infiniteLoops = -1;
    music = Mix_LoadMUS_RW(OpenStream(file, musicFileData), closeStream);
    if (!music || Mix_PlayMusic(music, infiniteLoops) != 0) LogPlaybackError(file);
}

void Mixer::StopMusic() {
    constexpr int milliseconds = 100;
    Mix_FadeOutMusic(milliseconds);
}

void Mixer::FreeMusic() {
    // Otherwise `Mix_FreeMusic` would wait until the music has faded out.
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(std::exchange(music, nullptr));
}

void Mixer::SetVolumes(float newSoundVolume, float newMusicVolume) {
    Mix_Volume(anyChannel, static_cast<int>(std::lround(newSoundVolume * MIX_MAX_VOLUME)));
    musicVolume = newMusicVolume;
    ApplyMusicVolume();
}

void Mixer::ApplyMusicVolume() {
    Mix_VolumeMusic(static_cast<int>(std::lround(musicVolume * duckingGain * MIX_MAX_VOLUME)));
}

void Mixer::UpdateDucking() {
    const auto& clock = Service<Clock>();
    constexpr float least = 0.35f, downSeconds = 0.3f, upSeconds = 2;
    const bool isTuneHeard =
        clock.RealTime() < longSoundEndTime && Service<AudioPlayer>().SoundVolume() > 0;
    const float change = isTuneHeard ? -1 / downSeconds : 1 / upSeconds;
    const float ducking = std::clamp(duckingGain + change * clock.UnscaledDeltaTime(), least, 1.0f);
    if (std::exchange(duckingGain, ducking) != ducking) ApplyMusicVolume();
}

}  // namespace ruvo::host
