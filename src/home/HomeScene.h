#pragma once

#include "app/WufScene.h"
#include "ui/screens/UIButton.h"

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
    static void Fight();
    /// For developers: meets the next player who does the same.
    void Duel();

    host::Part<UIButton> btnBattle{this, "BtnBattle"};
    host::Part<UIButton> btnDuel{this, "BtnDuel"};
    host::Part<host::Text> txtName{this, "Panel/Name"};
    host::Part<host::Text> txtCoins{this, "Panel/Coin/UIText"};
    host::Part<host::Text> txtGems{this, "Panel/Gem/UIText"};
};

}  // namespace ruvo
