#pragma once

#include <span>

#include "definitions/rows/Social.h"
#include "host/ui/Image.h"
#include "social/invasion/GameAggressionRivalView.h"
#include "social/invasion/GameDragLayer.h"

namespace ruvo {

/// The map of players whose bases can be invaded.
class GameAggressionLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

    using Places = std::vector<const PvpMapLocData*>;
    /// A place for each rival, drawn from the group of its number. Who finds that one empty gets
    /// any free place, or none.
    static Places DrawPlaces(std::span<const Places> groups, std::size_t count);

private:
    void updateContent();
    void onReceivedAggressive(const std::vector<AggressiveData>& rivals);
    void CreateToken(const AggressiveData& rival, const PvpMapLocData& place);
    void CleanToken();
    void LookAt(const GameAggressionRivalView& token);
    void SelectRival(const AggressiveData& rival);
    void ChooseTeam(const AggressiveData& rival);
    void SearchAgain();

    std::vector<host::Ref<GameAggressionRivalView>> tokens;
    host::SpritePtr bonusOn, bonusOff;

    host::Part<UIButton> btnRefresh{this, "Content/RefreshGroup/btnRefresh"};
    host::Part<host::Image> imgCurrency{this, "Content/RefreshGroup/Layout/diamond/Image"};
    host::Part<UIText> txtCost{this, "Content/RefreshGroup/Layout/diamond/Text"};
    host::Part<UIButton> btnRank{this, "Content/TopBar/Tophies/BtnRank"};
    host::Part<UIText> txtYourTropies{this, "Content/TopBar/Tophies/Value/Count"};
    host::Part<UIText> txtAggressionCount{this, "Content/TopBar/Tophies/Counter/Value"};
    host::Part<UIText> txtBonusTropies{this, "Content/TopBar/Bonus/Value/Count"};
    host::Part<host::Node> bonusCounter{this, "Content/TopBar/Bonus/Counter"};
    host::Part<GameDragLayer> dragLayer{this, "ContentMap/Bg"};
    host::Part<host::RectTransform> mapTokenContainer{this, "ContentMap/Bg/MapTokenContainer"};

public:
    static constexpr auto fields =
        Fields(Field("imgBonusSelected_on", &GameAggressionLayer::bonusOn),
               Field("imgBonusSelected_off", &GameAggressionLayer::bonusOff));
};

}  // namespace ruvo
