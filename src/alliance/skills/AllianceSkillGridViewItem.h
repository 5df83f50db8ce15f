#pragma once

#include "definitions/def/Social.h"
#include "ui/effects/ExpBar.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// How many coins the next level takes, and what it brings.
std::string TextOfNextLevel(Def::AllianceSkillType type, int32_t exp);

/// A skill of the alliance. Its picture tells what it does.
class AllianceSkillGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void InitView(Def::AllianceSkillType type, int32_t exp);

    /// The player would like to donate. Gets the place in the list.
    std::function<void(int idx)> onClick;

private:
    void ShowDetail() const;

    host::Part<UIText> txtLv{this, "LV/TxtValue"};
    host::Part<UIText> txtSkillName{this, "Name/UIText"};
    host::Part<UIText> txtExp{this, "ExpLeft/UIText"};
    host::Part<host::Image> imgIcon{this, "imgSkillIconBg/imgSkillIcon"};
    host::Part<UIButton> btnIcon{this, "imgSkillIconBg"};
    host::Part<UIButton> btn{this, "Btn"};
    host::Part<ExpBar> expBar{this, "bar"};
    Def::AllianceSkillType skilltype{};
};

}  // namespace ruvo
