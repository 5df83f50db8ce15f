#include "creatures/SkillSigns.h"

#include <string_view>

#include "base/Services.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

namespace {

/// Returns the sprite name of the target icon: a single creature or a whole team. Empty for skills
/// without a target, such as those that affect balls or rewards.
std::string_view GetTargetSpriteName(const SkillTypeData& type) {
    using enum Def::SkillType;
    if (type.type == BallPool || type.type == Special) return "";
    const bool isSingle = type.targetCount == Def::SkillTargetCount::Single;
    return isSingle ? "UI_Info_Icon_SAtk" : "UI_Info_Icon_GAtk";
}

/// Returns the sprite name for the attribute that determines the damage: attack or ability attack.
/// Empty if neither affects the damage.
std::string_view GetAttackSpriteName(const RuvoSkillData& skill) {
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
    show(*targetIcon, skill ? GetTargetSpriteName(skill->SkillType()) : "");
    show(*power, skill ? GetAttackSpriteName(*skill) : "");
}

}  // namespace ruvo
