#pragma once

#include <map>

#include "host/device/Sounds.h"
#include "host/window/Limiter.h"

struct Mix_Chunk;
struct _Mix_Music;

namespace ruvo::host {

/// Lets the program's sounds be heard, and never clips. A device without sound is no fault; it
/// stays silent.
class Mixer : public Loudspeaker {
public:
    Mixer();
    ~Mixer() override;
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    /// Once in a frame, however many ask for it.
    void Play(const std::filesystem::path& file) override;
    void PlayMusic(const std::filesystem::path& file) override;
    /// It fades within a tenth of a second.
    void StopMusic() override;
    void SetVolumes(float sounds, float music) override;

private:
    struct Sound {
        /// None for a file that cannot be played.
        Mix_Chunk* samples = nullptr;
        /// In which it last began.
        int64_t frame = -1;
    };

    void FreeMusic();

    bool isOpen = false;
    Limiter limiter;
    std::map<std::filesystem::path, Sound> sounds;
    _Mix_Music* music = nullptr;
};

}  // namespace ruvo::host
