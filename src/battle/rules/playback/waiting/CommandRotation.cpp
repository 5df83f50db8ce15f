#include "battle/rules/playback/waiting/CommandRotation.h"

#include <algorithm>

#include "definitions/rows/Skills.h"

namespace ruvo {

namespace {

/// Returns the creature `steps` positions after `from`, with wrap-around. Returns null if `from`
/// isn't in the list.
ZeqCharacter* FindNeighbour(const std::vector<ZeqCharacter*>& characters, const ZeqCharacter* from,
                            std::ptrdiff_t steps) {
    const auto place = std::ranges::find(characters, from);
    if (place == characters.end()) return nullptr;
    const auto count = std::ssize(characters);
    return characters[static_cast<std::size_t>((place - characters.begin() + steps + count) %
                                               count)];
}

/// Returns the creature in the next occupied slot after `former`.
ZeqCharacter* FindSuccessor(const std::vector<ZeqCharacter*>& characters,
                            const ZeqCharacter& former) {
    constexpr int32_t places = 3;
    for (int32_t step = 1; step <= places; ++step) {
        const auto place = static_cast<Def::MainGameTeamLocator>(
            (static_cast<int32_t>(former.CurrentLocator()) + step) % places);
        const auto found = std::ranges::find(characters, place, &ZeqCharacter::CurrentLocator);
        if (found != characters.end()) return *found;
    }
    return characters.front();
}

}  // namespace

std::vector<ZeqCharacter*> CommandRotation::FilterCharacterByCommandId(
    const std::vector<ZeqCharacter*>& characters, int32_t commandId) {
    std::vector<ZeqCharacter*> found;
    std::ranges::copy_if(characters, std::back_inserter(found), [&](const ZeqCharacter* character) {
        return std::ranges::count(character->GetSkills(), commandId, &RuvoSkillData::commandId) > 0;
    });
    return found;
}

std::vector<ZeqCharacter*> CommandRotation::FindCandidates(Def::TeamSide side,
                                                           int32_t commandId) const {
    using enum Def::MainGameTeamLocator;
    const auto& team = battle.GetTeam(side);
    std::vector<ZeqCharacter*> standing;
    for (const auto place : {Mid, Left, Right}) {
        ZeqCharacter* const character = team.GetCharacterByPos(place);
        if (character && !character->IsDead()) standing.push_back(character);
    }
    return FilterCharacterByCommandId(standing, commandId);
}

ZeqCharacter* CommandRotation::TakeTurn(Def::TeamSide side, int32_t commandId, Purpose purpose) {
    const auto candidates = FindCandidates(side, commandId);
    std::vector<ZeqCharacter*> able;
    std::ranges::copy_if(candidates, std::back_inserter(able),
                         [](const ZeqCharacter* character) { return !character->IsStun(); });
    if (able.empty()) return nullptr;

    const auto& eligible = purpose == Purpose::Preview ? able : candidates;
    ZeqCharacter*& turn = NextCharacter(side, commandId);
    if (!turn) {
        turn = eligible.front();
    } else if (std::ranges::count(eligible, turn) == 0) {
        turn = FindSuccessor(eligible, *turn);
    }
    if (turn->IsStun()) return able.front();
    return std::exchange(turn, FindNeighbour(candidates, turn, 1));
}

void CommandRotation::Rollback(Def::TeamSide side, int32_t commandId) {
    ZeqCharacter*& turn = NextCharacter(side, commandId);
    if (ZeqCharacter* former = FindNeighbour(FindCandidates(side, commandId), turn, -1))
        turn = former;
}

void CommandRotation::Refresh(const CommandRotation& other) {
    for (std::size_t side = 0; side < turns.size(); ++side) {
        for (const auto& [commandId, character] : other.turns[side]) {
            turns[side][commandId] = character;
        }
    }
}

}  // namespace ruvo
