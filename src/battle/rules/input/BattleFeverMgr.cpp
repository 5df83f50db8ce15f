#include "battle/rules/input/BattleFeverMgr.h"

#include <algorithm>
#include <set>

#include "base/Numbers.h"
#include "battle/rules/Battle.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

void BattleFeverMgr::Init(const std::vector<NetBattleData>& team, float multiplier) {
    std::set<int32_t> colours;
    for (const NetBattleData& entry : team) {
        for (const int32_t id : entry.enermy.skillList) {
            const RuvoSkillData* skill = battle.data.SkillData().Find(id);
            if (skill) colours.insert(skill->Command().begin(), skill->Command().end());
        }
    }
    const char* const setting = colours.size() < 3   ? "Fever_group3"
                                : colours.size() < 5 ? "Fever_group2"
                                                     : "Fever_group1";
    increment = battle.data.GetGMSetting(setting);
    itemMultiplier = multiplier;
}

void BattleFeverMgr::OnReceiveBallInput(int32_t ballId) {
    if (state == FeverState::Charge) {
        ChangeFeverValue(feverValue + CurrentIncrement());
    } else {
        commandRecord.push_back(ballId);
    }
}

void BattleFeverMgr::ChangeFeverValue(float value) {
    feverValue = std::clamp(value, 0.0f, MaxFeverValue);
    if (feverValue == MaxFeverValue && state == FeverState::Charge && !isFeverBallOnBoard) {
        isFeverBallOnBoard = true;
        battle.ballPoolMgr.CreateFeverBall();
    }
    EmitEvent();
}

bool BattleFeverMgr::IsFeverReady() const {
    return isFeverBallOnBoard && state == FeverState::Charge && feverValue >= MaxFeverValue;
}

void BattleFeverMgr::ActiveFever() {
    if (!IsFeverReady()) return;
    if (!WasActivatedThisRound()) {
        lastActiveRound = battle.currentRound;
        feverDamage = 0;
        commandRecord.clear();
    }
    state = FeverState::Active;
    isFeverBallOnBoard = false;
    activeDuration = totalActiveDuration = battle.data.GetGMSetting("FeverActiveDuration");
    EmitEvent();
}

void BattleFeverMgr::StopFever() {
    if (state == FeverState::Active) ChangeFeverValue(0);
    state = FeverState::Charge;
    activeDuration = 0;
    EmitEvent();
}

void BattleFeverMgr::Update(float deltaTime) {
    if (state != FeverState::Active) return;
    activeDuration -= deltaTime;
    if (activeDuration <= 0) return StopFever();
    ChangeFeverValue(activeDuration * MaxFeverValue / totalActiveDuration);
}

bool BattleFeverMgr::WasActivatedThisRound() const {
    return battle.currentRound == lastActiveRound;
}

int32_t BattleFeverMgr::CalculateFeverDamage() {
    const FieldCharacters team = battle.selfTeam.GetNotDeadCharacters();
    std::set<int32_t> commandColours;
    float attack = 0, abilityAttack = 0;
    for (const ZeqCharacter* character : team) {
        for (const RuvoSkillData* skill : character->GetSkills()) {
            commandColours.insert(skill->Command().begin(), skill->Command().end());
        }
        attack += character->NonBuffAttack();
        abilityAttack += character->NonBuffAbilityAttack();
    }
    const auto setting = [&](const char* key) { return battle.data.GetGMSetting(key); };
    float points = setting("FeverDamageFourCommand") * static_cast<float>(commandRecord.size() / 4);
    for (const int32_t ball : commandRecord) {
        points += setting(commandColours.contains(ball) ? "FeverDamageGoodCommand"
                                                        : "FeverDamageBadCommand");
    }
    const float averageAttack = std::max(attack, abilityAttack) / static_cast<float>(team.size());
    feverDamage =
        team.empty() ? 0 : Ceil(points * (setting("FeverDamageCtrlValue") * averageAttack));
    return feverDamage;
}

}  // namespace ruvo
