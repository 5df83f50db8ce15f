#include "creatures/GameCharacterName.h"

#include "base/Text.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

void GameCharacterName::setRuvo(const Ruvo& ruvo, bool showNum) {
    imgNature->SetSprite(Def::GetNatureIcon(ruvo.RuvoData().nature));
    txtName->SetText(ruvo.IsHideDetail() ? Def::GetEggName(ruvo.FindEggRate())
                                         : Def::GetRuvoName(ruvo.SpeciesId()));
    txtNumber->SetText(Format("No.{0:000}", ruvo.RuvoData().albumNumber));
    txtNumber->GetNode().SetActive(showNum);
}

}  // namespace ruvo
