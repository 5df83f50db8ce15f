#pragma once

#include <unordered_map>
#include <vector>

#include "battle/rules/Battle.h"

namespace ruvo {

/// Selects which creature uses a command, rotating among all creatures that can use it.
class CommandRotation {
public:
    /// The next creature to use each command, keyed by command ID.
    using NextCharacters = std::unordered_map<int32_t, ZeqCharacter*>;

    /// Specifies how stunned creatures are handled. `Preview` skips them. `Playback` substitutes
    /// another creature without advancing the rotation.
    enum class Purpose { Preview, Playback };

    explicit CommandRotation(const Battle& battle) : battle(battle) {}

    /// Returns the creatures with a skill that the command triggers.
    static std::vector<ZeqCharacter*> FilterCharacterByCommandId(
        const std::vector<ZeqCharacter*>& characters, int32_t commandId);

    /// Returns the next creature to use the command and advances the rotation. Returns null if no
    /// creature can use the command.
    ZeqCharacter* SelectNextCharacter(Def::TeamSide side, int32_t commandId, Purpose purpose);
    /// Moves the command's rotation back by one creature.
    void RollBackTurn(Def::TeamSide side, int32_t commandId);

    /// Copies the next creature for each command from `other`.
    void Refresh(const CommandRotation& other);

private:
    /// Returns the living creatures with a skill that the command triggers, ordered by slot.
    std::vector<ZeqCharacter*> FindCandidates(Def::TeamSide side, int32_t commandId) const;
    ZeqCharacter*& NextCharacter(Def::TeamSide side, int32_t commandId) {
        return nextCharacters[static_cast<std::size_t>(side)][commandId];
    }

    const Battle& battle;
    std::array<NextCharacters, 2> nextCharacters;
};

}  // namespace ruvo
