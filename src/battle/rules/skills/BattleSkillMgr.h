#pragma once

#include <set>
#include <span>

#include "base/Event.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// Collects what both sides trigger by hand during a round.
class BattleSkillMgr {
public:
    using Batches = BattleActionMgr::Batches;
    using Skills = std::vector<const RuvoSkillData*>;

    BattleSkillMgr(const StaticDataContainer& data, std::span<const NetBattleData> rivals);

    /// Skills that were found together. `time` is what is left of the countdown.
    void OnDetectSkill(Skills list, float time);
    /// Those of the rival. Skills that none of the rival's creatures has are left out.
    void OnDetectSkill_Enemy(std::span<const int32_t> skillIDs, float time);

    const Batches& GetActiveSkill() const { return activeSkill; }
    const Batches& GetActiveSkill_Enemy() const { return activeSkill_Enemy; }
    int32_t GetActiveSkillCount() const;
    void Clear();

    /// Once for every skill that is triggered.
    Event<Def::TeamSide, const RuvoSkillData&> OnActiveSkill;

private:
    void Add(Def::TeamSide side, Skills list, float time);

    const StaticDataContainer& data;
    /// Of all their creatures, the fallen too.
    std::set<int32_t> rivalSkills;
    Batches activeSkill, activeSkill_Enemy;
};

/// The group that plays the skill which a QTE has won, and its step. None when there is nothing to
/// play.
struct QTESkillGroup {
    BattleActionGroupData group;
    DisplayType type{};
};
std::optional<QTESkillGroup> CreateQTESkillGroupData(Battle& battle, int32_t skillId,
                                                     Def::TeamSide winnerSide);

}  // namespace ruvo
