#pragma once

#include "battle/rules/ZeqCharacter.h"
#include "creatures/model/Ruvo.h"

namespace ruvo::Def {

/// Converts a creature in battle to a `Ruvo` for display in widgets.
std::shared_ptr<Ruvo> ZeqCharacterToRuvo(const ZeqCharacter& character);

}  // namespace ruvo::Def
