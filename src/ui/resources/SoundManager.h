#pragma once

#include "core/SingletonBehaviour.h"
#include "definitions/def/Screens.h"
#include "host/time/Tween.h"

namespace ruvo {

/// Plays sound effects and music. Sounds are identified by name or by their ID in the sound table.
class SoundManager : public SingletonBehaviour<SoundManager> {
public:
    void OnInstanceCreated() override;

    /// Plays a sound effect after `delay` seconds of game time.
    void PlaySoundEffect(Def::SoundID id, float delay = 0);
    void PlaySoundEffect(int32_t id, float delay = 0);
    void PlaySoundEffect(std::string_view key, float delay = 0);

    /// Fades out the current track, then fades in the new one. Does nothing if the requested track
    /// is already playing.
    void PlayBgm(Def::BgmID id);
    void PlayBgm(std::string_view key);
    void StopBgm();

    /// Sets the volume, from 0 to 1, without saving it to the settings.
    void SetSoundEffectVolume(float value);
    void SetBgmVolume(float value);

private:
    void FadeIn();

    std::string currentBgmKey;
    host::TweenHandle fadeTween;
};

}  // namespace ruvo
