#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "base/Event.h"
#include "battle/rules/StaticVector.h"
#include "battle/rules/ZeqCharacter.h"

namespace ruvo {

class Battle;
class RandomMgr;

/// A list of creatures on the field, at most one per slot.
using FieldCharacters = StaticVector<3, ZeqCharacter*>;

/// A team in a battle: up to three creatures on the field, a reserve and a target. The total cost
/// of the creatures on the field is limited.
class ZeqCharacterControlManager {
public:
    ZeqCharacterControlManager(Battle& battle, Def::TeamSide side) : battle(battle), side(side) {}
    ZeqCharacterControlManager(const ZeqCharacterControlManager&) = delete;
    ZeqCharacterControlManager& operator=(const ZeqCharacterControlManager&) = delete;

    /// Places each creature on the field if a slot is free and `maxCost` allows it, otherwise in
    /// the reserve. Throws MalformedData if `data` is empty or contains an invalid creature.
    void Init(std::span<const NetBattleData> data, int32_t maxCost);

    // Creatures on the field, in order of entry. Dead ones are included until
    // `CleanDeadTeamCharacter` is called.

    const FieldCharacters& AllCharacters() const { return characters; }
    FieldCharacters GetNotDeadCharacters() const;
    FieldCharacters GetAllDeadCharacters() const;
    ZeqCharacter* GetCharacterByPos(Def::MainGameTeamLocator slot) const;
    bool IsAllTeammateDead() const { return GetNotDeadCharacters().empty(); }

    // The reserve

    const std::vector<ZeqCharacter*>& BackUpCharacters() const { return backupCharacters; }
    /// True if all creatures on the field are dead and the reserve is empty.
    bool IsAllDead() const { return backupCharacters.empty() && IsAllTeammateDead(); }
    std::vector<ZeqCharacter*> GetBothCharacters() const;
    /// Moves the next creature from the reserve to the field. Returns false if the reserve is
    /// empty, all slots are taken, or the total cost would be too high. The cost is ignored if the
    /// field is empty.
    bool FillEnermy();
    void CleanDeadTeamCharacter();

    // The team's target

    ZeqCharacter* GetTarget() const { return targetMgr.GetTarget(); }
    void SetTeamTarget(ZeqCharacter* target);
    /// Targets the opponent in the given slot, or a random opponent if the slot is empty.
    void SetTeamTarget(Def::MainGameTeamLocator slot);
    /// Targets a random living opponent. Keeps the current target if all opponents are dead.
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

    /// Returns the preferred slot if it is free, otherwise the first free one. Returns `Total` if
    /// all slots are taken.
    Def::MainGameTeamLocator GetAvailableLocator(Def::MainGameTeamLocator preferred) const;
    /// Places a creature on the field. Returns false if all slots are taken.
    bool Field(ZeqCharacter& character);

    Battle& battle;
    Def::TeamSide side;
    int32_t currentCost = 0, maxCost = 0;
    /// All creatures of the team. Dead ones are kept, because targets may still point to them.
    std::vector<std::unique_ptr<ZeqCharacter>> allCharacters;
    FieldCharacters characters;
    std::vector<ZeqCharacter*> backupCharacters;
    std::array<ZeqCharacter*, slotCount> locatorMap{};
};

}  // namespace ruvo
