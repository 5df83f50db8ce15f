#pragma once

#include "battle/rules/Battle.h"
#include "battle/rules/flow/BattleUI.h"
#include "battle/rules/input/BattleQTEHandlers.h"

namespace ruvo {

/// Manages the quick-time event (QTE) at the start of a round.
class BattleQTEMgr {
public:
    BattleQTEMgr(Battle& battle, const BattleSkillDetectMgr& skillDetectMgr)
        : battle(battle), skillDetectMgr(skillDetectMgr) {}

    /// Sets the QTE selected by the server for a real-time battle. Pass a `qteId` of 0 for no QTE.
    void SetPvpQTE(int32_t qteId, int32_t resultId);
    /// Starts this round's QTE. Returns false if the round has no QTE.
    ///
    /// Must be called exactly once per round, because it may advance the random number generator
    /// even if there is no QTE.
    bool ActiveQTE();
    void OnBallClick(const BattleBallData& ball, float timeLeft);
    /// Returns the result of the QTE. In real-time battles, the higher score wins, but the player
    /// always wins if `hasOpponentLeft` is true. In other battles, the result is random if `isAuto`
    /// is true.
    QTEResult OnQTEFinish(bool isAuto, bool hasOpponentLeft);

    int32_t CurrentBattleQTEID() const { return currentQteId; }
    int32_t CurrentBattleQTEResultID() const { return currentQteResultId; }
    float GetQTEDuration() const { return duration; }
    /// Returns the ID of the skill that the winner triggers.
    int32_t GetTriggeredSkillID() const { return triggeredSkillId; }
    /// Returns the handler of the latest QTE, or null before the first QTE.
    const BattleQTEBaseHandler* GetCurrentHandler() const { return handler.get(); }
    int32_t GetQTEFinalScore() const;

    /// Raised after each tap, with the new score.
    Event<int32_t> OnQTEValueChanged;

    int32_t currentEnemyScore = 0;

private:
    bool PickDungeonQTE();
    void PickRandomQTE(const DungeonQTEData& options);
    std::unique_ptr<BattleQTEBaseHandler> CreateHandler(const BattleQTEData& data) const;

    Battle& battle;
    const BattleSkillDetectMgr& skillDetectMgr;
    std::unique_ptr<BattleQTEBaseHandler> handler;
    int32_t currentQteId = 0, currentQteResultId = 0;
    int32_t qteCount = 0;
    float duration = 0;
    int32_t triggeredSkillId = 0;
};

}  // namespace ruvo
