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
constexpr int32_t randomRivalPetId = -999;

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
    card.defaultPetId = randomRivalPetId;
    datas.push_back(std::make_shared<PublicProfile>(card));
    AddOnlineFriends();
    gridview->reloadData(false);
}

void GameInvitationLayer::AddOnlineFriends() {
    const FriendsManager& friends = Me().Friends();
    for (const auto& friendProfile :
         friends.GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        if (friendProfile->IsOnline()) datas.push_back(friendProfile);
    }
}

void GameInvitationLayer::OnOnlineFriendsChanged() {
    std::erase_if(datas,
                  [](const ProfilePtr& profile) { return dynamic_cast<const Friend*>(&*profile); });
    AddOnlineFriends();
    gridview->reloadData(false);
}

PVPBattlePairGridViewItem::DisplayMode GameInvitationLayer::GetDisplayMode(
    const PublicProfile& profile) {
    using enum PVPBattlePairGridViewItem::DisplayMode;
    if (const auto* const captor = dynamic_cast<const RescueProfile*>(&profile)) {
        const RuvoManager& ruvos = Me().Ruvos();
        return ruvos.hasRuvo(captor->KidnappedRuvouid()) ? Revenge : Help;
    }
    return profile.DefaultPetID() == randomRivalPetId ? Unknown : Info;
}

GridViewItem& GameInvitationLayer::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell =
        grid.AcquireCell<PVPBattlePairGridViewItem>("Prefab/Cell/PVPBattlePairGridViewItem");
    const ProfilePtr& profile = datas.at(static_cast<std::size_t>(index));
    cell.setContent(*profile, GetDisplayMode(*profile), true);
    cell.onClickBtn = [this, profile](int32_t) { OnClickBtnFight(profile); };
    cell.onClickJail = [this, profile](int32_t) {
        OnClickKidnap(dynamic_cast<const RescueProfile&>(*profile));
    };
    return cell;
}

void GameInvitationLayer::OnClickBtnFight(const ProfilePtr& profile) {
    using enum PVPTeamSelectHUD::PvpBattleMode;
    if (!Def::HasTeamForPvp()) return;
    if (const auto* const captor = dynamic_cast<const RescueProfile*>(&*profile)) {
        if (Me().AggressionCount() < 1) {
            return Def::PushNotEnoughPvpPoint();
        }
        return Def::PopPvpRequest(profile, Revenge, {captor->KidnappedRuvouid()}, false,
                                  {{PVPTeamSelectHUD::kUiLayer, host::Ref<UIHolder>(Holder())}});
    }
    if (profile->DefaultPetID() == randomRivalPetId) {
        return Def::ConfirmFullCamp(*this, [] { Def::PopPvpRequest(nullptr, Global, {}, false); });
    }
    const std::string question = LanguageMgr::getText("pvp/invitationFd/disc");
    ShowConfirmation(
        "pvp/invitationFd/title", Def::AppendDuelStakes(Format(question, profile->Alias())),
        [uid = profile->UniqueIdentitifer()] {
            Def::PopPvpRequest(nullptr, PVPTeamSelectHUD::PvpBattleMode::Friend, {uid}, false);
        });
}

void GameInvitationLayer::OnClickKidnap(const RescueProfile& captor) {
    const ItemData& item = Service<StaticDataContainer>().GetItemData(
        Def::ItemCategory::RuvoSnapshot, captor.KidnappedPetId());
    Dictionary data{{HatchBoostHUD::kItemId, item.id},
                    {HatchBoostHUD::kGemBtnSound, Def::SoundID::InstantComplete}};
    if (const auto gems = FindReleaseCost(captor)) data.Set(HatchBoostHUD::kBoostGem, *gems);
    auto* const popup = OpenPopup<HatchBoostHUD>(data);
    if (!popup) return;
    popup->boostCallback = [self = host::Ref<GameInvitationLayer>(this),
                            captor](Def::HatchBoostType type) {
        if (self) self->BoostHUDCallback(captor, type);
    };
}

void GameInvitationLayer::BoostHUDCallback(const RescueProfile& captor, Def::HatchBoostType type) {
    isVideoBoost = type != Def::HatchBoostType::Gem;
    if (isVideoBoost) {
        rescueRuvoUID = captor.KidnappedRuvouid();
        return GlobalAdsManager::Instance().ShowAds();
    }
    constexpr int32_t gemPayment = 1;
    const Player& player = Me();
    const auto gems = FindReleaseCost(captor);
    if (!gems) return;
    if (!player.CanPay(static_cast<float>(*gems), Def::CurrencyType::Gem)) {
        return Def::PushNotEnoughGem(*gems - player.Gems());
    }
    Service<ServerLink>().send(
        C2SRedeuceKidnapRequest::Build(captor.KidnappedRuvouid(), gemPayment));
}

void GameInvitationLayer::OnAdsEnd(AdsResult result) {
    // If one ad network fails, the other may still show a video.
    if (result == AdsResult::Failed) return;
    constexpr int32_t videoPayment = 0;
    const std::string ruvoUid = std::exchange(rescueRuvoUID, "");
    if (ruvoUid.empty() || result != AdsResult::Finish) return;
    Service<ServerLink>().send(C2SRedeuceKidnapRequest::Build(ruvoUid, videoPayment));
}

void GameInvitationLayer::OnReceivedReduceKidnapTime() {
    if (isVideoBoost) {
        const float minutes =
            Service<StaticDataContainer>().GetGMSetting("KidnapVideoSkipTime") / 60;
        ShowMessage("common/success",
                    Format(LanguageMgr::getText("hatch/boostVideo/done"), minutes));
    }
    updateContent();
}

}  // namespace ruvo
