#pragma once

#include <map>

#include "host/device/Sounds.h"

struct Mix_Chunk;
struct _Mix_Music;

namespace ruvo::host {

/// Lets the program's sounds be heard. A device without sound is no fault; it stays silent.
class Mixer : public Loudspeaker {
public:
    Mixer();
    ~Mixer() override;
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    void Play(const std::filesystem::path& file) override;
    void PlayMusic(const std::filesystem::path& file) override;
    void StopMusic() override;
    void SetVolumes(float sounds, float music) override;

private:
    bool isOpen = false;
    /// None for a file that cannot be played.
    std::map<std::filesystem::path, Mix_Chunk*> sounds;
    _Mix_Music* music = nullptr;
};

}  // namespace ruvo::host
