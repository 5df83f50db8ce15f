#pragma once

#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "battle/rules/playback/BattleDisplayDetailData.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

class BattleSkillPlaybackMgr;

/// Shows one kind of step.
class SkillDisplayBaseHandler : public host::Object {
public:
    SkillDisplayBaseHandler(BattleSkillPlaybackMgr& playbackMgr, DisplayType type)
        : playbackMgr(playbackMgr), type(type) {}

    DisplayType Type() const { return type; }
    virtual void Play(BattleDisplayDetailData data);
    /// Ends the step at once. What has not been seen yet is shown.
    virtual void End() { Finish(); }

protected:
    /// The step is over. Heeded once for each `Play`. Nothing may follow it in a function, since
    /// the next step may have begun.
    virtual void Finish();

    BattleDisplayDetailData currentData;
    BattleSkillPlaybackMgr& playbackMgr;

private:
    DisplayType type;
    bool isPlaying = false;
};

/// A step for which creatures move. It ends when the last of them has come to rest and its blow has
/// been seen.
class SkillAttackDisplayBaseHandler : public SkillDisplayBaseHandler,
                                      public IZeqCharacterAnimHandler {
public:
    using SkillDisplayBaseHandler::SkillDisplayBaseHandler;

    void End() override;
    void AnimEvent_OnHit(CharacterControl& charControl) override;
    void OnAnimationEnd(CharacterControl& charControl) override;

protected:
    void Finish() override;

    /// All take part from the beginning, so that the step cannot end before the last one has
    /// started.
    void StartAll(const std::vector<CharacterControl*>& participants,
                  const std::function<void()>& start);
    /// Lets the attackers start in the record's order, and the camera go to them. The first great
    /// attack among theirs leads all of them into another world until the step ends.
    void StartAttacks();
    /// Lets an attacker act; false when only the outcome can be shown.
    virtual bool StartPlayAnim(const BattleDisplayATKDescript&) { return false; }

    static CharacterControl* BodyOf(const ZeqCharacter* character);
    void ShowDamageDisplay(ZeqCharacter* character, const BattleDisplayATKChange& change,
                           bool playHurtAnim);
    void ShowBuffDisplay(ZeqCharacter* character, const BattleDisplayATKChange& change);
    void ShowChange(const BattleDisplayATKChar& changed);
    /// What has just landed is looked at for a moment before the battle goes on.
    void LookAtBlow();

    /// Those for whom the step waits.
    std::vector<host::Ref<CharacterControl>> animatingChar;
    const RuvoAnimStaticData* attackerAnimData = nullptr;

private:
    /// Who leads into another world, or none.
    const CharacterControl* EnterUltraWorld() const;
    void Show(const BattleDisplayATKDescript& attack);
    void FinishIfDone();

    /// Attackers that have not hit yet, by `BattleUID`.
    std::vector<int32_t> hitless;
    bool isStarting = false;
    /// In game time.
    double lookingUntil = 0;
    host::TweenHandle looking;
};

}  // namespace ruvo
