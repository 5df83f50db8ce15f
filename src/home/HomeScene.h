#pragma once

#include "app/WufScene.h"
#include "host/ui/Text.h"

namespace ruvo {

/// Where players arrive: it greets them and shows what they have.
class HomeScene : public WufScene {
public:
    void OnStarted() override;
};

/// The greeting, with coins and gems.
class HomeGreetingLayer : public UIBaseView {
public:
    void OnStarted() override;

private:
    host::Part<host::Text> txtName{this, "Panel/Name"};
    host::Part<host::Text> txtCoins{this, "Panel/Coin/UIText"};
    host::Part<host::Text> txtGems{this, "Panel/Gem/UIText"};
};

}  // namespace ruvo
