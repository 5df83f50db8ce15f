#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <string_view>

namespace ruvo::host {

/// An interface for audio output. Volumes range from 0 to 1.
class AudioOutput {
public:
    virtual ~AudioOutput() = default;
    virtual void Play(const std::filesystem::path& file) = 0;
    virtual void PlayMusic(const std::filesystem::path& file) = 0;
    virtual void StopMusic() = 0;
    virtual void SetVolumes(float sounds, float music) = 0;
};

/// Plays sound effects, and one piece of music at a time. Silent without a window or audio device.
///
/// Paths have no extension: "Sound/UI_Button" stands for "Sound/UI_Button.ogg" or ".wav". Each
/// missing sound is logged once.
class Sounds {
public:
    bool Exists(std::string_view path) const { return !Find(path).empty(); }
    /// Plays a sound once. Several sounds can play at the same time.
    void Play(std::string_view path);
    /// Plays music in a loop, replacing any previous music. Does nothing if the file is missing.
    void PlayMusic(std::string_view path);
    void StopMusic();
    /// The path of the current music, or an empty string.
    const std::string& Music() const { return music; }

    float Volume() const { return volume; }
    void SetVolume(float value);
    float MusicVolume() const { return musicVolume; }
    void SetMusicVolume(float value);

    /// Sets the audio output. Null disconnects it.
    void SetOutput(AudioOutput* value);

private:
    static std::filesystem::path Find(std::string_view path);
    /// Like `Find`, but logs each missing sound once.
    std::filesystem::path FindOrLog(std::string_view path);
    void SendVolumes() const;

    AudioOutput* output = nullptr;
    std::string music;
    float volume = 1, musicVolume = 1;
    std::set<std::string, std::less<>> missing;
};

}  // namespace ruvo::host
