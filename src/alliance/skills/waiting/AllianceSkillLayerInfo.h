#pragma once

#include "alliance/model/AllianceSkill.h"
#include "ui/effects/ExpBar.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A panel that shows an alliance skill's details, with a button that calls `onClickFunction`.
class AllianceSkillLayerInfo : public host::Component {
public:
    void OnCreated() override;

    void SetData(const AllianceSkill& data);
    /// Animates the experience bar from `orginalExp` to `newExp`.
    void PlayLevelUpAnimation(int32_t orginalExp, int32_t newExp, Def::AllianceSkillType type);

    std::function<void()> onClickFunction;

private:
    void UpdateExpText(int32_t exp, Def::AllianceSkillType type);

    host::Part<UIButton> btnFunction{this, "Detail/InfoGroup/InputMoneyGroup/BtnFunction"};
    host::Part<host::Image> imgCurrency{this, "Detail/InfoGroup/InputMoneyGroup/Icon"};
    host::Part<UIText> txtLv{this, "Detail/InfoGroup/AllianceLv/TxtValue"};
    host::Part<UIText> txtExp{this, "Detail/InfoGroup/AllianceExp/txtExp"};
    host::Part<ExpBar> expbar{this, "Detail/InfoGroup/AllianceExp/bar"};
    host::Part<UIText> txtAffect{this, "Detail/InfoGroup/Affect/TxtValue"};
    host::Part<UIText> txtAffectLabel{this, "Detail/InfoGroup/Affect/TxtKey"};
};

}  // namespace ruvo
