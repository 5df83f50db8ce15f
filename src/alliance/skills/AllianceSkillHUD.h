#pragma once

#include "alliance/AlliancePopups.h"
#include "definitions/def/Social.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A skill's line in the overview.
class AllianceSkillHUDCell : public host::Component {
public:
    void Init(Def::AllianceSkillType type);
    /// `precent` is the share by which the skill adds to something.
    void SetData(bool isLock, int32_t lv, float precent);

private:
    host::Part<host::Image> imgIcon{this, "Icon"};
    host::Part<UIText> txtName{this, "SkillName"};
    host::Part<UIText> txtLv{this, "Level"};
    host::Part<UIText> txtPrecent{this, "Precent"};
    Def::AllianceSkillType skillType{};
};

/// All skills of the player's alliance at a glance.
class AllianceSkillHUD : public MembersPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceSkillHUD;

    void OnCreated() override;
    void Show() override;

private:
    std::vector<AllianceSkillHUDCell*> Cells() const {
        return content->GetAllBelow<AllianceSkillHUDCell>();
    }

    host::Part<host::Node> content{this, "Container/Content"};
    host::Part<UIButton> btnConfirm{this, "Container/btnConfirm"};
};

}  // namespace ruvo
