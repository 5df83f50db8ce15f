#pragma once

#include "core/SingletonBehaviour.h"
#include "definitions/def/Screens.h"
#include "host/time/Tween.h"

namespace ruvo {

/// Plays the game's sounds and music, by their rows in the sound table or by their names.
class SoundManager : public SingletonBehaviour<SoundManager> {
public:
    void OnInstanceCreated() override;

    /// After `delay` seconds of game time.
    void PlaySoundEffect(Def::SoundID id, float delay = 0);
    void PlaySoundEffect(int32_t id, float delay = 0);
    void PlaySoundEffect(std::string_view key, float delay = 0);

    /// The music before it fades out, then this one fades in. The same music just goes on.
    void PlayBgm(Def::BgmID id);
    void PlayBgm(std::string_view key);
    void StopBgm();

    /// From 0 to 1, for now; the settings remember them.
    void SetSoundEffectVolume(float value);
    void SetBgmVolume(float value);

private:
    void FadeIn();

    std::string currentBgmKey;
    host::TweenHandle fading;
};

}  // namespace ruvo
