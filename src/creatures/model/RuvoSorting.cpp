#include "creatures/model/RuvoSorting.h"

#include <array>

#include "creatures/model/BattleCharacters.h"

namespace ruvo {

namespace {

int32_t Power(const Ruvo& ruvo) {
    return Def::GetBattleValue(ruvo);
}

/// Indexed by `Def::SortingOptions`.
const std::array<const SortingRule<Ruvo>*, 9> rules = {
    &keySortingRule<Ruvo, &Ruvo::Level>,
    &keySortingRule<Ruvo, &Ruvo::CreateDateTime>,
    &keySortingRule<Ruvo, &Ruvo::HP>,
    &keySortingRule<Ruvo, &Ruvo::Attack>,
    &keySortingRule<Ruvo, &Ruvo::AbilityAttack>,
    &keySortingRule<Ruvo, &Ruvo::Defense>,
    &keySortingRule<Ruvo, &Ruvo::AbilityDefense>,
    &keySortingRule<Ruvo, &Ruvo::LP>,
    &keySortingRule<Ruvo, &Power>,
};

}  // namespace

RuvoList SortRuvos(const RuvoList& ruvos, int32_t option, bool isDescending) {
    return SortByOption(ruvos, rules, option, isDescending);
}

}  // namespace ruvo
