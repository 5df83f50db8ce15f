#pragma once

#include "home/HomeSubButtonPanel.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The bottom menu of the home scene. Badges show what needs the player's attention.
class HomeDefaultOverlay final : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

    HomeSubButtonPanel& TeamPanel() const { return *teamPanel; }

    void RefreshBreedingMark();
    void RefreshBattleMark();
    void RefreshGuildMark();

private:
    void RefreshBadges();
    /// Polls for eggs that are ready to hatch, because the server doesn't report them.
    host::Routine PollNests();
    /// Deselects all main buttons.
    void ResetButtonAppearance();
    void SlideMenu(float height, float seconds, std::function<void()> onStart,
                   std::function<void()> onEnd);

    host::Part<HomeSubButtonPanel> teamPanel{this, "ZeqBottomMenuLayer/Bg/SubBtnPanel"};
    host::Part<host::Node> mainButtons{this, "ZeqBottomMenuLayer/Bg/Buttons"};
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
