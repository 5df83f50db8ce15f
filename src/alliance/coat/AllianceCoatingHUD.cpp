#include "alliance/coat/AllianceCoatingHUD.h"

#include <algorithm>

#include "alliance/coat/AllianceCoatEditGridViewItem.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

constexpr int coatsPerPage = AllianceCoatEditGridViewItem::pageItemCount;

host::Color CoatColor(int32_t idx) {
    const auto& colors = Service<UIExtraData>().GetCoatData().colorHEX;
    const auto index = static_cast<std::size_t>(idx);
    return index < colors.size() ? host::ParseColor(colors[index]).value_or(host::white)
                                 : host::white;
}

}  // namespace

void AllianceCoatEditSelectionPopup::OnCreated() {
    uiGridview->SetDelegates(*this);
}

const std::vector<std::string>& AllianceCoatEditSelectionPopup::ImageNames() const {
    return Service<UIExtraData>().GetCoatData(currentMode);
}

void AllianceCoatEditSelectionPopup::InitView(Def::CoatType mode, int32_t icon, int32_t color,
                                              const AllianceBadge& coat) {
    currentMode = mode;
    currentCoat = coat;
    // Wraps the indices, since those of an existing coat may be beyond the end of the lists.
    const auto count = [](const auto& list) {
        return std::max(1, static_cast<int32_t>(list.size()));
    };
    selectingIconIdx = std::max(0, icon) % count(ImageNames());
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
        host::Node& made =
            host::CreateFromTemplate("Prefab/Cell/CoatEditColor", &colorGroup->GetNode());
        auto& toggle = *made.Get<host::Toggle>();
        toggle.SetGroup(&*colorGroup);
        toggle.SetIsOn(i == selectingColorIdx);
        made.Find("BG/Main")->Get<host::Image>()->SetColor(CoatColor(i));
        Listen(toggle.ValueChanged, [this, i](bool isOn) {
            if (isOn) SelectColor(i);
        });
        tgColors.emplace_back(&toggle);
    }
    SelectColor(selectingColorIdx);
}

void AllianceCoatEditSelectionPopup::SelectColor(int32_t idx) {
    selectingColorIdx = idx;
    for (std::size_t i = 0; i < tgColors.size(); ++i) {
        tgColors[i]->GetNode().Find("OnSelect")->SetActive(std::cmp_equal(i, idx));
    }
    uiGridview->reloadData(false);
}

void AllianceCoatEditSelectionPopup::CreatePageIndicators() {
    const int pages = numberOfItems(*uiGridview);
    pageGroup->SetActive(pages > 1);
    for (int i = static_cast<int>(pagePoints.size()); i < pages; ++i) {
        host::Node& made =
            host::CreateFromTemplate("Prefab/Cell/AllianceCoatEditPagePt", &*pageGroup);
        pagePoints.emplace_back(made.Get<host::Image>());
    }
}

void AllianceCoatEditSelectionPopup::OnFrame() {
    const float scrolled = uiGridview->ContentOffset().y / uiGridview->CellSize().y;
    for (std::size_t i = 0; i < pagePoints.size(); ++i) {
        const bool isShown = std::cmp_equal(i, RoundHalfEven(scrolled));
        pagePoints[i]->SetColor({0.3f, 0.3f, 0.3f, isShown ? 1 : 0.5f});
    }
}

int AllianceCoatEditSelectionPopup::numberOfItems(GridView&) {
    return (static_cast<int>(ImageNames().size()) + coatsPerPage - 1) / coatsPerPage;
}

GridViewItem& AllianceCoatEditSelectionPopup::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.TakeCell<AllianceCoatEditGridViewItem>("Prefab/Cell/AllianceCoatEditGridViewItem");
    if (idx >= numberOfItems(grid)) return cell;
    const std::span names = std::span(ImageNames()).subspan(idx * coatsPerPage);
    const bool isHere = selectingIconIdx / coatsPerPage == idx;
    const int32_t coatColor = currentCoat[static_cast<std::size_t>(Def::CoatIndex::BG_Color)];
    // A pattern would be invisible on a background of the same colour.
    const bool isAlone = currentMode == Def::CoatType::BG ||
                         (currentMode == Def::CoatType::Pattern && selectingColorIdx == coatColor);
    cell.SetData(names.first(std::min<std::size_t>(names.size(), coatsPerPage)),
                 isHere ? std::optional(selectingIconIdx % coatsPerPage) : std::nullopt,
                 CoatColor(selectingColorIdx), isAlone ? nullptr : &currentCoat);
    return cell;
}

void AllianceCoatEditSelectionPopup::gridViewItemDidClick(GridView& grid, GridViewItem& cell,
                                                          int idx, Vector2 point) {
    // Converts the point to the clicked cell's coordinates, since the pages scroll freely.
    const host::RectTransform& rect = cell.rectTransform();
    const Vector2 offset = grid.ContentOffset(), top = rect.AnchoredPosition();
    const auto option = dynamic_cast<AllianceCoatEditGridViewItem&>(cell).FindOptionAt(
        {point.x - offset.x - top.x + rect.Width() / 2, point.y + offset.y + top.y});
    if (!option || idx * coatsPerPage + *option == selectingIconIdx) return;
    selectingIconIdx = idx * coatsPerPage + *option;
    grid.reloadData(false);
}

void AllianceCoatingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] {
        OnCoatingSelect(selectionPopup->IconIndex(), selectionPopup->Color());
        Dismiss();
    });
}

void AllianceCoatingHUD::setData(const Dictionary& data) {
    const auto mode = data.Get(kMode);
    if (!mode) return;
    selectionPopup->InitView(*mode, data.Get(kIconIndex).value_or(0), data.Get(kColor).value_or(0),
                             {data.Get(kBgId).value_or(0), data.Get(kBgColor).value_or(0)});
}

}  // namespace ruvo
