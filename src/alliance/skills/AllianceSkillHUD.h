#pragma once

#include "alliance/AlliancePopups.h"
#include "definitions/def/Social.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// An entry in the `AllianceSkillHUD` popup.
class AllianceSkillHUDCell : public host::Component {
public:
    void Init(Def::AllianceSkillType type);
    /// Updates the displayed level and bonus. `precent` is the bonus as a fraction, such as 0.1 for
    /// 10%.
    void SetData(bool isLock, int32_t lv, float precent);

private:
    host::Part<host::Image> imgIcon{this, "Icon"};
    host::Part<UIText> txtName{this, "SkillName"};
    host::Part<UIText> txtLv{this, "Level"};
    host::Part<UIText> txtPrecent{this, "Precent"};
    Def::AllianceSkillType skillType{};
};

/// The popup that lists all skills of the player's alliance.
class AllianceSkillHUD : public MembershipBoundPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceSkillHUD;

    void OnCreated() override;
    void Show() override;

private:
    std::vector<AllianceSkillHUDCell*> GetCells() const {
        return content->GetAllInChildren<AllianceSkillHUDCell>();
    }

    host::Part<host::Node> content{this, "Container/Content"};
    host::Part<UIButton> btnConfirm{this, "Container/btnConfirm"};
};

}  // namespace ruvo
