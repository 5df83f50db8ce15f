#include "host/device/AudioPlayer.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Assets.h"

namespace ruvo::host {

std::filesystem::path AudioPlayer::Find(std::string_view path) {
    for (const char* ending : {".ogg", ".wav"}) {
        auto file = Service<Assets>().Find(std::string(path) + ending);
        if (!file.empty()) return file;
    }
    return {};
}

std::filesystem::path AudioPlayer::FindSoundFile(std::string_view path) {
    auto file = Find(path);
    if (file.empty() && missingPaths.emplace(path).second) {
        Log::Warning("Can't find the sound \"" + std::string(path) + "\"");
    }
    return file;
}

void AudioPlayer::Play(std::string_view path) {
    const auto file = FindSoundFile(path);
    if (output && !file.empty()) output->Play(file);
}

void AudioPlayer::PlayMusic(std::string_view path) {
    const auto file = FindSoundFile(path);
    if (file.empty()) return;
    musicPath = path;
    if (output) output->PlayMusic(file);
}

void AudioPlayer::StopMusic() {
    musicPath.clear();
    if (output) output->StopMusic();
}

void AudioPlayer::SetSoundVolume(float value) {
    soundVolume = std::clamp(value, 0.0f, 1.0f);
    ApplyVolumes();
}

void AudioPlayer::SetMusicVolume(float value) {
    musicVolume = std::clamp(value, 0.0f, 1.0f);
    ApplyVolumes();
}

void AudioPlayer::ApplyVolumes() const {
    if (output) output->SetVolumes(soundVolume, musicVolume);
}

void AudioPlayer::SetOutput(AudioOutput* value) {
    output = value;
    ApplyVolumes();
    if (!musicPath.empty()) PlayMusic(std::string(musicPath));
}

}  // namespace ruvo::host
