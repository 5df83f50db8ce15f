#pragma once

#include <span>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Listens for taps on boosts.
class ITeamSelectUiItemGroupLocator {
public:
    virtual ~ITeamSelectUiItemGroupLocator() = default;
    virtual void OnClickItemBtn(int32_t itemId) = 0;
};

/// A toggle button for a boost. It is ticked when the boost is active, otherwise grey.
class TeamSelectUiItemGroupLocator : public host::Component {
public:
    void OnCreated() override;

    void InitView(int32_t itemID);
    void SetActive(bool on);
    void SetHandler(ITeamSelectUiItemGroupLocator* value) { handler = value; }

private:
    int32_t itemId = 0;
    host::Ref<GameCharacterGridViewItemCell> icon;
    host::Ref<ITeamSelectUiItemGroupLocator> handler;

    host::Part<host::RectTransform> locator{this, ""};
    host::Part<host::Node> imgOn{this, "On"};
    host::Part<UIText> txtCount{this, "txtCount"};
    host::Part<UIButton> btn{this, "UIButton"};
};

class TeamSelectUiItemGroup : public host::Component {
public:
    void OnCreated() override;

    /// Assigns an item to each slot, and hides unused slots.
    void InitView(std::span<const int32_t> items, ITeamSelectUiItemGroupLocator* handler);
    void SetActive(std::size_t idx, bool on);

private:
    std::vector<host::Ref<TeamSelectUiItemGroupLocator>> locatorList;
};

}  // namespace ruvo
