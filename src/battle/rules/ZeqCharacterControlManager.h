#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "base/Event.h"
#include "battle/rules/UpTo.h"
#include "battle/rules/ZeqCharacter.h"

namespace ruvo {

class Battle;
class RandomMgr;

/// Creatures on the field: never more than there are slots.
using Fielded = UpTo<3, ZeqCharacter*>;

/// One side of a battle: who stands on its three slots, who waits in the reserve, and whom they
/// attack. What stands on the field has to fit a budget.
class ZeqCharacterControlManager {
public:
    ZeqCharacterControlManager(Battle& battle, Def::TeamSide side) : battle(battle), side(side) {}
    ZeqCharacterControlManager(const ZeqCharacterControlManager&) = delete;
    ZeqCharacterControlManager& operator=(const ZeqCharacterControlManager&) = delete;

    /// Fields the entries that fit, in their order; the others wait. Fails with MalformedData when
    /// an entry is no creature, or when there is none.
    void Init(std::span<const NetBattleData> data, int32_t maxCost);

    // On the field, in the order of their coming; the fallen are there until they are cleaned up

    const Fielded& AllCharacters() const { return characters; }
    Fielded GetNotDeadCharacters() const;
    Fielded GetAllDeadCharacters() const;
    ZeqCharacter* GetCharacterByPos(Def::MainGameTeamLocator slot) const;
    bool IsAllTeammateDead() const { return GetNotDeadCharacters().empty(); }

    // In the reserve

    const std::vector<ZeqCharacter*>& BackUpCharacters() const { return backupCharacters; }
    /// Nobody lives and nobody waits.
    bool IsAllDead() const { return backupCharacters.empty() && IsAllTeammateDead(); }
    std::vector<ZeqCharacter*> GetBothCharacters() const;
    /// Fields the next in the reserve. False when there is none, or no room or budget for it; an
    /// empty field has both for everybody.
    bool FillEnermy();
    void CleanDeadTeamCharacter();

    // Whom the side attacks

    ZeqCharacter* GetTarget() const { return targetMgr.GetTarget(); }
    void SetTeamTarget(ZeqCharacter* target);
    /// The creature on a slot of the other side; a free slot gives a random target.
    void SetTeamTarget(Def::MainGameTeamLocator slot);
    /// One of the living opponents, drawn from `random`. Without any the target stays.
    void SetRandomTarget(RandomMgr& random);
    void SetTeamOverrideTarget(ZeqCharacter* target);

    Def::TeamSide Side() const { return side; }
    int32_t CurrentRound() const;
    ZeqCharacterControlManager& Opponents() const;

    Event<ZeqCharacter&> OnCharacterFill;
    Event<ZeqCharacter&> OnCharacterDead;
    Event<ZeqCharacter&> OnCharacaterResurrect;

    ZeqCharacterTargetManager targetMgr;

private:
    static constexpr std::size_t slotCount = 3;

    /// The preferred slot, or else the first free one; `Total` when all are taken.
    Def::MainGameTeamLocator GetAvailableLocator(Def::MainGameTeamLocator preferred) const;
    /// False when all slots are taken.
    bool Field(ZeqCharacter& character);

    Battle& battle;
    Def::TeamSide side;
    int32_t currentCost = 0, maxCost = 0;
    /// Everybody who was ever here; targets may still point to the fallen.
    std::vector<std::unique_ptr<ZeqCharacter>> owned;
    Fielded characters;
    std::vector<ZeqCharacter*> backupCharacters;
    std::array<ZeqCharacter*, slotCount> locatorMap{};
};

}  // namespace ruvo
