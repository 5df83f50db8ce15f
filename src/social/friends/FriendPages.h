#pragma once

#include "host/ui/InputField.h"
#include "social/friends/FriendGridItem.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"

/// The pages of the friends screen.
namespace ruvo {

/// The base class for pages that list all players with a given relationship.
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
    /// Called with friend updates from the server, including search results.
    virtual void HandleOnFriendsChanged(const FriendList&) { Refresh(false); }

    FriendList datasources;
    host::Part<GridView> gridview{this, "UI_GridView"};

private:
    Friend::FriendRelationShip relationShip;
};

/// The friends list. If it is empty, a button lets the player invite friends.
class FriendListLayer : public FriendPage {
public:
    FriendListLayer() : FriendPage(Friend::FriendRelationShip::kRelationAcept) {}
    void OnCreated() override;

protected:
    void Refresh(bool resetPosition) override;

private:
    host::Part<UIButton> btnFindFriend{this, "BtnFindFriend"};
};

/// The list of received friend requests.
class FriendRequestLayer : public FriendPage {
public:
    FriendRequestLayer() : FriendPage(Friend::FriendRelationShip::kRelationWaiting) {}
    void OnCreated() override;

protected:
    void Refresh(bool resetPosition) override;

private:
    host::Part<UIButton> btnFindFriend{this, "BtnShareFriend"};
};

/// The page for finding players by ID. It also shows the player's own ID.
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
    /// True if the search field contains this ID or name.
    bool MatchesInput(std::string_view player) const;
    void CopyId();
    /// Updates the search result if `pushed` contains the requested player.
    void UpdateSearchResult(const FriendList& pushed);
    /// Shows a search result. If `found` is null, clears the result and ends the search.
    void ShowSearchResult(const std::shared_ptr<Friend>& found);

    /// The search text and the UID of the player found. Both are empty if there is no search.
    std::string searchText, foundPlayerUid;
    host::Part<UIButton> btnSearch{this, "SearchContainer/Search/BtnSearch"};
    host::Part<FriendGridItem> searchResultItem{this,
                                                "SearchContainer/SearchContent/FriendGridViewItem"};
    host::Part<host::Node> btnDecline{
        this, "SearchContainer/SearchContent/FriendGridViewItem/Buttons/BtnRemove"};
    host::Part<host::InputField> tfSearchFriend{this, "SearchContainer/Search/InputField"};
    host::Part<UIText> txtUUID{this, "SearchContainer/Search/PlayerGroup/PlayerID"};
    host::Part<UIButton> btnCopy{this, "SearchContainer/Search/PlayerGroup/BtnCopy"};
    host::Part<UIButton> btnShareFriend{this, "SearchContainer/SearchContent/BtnShareFriend"};
};

}  // namespace ruvo
