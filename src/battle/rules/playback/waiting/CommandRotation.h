#pragma once

#include <unordered_map>
#include <vector>

#include "battle/rules/Battle.h"

namespace ruvo {

/// A round-robin rotation of the creatures that can use the same command.
class CommandRotation {
public:
    /// The next creature for each command, keyed by command ID.
    using Turns = std::unordered_map<int32_t, ZeqCharacter*>;

    /// `Preview` skips stunned creatures. `Playback` substitutes another creature, but the stunned
    /// creature keeps its turn.
    enum class Purpose { Preview, Playback };

    explicit CommandRotation(const Battle& battle) : battle(battle) {}

    /// Returns the creatures that have a skill with the command.
    static std::vector<ZeqCharacter*> FilterCharacterByCommandId(
        const std::vector<ZeqCharacter*>& characters, int32_t commandId);

    /// Returns the creature whose turn it is, and advances the rotation. Returns null if no
    /// creature can use the command.
    ZeqCharacter* TakeTurn(Def::TeamSide side, int32_t commandId, Purpose purpose);
    /// Passes the turn back to the previous creature.
    void Rollback(Def::TeamSide side, int32_t commandId);

    /// Copies the turns of another rotation.
    void Refresh(const CommandRotation& other);

private:
    /// Returns the living creatures that have the command, ordered by slot.
    std::vector<ZeqCharacter*> FindCandidates(Def::TeamSide side, int32_t commandId) const;
    ZeqCharacter*& NextCharacter(Def::TeamSide side, int32_t commandId) {
        return turns[static_cast<std::size_t>(side)][commandId];
    }

    const Battle& battle;
    std::array<Turns, 2> turns;
};

}  // namespace ruvo
