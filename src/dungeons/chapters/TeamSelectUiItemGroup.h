#pragma once

#include <span>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Listener interface for taps on boost buttons.
class ITeamSelectUiItemGroupLocator {
public:
    virtual ~ITeamSelectUiItemGroupLocator() = default;
    virtual void OnClickItemBtn(int32_t itemId) = 0;
};

/// A toggle button for a boost.
class TeamSelectUiItemGroupLocator : public host::Component {
public:
    void OnCreated() override;

    void InitView(int32_t itemID);
    void SetActive(bool active);
    void SetHandler(ITeamSelectUiItemGroupLocator* value) { handler = value; }

private:
    int32_t itemId = 0;
    host::Ref<GameCharacterGridViewItemCell> icon;
    host::Ref<ITeamSelectUiItemGroupLocator> handler;

    host::Part<host::RectTransform> locator{this, ""};
    host::Part<host::Node> checkmark{this, "On"};
    host::Part<UIText> txtCount{this, "txtCount"};
    host::Part<UIButton> toggleButton{this, "UIButton"};
};

class TeamSelectUiItemGroup : public host::Component {
public:
    void OnCreated() override;

    /// Assigns the boost items to the buttons and hides any unused buttons.
    void InitView(std::span<const int32_t> items, ITeamSelectUiItemGroupLocator* handler);
    void SetActive(std::size_t idx, bool active);

private:
    std::vector<host::Ref<TeamSelectUiItemGroupLocator>> locatorList;
};

}  // namespace ruvo
