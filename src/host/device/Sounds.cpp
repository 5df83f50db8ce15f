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

std::filesystem::path Sounds::Get(std::string_view path) {
    auto file = Find(path);
    if (file.empty() && missing.emplace(path).second) {
        Log::Warning("There is no sound \"" + std::string(path) + "\"");
    }
    return file;
}

void Sounds::Play(std::string_view path) {
    const auto file = Get(path);
    if (loudspeaker && !file.empty()) loudspeaker->Play(file);
}

void Sounds::PlayMusic(std::string_view path) {
    const auto file = Get(path);
    if (file.empty()) return;
    music = path;
    if (loudspeaker) loudspeaker->PlayMusic(file);
}

void Sounds::StopMusic() {
    music.clear();
    if (loudspeaker) loudspeaker->StopMusic();
}

void Sounds::SetVolume(float value) {
    volume = std::clamp(value, 0.0f, 1.0f);
    TellVolumes();
}

void Sounds::SetMusicVolume(float value) {
    musicVolume = std::clamp(value, 0.0f, 1.0f);
    TellVolumes();
}

void Sounds::TellVolumes() const {
    if (loudspeaker) loudspeaker->SetVolumes(volume, musicVolume);
}

void Sounds::Connect(Loudspeaker* value) {
    loudspeaker = value;
    TellVolumes();
    if (!music.empty()) PlayMusic(std::string(music));
}

}  // namespace ruvo::host
