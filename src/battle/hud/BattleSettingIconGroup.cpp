#include "battle/hud/BattleSettingIconGroup.h"

#include "battle/rules/CharacterToRuvo.h"

namespace ruvo {

void BattleSettingIcon::OnCreated() {
    ruvoIcon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
    ruvoIcon->ActiveRaycasts(false);
}

void BattleSettingIcon::SetData(const ZeqCharacter* character) {
    if (!character) return ruvoIcon->setRuvoStaticData(0);
    ruvoIcon->setData(Def::ZeqCharacterToRuvo(*character), Def::SortingOptions::Level, true);
}

void BattleSettingIconGroup::Init(const std::array<ZeqCharacter*, 3>& list) {
    for (std::size_t i = 0; i < icons.size(); ++i) icons[i]->SetData(list[i]);
}

void BattleSettingIconGroup::ChangeSelecting(std::size_t index) {
    selecting->SetParent(&icons.at(index)->GetNode());
    selecting->SetSiblingIndex(0);
}

}  // namespace ruvo
