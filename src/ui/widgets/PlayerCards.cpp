#include "ui/widgets/PlayerCards.h"

#include "base/Text.h"
#include "definitions/Icons.h"

namespace ruvo {

void CommonPlayerIcon::SetIcon(int32_t pid) {
    imgIcon->GetNode().SetActive(pid > 0);
    if (pid > 0) imgIcon->SetSprite(Def::GetBattleRuvoIcon(pid));
}

}  // namespace ruvo
