#pragma once

#include "battle/rules/Battle.h"
#include "battle/rules/flow/BattleInterface.h"

namespace ruvo {

/// Decides whether a round begins with a QTE, which one, and who wins it.
class BattleQTEMgr {
public:
    explicit BattleQTEMgr(Battle& battle) : battle(battle) {}

    /// In a real-time battle the server names the QTE; 0 stands for none.
    void SetPvpQTE(int32_t qteId, int32_t resultId);
    /// Asked once in every round. The chances are drawn even when nothing comes of them.
    bool ActiveQTE();
    /// On auto a coin decides. Without a tap the duel is lost.
    QTEResult OnQTEFinish(bool isAuto);

    int32_t CurrentBattleQTEID() const { return battleQTEID; }
    int32_t CurrentBattleQTEResultID() const { return battleQTEResultID; }
    float GetQTEDuration() const { return duration; }
    /// The skill that the winner fires.
    int32_t GetTriggeredSkillID() const { return triggeredSkillID; }

private:
    bool DrawChallenge();
    void DrawRandomQTE(const DungeonQTEData& choice);

    Battle& battle;
    int32_t battleQTEID = 0, battleQTEResultID = 0;
    int32_t qteCount = 0;
    float duration = 0;
    int32_t triggeredSkillID = 0;
};

}  // namespace ruvo
