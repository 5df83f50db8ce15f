#include "economy/shop/ShopLayer.h"

#include "app/model/AnalyticsRecords.h"
#include "definitions/CCSpriteController.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Items.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void Def::OpenShop(ShopContentType tab) {
    OpenScreen(ShopLayer, {{ruvo::ShopLayer::kContentType, tab}});
}

void ShopBannerObject::OnFrame() {
    constexpr double duration = 5;
    if (sprs.size() < 2) return;
    currentTime += Service<host::Clock>().DeltaTime();
    if (currentTime < duration) return;
    currentTime = 0;
    currentIdx = (currentIdx + 1) % sprs.size();
    image->SetSprite(sprs[currentIdx]);
}

void ShopBannerObject::SetSpriteList(const std::vector<std::string>& names) {
    sprs.clear();
    for (const std::string& name : names) {
        sprs.push_back(Service<CCSpriteController>().getSpriteByName_Lang(name));
    }
    currentIdx = 0;
    image->SetSprite(sprs.empty() ? nullptr : sprs.front());
    image->SetEnabled(!sprs.empty());
}

void ShopItemLayer::OnCreated() {
    gridview->SetDelegates(*this);
}

void ShopItemLayer::SetData(std::vector<const ShopData*> data, bool resetGridViewPos) {
    datasources = std::move(data);
    gridview->reloadData(resetGridViewPos);
}

GridViewItem& ShopItemLayer::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = gridview->AcquireCell<ShopItemGridViewItem>("Prefab/Cell/ShopItemGridViewItem");
    if (idx < numberOfItems(*gridview)) cell.SetData(*datasources[static_cast<std::size_t>(idx)]);
    return cell;
}

void ShopLayer::OnCreated() {
    UIBaseView::OnCreated();
    using enum Def::ShopContentType;
    for (const auto type : {Package, Coins, Gem, Item}) {
        Listen(GetTab(type).ValueChanged, [this, type](bool isOn) {
            if (!isOn) return;
            currentStatus = type;
            RefreshView(true);
        });
    }
    gridview->SetDelegates(*this);
}

void ShopLayer::OnEnabled() {
    ListenWhileEnabled(Me().OnPlayerInventoryChanged, [this](const ItemList&) {
        RefreshView(currentStatus == Def::ShopContentType::Package);
    });
}

void ShopLayer::SetData(const Dictionary& data) {
    currentStatus = data.Get(kContentType).value_or(currentStatus);
}

void ShopLayer::Show() {
    UIBaseView::Show();
    EngineAnalyticsManager::Instance().GetRecordingEvent<ShopAnalytics>();
    GetTab(currentStatus).SetIsOn(true);
    InitBanner();
    RefreshView(true);
}

void ShopLayer::Hide() {
    EngineAnalyticsManager::Instance().PushRecordingEvent<ShopAnalytics>();
    UIBaseView::Hide();
}

void ShopLayer::InitBanner() {
    std::vector<std::string> pictures;
    for (const ShopData* const offer :
         Service<StaticDataContainer>().GetShopData(Def::ShopContentType::Package)) {
        pictures.push_back(offer->spriteName);
    }
    banner->SetSpriteList(pictures);
}

void ShopLayer::RefreshView(bool resetPos) {
    const bool showsPackages = currentStatus == Def::ShopContentType::Package;
    datasources = Service<StaticDataContainer>().GetShopData(currentStatus);
    itemLayer->GetNode().SetActive(!showsPackages);
    rectPackageLayer->SetActive(showsPackages);
    txtNoPackage->SetActive(showsPackages && datasources.empty());
    if (showsPackages) {
        gridview->reloadData(resetPos);
    } else {
        itemLayer->SetData(datasources, resetPos);
    }
}

GridViewItem& ShopLayer::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell =
        gridview->AcquireCell<ShopPackageGridViewItem>("Prefab/Cell/ShopPackageGridViewItem");
    if (idx < numberOfItems(*gridview)) cell.SetData(*datasources[static_cast<std::size_t>(idx)]);
    return cell;
}

host::Toggle& ShopLayer::GetTab(Def::ShopContentType type) const {
    switch (type) {
        case Def::ShopContentType::Package:
            return *tgPackage;
        case Def::ShopContentType::Coins:
            return *tgCoins;
        case Def::ShopContentType::Gem:
            return *tgGem;
        case Def::ShopContentType::Item:
            break;
    }
    return *tgItems;
}

}  // namespace ruvo
