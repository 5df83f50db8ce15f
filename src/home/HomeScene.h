#pragma once

#include "ui/screens/UIButton.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Where players arrive: it greets them and shows what they have.
class HomeScene : public WufScene {
public:
    void OnStarted() override;
};

/// The greeting, with coins and gems, and the way into a battle.
class HomeGreetingLayer : public UIBaseView {
public:
    void OnStarted() override;

private:
    /// Enters the next level of the story.
    void Fight();

    // For developers: a battle with the next player who wants one, too.

    void OfferDuels();
    void WaitForRival(bool value);

    host::Part<UIButton> btnBattle{this, "BtnBattle"};
    host::Part<UIButton> btnDuel{this, "BtnDuel"};
    host::Part<host::Text> txtName{this, "Panel/Name"};
    host::Part<host::Text> txtCoins{this, "Panel/Coin/UIText"};
    host::Part<host::Text> txtGems{this, "Panel/Gem/UIText"};
    bool isWaitingForRival = false;
};

}  // namespace ruvo
