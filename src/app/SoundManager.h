#pragma once

#include "core/SingletonBehaviour.h"
#include "definitions/def/Screens.h"

namespace ruvo {

/// Plays the game's sounds, by their rows in the sound table or by their names.
class SoundManager : public SingletonBehaviour<SoundManager> {
public:
    void OnInstanceCreated() override;

    /// After `delay` seconds of game time.
    void PlaySoundEffect(Def::SoundID id, float delay = 0);
    void PlaySoundEffect(int32_t id, float delay = 0);
    void PlaySoundEffect(std::string_view key, float delay = 0);
};

}  // namespace ruvo
