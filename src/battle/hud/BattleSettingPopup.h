#pragma once

#include "battle/hud/BattleSettingIconGroup.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/GameCharacterSkillCell.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

/// The pause popup, which shows the battle's name, the stars earned and the creatures' skills.
class BattleSettingPopup final : public HUD {
public:
    static constexpr auto kTemplate = Def::BattleSettingHUD;

    void OnCreated() override;

    void Init(MainGameMgr& battle);

private:
    /// The player's creatures, from left to right. Null entries are empty slots.
    using Team = std::array<ZeqCharacter*, 3>;

    void ShowLeaveConfirmation();
    void ContinueBattle();
    void RefreshStar(const Battle& battle);
    void UpdateBestCommand() const;
    void ChangeSelect(std::size_t index);
    void SetSubtitle(const Battle& battle);

    host::Ref<MainGameMgr> gameMgr;
    host::Ref<CommonBestCommandUI> bestCommand;
    Team ruvoList{};
    std::optional<std::size_t> selectingIdx;

    host::Ref<UIButton> btnExit;
    host::Part<UIButton> btnBack{this, "bg/BtnBack"};
    host::Part<host::Text> txtSubtitle{this, "bg/Container/Name/UIText"};
    host::Part<host::Node> notPausedNotice{this, "bg/Container/GoesOn"};
    host::Part<host::Node> rectStarGroup{this, "bg/Container/StarGroup"};
    std::array<host::Part<host::Node>, 3> imgStars{{{this, "bg/Container/StarGroup/0/Image"},
                                                    {this, "bg/Container/StarGroup/1/Image"},
                                                    {this, "bg/Container/StarGroup/2/Image"}}};
    std::array<host::Part<UIText>, 3> txtStar{{{this, "bg/Container/StarGroup/0/UIText"},
                                               {this, "bg/Container/StarGroup/1/UIText"},
                                               {this, "bg/Container/StarGroup/2/UIText"}}};
    host::Part<host::RectTransform> rectRuvoGroup{this, "bg/Container/RuvoGroup"};
    host::Part<host::RectTransform> bestCommandLocator{this,
                                                       "bg/Container/RuvoGroup/BestCommandLocator"};
    host::Part<BattleSettingIconGroup> iconGroup{this, "bg/Container/RuvoGroup/IconGroup"};
    std::array<host::Part<UIButton>, 3> btnRuvoIcons{
        {{this, "bg/Container/RuvoGroup/IconGroup/L/Button"},
         {this, "bg/Container/RuvoGroup/IconGroup/M/Button"},
         {this, "bg/Container/RuvoGroup/IconGroup/R/Button"}}};
    host::Part<GameCharacterSkillContent> vSkill{this, "bg/Container/RuvoGroup/SkillGroup/Skill"};

public:
    static constexpr auto fields =
        Fields(Field("btnExit", &BattleSettingPopup::btnExit), HUD::fields);
};

}  // namespace ruvo
