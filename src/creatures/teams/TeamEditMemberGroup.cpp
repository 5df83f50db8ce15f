#include "creatures/teams/TeamEditMemberGroup.h"

#include <stdexcept>

#include "creatures/GameCharacterGridViewItemCell.h"

namespace ruvo {

void TeamEditMemberInfo::OnCreated() {
    const host::Node* const node = Def::CreateGameCell("Prefab/Cell/TeamCharPreview", *locator);
    charPreview = node ? node->Get<TeamCharPreview>() : nullptr;
    if (!charPreview) throw std::logic_error("The team member template is missing");
    Listen(charPreview->BtnChange().Clicked, [this] {
        if (iISelectedCallback) iISelectedCallback->select(slotIndex);
    });
}

void TeamEditMemberInfo::setRuvo(const Ruvo& ruvo) {
    if (attributes) attributes->SetData(&ruvo);
    charPreview->setRuvo(ruvo);
}

void TeamEditMemberInfo::SetActive(bool active) {
    charPreview->SetActive(active);
    if (!active && attributes) attributes->SetData(nullptr);
}

void TeamEditMemberGroup::Init(TeamViewBaseLayer& newManager, const RuvoList& list) {
    manager = &newManager;
    UpdateMember(list);
}

void TeamEditMemberGroup::UpdateMember(const RuvoList& list) {
    for (std::size_t i = 0; i < members.size(); ++i) {
        const Ruvo* const ruvo = i < list.size() ? list[i].get() : nullptr;
        members[i]->SetTapListener(manager.Get());
        members[i]->SetActive(ruvo);
        if (ruvo) members[i]->setRuvo(*ruvo);
    }
}

}  // namespace ruvo
