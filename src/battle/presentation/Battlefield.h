#pragma once

#include "battle/presentation/BattleSkillPlaybackMgr.h"
#include "battle/presentation/GameStartAnimation.h"

namespace ruvo {

/// The 3D scene of a battle (template "Prefab/Battle/Battlefield"). It owns the camera, the
/// creatures and all effects.
class Battlefield final : public host::Component, public BattleStage {
public:
    void OnCreated() override;

    /// Sets the HUD's banner for announcements. If null, announcements are skipped.
    void SetBanner(GameStartAnimation* value) { banner = value; }
    BattleSkillPlaybackMgr& DisplayPlaybackMgr() const { return *playback; }

    void Init(Battle& value, int32_t backgroundId) override;
    void PlayGameStartClip(Callback onEnd) override;
    void PlayGameNormalClip() override;
    void PlayGameEndClip(Callback onEnd) override;
    void PlayBanner(BattleBanner type, Callback onEnd) override;
    void Play(BattleDisplayDetailData record, Callback onEnd) override;
    void ShowReserveEntry(ZeqCharacter& character) override;
    void PlayDead(ZeqCharacter& character) override;
    void FadeOut(ZeqCharacter& character, Callback onEnd) override;
    void Resurrect(ZeqCharacter& character) override;
    void PlayWin(ZeqCharacter& character) override;
    void OnGameEnd() override;

private:
    /// Preloads the effects and environments of all skills to avoid stutter during the battle.
    void PreloadAllRuvoSkillAssets() const;
    void PreloadRuvoSkillAssets(const ZeqCharacter& character) const;

    Battle* battle = nullptr;
    host::Part<MainGameRuvoPositionHandler> positions{this, ""};
    host::Ref<BattleSkillPlaybackMgr> playback;
    host::Ref<GameStartAnimation> banner;
};

}  // namespace ruvo
