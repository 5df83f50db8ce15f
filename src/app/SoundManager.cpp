#include "app/SoundManager.h"

#include "definitions/StaticDataContainer.h"
#include "host/device/Sounds.h"

namespace ruvo {

void SoundManager::OnInstanceCreated() {
    GetNode().SurviveSceneChanges();
}

void SoundManager::PlaySoundEffect(Def::SoundID id, float delay) {
    PlaySoundEffect(static_cast<int32_t>(id), delay);
}

void SoundManager::PlaySoundEffect(int32_t id, float delay) {
    // Clicks are heard before the table is there.
    if (id == static_cast<int32_t>(Def::SoundID::DefaultClickID)) {
        return PlaySoundEffect("UI_Button", delay);
    }
    const SoundData* const row = Service<StaticDataContainer>().GetSoundData().Find(id);
    if (row) PlaySoundEffect(row->fileName, delay);
}

void SoundManager::PlaySoundEffect(std::string_view key, float delay) {
    if (delay == 0) return Service<host::Sounds>().Play("Sound/" + std::string(key));
    Start([](SoundManager& self, std::string later, float seconds) -> host::Routine {
        co_await host::Seconds(seconds);
        self.PlaySoundEffect(later);
    }(*this, std::string(key), delay));
}

}  // namespace ruvo
