#include "social/friends/FriendPages.h"

#include <algorithm>

#include "app/MainApplication.h"
#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "definitions/PlayerId.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "ui/NativeWrapper.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/RequirmentChecker.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

namespace {

FriendsManager& MyFriends() {
    return Me().Friends();
}

/// Opens the share dialog with a link to the game. `link` is the `AppConfig` getter for the URL.
void ShareGame(const std::string& (AppConfig::*link)() const) {
    const auto& config = MainApplication::Instance().appConfig;
    const std::string subject =
        Format(LanguageMgr::getText("promote/title"), "Ruvo", Me().UniqueIdentitifer());
    NativeWrapper::Instance().OpenShareDialog(subject, config ? ((*config).*link)() : "");
}

void ShowFriendMessage(const std::string& key, const Friend& other) {
    ShowMessage(key + "/title", Format(LanguageMgr::getText(key + "/disc"), other.Alias()));
}

}  // namespace

void FriendPage::OnCreated() {
    UIBaseView::OnCreated();
    gridview->SetDelegates(*this);
}

void FriendPage::OnEnabled() {
    ListenWhileEnabled(MyFriends().OnFriendsChanged, [this](const FriendList& updatedFriends) {
        HandleOnFriendsChanged(updatedFriends);
    });
}

void FriendPage::Show() {
    UIBaseView::Show();
    // Sorts only when the page opens, so that entries don't move while the player is about to tap
    // one.
    MyFriends().Sort();
    Refresh(true);
}

void FriendPage::Refresh(bool resetPosition) {
    datasources = MyFriends().GetFriends(relationShip);
    gridview->reloadData(resetPosition);
}

GridViewItem& FriendPage::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<FriendGridItem>("Prefab/Cell/FriendGridViewItem");
    cell.setContent(datasources.at(static_cast<std::size_t>(index)));
    return cell;
}

void FriendListLayer::OnCreated() {
    FriendPage::OnCreated();
    Listen(btnFindFriend->Clicked, [] { ShareGame(&AppConfig::ShareUrl); });
}

void FriendListLayer::Refresh(bool resetPosition) {
    FriendPage::Refresh(resetPosition);
    btnFindFriend->GetNode().SetActive(datasources.empty());
}

void FriendRequestLayer::OnCreated() {
    FriendPage::OnCreated();
    Listen(btnFindFriend->Clicked, [] { ShareGame(&AppConfig::ShareUrl); });
}

void FriendRequestLayer::Refresh(bool resetPosition) {
    FriendPage::Refresh(resetPosition);
    btnFindFriend->GetNode().SetActive(datasources.empty());
}

void FriendInvitLayer::OnCreated() {
    FriendPage::OnCreated();
    searchResultItem->GetNode().SetActive(false);
    Listen(btnSearch->Clicked, [this] { Search(); });
    Listen(btnCopy->Clicked, [this] { CopyPlayerId(); });
    Listen(btnShareFriend->Clicked, [] { ShareGame(&AppConfig::AppstorePath); });
}

void FriendInvitLayer::OnStarted() {
    txtUUID->SetText(Service<ProfileManager>().UniqueIdentifier());
}

void FriendInvitLayer::OnViewDidShow() {
    // Without keyboard focus, typing "q" would trigger the back shortcut.
    tfSearchFriend->Focus();
}

void FriendInvitLayer::OnViewDidHide() {
    ShowSearchResult(nullptr);
    tfSearchFriend->SetText("");
}

void FriendInvitLayer::Search() {
    const std::string id(Trim(tfSearchFriend->GetText()));
    if (!RequirmentChecker::Check(id, RequirmentCheckerSetting::REQ_EMPTY)) return;
    if (MatchesInput(Service<ProfileManager>().UniqueIdentifier())) {
        return ShowMessage("friend/requested/title", LanguageMgr::getText("friend/myId/typed"));
    }
    searchText = NormalizePlayerId(id);
    foundPlayerUid.clear();
    Service<ServerLink>().send(C2SSearchFriend::Build(id), *this,
                               [this, requestedText = searchText] {
                                   if (requestedText != searchText || !foundPlayerUid.empty())
                                       return;
                                   // Keeps the input, so that the player can correct it.
                                   searchText.clear();
                                   ShowSearchResult(nullptr);
                               });
}

bool FriendInvitLayer::MatchesInput(std::string_view player) const {
    return !player.empty() && IsSamePlayer(tfSearchFriend->GetText(), player);
}

void FriendInvitLayer::CopyPlayerId() {
    NativeWrapper::Instance().CopyToClipBoard(Service<ProfileManager>().UniqueIdentifier());
    ShowMessage("common/copy/sucess", LanguageMgr::getText("friend/myId/copied"));
}

void FriendInvitLayer::HandleOnFriendsChanged(const FriendList& updatedFriends) {
    using enum Friend::FriendRelationShip;
    const auto acceptedFriend = std::ranges::find_if(updatedFriends, [this](
                                                                         const auto& friendData) {
        return friendData->RelationShip() == kRelationAcept &&
               (MatchesInput(friendData->UniqueIdentitifer()) || MatchesInput(friendData->Alias()));
    });
    if (acceptedFriend != updatedFriends.end()) {
        // `datasources` still contains the friends list from before this update.
        const bool isExistingFriend =
            std::ranges::count(datasources, (*acceptedFriend)->UniqueIdentitifer(),
                               &Friend::UniqueIdentitifer) > 0;
        ShowFriendMessage(isExistingFriend ? "friend/known" : "friend/acepted", **acceptedFriend);
    }
    UpdateSearchResult(updatedFriends);
    Refresh(false);
}

void FriendInvitLayer::UpdateSearchResult(const FriendList& updatedFriends) {
    using enum Friend::FriendRelationShip;
    const auto found = std::ranges::find_if(updatedFriends, [this](const auto& friendData) {
        const std::string& id = friendData->UniqueIdentitifer();
        if (!foundPlayerUid.empty() || searchText.empty()) return id == foundPlayerUid;
        // Some servers also search by name, so any player without a relationship is accepted as the
        // result.
        return IsSamePlayer(id, searchText) || IsSamePlayer(friendData->Alias(), searchText) ||
               friendData->RelationShip() == kRelationUnknown;
    });
    if (found == updatedFriends.end()) {
        // An empty list means that there is no such player.
        if (updatedFriends.empty()) ShowSearchResult(nullptr);
        return;
    }
    const auto relation = (*found)->RelationShip();
    const bool canBefriend = relation == kRelationUnknown || relation == kRelationWaiting;
    ShowSearchResult(canBefriend ? *found : nullptr);
    // Some servers send this update twice. The second one is ignored, since the search has ended by
    // then.
    if (relation == kRelationRequest) ShowFriendMessage("friend/requested", **found);
}

void FriendInvitLayer::ShowSearchResult(const std::shared_ptr<Friend>& result) {
    foundPlayerUid = result ? result->UniqueIdentitifer() : "";
    searchResultItem->GetNode().SetActive(result != nullptr);
    btnShareFriend->GetNode().SetActive(!result);
    if (result) {
        searchResultItem->setContent(result);
        // Hides the decline button, since there is only room for one button. Requests can be
        // declined on the requests page.
        declineButton->SetActive(false);
        return;
    }
    // Clears the field unless the player has already typed another ID.
    if (MatchesInput(searchText)) tfSearchFriend->SetText("");
    searchText.clear();
}

}  // namespace ruvo
