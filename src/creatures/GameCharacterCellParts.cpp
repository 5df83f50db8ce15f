#include "creatures/GameCharacterCellParts.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"

namespace ruvo {

namespace {

constexpr host::Color unavailableTint{0.8f, 0.8f, 0.8f, 1};
/// The tint for selected eggs, which also have a frame.
constexpr host::Color selectedEggTint{0.95f, 0.95f, 0.95f, 1};
constexpr host::Color itemBackgroundColor{0.45f, 0.5f, 0.61f, 1};

}  // namespace

void GameCharacterGridViewItemCell_Egg::SetData(int32_t rate) {
    SetUnknown(false);
    icon->SetSprite(Def::GetEggIcon(rate));
}

void GameCharacterGridViewItemCell_Egg::SetData(const Ruvo* egg) {
    if (egg) {
        SetData(egg->FindEggRate());
    } else {
        SetUnknown(true);
    }
}

void GameCharacterGridViewItemCell_Egg::SetUnknown(bool value) {
    icon->GetNode().SetActive(!value);
    questionMark->SetActive(value);
}

void GameCharacterGridViewItemCell_Egg::SetGray(bool active) {
    SetTint(active ? unavailableTint : host::white);
}

void GameCharacterGridViewItemCell_Egg::SetTint(host::Color color) {
    icon->SetColor(color);
    iconBG->SetColor(color);
}

void GameCharacterGridViewItemCell_Egg::SetSelected(bool active, std::string_view text) {
    imgSelect->SetActive(active);
    // Overrides the darker tint, which is only for unavailable eggs.
    if (active) SetTint(selectedEggTint);
    SetStatusLabel(active, text);
}

void GameCharacterGridViewItemCell_Egg::SetStatusLabel(bool active, std::string_view text) {
    rectSelect->SetActive(active);
    txtSelection->SetText(text);
}

void GameCharacterGridViewItemCell_Jail::SetData(const Ruvo* ruvo) {
    SetUnknown(!ruvo);
    if (ruvo) SetData(ruvo->SpeciesId());
}

void GameCharacterGridViewItemCell_Jail::SetData(int32_t speciesId) {
    icon->SetSprite(Def::GetBattleRuvoIcon(speciesId));
    icon->SetEnabled(icon->GetSprite() != nullptr);
    SetNature(Service<StaticDataContainer>().GetRuvoData()[speciesId].nature);
}

void GameCharacterGridViewItemCell_Jail::SetUnknown(bool value) {
    icon->GetNode().SetActive(!value);
    questionMark->SetActive(value);
    if (value) SetNature(Def::Nature::Total);
}

void GameCharacterGridViewItemCell_Jail::SetSelected(bool active, std::string_view text) {
    imgSelect->SetActive(active);
    rectSelect->SetActive(active);
    txtSelection->SetText(text);
}

void GameCharacterGridViewItemCell_Jail::SetNature(Def::Nature nature) {
    bg->SetColor(Def::GetNatureColor(nature, false));
    innerBg->SetColor(Def::GetNatureColor(nature, true));
}

void GameCharacterGridViewItemCell_Item::SetData(int32_t itemId) {
    const bool isKnown = Service<StaticDataContainer>().GetItemData().Find(itemId);
    SetUnknown(!isKnown);
    if (!isKnown) return;
    icon->SetSprite(Def::GetItemIcon(itemId));
    txtName->SetText(Def::GetItemName(itemId));
}

void GameCharacterGridViewItemCell_Item::setItemNameVisible(bool isVisible) {
    host::Node& nameBar = *txtName->GetNode().Parent();
    nameBar.SetActive(isVisible);
    constexpr float height = 230, maxIconSize = 156, margin = 8, verticalOffset = 2;
    const float nameHeight = isVisible ? host::RectTransform::Of(&nameBar)->Height() : 0;
    host::RectTransform& image = *host::RectTransform::Of(&icon->GetNode());
    image.SetSize(Vector2(std::min(height - nameHeight - margin, maxIconSize)));
    image.SetAnchoredPosition({0, verticalOffset + nameHeight / 2});
}

void GameCharacterGridViewItemCell_Item::SetUnknown(bool value) {
    icon->GetNode().SetActive(!value);
    txtName->SetText("");
}

void GameCharacterGridViewItemCell_Item::SetGray(bool active) {
    icon->SetColor(active ? unavailableTint : host::white);
    iconBg->SetColor(active ? unavailableTint : itemBackgroundColor);
}

}  // namespace ruvo
