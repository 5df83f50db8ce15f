#pragma once

#include "battle/hud/BattleResultPopupCharHUD.h"
#include "battle/hud/BattleResultPopupItemGroup.h"
#include "battle/hud/BattleResultPopupRuvoGroup.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/body/CreatureStage.h"
#include "definitions/rows/Items.h"

namespace ruvo {

/// The battle result popup. Presents the rewards, the team's experience and each level-up, one step
/// at a time. A tap advances to the next step or, after the last one, leaves the battle.
///
///     popup.PreloadAssets(team);  // at the start of the battle
///     popup.setData({{BattleResultPopup::kResultData, result}});
///     popup.push(true);
///     popup.Init();
class BattleResultPopup : public HUD {
public:
    using ItemData = BattleResultItem;
    static constexpr std::string_view kTemplate = "BattleResultPopup";
    static constexpr DataKey<BattleResultData> kResultData{"kResultData"};

    void OnCreated() override;

    /// Preloads the 3D environment and the creature models for the level-up display.
    void PreloadAssets(const RuvoList& team);
    void setData(const Dictionary& datas) override;
    /// Shows the first step: the rewards, or the defeat message.
    void Init();

    void OnClickConfirm();

    /// Raised at the start of each step. If the first step shows stars, it is raised when their
    /// animation has finished.
    Event<> OnStepShown;

private:
    /// The steps of the popup. After a defeat, only the first step is shown.
    enum Step : int32_t { Rewards = 0, ExperienceTransition = 1, Experience = 2, LevelUps = 3 };

    static std::vector<ItemData> GenerateItemData(const BattleResultData& result);
    /// Lays out the pages side by side, each one screen wide.
    void RefreshPosition();
    void ChangeStep(int32_t newStep);
    void ShowRewards();
    void ShowDefeat();
    void ShowLevelUp();
    void ShowTeamPortraits();
    /// Blocks input for `seconds`, then shows the prompt to continue.
    host::Coroutine SetConfirmCooldown(float seconds);
    void MovePageHandle(int32_t page);
    host::Coroutine DelayCallRuvoExp();
    void ChangeRuvoDisplay(std::size_t index);
    void OnRuvoExpAnimationEnd(bool isEndAnimation);
    void EndDisplay();

    BattleResultData data;
    int32_t step = Rewards;
    struct LevelUp {
        std::shared_ptr<Ruvo> ruvo;
        int32_t gainedExp;
    };
    /// The creatures that levelled up. `displayRuvoIdx` is the index of the next one to show.
    std::vector<LevelUp> members;
    std::size_t displayRuvoIdx = 0;
    std::vector<ItemData> gridViewData;
    bool confirmBtnCooldown = true;

    host::Ref<CharStutasReplaceEnv> environment;
    host::Ref<BattleResultLevelUpEffect> levelupEffect;
    host::Ref<BattleResultPopupCharHUD> ruvoExpHud;

    host::Part<UIButton> btnConfirm{this, "Content/btnConfirm"};
    host::Part<BattleResultPopupItemGroup> itemGroup{this, "Content/PageHandle/ItemGroup"};
    host::Part<BattleResultPopupRuvoGroup> ruvoGroup{this, "Content/PageHandle/RuvoGroup"};
    host::Part<host::RectTransform> pageHandle{this, "Content/PageHandle"};
    host::Part<host::Animator> starAnimator{this, "Content/PageHandle/ItemGroup/StarGroup"};
    host::Part<host::CanvasGroup> nextTip{this, "Content/Next"};
    host::Part<host::Node> levelUpCover{this, "Content/LevelUpCover"};
    /// The 3D environment, rendered to a texture.
    host::Part<host::RawImage> environmentImage{this, "Content/LevelUpCover/Stage"};
    host::Part<host::Node> rectTitle{this, "Content/Title"};
    host::Part<UIText> txtTitle{this, "Content/Title/Text"};
    /// The team portraits above the title.
    std::array<host::Part<GameCharacterBigIcon>, Def::MaxTeamMemberCount> teamPortraits{
        {{this, "Content/Title/Team/Middle/Icon"},
         {this, "Content/Title/Team/Left/Icon"},
         {this, "Content/Title/Team/Right/Icon"}}};
    host::Part<host::RectTransform> team{this, "Content/Title/Team"};
    host::Part<host::Node> defeatPanel{this, "Content/Lost"};
    host::Part<UIText> defeatText{this, "Content/Lost/Text"};
    host::Part<UIText> adviceText{this, "Content/Lost/Advice"};
};

}  // namespace ruvo
