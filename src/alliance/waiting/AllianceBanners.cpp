#include "alliance/waiting/AllianceBanners.h"

#include "base/Services.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

void AllianceBannerGridViewItem::SetData(const AllianceBannerData& banner) {
    bannerImage->SetSprite(Service<CCSpriteController>().getSpriteByName_Lang(banner.spriteName));
}

void AllianceBanners::SetBannerData(std::vector<AllianceBannerData> banners) {
    bannerData = std::move(banners);
    GetNode().SetActive(!bannerData.empty());
    uiGridview->reloadData(true);
}

GridViewItem& AllianceBanners::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell =
        grid.AcquireCell<AllianceBannerGridViewItem>("Prefab/Cell/AllianceBannerGridViewItem");
    cell.SetData(bannerData[static_cast<std::size_t>(index)]);
    return cell;
}

}  // namespace ruvo
