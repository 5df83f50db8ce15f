#pragma once

#include "economy/shop/ShopCells.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// A banner that cycles through the images of all bundles.
class ShopBannerObject : public host::Component {
public:
    void OnFrame() override;
    void SetSpriteList(const std::vector<std::string>& names);

private:
    std::vector<host::SpritePtr> sprs;
    std::size_t currentIdx = 0;
    double currentTime = 0;
    host::Part<host::Image> image{this, ""};
};

/// The list of coin packs, gem packs and single-item offers.
class ShopItemLayer : public host::Component,
                      public IGridViewDataSourceDelegate,
                      public IGridViewDelegate {
public:
    void OnCreated() override;
    void SetData(std::vector<const ShopData*> data, bool resetGridViewPos);

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;

private:
    std::vector<const ShopData*> datasources;
    host::Part<GridView> gridview{this, "UI_GridView"};
};

/// The shop screen, where players buy items and bundles.
class ShopLayer : public UIBaseView, public IGridViewDataSourceDelegate, public IGridViewDelegate {
public:
    /// The `SetData` key for the tab to open.
    static constexpr DataKey<Def::ShopContentType> kContentType{"kContentType"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void Hide() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;

private:
    void RefreshView(bool resetPos);
    void InitBanner();
    host::Toggle& GetTab(Def::ShopContentType type) const;

    Def::ShopContentType currentStatus = Def::ShopContentType::Package;
    std::vector<const ShopData*> datasources;

    host::Part<ShopBannerObject> banner{this, "Container/Banner"};
    host::Part<host::Node> txtNoPackage{this, "Container/txtNoPackage"};
    host::Part<ShopItemLayer> itemLayer{this, "Container/ShopItemLayer"};
    host::Part<host::Toggle> tgPackage{this, "Container/TabBar/TogglePackage"};
    host::Part<host::Toggle> tgGem{this, "Container/TabBar/ToggleGem"};
    host::Part<host::Toggle> tgCoins{this, "Container/TabBar/ToggleCoins"};
    host::Part<host::Toggle> tgItems{this, "Container/TabBar/ToggleItems"};
    host::Part<host::Node> rectPackageLayer{this, "Container/PackageLayer"};
    host::Part<GridView> gridview{this, "Container/PackageLayer/UI_GridView"};
};

}  // namespace ruvo
