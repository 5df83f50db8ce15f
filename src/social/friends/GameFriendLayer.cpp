#include "social/friends/GameFriendLayer.h"

#include "app/model/AnalyticsRecords.h"
#include "base/Text.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

void GameFriendLayer::OnCreated() {
    UIBaseView::OnCreated();
    const auto enableToggles = [this](bool value) {
        for (const auto& toggle : toggles) toggle->SetInteractable(value);
    };
    for (std::size_t page = 0; page < toggles.size(); ++page) {
        Listen(toggles[page]->ValueChanged, [this, page](bool isOn) {
            if (isOn) OnChangePage(static_cast<Def::FriendsPage>(page));
        });
    }
    // Disables the tabs during transitions, when the holder can't switch pages.
    Listen(holder->OnViewTransitionWillStart,
           [=](UIHolder&, UIBaseView*) { enableToggles(false); });
    Listen(holder->OnViewTransitionCompleteCallback,
           [=](UIHolder&, UIBaseView*) { enableToggles(true); });
}

void GameFriendLayer::OnEnabled() {
    ListenWhileEnabled(Me().Friends().OnFriendsChanged,
                       [this](const FriendList&) { RefreshCountText(); });
}

void GameFriendLayer::Show() {
    UIBaseView::Show();
    ++EngineAnalyticsManager::Instance().GetRecordingEvent<GlobalAnalytics>().friendScreenViewCount;
    toggles[0]->SetIsOn(true);
    RefreshCountText();
    OnChangePage(Def::FriendsPage::FriendListPage);
}

void GameFriendLayer::OnChangePage(Def::FriendsPage page) {
    constexpr std::string_view names[] = {Def::GameFriendListLayer, Def::GameFriendRequestLayer,
                                          Def::GameFriendInvitLayer};
    holder->Push(names[static_cast<std::size_t>(page)]);
}

void GameFriendLayer::RefreshCountText() {
    const FriendsManager& friends = Me().Friends();
    textCounter->SetText(Format("{2} {0} / {1}", friends.GetCount(), friends.GetMax(),
                                LanguageMgr::getText("friend/count/label")));
    using enum Friend::FriendRelationShip;
    SetBadgeVisible(requestBadge, !friends.GetFriends(kRelationWaiting).empty());
}

}  // namespace ruvo
