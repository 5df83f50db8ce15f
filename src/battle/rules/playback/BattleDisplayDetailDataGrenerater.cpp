#include "battle/rules/playback/BattleDisplayDetailDataGrenerater.h"

#include <algorithm>

#include "battle/rules/Battle.h"
#include "battle/rules/buffs/RuntimeBuffs.h"
#include "battle/rules/playback/GrenerateHandlers.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

namespace BattleDisplayDetailDataGrenerater {

namespace {

template <class Handler, class... Arguments>
BattleDisplayDetailData Play(Handler handler, const Arguments&... arguments) {
    handler.Execute(arguments...);
    return handler.GetDetail();
}

}  // namespace

BattleDisplayDetailData Execute(Battle& battle, const BattleActionGroupData& group,
                                DisplayType type) {
    switch (type) {
        case DisplayType::Buff:
        case DisplayType::Debuff:
            return Play(GrenerateBattleDisplayBuffHandler(battle, type), group);
        case DisplayType::SingleAttack:
        case DisplayType::AOE:
            return Play(GrenerateBattleDisplayATKHandler(battle, type), group);
        case DisplayType::Fever:
            return Play(GrenerateBattleDisplayFeverHandler(battle), group);
        case DisplayType::ActionEnd:
            return Play(GrenerateBattleDisplayActionEndHandler(battle));
        case DisplayType::RoundEnd:
            return ExecuteRoundEnd(battle);
        case DisplayType::Normal_Total:
            break;
    }
    BattleDisplayDetailData emptyRecord;
    emptyRecord.type = type;
    return emptyRecord;
}

BattleDisplayDetailData ExecuteQTE(Battle& battle, const BattleActionGroupData& group,
                                   DisplayType type) {
    GrenerateBattleDisplayBuffHandler handler(battle, type);
    if (type == DisplayType::Buff || type == DisplayType::Debuff) handler.ExecuteQTE(group);
    return handler.GetDetail();
}

BattleDisplayDetailData ExecuteRoundEnd(Battle& battle) {
    return Play(GrenerateBattleDisplayRoundEndHandler(battle));
}

}  // namespace BattleDisplayDetailDataGrenerater

GrenerateBattleDisplayBaseHandler::GrenerateBattleDisplayBaseHandler(Battle& battle,
                                                                     DisplayType type)
    : battle(battle) {
    detail.type = type;
}

FieldCharacters GrenerateBattleDisplayBaseHandler::GetCharacterBySkill(
    const ZeqCharacterControlManager& team, const RuvoSkillData& skill) {
    FieldCharacters characters;
    for (ZeqCharacter* character : team.GetNotDeadCharacters()) {
        if (character->HasSkill(skill.id)) characters.push_back(character);
    }
    return characters;
}

void GrenerateBattleDisplayBaseHandler::OnHurt(ZeqCharacter& character, const DamageData& damage,
                                               BattleDisplayATKChange& change) {
    float appliedDamage = damage.damage;
    if (character.HP() - appliedDamage <= 0) {
        if (const auto* undeathBuff = character.buffContainer.Get<UndeathRuntimeBuff>()) {
            appliedDamage = undeathBuff->ExecuteBuff(character, appliedDamage);
        }
        DecreaseAllBuffDuration(Def::SkillDecreaseTime::OnKill, character, change);
    }
    character.OnHurt(appliedDamage);
    change.damage.push_back(damage);
    change.newHP = character.HP();
}

void GrenerateBattleDisplayBaseHandler::DecreaseAllBuffDuration(Def::SkillDecreaseTime time,
                                                                ZeqCharacter& character,
                                                                BattleDisplayATKChange& change) {
    for (const SkillTypeData* buff : battle.buffMgr.DecreaseDuration(time, &character)) {
        RecordBuffChange(change, character, *buff);
    }
}

void GrenerateBattleDisplayBaseHandler::RecordBuffChange(BattleDisplayATKChange& change,
                                                         const ZeqCharacter& character,
                                                         const SkillTypeData& buff) {
    auto entry = std::ranges::find(change.buffList, buff.id, &BattleDisplayBuff::skillTypeId);
    if (entry == change.buffList.end()) entry = change.buffList.insert(entry, {buff.id, 0, 0});
    const RuntimeBuff* currentBuff = character.buffContainer.Get(buff.group);
    entry->duration = currentBuff ? currentBuff->CurrentDuration() : 0;
    entry->level = currentBuff ? currentBuff->CurrentLv() : 0;
}

}  // namespace ruvo
