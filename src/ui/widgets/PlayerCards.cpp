#include "ui/widgets/PlayerCards.h"

#include "base/Text.h"
#include "definitions/Icons.h"

namespace ruvo {

void CommonPlayerIcon::SetIcon(int32_t pid) {
    if (pid > 0) imgIcon->SetSprite(Def::GetBattleRuvoIcon(pid));
    imgIcon->GetNode().SetActive(pid > 0 && imgIcon->GetSprite());
}

}  // namespace ruvo
