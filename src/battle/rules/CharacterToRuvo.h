#pragma once

#include "battle/rules/ZeqCharacter.h"
#include "creatures/model/Ruvo.h"

namespace ruvo::Def {

/// Converts a creature in a battle to a `Ruvo` that widgets can display.
std::shared_ptr<Ruvo> ZeqCharacterToRuvo(const ZeqCharacter& character);

}  // namespace ruvo::Def
