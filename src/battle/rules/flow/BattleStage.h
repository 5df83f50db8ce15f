#pragma once

#include <functional>

#include "battle/rules/playback/BattleDisplayDetailData.h"

namespace ruvo {

/// A completion callback. May be invoked synchronously.
using Callback = std::function<void()>;

enum class BattleBanner : int32_t { Start = 0, Draw = 1, Victory = 2, Lose = 3 };

/// A battle's interface to the visible battlefield, including creatures, cameras and effects.
class BattleStage {
public:
    virtual ~BattleStage() = default;

    /// Sets up the battlefield with both teams.
    virtual void Init(Battle& battle, int32_t backgroundId) = 0;

    virtual void PlayGameStartClip(Callback onEnd) = 0;
    virtual void PlayGameNormalClip() = 0;
    virtual void PlayGameEndClip(Callback onEnd) = 0;
    virtual void PlayBanner(BattleBanner banner, Callback onEnd) = 0;
    /// Plays the animations for a recorded battle step. Invokes `onEnd` immediately if the record
    /// is empty.
    virtual void Play(BattleDisplayDetailData record, Callback onEnd) = 0;

    /// Shows a reserve creature entering, or a revived one whose body has already faded out.
    virtual void PlayEntrance(ZeqCharacter& character) = 0;
    /// Plays a creature's death animation. May be called more than once for the same creature.
    virtual void PlayDead(ZeqCharacter& character) = 0;
    /// Fades out a dead creature.
    virtual void FadeOut(ZeqCharacter& character, Callback onEnd) = 0;
    virtual void Resurrect(ZeqCharacter& character) = 0;
    virtual void PlayWinAnimation(ZeqCharacter& character) = 0;
    /// Stops playback, removes all projectiles and hides the banner.
    virtual void OnGameEnd() = 0;
};

}  // namespace ruvo
