#include "alliance/coat/AllianceCoatingHUD.h"

#include <algorithm>

#include "alliance/coat/AllianceCoatEditGridViewItem.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

constexpr int perCoatPage = AllianceCoatEditGridViewItem::pageItemCount;

host::Color CoatColor(int32_t idx) {
    const auto& colors = Service<UIExtraData>().GetCoatData().colorHEX;
    const auto place = static_cast<std::size_t>(idx);
    return place < colors.size() ? host::ParseColor(colors[place]).value_or(host::white)
                                 : host::white;
}

}  // namespace

void AllianceCoatEditSelectionPopup::OnCreated() {
    uiGridview->FillFrom(*this);
}

const std::vector<std::string>& AllianceCoatEditSelectionPopup::Names() const {
    return Service<UIExtraData>().GetCoatData(currentMode);
}

void AllianceCoatEditSelectionPopup::InitView(Def::CoatType mode, int32_t picture, int32_t color,
                                              const AllianceBadge& coat) {
    currentMode = mode;
    currentCoat = coat;
    // A coat from elsewhere may have numbers beyond the lists, and is drawn from their start.
    const auto count = [](const auto& list) {
        return std::max(1, static_cast<int32_t>(list.size()));
    };
    selectingIconIdx = std::max(0, picture) % count(Names());
    selectingColorIdx = std::max(0, color) % count(Service<UIExtraData>().GetCoatData().colorHEX);
    const auto layer = static_cast<std::size_t>(mode);
    if (layer < modeSpr.size()) imgSelectionMode->SetSprite(modeSpr[layer]);
    uiGridview->reloadData(true);
    MakeColors();
    MakePagePoints();
}

void AllianceCoatEditSelectionPopup::MakeColors() {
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

void AllianceCoatEditSelectionPopup::MakePagePoints() {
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
    return (static_cast<int>(Names().size()) + perCoatPage - 1) / perCoatPage;
}

GridViewItem& AllianceCoatEditSelectionPopup::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.TakeCell<AllianceCoatEditGridViewItem>("Prefab/Cell/AllianceCoatEditGridViewItem");
    if (idx >= numberOfItems(grid)) return cell;
    const std::span names = std::span(Names()).subspan(idx * perCoatPage);
    const bool isHere = selectingIconIdx / perCoatPage == idx;
    const int32_t coatColor = currentCoat[static_cast<std::size_t>(Def::CoatIndex::BG_Color)];
    // On a coat of the same colour nobody would see a pattern.
    const bool isAlone = currentMode == Def::CoatType::BG ||
                         (currentMode == Def::CoatType::Pattern && selectingColorIdx == coatColor);
    cell.SetData(names.first(std::min<std::size_t>(names.size(), perCoatPage)),
                 isHere ? std::optional(selectingIconIdx % perCoatPage) : std::nullopt,
                 CoatColor(selectingColorIdx), isAlone ? nullptr : &currentCoat);
    return cell;
}

void AllianceCoatEditSelectionPopup::gridViewItemDidClick(GridView& grid, GridViewItem& cell,
                                                          int idx, Vector2 point) {
    // Pages are scrolled freely, so the point is looked up inside the cell that was touched.
    const host::RectTransform& rect = cell.rectTransform();
    const Vector2 offset = grid.ContentOffset(), top = rect.AnchoredPosition();
    const auto option = dynamic_cast<AllianceCoatEditGridViewItem&>(cell).FindOption(
        {point.x - offset.x - top.x + rect.Width() / 2, point.y + offset.y + top.y});
    if (!option || idx * perCoatPage + *option == selectingIconIdx) return;
    selectingIconIdx = idx * perCoatPage + *option;
    grid.reloadData(false);
}

void AllianceCoatingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] {
        OnCoatingSelect(selectionPopup->Picture(), selectionPopup->Color());
        Dismiss();
    });
}

void AllianceCoatingHUD::setData(const Dictionary& data) {
    const auto mode = data.Get(kMode);
    if (!mode) return;
    selectionPopup->InitView(*mode, data.Get(kCurrent).value_or(0), data.Get(kColor).value_or(0),
                             {data.Get(kBgId).value_or(0), data.Get(kBgColor).value_or(0)});
}

}  // namespace ruvo
