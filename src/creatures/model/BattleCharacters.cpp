#include "creatures/model/BattleCharacters.h"

#include "base/Numbers.h"

namespace ruvo {

void MultiplyStats(Character& creature, const StatMultipliers& multipliers) {
    int32_t* const stats[] = {&creature.hp, &creature.attack, &creature.defense,
                              &creature.abilityAttack, &creature.abilityDefense};
    for (std::size_t i = 0; i < multipliers.size(); ++i) {
        *stats[i] = Ceil(multipliers[i] * static_cast<float>(*stats[i]));
    }
}

}  // namespace ruvo
