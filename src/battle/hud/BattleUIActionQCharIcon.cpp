#include "battle/hud/BattleUIActionQCharIcon.h"

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"

namespace ruvo {

void BattleUIActionQCharIcon::SetRuvo(int32_t speciesId) {
    icon->SetSprite(Def::GetBattleRuvoIcon(speciesId));
    mask->SetActive(true);
    iconFever->GetNode().SetActive(false);
}

void BattleUIActionQCharIcon::UseFeverIcon() {
    iconFever->SetSprite(Service<CCSpriteController>().getSpriteByName("bubbleicon_chaos"));
    mask->SetActive(false);
    iconFever->GetNode().SetActive(true);
}

}  // namespace ruvo
