#include "ui/resources/SoundManager.h"

#include "app/model/LocalDataMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "host/device/Sounds.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

namespace {

constexpr float fadeSeconds = 2;

host::Sounds& Speaker() {
    return Service<host::Sounds>();
}

/// Downloads may keep the effects apart from the music.
std::string PathOf(std::string_view key) {
    const std::string effect = GetAssetsUtils::FindPath("effect/" + std::string(key));
    return Speaker().Has(effect) ? effect : GetAssetsUtils::FindPath("Sound/" + std::string(key));
}

const std::string* FindKey(int32_t id) {
    const SoundData* const row = Service<StaticDataContainer>().GetSoundData().Find(id);
    return row ? &row->fileName : nullptr;
}

host::Tween FadeMusic(host::Object& owner, float volume) {
    return host::Change(
        owner, [] { return Speaker().MusicVolume(); },
        [](float now) { Speaker().SetMusicVolume(now); }, volume, fadeSeconds);
}

}  // namespace

void SoundManager::OnInstanceCreated() {
    GetNode().SurviveSceneChanges();
    SetSoundEffectVolume(LocalDataMgr::Instance().SfxVolume);
    SetBgmVolume(LocalDataMgr::Instance().BgmVolume);
}

void SoundManager::PlaySoundEffect(Def::SoundID id, float delay) {
    PlaySoundEffect(static_cast<int32_t>(id), delay);
}

void SoundManager::PlaySoundEffect(int32_t id, float delay) {
    // Clicks are heard before the table is there.
    if (id == static_cast<int32_t>(Def::SoundID::DefaultClickID)) {
        return PlaySoundEffect("UI_Button", delay);
    }
    if (const std::string* key = FindKey(id)) PlaySoundEffect(*key, delay);
}

void SoundManager::PlaySoundEffect(std::string_view key, float delay) {
    if (delay == 0) return Speaker().Play(PathOf(key));
    Start([](SoundManager& self, std::string later, float seconds) -> host::Routine {
        co_await host::Seconds(seconds);
        self.PlaySoundEffect(later);
    }(*this, std::string(key), delay));
}

void SoundManager::PlayBgm(Def::BgmID id) {
    if (const std::string* key = FindKey(static_cast<int32_t>(id))) PlayBgm(*key);
}

void SoundManager::PlayBgm(std::string_view key) {
    // What was stopped begins again.
    if (key == currentBgmKey && !Speaker().Music().empty()) return;
    const bool isFirst = currentBgmKey.empty();
    currentBgmKey = key;
    // The newest wish counts, also while the one before it is still fading.
    fading.Stop();
    if (isFirst) return FadeIn();
    fading = Play(FadeMusic(*this, 0).Then([this] { FadeIn(); }));
}

void SoundManager::FadeIn() {
    Speaker().SetMusicVolume(0);
    Speaker().PlayMusic(PathOf(currentBgmKey));
    fading = Play(FadeMusic(*this, LocalDataMgr::Instance().BgmVolume));
}

void SoundManager::StopBgm() {
    fading.Stop();
    Speaker().StopMusic();
}

void SoundManager::SetSoundEffectVolume(float value) {
    Speaker().SetVolume(value);
}

void SoundManager::SetBgmVolume(float value) {
    // What fades out goes on to the next song, which takes the volume from the settings.
    if (Speaker().Music() == PathOf(currentBgmKey)) fading.Stop();
    Speaker().SetMusicVolume(value);
}

}  // namespace ruvo
