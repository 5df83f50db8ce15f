#pragma once

#include <set>
#include <span>

#include "base/Event.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// Collects the skills that each side triggers by entering commands during a round.
class BattleSkillMgr {
public:
    using Batches = BattleActionMgr::Batches;
    using Skills = std::vector<const RuvoSkillData*>;

    BattleSkillMgr(const StaticDataContainer& data, std::span<const NetBattleData> opponentTeam);

    /// Adds a batch of skills triggered together by the player. `time` is the time left on the
    /// countdown, in seconds.
    void OnDetectSkill(Skills list, float time);
    /// Adds a batch of skills triggered by the opponent. Ignores skills that the opponent's team
    /// doesn't have.
    void OnDetectSkill_Enemy(std::span<const int32_t> skillIds, float time);

    const Batches& GetActiveSkill() const { return activeSkill; }
    const Batches& GetActiveSkill_Enemy() const { return activeSkill_Enemy; }
    int32_t GetActiveSkillCount() const;
    void Clear();

    /// Raised for each triggered skill.
    Event<Def::TeamSide, const RuvoSkillData&> OnActiveSkill;

private:
    void AddBatch(Def::TeamSide side, Skills list, float time);

    const StaticDataContainer& data;
    /// The IDs of all skills in the opponent's team, including those of dead creatures.
    std::set<int32_t> opponentSkillIds;
    Batches activeSkill, activeSkill_Enemy;
};

/// The QTE winner's skill, prepared for playback.
struct QTESkillGroup {
    BattleActionGroupData group;
    DisplayType type{};
};
/// Prepares the QTE winner's skill for playback. Returns `std::nullopt` if the skill doesn't exist
/// or would revive a creature but none is dead.
std::optional<QTESkillGroup> CreateQTESkillGroupData(Battle& battle, int32_t skillId,
                                                     Def::TeamSide winnerSide);

}  // namespace ruvo
