#pragma once

#include <SDL2/SDL_mixer.h>

#include <atomic>
#include <future>
#include <map>
#include <span>
#include <string>

#include "base/Event.h"
#include "host/device/Sounds.h"
#include "host/window/Limiter.h"

namespace ruvo::host {

/// Lets the program's sounds be heard, and never clips.
///
/// Where there is no sound, or no longer, it looks for it again every few seconds, on a thread of
/// its own: a sound server may answer late.
class Mixer : public Loudspeaker {
public:
    Mixer();
    ~Mixer() override;
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    /// Once in a frame, however many ask for it. The music steps back for what lasts so long that
    /// it is a tune of its own.
    void Play(const std::filesystem::path& file) override;
    void PlayMusic(const std::filesystem::path& file) override;
    /// It fades within a tenth of a second.
    void StopMusic() override;
    void SetVolumes(float sounds, float music) override;
    /// Everything goes on unheard, and comes back softly.
    void SetSilent(bool value) { isSilent = value; }

private:
    struct Sound {
        /// None for a file that cannot be played.
        Mix_Chunk* samples = nullptr;
        /// In which it last began.
        int64_t frame = -1;
    };

    void Follow();
    /// Returns why there is no sound, or nothing.
    std::string Open();
    void Close();
    void FreeMusic();
    void ApplyMusicVolume();
    void BalanceMusic();
    void Finish(std::span<float> samples);

    Subscription frame;
    /// While it runs, nothing else touches the device.
    std::future<std::string> opening;
    bool hasComplained = false;
    double nextTry = 0;
    std::atomic<bool> isOpen = false, isLost = false, isSilent = false;
    float loudness = 0;
    Limiter limiter;
    std::map<std::filesystem::path, Sound> sounds;
    Mix_Music* music = nullptr;
    /// The music is read from it while it plays.
    std::string musicFile;
    /// `musicShare` is what a tune leaves of the music, until its end.
    float musicVolume = 1, musicShare = 1;
    double tuneEnd = 0;
};

}  // namespace ruvo::host
