#pragma once

#include "home/HomeSubButtonPanel.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The bottom menu of the home scene.
class HomeDefaultOverlay final : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

    HomeSubButtonPanel& TeamPanel() const { return *teamPanel; }

    /// Shows a badge on the castle and hatchery buttons if an egg is ready to hatch.
    void RefreshBreedingMark();
    /// Shows a badge on the battle buttons if any of the player's creatures are held captive.
    void RefreshBattleMark();
    /// Shows a badge on the alliance button if there are new alliance comments or applications.
    void RefreshGuildMark();

private:
    void RefreshBadges();
    /// Checks every second whether an egg is ready to hatch, because the server doesn't send a
    /// notification.
    host::Coroutine PollNests();
    /// Deselects all buttons in the bottom menu.
    void ResetButtonAppearance();
    void SlideMenu(float height, float seconds, std::function<void()> onStart,
                   std::function<void()> onEnd);

    host::Part<HomeSubButtonPanel> teamPanel{this, "ZeqBottomMenuLayer/Bg/SubBtnPanel"};
    host::Part<host::Node> mainButtonContainer{this, "ZeqBottomMenuLayer/Bg/Buttons"};
    host::Part<host::RectTransform> imgBlack{this, "Black"};
    host::Part<host::RectTransform> bottomlayer{this, "ZeqBottomMenuLayer"};
    host::Part<host::Node> imgCastleMark{this, "ZeqBottomMenuLayer/Bg/Buttons/BtnCastle/Mark"};
    host::Part<host::Node> imgHatchMark{
        this, "ZeqBottomMenuLayer/Bg/SubBtnPanel/Locator/Buttons/BtnHatchery/Mark"};
    host::Part<host::Node> imgBattleMark{this, "ZeqBottomMenuLayer/Bg/Buttons/BtnBattle/Mark"};
    host::Part<host::Node> imgRealtimeMark{
        this, "ZeqBottomMenuLayer/Bg/SubBtnPanel/Locator/Buttons/BtnRealtime/Mark"};
    host::Part<host::Node> imgGuildMark{this, "ZeqBottomMenuLayer/Bg/Buttons/BtnGuild/Mark"};
    host::TweenHandle slideTweens[2];
};

}  // namespace ruvo
