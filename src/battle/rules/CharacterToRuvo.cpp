#include "battle/rules/CharacterToRuvo.h"

#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"

namespace ruvo::Def {

std::shared_ptr<Ruvo> ZeqCharacterToRuvo(const ZeqCharacter& character) {
    const auto& species = Service<StaticDataContainer>().GetRuvoData()[character.PetID()];
    RuvoValues values;
    values.id = character.PetID();
    values.exp = species.GetRequiredExp(character.Level());
    values.firstOwnerAlias = character.ModelName();
    for (const RuvoSkillData* skill : character.GetSkills()) values.skillIds.push_back(skill->id);
    values.attributeShifts = character.RuvoUV();
    values.lifePoint = values.maxLifePoint = 99;
    values.ClearHistory();
    return std::make_shared<Ruvo>(character.UID(), std::move(values));
}

}  // namespace ruvo::Def
