#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Interface for audio output. Volumes range from 0 to 1.
class AudioOutput {
public:
    virtual ~AudioOutput() = default;
    virtual void Play(const std::filesystem::path& file) = 0;
    virtual void PlayMusic(const std::filesystem::path& file) = 0;
    virtual void StopMusic() = 0;
    virtual void SetVolumes(float soundVolume, float musicVolume) = 0;
};

/// Plays sound effects and background music. Silent if there is no window or audio device.
///
/// Paths omit the file extension (".ogg" or ".wav"). Each missing sound is logged only once.
class AudioPlayer {
public:
    bool Exists(std::string_view path) const { return !Find(path).empty(); }
    /// Plays a sound effect once.
    void Play(std::string_view path);
    /// Loops a music track, replacing the current one. Does nothing if the file is missing.
    void PlayMusic(std::string_view path);
    void StopMusic();
    /// Returns the path of the current music track, or an empty string if none.
    const std::string& MusicPath() const { return musicPath; }

    float SoundVolume() const { return soundVolume; }
    void SetSoundVolume(float value);
    float MusicVolume() const { return musicVolume; }
    void SetMusicVolume(float value);

    /// Sets the audio output. Pass null to disconnect it.
    void SetOutput(AudioOutput* value);

private:
    static std::filesystem::path Find(std::string_view path);
    /// Returns the path of the sound file, or an empty path if it doesn't exist. Logs each missing
    /// sound only once.
    std::filesystem::path FindSoundFile(std::string_view path);
    void ApplyVolumes() const;

    AudioOutput* output = nullptr;
    std::string musicPath;
    float soundVolume = 1, musicVolume = 1;
    std::set<std::string, std::less<>> missingPaths;
};

}  // namespace ruvo::host
