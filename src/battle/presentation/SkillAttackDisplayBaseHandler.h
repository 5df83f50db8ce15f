#pragma once

#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "battle/rules/playback/BattleDisplayDetailData.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

class BattleSkillPlaybackMgr;

/// Base class for battle step handlers. Each handler plays one type of step.
class SkillDisplayBaseHandler : public host::Object {
public:
    SkillDisplayBaseHandler(BattleSkillPlaybackMgr& playbackMgr, DisplayType type)
        : playbackMgr(playbackMgr), type(type) {}

    DisplayType Type() const { return type; }
    virtual void Play(BattleDisplayDetailData data);
    /// Shows all remaining results and ends the step immediately.
    virtual void SkipToEnd() { Finish(); }

protected:
    /// Ends the step, unless it has already ended. This may start the next step, so callers must
    /// return immediately afterwards.
    virtual void Finish();

    BattleDisplayDetailData currentData;
    BattleSkillPlaybackMgr& playbackMgr;

private:
    DisplayType type;
    bool isPlaying = false;
};

/// Base class for handlers that animate creatures. A step ends once all creatures are idle again
/// and the last hit has been visible for a moment.
class SkillAttackDisplayBaseHandler : public SkillDisplayBaseHandler,
                                      public IZeqCharacterAnimHandler {
public:
    using SkillDisplayBaseHandler::SkillDisplayBaseHandler;

    void SkipToEnd() override;
    void AnimEvent_OnHit(CharacterControl& charControl) override;
    void OnAnimationEnd(CharacterControl& charControl) override;

protected:
    void Finish() override;

    /// Registers the participants that the step must wait for, then invokes `start`. The step can't
    /// end before `start` returns.
    void StartWithParticipants(const std::vector<CharacterControl*>& participants,
                               const std::function<void()>& start);
    /// Starts the camera clip and all attacks, in the order they were recorded.
    void StartAttacks();
    /// Starts an attack animation. Returns false if the attack can't be animated. In that case,
    /// only its result is shown.
    virtual bool StartPlayAnim(const BattleDisplayATKDescript&) { return false; }

    static CharacterControl* GetBody(const ZeqCharacter* character);
    void ShowDamageDisplay(ZeqCharacter* character, const BattleDisplayATKChange& change,
                           bool playHurtAnim);
    void ShowBuffDisplay(ZeqCharacter* character, const BattleDisplayATKChange& change);
    void ShowCharacterChange(const BattleDisplayATKChar& changed);
    /// Delays the end of the step so that the player has time to see the hit.
    void DelayEndForHit();

    /// The participants still being animated. The step can't end until this list is empty.
    std::vector<host::Ref<CharacterControl>> animatingChar;
    const RuvoAnimStaticData* attackerAnimData = nullptr;

private:
    /// Switches to the environment of the step's first ultra skill. Returns the creature that uses
    /// the skill, or null if the environment stays the same.
    const CharacterControl* EnterUltraEnvironment() const;
    void Show(const BattleDisplayATKDescript& attack);
    void FinishIfDone();

    /// The `BattleUID`s of attackers whose hits haven't been shown yet.
    std::vector<int32_t> pendingAttackerUids;
    bool isStarting = false;
    /// The earliest game time at which the step can end.
    double earliestEndTime = 0;
    host::TweenHandle endDelayTween;
};

}  // namespace ruvo
