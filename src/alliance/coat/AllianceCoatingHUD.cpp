#include "alliance/coat/AllianceCoatingHUD.h"

#include <algorithm>

#include "alliance/coat/AllianceCoatEditGridViewItem.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

constexpr int imagesPerPage = AllianceCoatEditGridViewItem::pageItemCount;

host::Color GetCoatColor(int32_t colorIndex) {
    const auto& colors = Service<UIExtraData>().GetCoatData().colorHEX;
    const auto index = static_cast<std::size_t>(colorIndex);
    return index < colors.size() ? host::ParseColor(colors[index]).value_or(host::white)
                                 : host::white;
}

}  // namespace

void AllianceCoatEditSelectionPopup::OnCreated() {
    uiGridview->SetDelegates(*this);
}

const std::vector<std::string>& AllianceCoatEditSelectionPopup::GetImageNames() const {
    return Service<UIExtraData>().GetCoatData(currentMode);
}

void AllianceCoatEditSelectionPopup::InitView(Def::CoatType mode, int32_t icon, int32_t color,
                                              const CoatOfArms& coat) {
    currentMode = mode;
    currentCoat = coat;
    // Wraps the indices, since those of an existing coat may be beyond the end of the lists.
    const auto count = [](const auto& list) {
        return std::max(1, static_cast<int32_t>(list.size()));
    };
    selectingIconIdx = std::max(0, icon) % count(GetImageNames());
    selectingColorIdx = std::max(0, color) % count(Service<UIExtraData>().GetCoatData().colorHEX);
    const auto layer = static_cast<std::size_t>(mode);
    if (layer < modeSpr.size()) imgSelectionMode->SetSprite(modeSpr[layer]);
    uiGridview->reloadData(true);
    CreateColorToggles();
    CreatePageIndicators();
}

void AllianceCoatEditSelectionPopup::CreateColorToggles() {
    const auto count = static_cast<int32_t>(Service<UIExtraData>().GetCoatData().colorHEX.size());
    for (int32_t i = static_cast<int32_t>(tgColors.size()); i < count; ++i) {
        host::Node& instance =
            host::CreateFromTemplate("Prefab/Cell/CoatEditColor", &colorGroup->GetNode());
        auto& toggle = *instance.Get<host::Toggle>();
        toggle.SetGroup(&*colorGroup);
        toggle.SetIsOn(i == selectingColorIdx);
        instance.Find("BG/Main")->Get<host::Image>()->SetColor(GetCoatColor(i));
        Listen(toggle.ValueChanged, [this, i](bool isOn) {
            if (isOn) SelectColor(i);
        });
        tgColors.emplace_back(&toggle);
    }
    SelectColor(selectingColorIdx);
}

void AllianceCoatEditSelectionPopup::SelectColor(int32_t colorIndex) {
    selectingColorIdx = colorIndex;
    for (std::size_t i = 0; i < tgColors.size(); ++i) {
        tgColors[i]->GetNode().Find("OnSelect")->SetActive(std::cmp_equal(i, colorIndex));
    }
    uiGridview->reloadData(false);
}

void AllianceCoatEditSelectionPopup::CreatePageIndicators() {
    const int pages = numberOfItems(*uiGridview);
    pageIndicators->SetActive(pages > 1);
    for (int i = static_cast<int>(pagePoints.size()); i < pages; ++i) {
        host::Node& instance =
            host::CreateFromTemplate("Prefab/Cell/AllianceCoatEditPagePt", &*pageIndicators);
        pagePoints.emplace_back(instance.Get<host::Image>());
    }
}

void AllianceCoatEditSelectionPopup::OnFrame() {
    const float currentPage = uiGridview->ContentOffset().y / uiGridview->CellSize().y;
    for (std::size_t i = 0; i < pagePoints.size(); ++i) {
        const bool isCurrentPage = std::cmp_equal(i, RoundHalfEven(currentPage));
        pagePoints[i]->SetColor({0.3f, 0.3f, 0.3f, isCurrentPage ? 1 : 0.5f});
    }
}

int AllianceCoatEditSelectionPopup::numberOfItems(GridView&) {
    return (static_cast<int>(GetImageNames().size()) + imagesPerPage - 1) / imagesPerPage;
}

GridViewItem& AllianceCoatEditSelectionPopup::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell =
        grid.AcquireCell<AllianceCoatEditGridViewItem>("Prefab/Cell/AllianceCoatEditGridViewItem");
    if (index >= numberOfItems(grid)) return cell;
    const std::span names = std::span(GetImageNames()).subspan(index * imagesPerPage);
    const bool isSelectedPage = selectingIconIdx / imagesPerPage == index;
    const int32_t backgroundColor = currentCoat[static_cast<std::size_t>(Def::CoatIndex::BG_Color)];
    // A pattern would be invisible on a background of the same colour.
    const bool isBackgroundHidden =
        currentMode == Def::CoatType::BG ||
        (currentMode == Def::CoatType::Pattern && selectingColorIdx == backgroundColor);
    cell.SetData(names.first(std::min<std::size_t>(names.size(), imagesPerPage)),
                 isSelectedPage ? std::optional(selectingIconIdx % imagesPerPage) : std::nullopt,
                 GetCoatColor(selectingColorIdx), isBackgroundHidden ? nullptr : &currentCoat);
    return cell;
}

void AllianceCoatEditSelectionPopup::gridViewItemDidClick(GridView& grid, GridViewItem& cell,
                                                          int index, Vector2 point) {
    // Converts the point to the clicked cell's coordinates, since the pages scroll freely.
    const host::RectTransform& rect = cell.rectTransform();
    const Vector2 offset = grid.ContentOffset(), cellPosition = rect.AnchoredPosition();
    const auto option = dynamic_cast<AllianceCoatEditGridViewItem&>(cell).FindOptionAt(
        {point.x - offset.x - cellPosition.x + rect.Width() / 2,
         point.y + offset.y + cellPosition.y});
    if (!option || index * imagesPerPage + *option == selectingIconIdx) return;
    selectingIconIdx = index * imagesPerPage + *option;
    grid.reloadData(false);
}

void AllianceCoatingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] {
        OnCoatingSelect(selectionPopup->GetSelectedIconIndex(), selectionPopup->Color());
        Dismiss();
    });
}

void AllianceCoatingHUD::setData(const Dictionary& data) {
    const auto mode = data.Get(kLayer);
    if (!mode) return;
    selectionPopup->InitView(
        *mode, data.Get(kIconIndex).value_or(0), data.Get(kColorIndex).value_or(0),
        {data.Get(kBackgroundIconIndex).value_or(0), data.Get(kBackgroundColorIndex).value_or(0)});
}

}  // namespace ruvo
