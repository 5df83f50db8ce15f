#pragma once

#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A submenu that opens above a button in the bottom menu.
class HomeSubButtonPanel final : public host::Component {
public:
    enum class SubBtnType : int32_t { Castle = 0, Battle = 1, Breeding = 2, Trade = 3 };

    void OnCreated() override;
    void OnDisabled() override;

    bool IsActive() const { return buttons->GetNode().IsActiveInHierarchy(); }
    /// Opens or closes the submenu of a button in the bottom menu. Does nothing while the submenu
    /// is animating or the bottom menu is hidden.
    void ActiveTeamPanel(SubBtnType location, bool active);

private:
    void ShowButtons();
    void ShowBlocker();
    /// Sets the progress of the opening animation, from 0 (closed) to 1 (open).
    void SetOpenProgress(float progress);

    static constexpr int32_t btnGroupOrderTop = 90, blockerOrder = 88;
    /// How much taller the bottom menu's background is while a submenu is open, in canvas units.
    static constexpr float backgroundHeightDelta = 181.4f;

    host::Part<host::RectTransform> rectLocation[4] = {
        {this, "Castle"}, {this, "Battle"}, {this, "Breeding"}, {this, "Trade"}};
    host::Part<host::RectTransform> locator{this, "Locator"};
    host::Part<host::Node> imgLocatorBg{this, "Locator/Bg"};
    host::Part<host::Canvas> buttons{this, "Locator/Buttons"};
    host::Part<host::RectTransform> container{this, "Locator/Buttons"};
    /// The bottom menu's background.
    host::Ref<host::Image> imgBotBg;
    host::Ref<host::Node> blocker;
    std::vector<UIButton*> btns;
    SubBtnType currentLocation = SubBtnType::Battle;
    float openProgress = 0;
    bool isAnimating = false;

public:
    static constexpr auto fields = Fields(Field("imgBotBg", &HomeSubButtonPanel::imgBotBg));
};

}  // namespace ruvo
