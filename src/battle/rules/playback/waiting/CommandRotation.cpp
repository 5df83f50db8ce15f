#include "battle/rules/playback/waiting/CommandRotation.h"

#include <algorithm>

#include "definitions/rows/Skills.h"

namespace ruvo {

namespace {

/// Returns the creature `steps` positions after `from`, with wrap-around. Returns null if `from`
/// isn't in the list.
ZeqCharacter* FindNeighbour(const std::vector<ZeqCharacter*>& characters, const ZeqCharacter* from,
                            std::ptrdiff_t steps) {
    const auto position = std::ranges::find(characters, from);
    if (position == characters.end()) return nullptr;
    const auto count = std::ssize(characters);
    return characters[static_cast<std::size_t>((position - characters.begin() + steps + count) %
                                               count)];
}

/// Returns the creature in the next occupied slot after that of `previous`.
ZeqCharacter* FindSuccessor(const std::vector<ZeqCharacter*>& characters,
                            const ZeqCharacter& previous) {
    constexpr int32_t slotCount = 3;
    for (int32_t step = 1; step <= slotCount; ++step) {
        const auto slot = static_cast<Def::MainGameTeamLocator>(
            (static_cast<int32_t>(previous.CurrentLocator()) + step) % slotCount);
        const auto found = std::ranges::find(characters, slot, &ZeqCharacter::CurrentLocator);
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
    std::vector<ZeqCharacter*> livingCharacters;
    for (const auto place : {Mid, Left, Right}) {
        ZeqCharacter* const character = team.GetCharacterByPos(place);
        if (character && !character->IsDead()) livingCharacters.push_back(character);
    }
    return FilterCharacterByCommandId(livingCharacters, commandId);
}

ZeqCharacter* CommandRotation::SelectNextCharacter(Def::TeamSide side, int32_t commandId,
                                                   Purpose purpose) {
    const auto candidates = FindCandidates(side, commandId);
    std::vector<ZeqCharacter*> ableCharacters;
    std::ranges::copy_if(candidates, std::back_inserter(ableCharacters),
                         [](const ZeqCharacter* character) { return !character->IsStun(); });
    if (ableCharacters.empty()) return nullptr;

    const auto& eligible = purpose == Purpose::Preview ? ableCharacters : candidates;
    ZeqCharacter*& nextCharacter = NextCharacter(side, commandId);
    if (!nextCharacter) {
        nextCharacter = eligible.front();
    } else if (std::ranges::count(eligible, nextCharacter) == 0) {
        nextCharacter = FindSuccessor(eligible, *nextCharacter);
    }
    if (nextCharacter->IsStun()) return ableCharacters.front();
    return std::exchange(nextCharacter, FindNeighbour(candidates, nextCharacter, 1));
}

void CommandRotation::RollBackTurn(Def::TeamSide side, int32_t commandId) {
    ZeqCharacter*& nextCharacter = NextCharacter(side, commandId);
    if (ZeqCharacter* previous = FindNeighbour(FindCandidates(side, commandId), nextCharacter, -1))
        nextCharacter = previous;
}

void CommandRotation::Refresh(const CommandRotation& other) {
    for (std::size_t side = 0; side < nextCharacters.size(); ++side) {
        for (const auto& [commandId, character] : other.nextCharacters[side]) {
            nextCharacters[side][commandId] = character;
        }
    }
}

}  // namespace ruvo
