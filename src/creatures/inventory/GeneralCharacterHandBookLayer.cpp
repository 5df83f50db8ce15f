#include "creatures/inventory/GeneralCharacterHandBookLayer.h"

#include <algorithm>

#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/SharedPopups.h"

namespace ruvo {

namespace {

std::shared_ptr<Ruvo> CreateMaxLevelRuvo(const RuvoData& species) {
    using enum Def::RuvoAttributeType;
    const auto best = [&](Def::RuvoAttributeType type) { return species.GetRankAttr(type); };
    RuvoValues values;
    values.id = species.id;
    values.exp = 1'000'000;
    values.skillIds = species.skillList;
    values.attributeShifts = {best(HP), best(AD), best(PR), best(AP), best(MR)};
    values.lifePoint = values.maxLifePoint = 99;
    values.ClearHistory();
    return std::make_shared<Ruvo>("0", values);
}

bool IsDiscovered(const Ruvo& ruvo) {
    return !Me().Ruvos().IsNew(ruvo.SpeciesId());
}

}  // namespace

void GeneralCharacterHandBookLayer::OnCreated() {
    UIBaseView::OnCreated();
    for (const RuvoData& species : Service<StaticDataContainer>().GetRuvoData()) {
        if (species.albumNumber > 0) datasources.push_back(CreateMaxLevelRuvo(species));
    }
    std::ranges::stable_sort(datasources, {},
                             [](const auto& ruvo) { return ruvo->RuvoData().albumNumber; });
    uiGridview->SetDelegates(*this);
}

void GeneralCharacterHandBookLayer::Show() {
    UIBaseView::Show();
    uiGridview->reloadData(true);
}

GridViewItem& GeneralCharacterHandBookLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.AcquireCell<GameCharacterGridViewItemCell>("Prefab/Cell/CharacterGridViewItem");
    if (idx >= numberOfItems(grid)) return cell;
    const auto& ruvo = datasources[static_cast<std::size_t>(idx)];
    cell.setData(ruvo, Def::SortingOptions::Level, false);
    cell.SetUnknownSelectedRuvo(!IsDiscovered(*ruvo));
    // Shows the album number, even for species that the player has never owned.
    cell.ChangeTextMode(GameCharacterGridViewItemCell::TextMode::AlbumNumber);
    return cell;
}

void GeneralCharacterHandBookLayer::gridViewItemDidClick(GridView& grid, GridViewItem&, int idx,
                                                         Vector2) {
    if (idx >= numberOfItems(grid)) return;
    const auto& ruvo = datasources[static_cast<std::size_t>(idx)];
    if (IsDiscovered(*ruvo)) Def::PushCharacterInfoLayer(*Holder(), ruvo, {}, true);
}

}  // namespace ruvo
