#pragma once

#include <functional>

#include "battle/rules/playback/BattleDisplayDetailData.h"

namespace ruvo {

/// How a partner of the battle tells that it is done, inside the call or later.
using Callback = std::function<void()>;

enum class BattleBanner : int32_t { Start = 0, Draw = 1, Victory = 2, Lose = 3 };

/// The battlefield as the rules see it: creatures, cameras and effects.
class BattleStage {
public:
    virtual ~BattleStage() = default;

    /// Both sides take their places.
    virtual void Init(Battle& battle, int32_t backgroundId) = 0;

    virtual void PlayGameStartClip(Callback onEnd) = 0;
    virtual void PlayGameNormalClip() = 0;
    virtual void PlayGameEndClip(Callback onEnd) = 0;
    virtual void PlayBanner(BattleBanner banner, Callback onEnd) = 0;
    /// Shows what a step did. An empty record is shown at once.
    virtual void Play(BattleDisplayDetailData record, Callback onEnd) = 0;

    /// A creature comes from the reserve.
    virtual void Fill(ZeqCharacter& character) = 0;
    /// May be asked again for a creature that lies there already.
    virtual void PlayDead(ZeqCharacter& character) = 0;
    /// A fallen creature fades out.
    virtual void Destroy(ZeqCharacter& character, Callback onEnd) = 0;
    virtual void Resurrect(ZeqCharacter& character) = 0;
    virtual void PlayWin(ZeqCharacter& character) = 0;
    /// Whatever still flies around disappears.
    virtual void OnGameEnd() = 0;
};

}  // namespace ruvo
