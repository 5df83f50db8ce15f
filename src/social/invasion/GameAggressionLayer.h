#pragma once

#include <span>

#include "definitions/rows/Social.h"
#include "host/ui/Image.h"
#include "social/invasion/GameAggressionRivalView.h"
#include "social/invasion/GameDragLayer.h"

namespace ruvo {

/// The invasion map, where the player chooses an opponent to invade.
class GameAggressionLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

    using Locations = std::vector<const PvpMapLocData*>;
    /// Picks random map locations for `count` opponents. Opponent i gets a location from group i,
    /// or any unused location if that group is empty or missing. Once all locations are used, the
    /// remaining entries are null.
    static Locations PickLocations(std::span<const Locations> locationGroups, std::size_t count);

private:
    void updateContent();
    void onReceivedAggressive(const std::vector<AggressiveData>& rivals);
    void CreateToken(const AggressiveData& rival, const PvpMapLocData& location);
    void CleanToken();
    void CenterMapOn(const GameAggressionRivalView& token);
    void SelectRival(const AggressiveData& rival);
    void OpenTeamSelection(const AggressiveData& rival);
    void ConfirmNewSearch();

    std::vector<host::Ref<GameAggressionRivalView>> tokens;
    host::SpritePtr activeBonusSprite, inactiveBonusSprite;

    host::Part<UIButton> btnRefresh{this, "Content/RefreshGroup/btnRefresh"};
    host::Part<host::Image> imgCurrency{this, "Content/RefreshGroup/Layout/diamond/Image"};
    host::Part<UIText> txtCost{this, "Content/RefreshGroup/Layout/diamond/Text"};
    host::Part<UIButton> btnRank{this, "Content/TopBar/Tophies/BtnRank"};
    host::Part<UIText> txtYourTropies{this, "Content/TopBar/Tophies/Value/Count"};
    host::Part<UIText> txtAggressionCount{this, "Content/TopBar/Tophies/Counter/Value"};
    host::Part<UIText> txtBonusTropies{this, "Content/TopBar/Bonus/Value/Count"};
    host::Part<host::Node> bonusIndicators{this, "Content/TopBar/Bonus/Counter"};
    host::Part<GameDragLayer> dragLayer{this, "ContentMap/Bg"};
    host::Part<host::RectTransform> mapTokenContainer{this, "ContentMap/Bg/MapTokenContainer"};

public:
    static constexpr auto fields =
        Fields(Field("imgBonusSelected_on", &GameAggressionLayer::activeBonusSprite),
               Field("imgBonusSelected_off", &GameAggressionLayer::inactiveBonusSprite));
};

}  // namespace ruvo
