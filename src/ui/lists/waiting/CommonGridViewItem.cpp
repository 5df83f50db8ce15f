#include "ui/lists/waiting/CommonGridViewItem.h"

#include "definitions/Icons.h"

namespace ruvo {

void CommonGridViewItem::SetData(int id, bool isRuvo) {
    imgFrame->GetNode().SetActive(isRuvo);
    imgRuvoBg->GetNode().SetActive(isRuvo);
    imgEggBg->GetNode().SetActive(!isRuvo);
    imgIcon->GetNode().transform.SetScale(Vector3(isRuvo ? 1 : 0.9f));
    imgIcon->SetSprite(isRuvo ? Def::GetBattleRuvoIcon(id) : Def::GetItemIcon(id));
}

}  // namespace ruvo
