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
    txtCost->SetText(Format("{0}", Def::GetSearchCost()));
    Listen(btnRefresh->Clicked, [this] { SearchAgain(); });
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
    const Player& me = Me();
    const auto& data = Service<StaticDataContainer>();
    txtYourTropies->SetText(Format("{0}", me.Trophies()));
    txtAggressionCount->SetText(
        Format("{0}/{1}", me.AggressionCount(), data.GetGMSetting("AggressionDailyLimit")));
    const int32_t wins = std::max(0, me.PVPWinCombos());
    const auto lamps = bonusCounter->GetAllInChildren<host::Image>();
    for (std::size_t i = 0; i < lamps.size(); ++i) {
        lamps[i]->SetSprite(static_cast<int32_t>(i) < wins ? bonusOn : bonusOff);
    }
    const auto bonus = data.PVPBouns();
    // If there are more wins than table entries, the last bonus applies.
    txtBonusTropies->SetText(
        bonus.Count() > 0 ? Format("{0}", bonus[std::min(wins, bonus.Count() - 1)]) : "0");
}

GameAggressionLayer::Places GameAggressionLayer::PickPlaces(std::span<const Places> groups,
                                                            std::size_t count) {
    auto& random = Service<host::Random>();
    const auto draw = [&](const Places& from) {
        return from.empty() ? nullptr
                            : from[static_cast<std::size_t>(
                                  random.Index(static_cast<int32_t>(from.size())))];
    };
    Places drawn(count);
    for (std::size_t i = 0; i < std::min(count, groups.size()); ++i) drawn[i] = draw(groups[i]);
    Places free;
    for (const Places& group : groups) {
        std::ranges::copy_if(group, std::back_inserter(free), [&](const auto* place) {
            return std::ranges::count(drawn, place) == 0;
        });
    }
    for (auto& place : drawn) {
        if (place) continue;
        place = draw(free);
        std::erase(free, place);
    }
    return drawn;
}

void GameAggressionLayer::onReceivedAggressive(const std::vector<AggressiveData>& rivals) {
    CleanToken();
    const Places places =
        PickPlaces(Service<StaticDataContainer>().PvpMapLocGroup(), rivals.size());
    for (std::size_t i = 0; i < rivals.size(); ++i) {
        if (places[i]) CreateToken(rivals[i], *places[i]);
    }
    if (!tokens.empty()) CenterMapOn(*tokens.front());
}

void GameAggressionLayer::CreateToken(const AggressiveData& rival, const PvpMapLocData& place) {
    auto& token = *host::CreateFromTemplate("Prefab/Cell/GameAggressionRivalView",
                                            &mapTokenContainer->GetNode())
                       .Get<GameAggressionRivalView>();
    token.SetContent(rival);
    // In the map data, y points down.
    token.Trans2D().SetAnchoredPosition(mapTokenContainer->Size() * 0.5f * place.loc *
                                        Vector2(1, -1));
    Listen(token.Button().Clicked, [this, rival, &token, background = place.battleBg] {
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

void GameAggressionLayer::SearchAgain() {
    const int32_t cost = Def::GetSearchCost();
    if (!Def::CanPay(Def::CurrencyType::Gem, cost)) return;
    ShowConfirmation(
        "aggression/search/title",
        Format(LanguageMgr::getText("aggression/search/confirm"), cost,
               Def::GetCurrencyName(Def::CurrencyType::Gem)),
        [] {
            ++EngineAnalyticsManager::Instance().GetRecordingEvent<GlobalAnalytics>().refreshInv;
            Service<LobbyController>().Search(true);
        });
}

}  // namespace ruvo
