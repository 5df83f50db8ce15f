#pragma once

#include "battle/presentation/BattleSkillPlaybackMgr.h"
#include "battle/presentation/GameStartAnimation.h"

namespace ruvo {

/// The stage of a battle in the world: "Prefab/Battle/Battlefield". All that it shows goes with its
/// object.
class Battlefield final : public host::Component, public BattleStage {
public:
    void OnCreated() override;

    /// What belongs to the interface and follows the course of the battle.
    void SetBanner(GameStartAnimation* value) { banner = value; }
    BattleSkillPlaybackMgr& DisplayPlaybackMgr() const { return *playback; }

    void Init(Battle& value, int32_t backgroundId) override;
    void PlayGameStartClip(Callback onEnd) override;
    void PlayGameNormalClip() override;
    void PlayGameEndClip(Callback onEnd) override;
    void PlayBanner(BattleBanner type, Callback onEnd) override;
    void Play(BattleDisplayDetailData record, Callback onEnd) override;
    void Fill(ZeqCharacter& character) override;
    void PlayDead(ZeqCharacter& character) override;
    void Destroy(ZeqCharacter& character, Callback onEnd) override;
    void Resurrect(ZeqCharacter& character) override;
    void PlayWin(ZeqCharacter& character) override;
    void OnGameEnd() override;

private:
    /// Makes ready what the creatures will need, so that no effect stutters.
    void PreloadAllRuvoSkillAssets() const;
    void PreloadRuvoSkillAssets(const ZeqCharacter& character) const;

    Battle* battle = nullptr;
    host::Part<MainGameRuvoPositionHandler> places{this, ""};
    host::Ref<BattleSkillPlaybackMgr> playback;
    host::Ref<GameStartAnimation> banner;
};

}  // namespace ruvo
