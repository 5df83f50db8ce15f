#include "battle/rules/ZeqCharacterControlManager.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Text.h"
#include "battle/rules/Battle.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

namespace {

/// Throws `MalformedDataError` if the creature's data is invalid.
void ValidateEntry(const NetBattleData& entry, const StaticDataContainer& staticData) {
    const Character& creature = entry.enermy;
    const auto throwInvalid = [&](std::string_view property, int32_t value) {
        throw MalformedDataError(
            Format("A creature in the battle has an invalid {0}: {1}", property, value));
    };
    const auto nature = static_cast<int32_t>(creature.nature);
    const auto size = static_cast<int32_t>(creature.bodySize);
    if (creature.id < 1 || creature.id >= staticData.GetRuvoData().Count()) {
        throwInvalid("species", creature.id);
    }
    if (nature < 1 || creature.nature >= Def::Nature::Total) throwInvalid("nature", nature);
    if (size < 0 || creature.bodySize > Def::Bodysize::LL) throwInvalid("body size", size);
    if (creature.hp < 1) throwInvalid("HP", creature.hp);
}

}  // namespace

void ZeqCharacterControlManager::Init(std::span<const NetBattleData> data, int32_t budget) {
    if (data.empty()) throw MalformedDataError("A team has no creatures");
    maxCost = budget;
    for (const NetBattleData& entry : data) {
        ValidateEntry(entry, battle.data);
        const int32_t cost = entry.isBoss ? maxCost : entry.cost;
        ZeqCharacter& character = *allCharacters.emplace_back(
            std::make_unique<ZeqCharacter>(*this, battle.GetBattleUID(), entry, cost, battle.data));
        if (character.Cost() > maxCost - currentCost || !TryDeploy(character)) {
            backupCharacters.push_back(&character);
        }
    }
    if (fieldCharacters.empty()) FillEnermy();
}

bool ZeqCharacterControlManager::TryDeploy(ZeqCharacter& character) {
    const auto slot = GetAvailableLocator(character.CurrentLocator());
    if (slot == Def::MainGameTeamLocator::Total) return false;
    locatorMap[static_cast<std::size_t>(slot)] = &character;
    character.SetCurrentLocator(slot);
    fieldCharacters.push_back(&character);
    currentCost += character.Cost();
    return true;
}

Def::MainGameTeamLocator ZeqCharacterControlManager::GetAvailableLocator(
    Def::MainGameTeamLocator preferredSlot) const {
    const auto preferredIndex = static_cast<std::size_t>(preferredSlot);
    if (preferredIndex < locatorMap.size() && !locatorMap[preferredIndex]) return preferredSlot;
    const auto freeSlot = std::ranges::find(locatorMap, nullptr);
    return static_cast<Def::MainGameTeamLocator>(freeSlot - locatorMap.begin());
}

FieldCharacters ZeqCharacterControlManager::GetNotDeadCharacters() const {
    FieldCharacters living;
    for (ZeqCharacter* character : fieldCharacters) {
        if (!character->IsDead()) living.push_back(character);
    }
    return living;
}

FieldCharacters ZeqCharacterControlManager::GetAllDeadCharacters() const {
    FieldCharacters dead;
    for (ZeqCharacter* character : fieldCharacters) {
        if (character->IsDead()) dead.push_back(character);
    }
    return dead;
}

ZeqCharacter* ZeqCharacterControlManager::GetCharacterByPos(Def::MainGameTeamLocator slot) const {
    const auto index = static_cast<std::size_t>(slot);
    return index < locatorMap.size() ? locatorMap[index] : nullptr;
}

std::vector<ZeqCharacter*> ZeqCharacterControlManager::GetBothCharacters() const {
    std::vector<ZeqCharacter*> both(fieldCharacters.begin(), fieldCharacters.end());
    both.insert(both.end(), backupCharacters.begin(), backupCharacters.end());
    return both;
}

bool ZeqCharacterControlManager::FillEnermy() {
    if (backupCharacters.empty()) return false;
    ZeqCharacter& next = *backupCharacters.front();
    const bool isAffordable = fieldCharacters.empty() || next.Cost() <= maxCost - currentCost;
    if (!isAffordable || !TryDeploy(next)) return false;
    backupCharacters.erase(backupCharacters.begin());
    OnCharacterFill(next);
    return true;
}

void ZeqCharacterControlManager::CleanDeadTeamCharacter() {
    for (ZeqCharacter* character : GetAllDeadCharacters()) {
        currentCost -= character->Cost();
        std::ranges::replace(locatorMap, character, nullptr);
    }
    fieldCharacters = GetNotDeadCharacters();
}

void ZeqCharacterControlManager::SetTeamTarget(ZeqCharacter* target) {
    targetMgr.originalAttackTarget = target;
    for (ZeqCharacter* character : fieldCharacters) {
        character->targetManager.originalAttackTarget = GetTarget();
    }
}

void ZeqCharacterControlManager::SetTeamTarget(Def::MainGameTeamLocator slot) {
    if (ZeqCharacter* target = OpposingTeam().GetCharacterByPos(slot)) {
        SetTeamTarget(target);
    } else {
        SetRandomTarget(battle.LocalRandom());
    }
}

void ZeqCharacterControlManager::SetRandomTarget(RandomMgr& random) {
    const FieldCharacters living = OpposingTeam().GetNotDeadCharacters();
    if (!living.empty()) SetTeamTarget(living[random.RandomRange(0, living.size())]);
}

void ZeqCharacterControlManager::SetTeamOverrideTarget(ZeqCharacter* target) {
    targetMgr.overrideAttackTarget = target;
    for (ZeqCharacter* character : fieldCharacters) {
        character->targetManager.overrideAttackTarget = target;
    }
}

int32_t ZeqCharacterControlManager::CurrentRound() const {
    return battle.currentRound;
}

ZeqCharacterControlManager& ZeqCharacterControlManager::OpposingTeam() const {
    return side == Def::TeamSide::Enemy ? battle.selfTeam : battle.enemyTeam;
}

}  // namespace ruvo
