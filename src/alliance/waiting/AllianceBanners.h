#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridView.h"

namespace ruvo {

/// News for an alliance's home page.
struct AllianceBannerData {
    /// The name of its picture.
    std::string picture;
};

class AllianceBannerGridViewItem : public GridViewItem {
public:
    void SetData(const AllianceBannerData& banner);

private:
    host::Part<host::Image> picture{this, "Picture"};
};

/// A strip of banners. Without any it can't be seen.
class AllianceBanners : public host::Component,
                        public IGridViewDataSourceDelegate,
                        public IGridViewDelegate {
public:
    void OnCreated() override { uiGridview->FillFrom(*this); }

    void SetBannerData(std::vector<AllianceBannerData> banners);

    int numberOfItems(GridView&) override { return static_cast<int>(bannerData.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

private:
    host::Part<GridView> uiGridview{this, "UI_GridView"};
    std::vector<AllianceBannerData> bannerData;
};

}  // namespace ruvo
