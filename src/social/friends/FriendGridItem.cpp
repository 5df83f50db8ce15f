#include "social/friends/FriendGridItem.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"
#include "ui/model/PopupPresenter.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

void FriendGridItem::OnCreated() {
    GridViewItem::OnCreated();
    Listen(btnAcept->Clicked, [this] { AddFriend(); });
    Listen(btnRequest->Clicked, [this] { AddFriend(); });
    Listen(btnRemove->Clicked, [this] { ShowRemoveConfirmation(); });
}

void FriendGridItem::setContent(const std::shared_ptr<Friend>& newPlayer) {
    player = newPlayer;
    UpdateButtons(player->RelationShip());
    const auto label = [](std::string_view key) { return LanguageMgr::getText(key); };
    txtPlayer->SetText(Format("{0} : {1}", label("common/player/title"), player->Alias()));
    txtLastLogin->SetText(Format("{0}: {1}", label("common/lastlogin/title"),
                                 player->IsOnline()
                                     ? label("common/lastlogin/now")
                                     : Def::GetLastLoginString(player->LastLoginTimestamp())));
    txtScore->SetText(Def::GetTeamPowerText(player->TeamScore()));
    const int32_t level =
        Service<StaticDataContainer>().GetLevel(player->Exp(), Def::ExpType::Player);
    txtKxp->SetText(Format("{0} {1}", label("common/player/lv"), level));
    playerIcon->SetIcon(std::max(1, player->DefaultPetID()));
}

void FriendGridItem::UpdateButtons(Friend::FriendRelationShip relationShip) {
    using enum Friend::FriendRelationShip;
    if (relationShip > kRelationAcept) return;
    const bool isWaiting = relationShip == kRelationWaiting;
    const bool isFriend = relationShip == kRelationAcept;
    btnAcept->GetNode().SetActive(isWaiting);
    btnRemove->GetNode().SetActive(isWaiting || isFriend);
    btnRemove->setText(LanguageMgr::getText(isFriend ? "friend/remove" : "friend/reject/title"));
    btnRequest->GetNode().SetActive(relationShip == kRelationUnknown);
}

void FriendGridItem::AddFriend() const {
    Service<ServerLink>().send(C2SAcceptFriend::Build(player->UniqueIdentitifer()));
}

void FriendGridItem::ShowRemoveConfirmation() const {
    ShowConfirmation("friend/requested/title",
                     Format(LanguageMgr::getText("common/alert/fddelete"), player->Alias()),
                     [uid = player->UniqueIdentitifer()] {
                         Service<ServerLink>().send(C2SRemoveFriend::Build(uid));
                     });
}

}  // namespace ruvo
