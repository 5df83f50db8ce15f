#include "economy/items/ShieldHUD.h"

#include <algorithm>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "definitions/def/Screens.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/SharedPopups.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {

void ShieldHUD::OnCreated() {
    HUD::OnCreated();
    gridview->SetDelegates(*this);
}

void ShieldHUD::OnEnabled() {
    Player& me = Me();
    ListenWhileEnabled(me.OnPlayerPropertyChanged,
                       [this](PlayerProperty, int32_t) { RestartCountdown(); });
    ListenWhileEnabled(me.OnPlayerInventoryChanged,
                       [this](const ItemList&) { gridview->reloadData(true); });
}

void ShieldHUD::Show() {
    HUD::Show();
    RestartCountdown();
    gridview->reloadData(true);
}

void ShieldHUD::RestartCountdown() {
    shieldEndTime = Me().ShieldTimeStamp();
    shieldCountDown = true;
    UpdateShieldTime();
}

void ShieldHUD::UpdateShieldTime() {
    constexpr int unitSize = 30;
    if (!shieldCountDown) return;
    const int64_t now = Service<ServerTime>().NowTicks(), left = std::max(shieldEndTime, now) - now;
    shieldCountDown = left > 0;
    protectionPanel->SetActive(shieldCountDown);
    unprotectedPanel->SetActive(!shieldCountDown);
    txtTime->SetText(LanguageMgr::GetTimeFormat(left, unitSize));
}

GridViewItem& ShieldHUD::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = gridview->AcquireCell<ShieldGridViewItem>("Prefab/Cell/ShieldGridViewItem");
    if (idx < numberOfItems(*gridview)) {
        cell.SetContent(datasources[static_cast<std::size_t>(idx)], *this);
    }
    return cell;
}

void ShieldGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    Listen(useButton->Clicked, [this] { UseOrBuy(); });
}

void ShieldGridViewItem::SetContent(int32_t itemid, ShieldHUD& newParent) {
    currentItemid = itemid;
    parent = &newParent;
    const int32_t quantity = Me().GetQuantity(itemid);
    txtTitle->SetText(Def::GetItemName(itemid));
    txtCounter->SetText(std::to_string(quantity));
    useButtonText->SetText(LanguageMgr::getText(quantity < 1 ? "shop/buy" : "common/useItem"));
    useButton->OverrideClickSound(quantity < 1 ? Def::SoundID::DefaultClickID
                                               : Def::SoundID::Use_Item);
    icon->SetSprite(Def::GetItemIcon(itemid));
}

void ShieldGridViewItem::UseOrBuy() const {
    if (Me().GetQuantity(currentItemid) != 0) {
        Service<ServerLink>().send(C2SUseItem::Build(currentItemid));
        return;
    }
    Def::OpenShop(Def::ShopContentType::Item);
    if (parent) parent->Dismiss();
}

}  // namespace ruvo
