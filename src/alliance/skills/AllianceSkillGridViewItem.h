#pragma once

#include "definitions/def/Social.h"
#include "ui/effects/ExpBar.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Returns a description of a skill's next level: the coins needed to reach it and the bonus it
/// adds. For a skill at its maximum level, returns a note instead.
std::string GetNextLevelText(Def::AllianceSkillType type, int32_t exp);

/// A list item for an alliance skill.
class AllianceSkillGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void InitView(Def::AllianceSkillType type, int32_t exp);

    /// Called with the item's index when the player clicks the donation button.
    std::function<void(int idx)> onClick;

private:
    void ShowDetail() const;

    host::Part<UIText> txtLv{this, "LV/TxtValue"};
    host::Part<UIText> txtSkillName{this, "Name/UIText"};
    host::Part<UIText> txtExp{this, "ExpLeft/UIText"};
    host::Part<host::Image> imgIcon{this, "imgSkillIconBg/imgSkillIcon"};
    host::Part<UIButton> btnIcon{this, "imgSkillIconBg"};
    host::Part<UIButton> donateButton{this, "Btn"};
    host::Part<ExpBar> expBar{this, "bar"};
    Def::AllianceSkillType skilltype{};
};

}  // namespace ruvo
