#include "dungeons/chapters/TeamSelectUiItemGroup.h"

#include "base/Text.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void TeamSelectUiItemGroupLocator::OnCreated() {
    Listen(toggleButton->Clicked, [this] {
        if (handler) handler->OnClickItemBtn(itemId);
    });
}

void TeamSelectUiItemGroupLocator::InitView(int32_t itemID) {
    itemId = itemID;
    if (!icon) {
        icon = &Def::CreateGameCharacterGridViewItemCell(*locator);
        // Draws the icon behind the button and the count.
        icon->GetNode().SetSiblingIndex(0);
    }
    icon->SetItemData(itemId, true);
    const int32_t quantity = Me().GetQuantity(itemId);
    txtCount->SetText(Format("x{0}", quantity));
    constexpr float unavailableOpacity = 0.45f;
    icon->GetNode().Get<host::CanvasGroup>()->SetAlpha(quantity > 0 ? 1 : unavailableOpacity);
}

void TeamSelectUiItemGroupLocator::SetActive(bool active) {
    if (icon) icon->SetActive(active);
    checkmark->SetActive(active);
}

void TeamSelectUiItemGroup::OnCreated() {
    for (auto* locator : GetNode().GetAllInChildren<TeamSelectUiItemGroupLocator>()) {
        locatorList.emplace_back(locator);
    }
}

void TeamSelectUiItemGroup::InitView(std::span<const int32_t> items,
                                     ITeamSelectUiItemGroupLocator* handler) {
    for (std::size_t i = 0; i < locatorList.size(); ++i) {
        TeamSelectUiItemGroupLocator& locator = *locatorList[i];
        locator.GetNode().SetActive(i < items.size());
        if (i >= items.size()) continue;
        locator.SetHandler(handler);
        locator.InitView(items[i]);
    }
}

void TeamSelectUiItemGroup::SetActive(std::size_t idx, bool active) {
    if (idx < locatorList.size()) locatorList[idx]->SetActive(active);
}

}  // namespace ruvo
