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

/// The creatures on the field, at most one per slot.
using FieldCharacters = StaticVector<3, ZeqCharacter*>;

/// A team in a battle, with up to three creatures on the field and the others in reserve. The total
/// cost of the creatures on the field is limited.
class ZeqCharacterControlManager {
public:
    ZeqCharacterControlManager(Battle& battle, Def::TeamSide side) : battle(battle), side(side) {}
    ZeqCharacterControlManager(const ZeqCharacterControlManager&) = delete;
    ZeqCharacterControlManager& operator=(const ZeqCharacterControlManager&) = delete;

    /// Places each creature on the field if a slot is free and the total cost stays within
    /// `maxCost`, but always at least one. The others go into the reserve. Throws
    /// `MalformedDataError` if `data` is empty or contains an invalid creature.
    void Init(std::span<const NetBattleData> data, int32_t maxCost);

    // Creatures on the field, in order of entry. Includes dead creatures until
    // `CleanDeadTeamCharacter` is called.

    const FieldCharacters& AllCharacters() const { return fieldCharacters; }
    FieldCharacters GetNotDeadCharacters() const;
    FieldCharacters GetAllDeadCharacters() const;
    ZeqCharacter* GetCharacterByPos(Def::MainGameTeamLocator slot) const;
    bool IsAllTeammateDead() const { return GetNotDeadCharacters().empty(); }

    // The reserve

    const std::vector<ZeqCharacter*>& BackUpCharacters() const { return backupCharacters; }
    /// Returns true if all creatures on the field are dead and the reserve is empty.
    bool IsAllDead() const { return backupCharacters.empty() && IsAllTeammateDead(); }
    std::vector<ZeqCharacter*> GetBothCharacters() const;
    /// Moves the next creature from the reserve to the field. Returns false if the reserve is
    /// empty, all slots are taken or the cost limit would be exceeded. The cost limit doesn't apply
    /// if the field is empty.
    bool FillEnermy();
    void CleanDeadTeamCharacter();

    // The team's target

    ZeqCharacter* GetTarget() const { return targetMgr.GetTarget(); }
    void SetTeamTarget(ZeqCharacter* target);
    /// Targets the opponent in the given slot. If the slot is empty, targets a random opponent.
    void SetTeamTarget(Def::MainGameTeamLocator slot);
    /// Targets a random living opponent. If all opponents are dead, keeps the current target.
    void SetRandomTarget(RandomMgr& random);
    void SetTeamOverrideTarget(ZeqCharacter* target);

    Def::TeamSide Side() const { return side; }
    int32_t CurrentRound() const;
    ZeqCharacterControlManager& OpposingTeam() const;

    Event<ZeqCharacter&> OnCharacterFill;
    Event<ZeqCharacter&> OnCharacterDead;
    Event<ZeqCharacter&> OnCharacaterResurrect;

    ZeqCharacterTargetManager targetMgr;

private:
    static constexpr std::size_t slotCount = 3;

    /// Returns `preferredSlot` if it is free, otherwise the first free slot. If all slots are
    /// taken, returns `Total`.
    Def::MainGameTeamLocator GetAvailableLocator(Def::MainGameTeamLocator preferredSlot) const;
    /// Places a creature on the field. Returns false if all slots are taken.
    bool TryDeploy(ZeqCharacter& character);

    Battle& battle;
    Def::TeamSide side;
    int32_t currentCost = 0, maxCost = 0;
    /// All of the team's creatures. Dead ones are kept because targets may still point to them.
    std::vector<std::unique_ptr<ZeqCharacter>> allCharacters;
    FieldCharacters fieldCharacters;
    std::vector<ZeqCharacter*> backupCharacters;
    std::array<ZeqCharacter*, slotCount> locatorMap{};
};

}  // namespace ruvo
