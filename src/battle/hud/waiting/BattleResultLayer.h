#pragma once

#include <array>
#include <functional>

#include "battle/rules/flow/BattleResultData.h"
#include "creatures/model/Team.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/ui/Selectable.h"
#include "ui/effects/ExpBar.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A team member's level and experience.
class BattleResultMemeberInfo : public host::Component {
public:
    void SetActive(bool isActive) { rectContent->SetActive(isActive); }
    bool IsActive() const { return rectContent->IsActive(); }
    /// Shows the creature's level and experience from before it gained `delta` experience. Call
    /// `StartExpAnimation` to animate the gain.
    void SetRuvo(const Ruvo& ruvo, int32_t delta, ExpBar::ExpBarReachEnd onEnd);
    void StartExpAnimation() { expBar->PlayAnimation(); }
    void SkipExpAnimation() { expBar->SkipToEnd(); }

private:
    void OnExpBarEnd(bool isAnimationEnd);
    void ShowLevel();

    int32_t currentLv = 0, finalLv = 0;
    ExpBar::ExpBarReachEnd onEndCallback;
    host::Part<host::Node> rectContent{this, "Content"};
    host::Part<host::Image> imgNature{this, "Content/Nature"};
    host::Part<UIText> txtLv{this, "Content/txtLv"};
    host::Part<UIText> txtExp{this, "Content/Exp"};
    host::Part<ExpBar> expBar{this, "Content/bar"};
};

class BattleResultMemberGroup : public host::Component {
public:
    /// Shows the team members in slot order. Calls `onEnd` after `gains.size()` experience
    /// animations have finished.
    void Init(const std::vector<RuvoExp>& gains, const Team::Members& members,
              std::function<void()> onEnd);
    void PlayAnimation();
    void SkipAnimation();

private:
    void OnExpAnimationEnd(bool isAnimationEnd);

    std::size_t endCount = 0, totalEndCount = 0;
    std::function<void()> onAllAnimationsEnd;
    std::array<host::Part<BattleResultMemeberInfo>, Def::MaxTeamMemberCount> infos{
        {{this, "m (0)"}, {this, "m (1)"}, {this, "m (2)"}}};
};

class BattleResultGridViewItem : public GridViewItem {};

/// The full-screen battle result view.
class BattleResultLayer : public UIBaseView,
                          public IGridViewDataSourceDelegate,
                          public IGridViewDelegate {
public:
    static constexpr DataKey<BattleResultData> kRewardData{"kRewardData"};
    static constexpr DataKey<Def::GameBattleMode> kGameBattleMode{"kGameBattleMode"};

    void OnCreated() override;
    void SetData(const Dictionary& datas) override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(dataGroup.items.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

private:
    void Init();
    void ShowRewards();
    void ShowTeam();
    void ShowLevel();
    host::Coroutine PlayAnimations();
    void SkipExpAnimation();
    void OnPlayerLevelUp(bool isAnimationEnd);
    void OnExpAnimationEnd();

    BattleResultData dataGroup;
    std::string nextLayer;
    int32_t currentPlayerLevel = 0;
    bool playerExpEnd = false, ruvoExpEnd = false;

    host::Part<BattleResultMemberGroup> memberGroup{this, "Container/MemberGroup"};
    host::Part<host::Toggle> tgDoubleExp{this, "Container/tgDoubleExp"};
    host::Part<host::Toggle> tgDoubleCoin{this, "Container/tgDoubleCoin"};
    host::Part<UIButton> btnCustomClose{this, "BtnCustomClose"};
    host::Part<UIButton> btnConfirm{this, "Container/btnConfirm"};
    host::Part<UIButton> btnSkip{this, "btnSkip"};
    host::Part<UIText> txtItem1{this, "Container/Content/Container/ItemContainer/Item/txtCoin"};
    host::Part<UIText> txtItem2{this, "Container/Content/Container/ItemContainer/Item2/txtCoin"};
    host::Part<host::Image> imgItem1{this, "Container/Content/Container/ItemContainer/Item/Icon"};
    host::Part<host::Image> imgItem2{this, "Container/Content/Container/ItemContainer/Item2/Icon"};
    host::Part<UIText> txtLv{this, "Container/Content/Container/txtLv"};
    host::Part<ExpBar> expBar{this, "Container/Content/Container/bar"};
    host::Part<GridView> uiGridview{this, "Container/Content/Container/UI_GridView"};
    host::Part<host::RawImage> environmentImage{this, "Stage"};
};

}  // namespace ruvo
