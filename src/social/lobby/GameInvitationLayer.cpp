#include "social/lobby/GameInvitationLayer.h"

#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/FriendsManager.h"
#include "social/model/RescueProfile.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

/// The species of the row that stands for whoever comes.
constexpr int32_t anybody = -999;

}  // namespace

void GameInvitationLayer::OnCreated() {
    UIBaseView::OnCreated();
    gridview->setRefreshGridViewDelegate(this);
    gridview->setDataSourceDelegate(this);
    gridview->setGridViewDelegate(this);
    gridview->cellEndOffset = {0, 140};
    gridview->paddingSize = {0, 10};
}

void GameInvitationLayer::Show() {
    UIBaseView::Show();
    answers.clear();
    NotificationHelper::Instance().register_(
        NotificationDef::kEventSearchResqueResponse, answers.emplace_back(),
        [this](const AnyRef& data) {
            if (const auto* captors = data.As<std::vector<RescueProfile>>()) {
                OnSearchResqueResponse(*captors);
            }
        });
    updateContent();
}

void GameInvitationLayer::Hide() {
    answers.clear();
    UIBaseView::Hide();
}

void GameInvitationLayer::updateContent() {
    datas.clear();
    AddOnlineFriends();
    Service<ServerLink>().send(C2SSearchResqueRequest::Build(-1));
    gridview->reloadData(true);
}

void GameInvitationLayer::OnSearchResqueResponse(const std::vector<RescueProfile>& captors) {
    datas.clear();
    for (const RescueProfile& captor : captors) {
        datas.push_back(std::make_shared<RescueProfile>(captor));
    }
    ProfileValues card;
    card.defaultPetId = anybody;
    datas.push_back(std::make_shared<PublicProfile>(card));
    AddOnlineFriends();
    gridview->reloadData(false);
}

void GameInvitationLayer::AddOnlineFriends() {
    const FriendsManager& friends = Service<ProfileManager>().Me().Friends();
    for (const auto& one : friends.GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        if (one->IsOnline()) datas.push_back(one);
    }
}

PVPBattlePairGridViewItem::DisplayMode GameInvitationLayer::ModeOf(const PublicProfile& row) {
    using enum PVPBattlePairGridViewItem::DisplayMode;
    if (const auto* const captor = dynamic_cast<const RescueProfile*>(&row)) {
        const RuvoManager& own = Service<ProfileManager>().Me().Ruvos();
        return own.hasRuvo(captor->KidnappedRuvouid()) ? Revenge : Help;
    }
    return row.DefaultPetID() == anybody ? Unknown : Info;
}

Vector2 GameInvitationLayer::gridViewDidCreateItemSize(GridView& grid, int) {
    constexpr float height = 212;
    return {grid.getViewSize().x, height};
}

GridViewItem& GameInvitationLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<PVPBattlePairGridViewItem>("Prefab/Cell/PVPBattlePairGridViewItem");
    const Row& row = datas.at(static_cast<std::size_t>(idx));
    cell.setContent(*row, ModeOf(*row), true);
    cell.onClickBtn = [this, row](int32_t) { OnClickBtnFight(row); };
    return cell;
}

void GameInvitationLayer::OnClickBtnFight(const Row& row) {
    using enum PVPTeamSelectHUD::PvpBattleMode;
    if (!Def::HasTeamForPvp()) return;
    if (const auto* const captor = dynamic_cast<const RescueProfile*>(&*row)) {
        if (Service<ProfileManager>().Me().AggressionCount() < 1) {
            return Def::PushNotEnoughPvpPoint();
        }
        return Def::PopPvpRequest(row, Revenge, {captor->KidnappedRuvouid()}, false,
                                  {{PVPTeamSelectHUD::kUiLayer, host::Ref<UIHolder>(Holder())}});
    }
    if (row->DefaultPetID() == anybody) return Def::PopPvpRequest(nullptr, Global, {}, false);
    Service<PopupLink>().show(
        {.kind = PopupRequest::Kind::Question,
         .title = LanguageMgr::getText("pvp/invitationFd/title"),
         .text = Format(LanguageMgr::getText("pvp/invitationFd/disc"), row->Alias()),
         .onYes = [uid = row->UniqueIdentitifer()] {
             Def::PopPvpRequest(nullptr, PVPTeamSelectHUD::PvpBattleMode::Friend, {uid}, false);
         }});
}

}  // namespace ruvo
