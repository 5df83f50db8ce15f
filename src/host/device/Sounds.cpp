#include "host/device/Sounds.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Assets.h"

namespace ruvo::host {

std::filesystem::path Sounds::Find(std::string_view path) {
    for (const char* ending : {".ogg", ".wav"}) {
        auto file = Service<Assets>().Find(std::string(path) + ending);
        if (!file.empty()) return file;
    }
    return {};
}

std::filesystem::path Sounds::FindOrLog(std::string_view path) {
    auto file = Find(path);
    if (file.empty() && missing.emplace(path).second) {
        Log::Warning("Can't find the sound \"" + std::string(path) + "\"");
    }
    return file;
}

void Sounds::Play(std::string_view path) {
    const auto file = FindOrLog(path);
    if (output && !file.empty()) output->Play(file);
}

void Sounds::PlayMusic(std::string_view path) {
    const auto file = FindOrLog(path);
    if (file.empty()) return;
    music = path;
    if (output) output->PlayMusic(file);
}

void Sounds::StopMusic() {
    music.clear();
    if (output) output->StopMusic();
}

void Sounds::SetVolume(float value) {
    volume = std::clamp(value, 0.0f, 1.0f);
    SendVolumes();
}

void Sounds::SetMusicVolume(float value) {
    musicVolume = std::clamp(value, 0.0f, 1.0f);
    SendVolumes();
}

void Sounds::SendVolumes() const {
    if (output) output->SetVolumes(volume, musicVolume);
}

void Sounds::SetOutput(AudioOutput* value) {
    output = value;
    SendVolumes();
    if (!music.empty()) PlayMusic(std::string(music));
}

}  // namespace ruvo::host
