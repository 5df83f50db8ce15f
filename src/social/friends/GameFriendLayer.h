#pragma once

#include <array>

#include "definitions/def/Social.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIHolder.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// The friends screen, with pages for friends, friend requests and player search.
class GameFriendLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

private:
    void OnChangePage(Def::FriendsPage page);
    void RefreshCountText();

    /// The tabs, indexed by `Def::FriendsPage`.
    std::array<host::Part<host::Toggle>, 3> toggles{{{this, "CommonToggleGroup/TgAllFriends"},
                                                     {this, "CommonToggleGroup/TgRequest"},
                                                     {this, "CommonToggleGroup/TgInvite"}}};
    host::Part<host::Node> requestBadge{this, "CommonToggleGroup/TgRequest/Notice"};
    host::Part<UIText> textCounter{this, "RuvoCounter/Text"};
    host::Part<UIHolder> holder{this, "Container/Container"};
};

}  // namespace ruvo
