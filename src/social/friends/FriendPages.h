#pragma once

#include "host/ui/InputField.h"
#include "social/friends/FriendGridItem.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"

/// The pages of the friends screen.
namespace ruvo {

/// A page with a list of players.
class FriendPage : public UIBaseView, public IGridViewDataSourceDelegate, public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

protected:
    explicit FriendPage(Friend::FriendRelationShip shown) : relationShip(shown) {}

    virtual void Refresh(bool resetPosition);
    /// With the players whose relationship was told, as it is now.
    virtual void HandleOnFriendsChanged(const FriendList&) { Refresh(false); }

    FriendList datasources;
    host::Part<GridView> gridview{this, "UI_GridView"};

private:
    Friend::FriendRelationShip relationShip;
};

/// The player's friends. Who has none can invite some.
class FriendListLayer : public FriendPage {
public:
    FriendListLayer() : FriendPage(Friend::FriendRelationShip::kRelationAcept) {}
    void OnCreated() override;

protected:
    void Refresh(bool resetPosition) override;

private:
    host::Part<UIButton> btnFindFriend{this, "BtnFindFriend"};
};

/// Those who would like to be friends.
class FriendRequestLayer : public FriendPage {
public:
    FriendRequestLayer() : FriendPage(Friend::FriendRelationShip::kRelationWaiting) {}
    void OnCreated() override;

protected:
    void Refresh(bool resetPosition) override;

private:
    host::Part<UIButton> btnFindFriend{this, "BtnShareFriend"};
};

/// Finds a player by the id, and shows the player's own.
class FriendInvitLayer : public FriendPage {
public:
    FriendInvitLayer() : FriendPage(Friend::FriendRelationShip::kRelationAcept) {}

    void OnCreated() override;
    void OnStarted() override;
    void OnViewDidShow() override;
    void OnViewDidHide() override;

protected:
    void HandleOnFriendsChanged(const FriendList& pushed) override;

private:
    void Search();
    /// Whether this id or name stands in the field.
    bool IsTyped(std::string_view player) const;
    void CopyId();
    /// Shows what is told of the player who was searched for. Others don't disturb the search.
    void FollowSearched(const FriendList& pushed);
    /// None hides the result, and ends the search.
    void ShowResult(const std::shared_ptr<Friend>& found);

    /// What the player has typed, and whose record came of it; both empty without a search.
    std::string searchedFor, foundId;
    host::Part<UIButton> btnSearch{this, "SearchContainer/Search/BtnSearch"};
    host::Part<FriendGridItem> searched{this, "SearchContainer/SearchContent/FriendGridViewItem"};
    host::Part<host::Node> btnDecline{
        this, "SearchContainer/SearchContent/FriendGridViewItem/Buttons/BtnRemove"};
    host::Part<host::InputField> tfSearchFriend{this, "SearchContainer/Search/InputField"};
    host::Part<UIText> txtUUID{this, "SearchContainer/Search/PlayerGroup/PlayerID"};
    host::Part<UIButton> btnCopy{this, "SearchContainer/Search/PlayerGroup/BtnCopy"};
    host::Part<UIButton> btnShareFriend{this, "SearchContainer/SearchContent/BtnShareFriend"};
};

}  // namespace ruvo
