#include "economy/items/UseItemHUD.h"

#include "base/Text.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void UseItemHUD::OnCreated() {
    item = &Def::CreateGameCharacterGridViewItemCell(*imgIcon);
    btnConfirm->OverrideClickSound(Def::SoundID::Use_Item);
    for (const auto& [button, value] :
         {std::pair(&*btnShop, Shop), std::pair(&*btnConfirm, Use), std::pair(&*btnClose, Close)}) {
        Listen(button->Clicked, [this, value] { OnAlertButtonDidClickEvent(*this, value); });
    }
    HUD::OnCreated();
}

void UseItemHUD::setData(const Dictionary& datas) {
    currentItemId = datas.Get(kItemId).value_or(0);
}

void UseItemHUD::Show() {
    HUD::Show();
    const int32_t owned = Me().GetQuantity(currentItemId);
    const std::string name = Def::GetItemName(currentItemId);
    item->SetItemData(currentItemId, true);
    txtTitle->SetText(LanguageMgr::getText("common/use/item/title"));
    itemDescriptionText->SetText(Def::GetItemDescription(currentItemId));
    messageText->SetText(owned > 0
                             ? Format(LanguageMgr::getText("common/use/item"), name)
                             : Format(LanguageMgr::getText("common/notEnough/item"), name, 1));
    txtCurrent->SetText(std::to_string(owned));
    remainingCountText->SetText(std::to_string(owned - 1));
    countGroup->SetActive(owned > 0);
    btnConfirm->GetNode().SetActive(owned > 0);
    btnShop->GetNode().SetActive(owned < 1);
}

}  // namespace ruvo
