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
#include "ui/model/PopupLink.h"
#include "ui/popups/RequirmentChecker.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

namespace {

FriendsManager& MyFriends() {
    return Me().Friends();
}

/// Lets the player tell others about the game, with a link from the version file.
void ShareGame(const std::string& (AppConfig::*link)() const) {
    const auto& config = MainApplication::Instance().appConfig;
    const std::string subject =
        Format(LanguageMgr::getText("promote/title"), "Ruvo", Me().UniqueIdentitifer());
    NativeWrapper::Instance().OpenShareDialog(subject, config ? ((*config).*link)() : "");
}

void TellAboutFriend(const std::string& key, const Friend& other) {
    Tell(key + "/title", Format(LanguageMgr::getText(key + "/disc"), other.Alias()));
}

}  // namespace

void FriendPage::OnCreated() {
    UIBaseView::OnCreated();
    gridview->FillFrom(*this);
}

void FriendPage::OnEnabled() {
    ListenWhileEnabled(MyFriends().OnFriendsChanged,
                       [this](const FriendList& pushed) { HandleOnFriendsChanged(pushed); });
}

void FriendPage::Show() {
    UIBaseView::Show();
    // Later, nobody moves away from below a finger.
    MyFriends().Sort();
    Refresh(true);
}

void FriendPage::Refresh(bool resetPosition) {
    datasources = MyFriends().GetFriends(relationShip);
    gridview->reloadData(resetPosition);
}

GridViewItem& FriendPage::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<FriendGridItem>("Prefab/Cell/FriendGridViewItem");
    cell.setContent(datasources.at(static_cast<std::size_t>(idx)));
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
    searched->GetNode().SetActive(false);
    Listen(btnSearch->Clicked, [this] { Search(); });
    Listen(btnCopy->Clicked, [this] { CopyId(); });
    Listen(btnShareFriend->Clicked, [] { ShareGame(&AppConfig::AppstorePath); });
}

void FriendInvitLayer::OnStarted() {
    txtUUID->SetText(Service<ProfileManager>().UniqueIdentifier());
}

void FriendInvitLayer::OnViewDidShow() {
    // Without the keys, a "q" in the id would mean to leave.
    tfSearchFriend->Focus();
}

void FriendInvitLayer::OnViewDidHide() {
    ShowResult(nullptr);
    tfSearchFriend->SetText("");
}

void FriendInvitLayer::Search() {
    const std::string id(Trim(tfSearchFriend->GetText()));
    if (!RequirmentChecker::Check(id, RequirmentCheckerSetting::REQ_EMPTY)) return;
    if (IsTyped(Service<ProfileManager>().UniqueIdentifier())) {
        return Tell("friend/requested/title", LanguageMgr::getText("friend/myId/typed"));
    }
    searchedFor = PlainPlayerId(id);
    foundId.clear();
    Service<ServerLink>().send(C2SSearchFriend::Build(id), *this, [this, refused = searchedFor] {
        if (refused != searchedFor || !foundId.empty()) return;
        // The player may want to mend what was typed.
        searchedFor.clear();
        ShowResult(nullptr);
    });
}

bool FriendInvitLayer::IsTyped(std::string_view player) const {
    return !player.empty() && IsSamePlayer(tfSearchFriend->GetText(), player);
}

void FriendInvitLayer::CopyId() {
    NativeWrapper::Instance().CopyToClipBoard(Service<ProfileManager>().UniqueIdentifier());
    Tell("common/copy/sucess", LanguageMgr::getText("friend/myId/copied"));
}

void FriendInvitLayer::HandleOnFriendsChanged(const FriendList& pushed) {
    using enum Friend::FriendRelationShip;
    const auto accepted = std::ranges::find_if(pushed, [this](const auto& told) {
        return told->RelationShip() == kRelationAcept &&
               (IsTyped(told->UniqueIdentitifer()) || IsTyped(told->Alias()));
    });
    if (accepted != pushed.end()) {
        // The list still has those who were friends before.
        const bool isOld = std::ranges::count(datasources, (*accepted)->UniqueIdentitifer(),
                                              &Friend::UniqueIdentitifer) > 0;
        TellAboutFriend(isOld ? "friend/known" : "friend/acepted", **accepted);
    }
    FollowSearched(pushed);
    Refresh(false);
}

void FriendInvitLayer::FollowSearched(const FriendList& pushed) {
    using enum Friend::FriendRelationShip;
    const auto found = std::ranges::find_if(pushed, [this](const auto& told) {
        const std::string& id = told->UniqueIdentitifer();
        if (!foundId.empty() || searchedFor.empty()) return id == foundId;
        // A server may also find strangers by their names.
        return IsSamePlayer(id, searchedFor) || IsSamePlayer(told->Alias(), searchedFor) ||
               told->RelationShip() == kRelationUnknown;
    });
    if (found == pushed.end()) {
        // An empty list says that there is no such player.
        if (pushed.empty()) ShowResult(nullptr);
        return;
    }
    const auto relation = (*found)->RelationShip();
    const bool mayBefriend = relation == kRelationUnknown || relation == kRelationWaiting;
    ShowResult(mayBefriend ? *found : nullptr);
    // Some servers tell it twice: by itself, and as the answer.
    if (relation == kRelationRequest) TellAboutFriend("friend/requested", **found);
}

void FriendInvitLayer::ShowResult(const std::shared_ptr<Friend>& found) {
    foundId = found ? found->UniqueIdentitifer() : "";
    searched->GetNode().SetActive(found != nullptr);
    btnShareFriend->GetNode().SetActive(!found);
    if (found) {
        searched->setContent(found);
        // There is room for one button. Whoever has asked is declined on the page of the requests.
        btnDecline->SetActive(false);
        return;
    }
    // The next id may already stand there.
    if (IsTyped(searchedFor)) tfSearchFriend->SetText("");
    searchedFor.clear();
}

}  // namespace ruvo
