#include "social/lobby/GameInvitationLayer.h"

#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Items.h"
#include "economy/hatching/HatchBoostHUD.h"
#include "player/model/ProfileManager.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/FriendsManager.h"
#include "social/model/LobbyController.h"
#include "social/model/RescueProfile.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

/// The `DefaultPetID` that marks the list entry for a random opponent.
constexpr int32_t randomRivalId = -999;

/// Returns the price in gems for releasing the captive immediately, or `std::nullopt` if the game
/// data doesn't specify one.
std::optional<int32_t> FindReleaseCost(const RescueProfile& captor) {
    return Def::FindBoostCost(captor.Kidnappedendtime() - Service<ServerTime>().NowTicks());
}

}  // namespace

void GameInvitationLayer::OnCreated() {
    UIBaseView::OnCreated();
    gridview->setRefreshGridViewDelegate(this);
    gridview->isBottomRefreshEnable = false;
    gridview->SetDelegates(*this);
}

void GameInvitationLayer::OnEnabled() {
    auto& bus = NotificationHelper::Instance();
    KeepWhileEnabled(bus.On(
        NotificationDef::kEventSearchResqueResponse,
        [this](const std::vector<RescueProfile>& captors) { OnSearchResqueResponse(captors); }));
    KeepWhileEnabled(
        bus.On(NotificationDef::kEventOnAdsEnd, [this](AdsResult result) { OnAdsEnd(result); }));
    KeepWhileEnabled(bus.On(NotificationDef::kEventReceivedReduceKidnapTime,
                            [this] { OnReceivedReduceKidnapTime(); }));
    ListenWhileEnabled(Service<LobbyController>().OnLobbyFriendOnlineStatusChange,
                       [this] { OnOnlineFriendsChanged(); });
}

void GameInvitationLayer::Show() {
    UIBaseView::Show();
    rescueRuvoUID.clear();
    updateContent();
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
    card.defaultPetId = randomRivalId;
    datas.push_back(std::make_shared<PublicProfile>(card));
    AddOnlineFriends();
    gridview->reloadData(false);
}

void GameInvitationLayer::AddOnlineFriends() {
    const FriendsManager& friends = Me().Friends();
    for (const auto& one : friends.GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        if (one->IsOnline()) datas.push_back(one);
    }
}

void GameInvitationLayer::OnOnlineFriendsChanged() {
    std::erase_if(datas, [](const Row& row) { return dynamic_cast<const Friend*>(&*row); });
    AddOnlineFriends();
    gridview->reloadData(false);
}

PVPBattlePairGridViewItem::DisplayMode GameInvitationLayer::GetDisplayMode(
    const PublicProfile& row) {
    using enum PVPBattlePairGridViewItem::DisplayMode;
    if (const auto* const captor = dynamic_cast<const RescueProfile*>(&row)) {
        const RuvoManager& own = Me().Ruvos();
        return own.hasRuvo(captor->KidnappedRuvouid()) ? Revenge : Help;
    }
    return row.DefaultPetID() == randomRivalId ? Unknown : Info;
}

GridViewItem& GameInvitationLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<PVPBattlePairGridViewItem>("Prefab/Cell/PVPBattlePairGridViewItem");
    const Row& row = datas.at(static_cast<std::size_t>(idx));
    cell.setContent(*row, GetDisplayMode(*row), true);
    cell.onClickBtn = [this, row](int32_t) { OnClickBtnFight(row); };
    cell.onClickJail = [this, row](int32_t) {
        OnClickKidnap(dynamic_cast<const RescueProfile&>(*row));
    };
    return cell;
}

void GameInvitationLayer::OnClickBtnFight(const Row& row) {
    using enum PVPTeamSelectHUD::PvpBattleMode;
    if (!Def::HasTeamForPvp()) return;
    if (const auto* const captor = dynamic_cast<const RescueProfile*>(&*row)) {
        if (Me().AggressionCount() < 1) {
            return Def::PushNotEnoughPvpPoint();
        }
        return Def::PopPvpRequest(row, Revenge, {captor->KidnappedRuvouid()}, false,
                                  {{PVPTeamSelectHUD::kUiLayer, host::Ref<UIHolder>(Holder())}});
    }
    if (row->DefaultPetID() == randomRivalId) {
        return Def::ConfirmFullCamp(*this, [] { Def::PopPvpRequest(nullptr, Global, {}, false); });
    }
    const std::string question = LanguageMgr::getText("pvp/invitationFd/disc");
    ShowConfirmation("pvp/invitationFd/title", Def::AddDuelStakes(Format(question, row->Alias())),
                     [uid = row->UniqueIdentitifer()] {
                         Def::PopPvpRequest(nullptr, PVPTeamSelectHUD::PvpBattleMode::Friend, {uid},
                                            false);
                     });
}

void GameInvitationLayer::OnClickKidnap(const RescueProfile& captor) {
    const ItemData& item = Service<StaticDataContainer>().GetItemData(
        Def::ItemCategory::RuvoSnapshot, captor.KidnappedPetId());
    Dictionary data{{HatchBoostHUD::kItemId, item.id},
                    {HatchBoostHUD::kGemBtnSound, Def::SoundID::InstantComplete}};
    if (const auto gems = FindReleaseCost(captor)) data.Set(HatchBoostHUD::kBoostGem, *gems);
    auto* const hud = OpenPopup<HatchBoostHUD>(data);
    if (!hud) return;
    hud->boostCallback = [self = host::Ref<GameInvitationLayer>(this),
                          captor](Def::HatchBoostType type) {
        if (self) self->BoostHUDCallback(captor, type);
    };
}

void GameInvitationLayer::BoostHUDCallback(const RescueProfile& captor, Def::HatchBoostType type) {
    wasVideoBoost = type != Def::HatchBoostType::Gem;
    if (wasVideoBoost) {
        rescueRuvoUID = captor.KidnappedRuvouid();
        return GlobalAdsManager::Instance().ShowAds();
    }
    constexpr int32_t paid = 1;
    const Player& me = Me();
    const auto gems = FindReleaseCost(captor);
    if (!gems) return;
    if (!me.CanPay(static_cast<float>(*gems), Def::CurrencyType::Gem)) {
        return Def::PushNotEnoughGem(*gems - me.Gems());
    }
    Service<ServerLink>().send(C2SRedeuceKidnapRequest::Build(captor.KidnappedRuvouid(), paid));
}

void GameInvitationLayer::OnAdsEnd(AdsResult result) {
    // If one ad network fails, the other may still show a video.
    if (result == AdsResult::Failed) return;
    constexpr int32_t watched = 0;
    const std::string uid = std::exchange(rescueRuvoUID, "");
    if (uid.empty() || result != AdsResult::Finish) return;
    Service<ServerLink>().send(C2SRedeuceKidnapRequest::Build(uid, watched));
}

void GameInvitationLayer::OnReceivedReduceKidnapTime() {
    if (wasVideoBoost) {
        const float minutes =
            Service<StaticDataContainer>().GetGMSetting("KidnapVideoSkipTime") / 60;
        ShowMessage("common/success",
                    Format(LanguageMgr::getText("hatch/boostVideo/done"), minutes));
    }
    updateContent();
}

}  // namespace ruvo
