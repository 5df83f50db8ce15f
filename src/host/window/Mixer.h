#pragma once

#include <SDL2/SDL_mixer.h>

#include <atomic>
#include <future>
#include <map>
#include <span>
#include <string>

#include "base/Event.h"
#include "host/device/AudioPlayer.h"
#include "host/window/Limiter.h"

namespace ruvo::host {

/// Plays sounds and music. If there is no audio device, periodically tries to open one on a
/// background thread, because sound servers may respond slowly.
class Mixer : public AudioOutput {
public:
    Mixer();
    ~Mixer() override;
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    /// Plays a sound, unless the same file has already been played this frame. Sounds longer than
    /// four seconds duck the music.
    void Play(const std::filesystem::path& file) override;
    void PlayMusic(const std::filesystem::path& file) override;
    /// Fades out the music over 100 ms.
    void StopMusic() override;
    void SetVolumes(float sounds, float music) override;
    /// Mutes or unmutes the output. Playback continues while muted.
    void SetMuted(bool value) { isMuted = value; }

private:
    struct Sound {
        /// The decoded samples, or null if the file can't be played.
        Mix_Chunk* samples = nullptr;
        /// The frame in which the sound was last played.
        int64_t lastPlayedFrame = -1;
    };

    void Update();
    /// Opens the audio device. Returns an error message, or an empty string on success.
    std::string Open();
    void Close();
    void FreeMusic();
    void ApplyMusicVolume();
    void UpdateDucking();
    /// Applies fades and the limiter to the mixed audio. Called on the audio thread.
    void Finish(std::span<float> samples);

    Subscription updateSubscription;
    /// The result of opening the audio device on a background thread. The device must not be used
    /// while this is pending.
    std::future<std::string> pendingOpen;
    bool hasLoggedError = false;
    double nextOpenAttemptTime = 0;
    std::atomic<bool> isOpen = false, isDeviceLost = false, isMuted = false;
    float fadeGain = 0;
    Limiter limiter;
    std::map<std::filesystem::path, Sound> sounds;
    Mix_Music* music = nullptr;
    /// The music file's contents, which must stay in memory during playback.
    std::string musicFileData;
    /// `duckingGain` scales the music volume while a long sound plays.
    float musicVolume = 1, duckingGain = 1;
    double longSoundEndTime = 0;
};

}  // namespace ruvo::host
