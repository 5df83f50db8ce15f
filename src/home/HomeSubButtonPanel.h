#pragma once

#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The buttons that open above a button of the bottom menu. A touch anywhere else closes them.
class HomeSubButtonPanel final : public host::Component {
public:
    enum class SubBtnType : int32_t { Castle = 0, Battle = 1, Breeding = 2, Trade = 3 };

    void OnCreated() override;
    void OnDisabled() override;

    bool IsActive() const { return buttons->GetNode().IsActiveInHierarchy(); }
    /// Opens a group of buttons, or closes them. While they are moving, or another screen hides the
    /// menu, nothing happens.
    void ActiveTeamPanel(SubBtnType location, bool active);

private:
    void ShowButtons();
    void ShowBlocker();
    /// From 0, shut, to 1, open.
    void Unfold(float share);

    static constexpr int32_t btnGroupOrderTop = 90, blockerOrder = 88;
    /// How much higher the ground gets for them.
    static constexpr float room = 181.4f;

    host::Part<host::RectTransform> rectLocation[4] = {
        {this, "Castle"}, {this, "Battle"}, {this, "Breeding"}, {this, "Trade"}};
    host::Part<host::RectTransform> locator{this, "Locator"};
    host::Part<host::Node> imgLocatorBg{this, "Locator/Bg"};
    host::Part<host::Canvas> buttons{this, "Locator/Buttons"};
    host::Part<host::RectTransform> container{this, "Locator/Buttons"};
    /// The ground of the bottom menu, which grows with them.
    host::Ref<host::Image> imgBotBg;
    host::Ref<host::Node> blocker;
    std::vector<UIButton*> btns;
    SubBtnType currentLocation = SubBtnType::Battle;
    float unfolded = 0;
    bool isAnimating = false;

public:
    static constexpr auto fields = Fields(Field("imgBotBg", &HomeSubButtonPanel::imgBotBg));
};

}  // namespace ruvo
