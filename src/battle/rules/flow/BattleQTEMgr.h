#pragma once

#include "battle/rules/Battle.h"
#include "battle/rules/flow/BattleInterface.h"
#include "battle/rules/input/BattleQTEHandlers.h"

namespace ruvo {

/// Decides whether a round begins with a QTE, which one, and who wins it.
class BattleQTEMgr {
public:
    BattleQTEMgr(Battle& battle, const BattleSkillDetectMgr& detection)
        : battle(battle), detection(detection) {}

    /// In a real-time battle the server names the QTE; 0 stands for none.
    void SetPvpQTE(int32_t qteId, int32_t resultId);
    /// Asked once in every round. The chances are drawn even when nothing comes of them.
    bool ActiveQTE();
    void OnBallClick(const BattleBallData& ball, float timeLeft);
    /// On auto a coin decides. A rival who has left doesn't win any more.
    QTEResult OnQTEFinish(bool isAuto, bool isRivalGone);

    int32_t CurrentBattleQTEID() const { return battleQTEID; }
    int32_t CurrentBattleQTEResultID() const { return battleQTEResultID; }
    float GetQTEDuration() const { return duration; }
    /// The skill that the winner fires.
    int32_t GetTriggeredSkillID() const { return triggeredSkillID; }
    /// What is counted; none before the first QTE.
    const BattleQTEBaseHandler* GetCurrentHandler() const { return handler.get(); }
    int32_t GetQTEFinalScore() const;

    /// The score after each tap.
    Event<int32_t> OnQTEValueChanged;

    int32_t currentEnemyScore = 0;

private:
    bool DrawChallenge();
    void DrawRandomQTE(const DungeonQTEData& choice);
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
