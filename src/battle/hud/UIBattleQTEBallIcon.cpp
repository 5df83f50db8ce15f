#include "battle/hud/UIBattleQTEBallIcon.h"

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"

namespace ruvo {

void UIBattleQTEBallIcon::SetBall(int32_t ballID, bool isGray) {
    icon->SetSprite(ballID == -1 ? Service<CCSpriteController>().getSpriteByName("command_bar_f")
                                 : Def::GetQuellarIcon(static_cast<Def::Command>(ballID), isGray));
}

}  // namespace ruvo
