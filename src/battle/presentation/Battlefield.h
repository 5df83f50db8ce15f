#pragma once

#include "battle/presentation/BattleSkillPlaybackMgr.h"
#include "battle/presentation/GameStartAnimation.h"

namespace ruvo {

/// The 3D battle scene. Owns the camera, the creatures and all effects.
class Battlefield final : public host::Component, public BattleStage {
public:
    void OnCreated() override;

    /// Sets the HUD banner for announcements. Pass null to skip announcements.
    void SetBanner(GameStartAnimation* value) { banner = value; }
    BattleSkillPlaybackMgr& DisplayPlaybackMgr() const { return *playbackMgr; }

    void Init(Battle& value, int32_t backgroundId) override;
    void PlayGameStartClip(Callback onEnd) override;
    void PlayGameNormalClip() override;
    void PlayGameEndClip(Callback onEnd) override;
    void PlayBanner(BattleBanner type, Callback onEnd) override;
    void Play(BattleDisplayDetailData record, Callback onEnd) override;
    void PlayEntrance(ZeqCharacter& character) override;
    void PlayDead(ZeqCharacter& character) override;
    void FadeOut(ZeqCharacter& character, Callback onEnd) override;
    void Resurrect(ZeqCharacter& character) override;
    void PlayWinAnimation(ZeqCharacter& character) override;
    void OnGameEnd() override;

private:
    /// Preloads the effects and environments for all skills, to prevent stuttering during the
    /// battle.
    void PreloadAllRuvoSkillAssets() const;
    void PreloadRuvoSkillAssets(const ZeqCharacter& character) const;

    Battle* battle = nullptr;
    host::Part<MainGameRuvoPositionHandler> positionHandler{this, ""};
    host::Ref<BattleSkillPlaybackMgr> playbackMgr;
    host::Ref<GameStartAnimation> banner;
};

}  // namespace ruvo
