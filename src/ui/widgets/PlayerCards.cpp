#include "ui/widgets/PlayerCards.h"

#include "base/Text.h"
#include "definitions/Icons.h"

namespace ruvo {

void CommonPlayerIcon::SetIcon(int32_t speciesId) {
    if (speciesId > 0) imgIcon->SetSprite(Def::GetBattleRuvoIcon(speciesId));
    imgIcon->GetNode().SetActive(speciesId > 0 && imgIcon->GetSprite());
}

}  // namespace ruvo
