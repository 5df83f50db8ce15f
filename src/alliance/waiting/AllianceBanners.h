#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridView.h"

namespace ruvo {

/// Describes a news banner on the alliance overview page.
struct AllianceBannerData {
    /// The name of the banner's sprite.
    std::string spriteName;
};

class AllianceBannerGridViewItem : public GridViewItem {
public:
    void SetData(const AllianceBannerData& banner);

private:
    host::Part<host::Image> bannerImage{this, "Picture"};
};

/// A strip of news banners. Hidden if there are none.
class AllianceBanners : public host::Component,
                        public IGridViewDataSourceDelegate,
                        public IGridViewDelegate {
public:
    void OnCreated() override { uiGridview->SetDelegates(*this); }

    void SetBannerData(std::vector<AllianceBannerData> banners);

    int numberOfItems(GridView&) override { return static_cast<int>(bannerData.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;

private:
    host::Part<GridView> uiGridview{this, "UI_GridView"};
    std::vector<AllianceBannerData> bannerData;
};

}  // namespace ruvo
