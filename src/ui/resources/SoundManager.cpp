#include "ui/resources/SoundManager.h"

#include "app/model/LocalDataMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "host/device/AudioPlayer.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

namespace {

constexpr float fadeSeconds = 2;

host::AudioPlayer& GetAudioPlayer() {
    return Service<host::AudioPlayer>();
}

/// Returns a sound's path. Sound effects may be in a separate downloaded bundle.
std::string FindSoundPath(std::string_view key) {
    const std::string effect = GetAssetsUtils::ResolvePath("effect/" + std::string(key));
    return GetAudioPlayer().Exists(effect)
               ? effect
               : GetAssetsUtils::ResolvePath("Sound/" + std::string(key));
}

const std::string* FindKey(int32_t id) {
    const SoundData* const row = Service<StaticDataContainer>().GetSoundData().Find(id);
    return row ? &row->fileName : nullptr;
}

host::Tween FadeMusic(host::Object& owner, float volume) {
    return host::Change(
        owner, [] { return GetAudioPlayer().MusicVolume(); },
        [](float now) { GetAudioPlayer().SetMusicVolume(now); }, volume, fadeSeconds);
}

}  // namespace

void SoundManager::OnInstanceCreated() {
    GetNode().PersistAcrossScenes();
    SetSoundEffectVolume(LocalDataMgr::Instance().SfxVolume);
    SetBgmVolume(LocalDataMgr::Instance().BgmVolume);
}

void SoundManager::PlaySoundEffect(Def::SoundID id, float delay) {
    PlaySoundEffect(static_cast<int32_t>(id), delay);
}

void SoundManager::PlaySoundEffect(int32_t id, float delay) {
    // Clicks can occur before the sound table is loaded.
    if (id == static_cast<int32_t>(Def::SoundID::DefaultClickID)) {
        return PlaySoundEffect("UI_Button", delay);
    }
    if (const std::string* key = FindKey(id)) PlaySoundEffect(*key, delay);
}

void SoundManager::PlaySoundEffect(std::string_view key, float delay) {
    if (delay == 0) return GetAudioPlayer().Play(FindSoundPath(key));
    Start([](SoundManager& self, std::string later, float seconds) -> host::Coroutine {
        co_await host::Seconds(seconds);
        self.PlaySoundEffect(later);
    }(*this, std::string(key), delay));
}

void SoundManager::PlayBgm(Def::BgmID id) {
    if (const std::string* key = FindKey(static_cast<int32_t>(id))) PlayBgm(*key);
}

void SoundManager::PlayBgm(std::string_view key) {
    // Keeps playing if the track is the same, unless it was stopped.
    if (key == currentBgmKey && !GetAudioPlayer().MusicPath().empty()) return;
    const bool isFirst = currentBgmKey.empty();
    currentBgmKey = key;
    // A new request cancels the fade that is in progress.
    fadeTween.Stop();
    if (isFirst) return FadeIn();
    fadeTween = Play(FadeMusic(*this, 0).Then([this] { FadeIn(); }));
}

void SoundManager::FadeIn() {
    GetAudioPlayer().SetMusicVolume(0);
    GetAudioPlayer().PlayMusic(FindSoundPath(currentBgmKey));
    fadeTween = Play(FadeMusic(*this, LocalDataMgr::Instance().BgmVolume));
}

void SoundManager::StopBgm() {
    fadeTween.Stop();
    GetAudioPlayer().StopMusic();
}

void SoundManager::SetSoundEffectVolume(float value) {
    GetAudioPlayer().SetSoundVolume(value);
}

void SoundManager::SetBgmVolume(float value) {
    // Doesn't stop a fade-out, because the next track fades in to the volume from the settings.
    if (GetAudioPlayer().MusicPath() == FindSoundPath(currentBgmKey)) fadeTween.Stop();
    GetAudioPlayer().SetMusicVolume(value);
}

}  // namespace ruvo
