#include "dungeons/chapters/TeamSelectUiItemGroup.h"

#include "base/Text.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void TeamSelectUiItemGroupLocator::OnCreated() {
    Listen(btn->Clicked, [this] {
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
    const int32_t owned = Me().GetQuantity(itemId);
    txtCount->SetText(Format("x{0}", owned));
    constexpr float missing = 0.45f;
    icon->GetNode().Get<host::CanvasGroup>()->SetAlpha(owned > 0 ? 1 : missing);
}

void TeamSelectUiItemGroupLocator::SetActive(bool on) {
    if (icon) icon->SetActive(on);
    imgOn->SetActive(on);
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

void TeamSelectUiItemGroup::SetActive(std::size_t idx, bool on) {
    if (idx < locatorList.size()) locatorList[idx]->SetActive(on);
}

}  // namespace ruvo
