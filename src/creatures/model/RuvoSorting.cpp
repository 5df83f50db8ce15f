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
    &sortedBy<Ruvo, &Ruvo::Level>,
    &sortedBy<Ruvo, &Ruvo::CreateDateTime>,
    &sortedBy<Ruvo, &Ruvo::HP>,
    &sortedBy<Ruvo, &Ruvo::Attack>,
    &sortedBy<Ruvo, &Ruvo::AbilityAttack>,
    &sortedBy<Ruvo, &Ruvo::Defense>,
    &sortedBy<Ruvo, &Ruvo::AbilityDefense>,
    &sortedBy<Ruvo, &Ruvo::LP>,
    &sortedBy<Ruvo, &Power>,
};

}  // namespace

RuvoList SortRuvos(const RuvoList& ruvos, int32_t option, bool isDescending) {
    return SortByOption(ruvos, rules, option, isDescending);
}

}  // namespace ruvo
