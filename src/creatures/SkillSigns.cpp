#include "creatures/SkillSigns.h"

#include <string_view>

#include "base/Services.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

namespace {

/// One creature or a whole team. What changes the balls or the rewards meets nobody.
std::string_view SignOfTargets(const SkillTypeData& type) {
    using enum Def::SkillType;
    if (type.type == BallPool || type.type == Special) return "";
    const bool isSingle = type.targetCount == Def::SkillTargetCount::Single;
    return isSingle ? "UI_Info_Icon_SAtk" : "UI_Info_Icon_GAtk";
}

/// Attack against defence, or magic against ward. Some blows reckon with neither.
std::string_view SignOfPower(const RuvoSkillData& skill) {
    const SkillTypeData& type = skill.SkillType();
    if (type.type != Def::SkillType::Attack || type.group == Def::SkillTypeGroup::TrueDamageATK) {
        return "";
    }
    return skill.isTypeAP ? "UI_Info_Icon_AP" : "UI_Info_Icon_AD";
}

}  // namespace

void SkillSigns::SetData(const RuvoSkillData* skill) const {
    const auto show = [](host::Image& image, std::string_view sprite) {
        image.GetNode().SetActive(!sprite.empty());
        if (sprite.empty()) return;
        image.SetSprite(Service<CCSpriteController>().getSpriteByName(sprite));
    };
    show(*targets, skill ? SignOfTargets(skill->SkillType()) : "");
    show(*power, skill ? SignOfPower(*skill) : "");
}

}  // namespace ruvo
