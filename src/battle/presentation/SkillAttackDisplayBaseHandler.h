#pragma once

#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "battle/rules/playback/BattleDisplayDetailData.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

class BattleSkillPlaybackMgr;

/// The base class for the handlers of battle steps. Each handler plays one type of step.
class SkillDisplayBaseHandler : public host::Object {
public:
    SkillDisplayBaseHandler(BattleSkillPlaybackMgr& playbackMgr, DisplayType type)
        : playbackMgr(playbackMgr), type(type) {}

    DisplayType Type() const { return type; }
    virtual void Play(BattleDisplayDetailData data);
    /// Ends the step immediately, after showing all remaining results.
    virtual void End() { Finish(); }

protected:
    /// Reports the end of the step, once per `Play`. May start the next step, so it must be the
    /// last call in a function.
    virtual void Finish();

    BattleDisplayDetailData currentData;
    BattleSkillPlaybackMgr& playbackMgr;

private:
    DisplayType type;
    bool isPlaying = false;
};

/// The base class for handlers that animate creatures. A step ends when all creatures are idle
/// again and the last hit has been visible for a moment.
class SkillAttackDisplayBaseHandler : public SkillDisplayBaseHandler,
                                      public IZeqCharacterAnimHandler {
public:
    using SkillDisplayBaseHandler::SkillDisplayBaseHandler;

    void End() override;
    void AnimEvent_OnHit(CharacterControl& charControl) override;
    void OnAnimationEnd(CharacterControl& charControl) override;

protected:
    void Finish() override;

    /// Registers all participants, then calls `start`. The step can't end before `start` returns.
    void StartWithParticipants(const std::vector<CharacterControl*>& participants,
                               const std::function<void()>& start);
    /// Starts the camera clip and all attacks, in their recorded order. The first ultra skill, if
    /// any, determines the environment for the whole step.
    void StartAttacks();
    /// Starts an attack animation. Returns false if only the result can be shown.
    virtual bool StartPlayAnim(const BattleDisplayATKDescript&) { return false; }

    static CharacterControl* GetBody(const ZeqCharacter* character);
    void ShowDamageDisplay(ZeqCharacter* character, const BattleDisplayATKChange& change,
                           bool playHurtAnim);
    void ShowBuffDisplay(ZeqCharacter* character, const BattleDisplayATKChange& change);
    void ShowChange(const BattleDisplayATKChar& changed);
    /// Delays the end of the step to give the player time to see the hit.
    void DelayEndForHit();

    /// The participants whose animations haven't finished yet. The step waits for them.
    std::vector<host::Ref<CharacterControl>> animatingChar;
    const RuvoAnimStaticData* attackerAnimData = nullptr;

private:
    /// Switches to the environment of the first ultra skill. Returns the creature using that skill,
    /// or null if there is none.
    const CharacterControl* EnterUltraEnvironment() const;
    void Show(const BattleDisplayATKDescript& attack);
    void FinishIfDone();

    /// The `BattleUID`s of attackers whose hits haven't been shown yet.
    std::vector<int32_t> pendingHits;
    bool isStarting = false;
    /// The earliest game time at which the step can end.
    double earliestEnd = 0;
    host::TweenHandle endDelay;
};

}  // namespace ruvo
