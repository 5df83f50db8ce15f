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

/// The audio output, with a limiter that prevents clipping.
///
/// If there is no audio device, or the device is lost, the mixer tries to open one every few
/// seconds. This runs on a separate thread, because a sound server may respond slowly.
class Mixer : public AudioOutput {
public:
    Mixer();
    ~Mixer() override;
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    /// Plays a sound, at most once per frame. Sounds longer than four seconds are tunes, and the
    /// music is ducked while they play.
    void Play(const std::filesystem::path& file) override;
    void PlayMusic(const std::filesystem::path& file) override;
    /// Fades out the music within a tenth of a second.
    void StopMusic() override;
    void SetVolumes(float sounds, float music) override;
    /// Mutes or unmutes the output. Muted sounds continue to play, and fade in when unmuted.
    void SetMuted(bool value) { isMuted = value; }

private:
    struct Sound {
        /// Null if the file can't be played.
        Mix_Chunk* samples = nullptr;
        /// The frame in which it was last played.
        int64_t frame = -1;
    };

    void Update();
    /// Opens the audio device. Returns an error message, or an empty string on success.
    std::string Open();
    void Close();
    void FreeMusic();
    void ApplyMusicVolume();
    void UpdateDucking();
    void Finish(std::span<float> samples);

    Subscription frame;
    /// The pending attempt to open the device. Nothing else may use the device until it has
    /// finished.
    std::future<std::string> opening;
    bool hasLoggedError = false;
    double nextAttemptTime = 0;
    std::atomic<bool> isOpen = false, isLost = false, isMuted = false;
    float fadeGain = 0;
    Limiter limiter;
    std::map<std::filesystem::path, Sound> sounds;
    Mix_Music* music = nullptr;
    /// The contents of the music file, which must remain in memory while the music plays.
    std::string musicFile;
    /// `musicDucking` is the volume factor that lowers the music while a tune plays.
    float musicVolume = 1, musicDucking = 1;
    double tuneEnd = 0;
};

}  // namespace ruvo::host
