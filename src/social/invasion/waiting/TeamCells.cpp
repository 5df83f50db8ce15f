#include "social/invasion/waiting/TeamCells.h"

#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void GameJailGridViewCell::OnSizeChanged() {
    constexpr float refSizeX = 253;
    child->transform.SetScale(Vector3(rectTransform().Width() / refSizeX));
}

void GameJailGridViewCell::SetData(const Ruvo& ruvo) {
    icon->SetSprite(Def::GetBattleRuvoIcon(ruvo.SpeciesId()));
}

void GameAggressionTeamGridViewItem::SetTeam(const Team& team) {
    const RuvoList members = Def::ToRuvos(Me().Ruvos(), team.GetMembers());
    const auto cells = container->GetAllInChildren<GameCharacterGridViewItemCell>();
    txtMember->SetActive(team.GetMembersCount() == 0);
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const auto member = i < members.size() ? members[i] : nullptr;
        cells[i]->GetNode().SetActive(member != nullptr);
        if (member) cells[i]->setData(member, Def::SortingOptions::Level, false);
    }
}

}  // namespace ruvo
