#pragma once

#include <filesystem>
#include <map>

struct Mix_Chunk;

namespace ruvo::host {

/// Lets the program's sounds be heard. A device without sound is no fault; it stays silent.
class Mixer {
public:
    Mixer();
    ~Mixer();
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

private:
    void Play(const std::filesystem::path& file);

    bool isOpen = false;
    /// None for a file that cannot be played.
    std::map<std::filesystem::path, Mix_Chunk*> sounds;
};

}  // namespace ruvo::host
