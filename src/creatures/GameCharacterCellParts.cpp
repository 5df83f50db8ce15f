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

/// The tint for unavailable eggs and items.
constexpr host::Color lightGrey{0.8f, 0.8f, 0.8f, 1};
/// The tint for selected eggs, which also have a frame.
constexpr host::Color faintGrey{0.95f, 0.95f, 0.95f, 1};
constexpr host::Color itemBackground{0.45f, 0.5f, 0.61f, 1};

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
    Tint(active ? lightGrey : host::white);
}

void GameCharacterGridViewItemCell_Egg::Tint(host::Color color) {
    icon->SetColor(color);
    iconBG->SetColor(color);
}

void GameCharacterGridViewItemCell_Egg::SetSelection(bool active, std::string_view text) {
    imgSelect->SetActive(active);
    // Overrides the darker tint, which is only for unavailable eggs.
    if (active) Tint(faintGrey);
    SetStatus(active, text);
}

void GameCharacterGridViewItemCell_Egg::SetStatus(bool active, std::string_view text) {
    rectSelect->SetActive(active);
    txtSelection->SetText(text);
}

void GameCharacterGridViewItemCell_Jail::SetData(const Ruvo* ruvo) {
    SetUnknown(!ruvo);
    if (ruvo) SetData(ruvo->PID());
}

void GameCharacterGridViewItemCell_Jail::SetData(int32_t pid) {
    icon->SetSprite(Def::GetBattleRuvoIcon(pid));
    icon->SetEnabled(icon->GetSprite() != nullptr);
    SetNature(Service<StaticDataContainer>().GetRuvoData()[pid].nature);
}

void GameCharacterGridViewItemCell_Jail::SetUnknown(bool value) {
    icon->GetNode().SetActive(!value);
    questionMark->SetActive(value);
    if (value) SetNature(Def::Nature::Total);
}

void GameCharacterGridViewItemCell_Jail::SetSelection(bool active, std::string_view text) {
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

void GameCharacterGridViewItemCell_Item::setItemNameVisible(bool visible) {
    host::Node& plate = *txtName->GetNode().Parent();
    plate.SetActive(visible);
    constexpr float height = 230, largest = 156, edge = 8, middle = 2;
    const float forName = visible ? host::RectTransform::Of(&plate)->Height() : 0;
    host::RectTransform& image = *host::RectTransform::Of(&icon->GetNode());
    image.SetSize(Vector2(std::min(height - forName - edge, largest)));
    image.SetAnchoredPosition({0, middle + forName / 2});
}

void GameCharacterGridViewItemCell_Item::SetUnknown(bool value) {
    icon->GetNode().SetActive(!value);
    txtName->SetText("");
}

void GameCharacterGridViewItemCell_Item::SetGray(bool active) {
    icon->SetColor(active ? lightGrey : host::white);
    iconBg->SetColor(active ? lightGrey : itemBackground);
}

}  // namespace ruvo
