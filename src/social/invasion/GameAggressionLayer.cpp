#include "social/invasion/GameAggressionLayer.h"

#include <algorithm>

#include "app/model/AnalyticsRecords.h"
#include "app/model/LocalDataMgr.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "host/Random.h"
#include "host/objects/Templates.h"
#include "player/model/ProfileManager.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/LobbyController.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void GameAggressionLayer::OnCreated() {
    UIBaseView::OnCreated();
    imgCurrency->SetSprite(Def::GetCurrencyIcon(Def::CurrencyType::Gem));
    txtCost->SetText(Format("{0}", Def::GetInvasionSearchCost()));
    Listen(btnRefresh->Clicked, [this] { ConfirmNewSearch(); });
    Listen(btnRank->Clicked, [this] { Holder()->Push(Def::PlayerRankingLayer); });
}

void GameAggressionLayer::OnEnabled() {
    ListenWhileEnabled(
        Service<LobbyController>().OnLobbyReceivedAggressive,
        [this](const std::vector<AggressiveData>& rivals) { onReceivedAggressive(rivals); });
    ListenWhileEnabled(Me().OnPlayerPropertyChanged,
                       [this](PlayerProperty, int32_t) { updateContent(); });
}

void GameAggressionLayer::Show() {
    constexpr float viewHeight = 670;
    UIBaseView::Show();
    dragLayer->SetViewSize({Trans2D().GetCanvas()->ScreenSize().x, viewHeight});
    updateContent();
    Service<LobbyController>().Search(false);
}

void GameAggressionLayer::Hide() {
    CleanToken();
    UIBaseView::Hide();
}

void GameAggressionLayer::updateContent() {
    const Player& player = Me();
    const auto& data = Service<StaticDataContainer>();
    txtYourTropies->SetText(Format("{0}", player.Trophies()));
    txtAggressionCount->SetText(
        Format("{0}/{1}", player.AggressionCount(), data.GetGMSetting("AggressionDailyLimit")));
    const int32_t wins = std::max(0, player.PVPWinCombos());
    const auto indicators = bonusIndicators->GetAllInChildren<host::Image>();
    for (std::size_t i = 0; i < indicators.size(); ++i) {
        indicators[i]->SetSprite(static_cast<int32_t>(i) < wins ? activeBonusSprite
                                                                : inactiveBonusSprite);
    }
    const auto bonus = data.PVPBouns();
    // If there are more wins than table entries, the last bonus applies.
    txtBonusTropies->SetText(
        bonus.Count() > 0 ? Format("{0}", bonus[std::min(wins, bonus.Count() - 1)]) : "0");
}

GameAggressionLayer::Locations GameAggressionLayer::PickLocations(
    std::span<const Locations> locationGroups, std::size_t count) {
    auto& random = Service<host::Random>();
    const auto pickRandom = [&](const Locations& from) {
        return from.empty() ? nullptr
                            : from[static_cast<std::size_t>(
                                  random.Index(static_cast<int32_t>(from.size())))];
    };
    Locations pickedLocations(count);
    for (std::size_t i = 0; i < std::min(count, locationGroups.size()); ++i)
        pickedLocations[i] = pickRandom(locationGroups[i]);
    Locations freeLocations;
    for (const Locations& group : locationGroups) {
        std::ranges::copy_if(group, std::back_inserter(freeLocations), [&](const auto* location) {
            return std::ranges::count(pickedLocations, location) == 0;
        });
    }
    for (auto& location : pickedLocations) {
        if (location) continue;
        location = pickRandom(freeLocations);
        std::erase(freeLocations, location);
    }
    return pickedLocations;
}

void GameAggressionLayer::onReceivedAggressive(const std::vector<AggressiveData>& rivals) {
    CleanToken();
    const Locations locations =
        PickLocations(Service<StaticDataContainer>().PvpMapLocGroup(), rivals.size());
    for (std::size_t i = 0; i < rivals.size(); ++i) {
        if (locations[i]) CreateToken(rivals[i], *locations[i]);
    }
    if (!tokens.empty()) CenterMapOn(*tokens.front());
}

void GameAggressionLayer::CreateToken(const AggressiveData& rival, const PvpMapLocData& location) {
    auto& token = *host::CreateFromTemplate("Prefab/Cell/GameAggressionRivalView",
                                            &mapTokenContainer->GetNode())
                       .Get<GameAggressionRivalView>();
    token.SetContent(rival);
    // In the map data, y points down.
    token.Trans2D().SetAnchoredPosition(mapTokenContainer->Size() * 0.5f * location.position *
                                        Vector2(1, -1));
    Listen(token.Button().Clicked, [this, rival, &token, background = location.battleBg] {
        CenterMapOn(token);
        LocalDataMgr::Instance().TempAggressionBattleBg = background;
        SelectRival(rival);
    });
    // Forwards touches on the token to the map.
    Listen(token.Pressed, [this](const auto& pointer) { dragLayer->OnPointerDown(pointer); });
    Listen(token.Released, [this](const auto& pointer) { dragLayer->OnPointerUp(pointer); });
    tokens.emplace_back(&token);
}

void GameAggressionLayer::CleanToken() {
    for (const auto& token : std::exchange(tokens, {})) {
        if (token) token->GetNode().Destroy();
    }
}

void GameAggressionLayer::CenterMapOn(const GameAggressionRivalView& token) {
    dragLayer->ZoomToPoint(dragLayer->FindCenteredPosition(token.Trans2D(), *mapTokenContainer));
}

void GameAggressionLayer::SelectRival(const AggressiveData& rival) {
    if (!Def::HasTeamForPvp()) return;
    if (Me().AggressionCount() < 1) return Def::PushNotEnoughPvpPoint();
    if (rival.uuid.empty()) return;
    Def::ConfirmFullCamp(*this, [this, rival] { OpenTeamSelection(rival); });
}

void GameAggressionLayer::OpenTeamSelection(const AggressiveData& rival) {
    ProfileValues card;
    card.alias = rival.alias;
    card.defaultPetId = rival.petid;
    card.teamscore = rival.teamscore;
    card.trophies = rival.trophies;
    card.playerTitle = rival.playerTitle;
    Def::PopPvpRequest(std::make_shared<PublicProfile>(card),
                       PVPTeamSelectHUD::PvpBattleMode::Aggression, {rival.uuid}, false,
                       {{PVPTeamSelectHUD::kUiLayer, host::Ref<UIHolder>(Holder())}});
}

void GameAggressionLayer::ConfirmNewSearch() {
    const int32_t cost = Def::GetInvasionSearchCost();
    if (!Def::CanPay(Def::CurrencyType::Gem, cost)) return;
    ShowConfirmation("aggression/search/title",
                     Format(LanguageMgr::getText("aggression/search/confirm"), cost,
                            Def::GetCurrencyName(Def::CurrencyType::Gem)),
                     [] {
                         ++EngineAnalyticsManager::Instance()
                               .GetRecordingEvent<GlobalAnalytics>()
                               .invasionRefreshCount;
                         Service<LobbyController>().Search(true);
                     });
}

}  // namespace ruvo
