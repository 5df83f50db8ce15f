#pragma once

#include <set>
#include <span>

#include "base/Event.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// Collects the skills that both players trigger manually during a round.
class BattleSkillMgr {
public:
    using Batches = BattleActionMgr::Batches;
    using Skills = std::vector<const RuvoSkillData*>;

    BattleSkillMgr(const StaticDataContainer& data, std::span<const NetBattleData> rivals);

    /// Adds skills that the player triggered together. `time` is the time left on the countdown.
    void OnDetectSkill(Skills list, float time);
    /// Adds skills that the rival triggered. Ignores skills that none of the rival's creatures has.
    void OnDetectSkill_Enemy(std::span<const int32_t> skillIDs, float time);

    const Batches& GetActiveSkill() const { return activeSkill; }
    const Batches& GetActiveSkill_Enemy() const { return activeSkill_Enemy; }
    int32_t GetActiveSkillCount() const;
    void Clear();

    /// Raised for each triggered skill.
    Event<Def::TeamSide, const RuvoSkillData&> OnActiveSkill;

private:
    void Add(Def::TeamSide side, Skills list, float time);

    const StaticDataContainer& data;
    /// The IDs of all skills in the rival's team, including those of dead creatures.
    std::set<int32_t> rivalSkills;
    Batches activeSkill, activeSkill_Enemy;
};

/// The skill triggered by the winner of a QTE, ready for playback.
struct QTESkillGroup {
    BattleActionGroupData group;
    DisplayType type{};
};
/// Returns `std::nullopt` if there is nothing to play.
std::optional<QTESkillGroup> CreateQTESkillGroupData(Battle& battle, int32_t skillId,
                                                     Def::TeamSide winnerSide);

}  // namespace ruvo
