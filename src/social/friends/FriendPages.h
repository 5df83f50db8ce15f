#pragma once

#include "host/ui/InputField.h"
#include "social/friends/FriendGridItem.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"

/// The pages of the friends screen: friends list, friend requests and player search.
namespace ruvo {

/// Base class for the pages of the friends screen.
class FriendPage : public UIBaseView, public IGridViewDataSourceDelegate, public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;

protected:
    explicit FriendPage(Friend::FriendRelationShip listedRelationship)
        : relationShip(listedRelationship) {}

    virtual void Refresh(bool resetPosition);
    /// Handles friend updates from the server, including search results.
    virtual void HandleOnFriendsChanged(const FriendList&) { Refresh(false); }

    FriendList datasources;
    host::Part<GridView> gridview{this, "UI_GridView"};

private:
    Friend::FriendRelationShip relationShip;
};

/// Displays the friends list, or an invite button if the list is empty.
class FriendListLayer : public FriendPage {
public:
    FriendListLayer() : FriendPage(Friend::FriendRelationShip::kRelationAcept) {}
    void OnCreated() override;

protected:
    void Refresh(bool resetPosition) override;

private:
    host::Part<UIButton> btnFindFriend{this, "BtnFindFriend"};
};

/// Displays incoming friend requests.
class FriendRequestLayer : public FriendPage {
public:
    FriendRequestLayer() : FriendPage(Friend::FriendRelationShip::kRelationWaiting) {}
    void OnCreated() override;

protected:
    void Refresh(bool resetPosition) override;

private:
    host::Part<UIButton> btnFindFriend{this, "BtnShareFriend"};
};

/// A page for finding players by ID.
class FriendInvitLayer : public FriendPage {
public:
    FriendInvitLayer() : FriendPage(Friend::FriendRelationShip::kRelationAcept) {}

    void OnCreated() override;
    void OnStarted() override;
    void OnViewDidShow() override;
    void OnViewDidHide() override;

protected:
    void HandleOnFriendsChanged(const FriendList& updatedFriends) override;

private:
    void Search();
    /// Returns true if the text in the search field matches the given player ID or name.
    bool MatchesInput(std::string_view player) const;
    void CopyPlayerId();
    /// Updates the search result if `updatedFriends` contains the player being searched for.
    void UpdateSearchResult(const FriendList& updatedFriends);
    /// Displays a search result, or clears the search if `result` is null.
    void ShowSearchResult(const std::shared_ptr<Friend>& result);

    /// The search text and the UID of the player found. Both are empty if no search is in progress.
    std::string searchText, foundPlayerUid;
    host::Part<UIButton> btnSearch{this, "SearchContainer/Search/BtnSearch"};
    host::Part<FriendGridItem> searchResultItem{this,
                                                "SearchContainer/SearchContent/FriendGridViewItem"};
    host::Part<host::Node> declineButton{
        this, "SearchContainer/SearchContent/FriendGridViewItem/Buttons/BtnRemove"};
    host::Part<host::InputField> tfSearchFriend{this, "SearchContainer/Search/InputField"};
    host::Part<UIText> txtUUID{this, "SearchContainer/Search/PlayerGroup/PlayerID"};
    host::Part<UIButton> btnCopy{this, "SearchContainer/Search/PlayerGroup/BtnCopy"};
    host::Part<UIButton> btnShareFriend{this, "SearchContainer/SearchContent/BtnShareFriend"};
};

}  // namespace ruvo
