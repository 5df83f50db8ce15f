#pragma once

#include "social/model/Friend.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIButton.h"
#include "ui/widgets/PlayerCards.h"

namespace ruvo {

/// A list item that displays a player, with buttons for adding, accepting and removing friends.
class FriendGridItem : public GridViewItem {
public:
    void OnCreated() override;
    void setContent(const std::shared_ptr<Friend>& newPlayer);

private:
    void UpdateButtons(Friend::FriendRelationShip relationShip);
    void AddFriend() const;
    void ShowRemoveConfirmation() const;

    std::shared_ptr<Friend> player;
    host::Part<UIButton> btnAcept{this, "Buttons/BtnAcept"};
    host::Part<UIButton> btnRemove{this, "Buttons/BtnRemove"};
    host::Part<UIButton> btnRequest{this, "Buttons/BtnRequest"};
    host::Part<UIText> txtKxp{this, "Level/Text"};
    host::Part<UIText> txtPlayer{this, "Player/Text"};
    host::Part<UIText> txtScore{this, "Score/Text"};
    host::Part<UIText> txtLastLogin{this, "LastLogin/Text"};
    host::Part<CommonPlayerIcon> playerIcon{this, "PlayerIcon"};
};

}  // namespace ruvo
