#include "ui/widgets/CommonCurrencyGroup.h"

#include "base/Services.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/SharedPopups.h"

namespace ruvo {

void CommonCurrencyGroup::OnCreated() {
    coinIcon->SetSize({33, 33});
    gemIcon->SetSize({33, 33});
    OpenShopOnClick(*btnCoin, Def::ShopContentType::Coins);
    OpenShopOnClick(*btnGem, Def::ShopContentType::Gem);
    if (btnPvp) OpenShopOnClick(*btnPvp, Def::ShopContentType::Item);
    if (starContainer) pvpCount = starContainer->GetAllInChildren<host::Image>();
}

void CommonCurrencyGroup::OpenShopOnClick(UIButton& button, Def::ShopContentType tab) {
    Listen(button.Clicked, [tab] { Def::OpenShop(tab); });
}

void CommonCurrencyGroup::OnEnabled() {
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Player& player = Me();
    ListenWhileEnabled(player.OnPlayerPropertyChanged,
                       [this](PlayerProperty, int32_t) { Refresh(); });
    Refresh();
}

void CommonCurrencyGroup::Refresh() {
    const Player& player = Me();
    txtCoin->SetText(LanguageMgr::GetNumberString(player.Money()));
    txtGem->SetText(LanguageMgr::GetNumberString(player.Gems()));
    int32_t shown = 0;
    for (host::Image* star : pvpCount) {
        star->GetNode().SetActive(shown++ < player.AggressionCount());
    }
}

}  // namespace ruvo
