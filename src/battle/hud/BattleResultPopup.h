#pragma once

#include "battle/hud/BattleResultPopupCharHUD.h"
#include "battle/hud/BattleResultPopupItemGroup.h"
#include "battle/hud/BattleResultPopupRuvoGroup.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/body/CreatureStage.h"
#include "definitions/rows/Items.h"

namespace ruvo {

/// The end of every battle: what the team has won, how its experience grows, and each creature that
/// has reached a new level. Every tap leads one step further, the last one home.
///
///     popup.PreloadAssets(team);  // with the battle; then it is hidden
///     popup.setData({{BattleResultPopup::kResultData, result}});
///     popup.push(true);
///     popup.Init();
class BattleResultPopup : public HUD {
public:
    using ItemData = BattleResultItem;
    static constexpr std::string_view kTemplate = "BattleResultPopup";
    static constexpr DataKey<BattleResultData> kResultData{"kResultData"};

    void OnCreated() override;

    /// Builds the stage for creatures that may reach a new level.
    void PreloadAssets(const RuvoList& team);
    void setData(const Dictionary& datas) override;
    /// Begins with the first step.
    void Init();

    void OnClickConfirm();

    /// The stars have landed, or there are none, or the player goes on.
    Event<> OnRewardsSeen;

private:
    /// What a victory shows. A defeat has only the first step.
    enum Step : int32_t { Rewards = 0, SlideToExperience = 1, Experience = 2, NewLevels = 3 };

    static std::vector<ItemData> GenerateItemData(const BattleResultData& result);
    /// Puts the pages side by side, each as wide as the screen.
    void RefreshPosition();
    void ChangeStep(int32_t s);
    void ShowRewards();
    void ShowLost();
    void ShowLevelUp();
    void ShowHeroes();
    /// Lets the player go on after a while.
    host::Routine SetConfirmCooldown(float seconds);
    void MovePageHandle(int32_t page);
    host::Routine DelayCallRuvoExp();
    void ChangeRuvoDisplay(std::size_t idx);
    void OnRuvoExpAnimationEnd(bool isEndAnimation);
    void EndDisplay();

    BattleResultData data;
    int32_t step = Rewards;
    struct LevelUp {
        std::shared_ptr<Ruvo> ruvo;
        int32_t gainedExp;
    };
    /// Those that have reached a new level, and which of them is next.
    std::vector<LevelUp> members;
    std::size_t displayRuvoIdx = 0;
    std::vector<ItemData> gridViewData;
    bool confirmBtnCooldown = true;

    host::Ref<CharStutasReplaceEnv> env;
    host::Ref<BattleResultLevelUpEffect> levelupEffect;
    host::Ref<BattleResultPopupCharHUD> ruvoExpHud;

    host::Part<UIButton> btnConfirm{this, "Content/btnConfirm"};
    host::Part<BattleResultPopupItemGroup> itemGroup{this, "Content/PageHandle/ItemGroup"};
    host::Part<BattleResultPopupRuvoGroup> ruvoGroup{this, "Content/PageHandle/RuvoGroup"};
    host::Part<host::RectTransform> pageHandle{this, "Content/PageHandle"};
    host::Part<host::Animator> stars{this, "Content/PageHandle/ItemGroup/StarGroup"};
    host::Part<host::CanvasGroup> nextTip{this, "Content/Next"};
    host::Part<host::Node> levelUpCover{this, "Content/LevelUpCover"};
    /// Shows the stage in front of the cover.
    host::Part<host::RawImage> stagePicture{this, "Content/LevelUpCover/Stage"};
    host::Part<host::Node> rectTitle{this, "Content/Title"};
    host::Part<UIText> txtTitle{this, "Content/Title/Text"};
    /// The team looks over the title.
    std::array<host::Part<GameCharacterBigIcon>, Def::MaxTeamMemberCount> heroes{
        {{this, "Content/Title/Team/Middle/Icon"},
         {this, "Content/Title/Team/Left/Icon"},
         {this, "Content/Title/Team/Right/Icon"}}};
    host::Part<host::RectTransform> team{this, "Content/Title/Team"};
    host::Part<host::Node> lost{this, "Content/Lost"};
    host::Part<UIText> txtLost{this, "Content/Lost/Text"};
    host::Part<UIText> txtAdvice{this, "Content/Lost/Advice"};
};

}  // namespace ruvo
