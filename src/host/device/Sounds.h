#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <string_view>

namespace ruvo::host {

/// What sounds are heard with. Volumes go from 0 to 1.
class Loudspeaker {
public:
    virtual ~Loudspeaker() = default;
    virtual void Play(const std::filesystem::path& file) = 0;
    virtual void PlayMusic(const std::filesystem::path& file) = 0;
    virtual void StopMusic() = 0;
    virtual void SetVolumes(float sounds, float music) = 0;
};

/// Plays short sounds, and one music at a time. Without a window, or without loudspeakers, it is
/// silent.
///
/// The asset for "Sound/UI_Button" is "Sound/UI_Button.ogg" or ".wav". A missing one is logged
/// once.
class Sounds {
public:
    bool Has(std::string_view path) const { return !Find(path).empty(); }
    /// Plays a sound once, beside the others.
    void Play(std::string_view path);
    /// Plays a sound over and over, in place of the music before it. A missing one changes nothing.
    void PlayMusic(std::string_view path);
    void StopMusic();
    /// What is playing, or empty.
    const std::string& Music() const { return music; }

    float Volume() const { return volume; }
    void SetVolume(float value);
    float MusicVolume() const { return musicVolume; }
    void SetMusicVolume(float value);

    /// None lets it fall silent.
    void Connect(Loudspeaker* value);

private:
    static std::filesystem::path Find(std::string_view path);
    /// The same for one that is to be heard.
    std::filesystem::path Get(std::string_view path);
    void TellVolumes() const;

    Loudspeaker* loudspeaker = nullptr;
    std::string music;
    float volume = 1, musicVolume = 1;
    std::set<std::string, std::less<>> missing;
};

}  // namespace ruvo::host
