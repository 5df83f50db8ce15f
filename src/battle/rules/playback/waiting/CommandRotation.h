#pragma once

#include <unordered_map>
#include <vector>

#include "battle/rules/Battle.h"

namespace ruvo {

/// Creatures that know a skill of the same command use it in turn.
class CommandRotation {
public:
    /// Who is expected to use a command next.
    using Turns = std::unordered_map<int32_t, ZeqCharacter*>;

    /// A preview leaves out the stunned from the beginning; a playback only lets another one step
    /// in for them.
    enum class Purpose { Preview, Playback };

    explicit CommandRotation(const Battle& battle) : battle(battle) {}

    /// Those who know a skill of the command.
    static std::vector<ZeqCharacter*> FilterCharacterByCommandId(
        const std::vector<ZeqCharacter*>& characters, int32_t commandId);

    /// Who uses the command now; none when nobody can. Then it is the next one's turn.
    ZeqCharacter* Take(Def::TeamSide side, int32_t commandId, Purpose purpose);
    /// Hands the turn back.
    void Rollback(Def::TeamSide side, int32_t commandId);

    /// Takes over the turns of another rotation.
    void Refresh(const CommandRotation& other);

private:
    /// In the order of their places, without the fallen.
    std::vector<ZeqCharacter*> Candidates(Def::TeamSide side, int32_t commandId) const;
    ZeqCharacter*& TurnOf(Def::TeamSide side, int32_t commandId) {
        return turns[static_cast<std::size_t>(side)][commandId];
    }

    const Battle& battle;
    std::array<Turns, 2> turns;
};

}  // namespace ruvo
