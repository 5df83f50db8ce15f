#pragma once

#include "battle/rules/Battle.h"
#include "battle/rules/flow/BattleUI.h"
#include "battle/rules/input/BattleQTEHandlers.h"

namespace ruvo {

/// Manages the QTE (quick-time event) at the start of a round. Selects the QTE, keeps the score and
/// determines the winner.
class BattleQTEMgr {
public:
    BattleQTEMgr(Battle& battle, const BattleSkillDetectMgr& detection)
        : battle(battle), detection(detection) {}

    /// Sets the QTE that the server has chosen for a real-time battle. An ID of 0 means no QTE.
    void SetPvpQTE(int32_t qteId, int32_t resultId);
    /// Starts this round's QTE. Returns false if there is none. Must be called exactly once per
    /// round, because it advances the random generator even without a QTE.
    bool ActiveQTE();
    void OnBallClick(const BattleBallData& ball, float timeLeft);
    /// Determines the result. It is random in auto mode, and always a win if the rival has left.
    QTEResult OnQTEFinish(bool isAuto, bool isRivalGone);

    int32_t CurrentBattleQTEID() const { return battleQTEID; }
    int32_t CurrentBattleQTEResultID() const { return battleQTEResultID; }
    float GetQTEDuration() const { return duration; }
    /// The skill that the winner triggers.
    int32_t GetTriggeredSkillID() const { return triggeredSkillID; }
    /// Returns the handler of the latest QTE, or null before the first one.
    const BattleQTEBaseHandler* GetCurrentHandler() const { return handler.get(); }
    int32_t GetQTEFinalScore() const;

    /// Raised after each tap, with the new score.
    Event<int32_t> OnQTEValueChanged;

    int32_t currentEnemyScore = 0;

private:
    bool PickDungeonQTE();
    void PickRandomQTE(const DungeonQTEData& choice);
    std::unique_ptr<BattleQTEBaseHandler> CreateHandler(const BattleQTEData& data) const;

    Battle& battle;
    const BattleSkillDetectMgr& detection;
    std::unique_ptr<BattleQTEBaseHandler> handler;
    int32_t battleQTEID = 0, battleQTEResultID = 0;
    int32_t qteCount = 0;
    float duration = 0;
    int32_t triggeredSkillID = 0;
};

}  // namespace ruvo
