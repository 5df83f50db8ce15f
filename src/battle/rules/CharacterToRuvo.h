#pragma once

#include "battle/rules/ZeqCharacter.h"
#include "creatures/model/Ruvo.h"

namespace ruvo::Def {

/// A creature that looks like a battle's, for widgets that show creatures.
std::shared_ptr<Ruvo> ZeqCharacterToRuvo(const ZeqCharacter& character);

}  // namespace ruvo::Def
