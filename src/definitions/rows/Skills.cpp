#include "definitions/rows/Skills.h"

#include <cmath>

#include "base/Text.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

float RuvoSkillData::GetSkillTypeParam(int32_t index) const {
    const auto i = static_cast<std::size_t>(index);
    if (i < overrideSkillTypeParam.size()) return overrideSkillTypeParam[i];
    return i < type->param.size() ? type->param[i] : 0.0f;
}

std::string RuvoSkillData::GetSkillLang() const {
    using enum Def::SkillTypeGroup;
    const std::string unit = LanguageMgr::getText(isTypeAP ? "common/ap" : "common/atk");
    const std::string key = Format("skill/{0}", skillType);
    const std::string text = ReplaceAll(LanguageMgr::getText(key), "$P$", unit);
    const float first = GetSkillTypeParam(0), second = GetSkillTypeParam(1);
    switch (type->group) {
        case PoisonATK:
        case ParalysisATK:
        case ConfusionATK:
        case DeathATK:
        case VampireATK:
        case AttributeDamageATK:
            return Format(text, first * 100, second * 100);
        case ComboHitATK:
            return Format(text, first * 100, second);
        case Shield:
            return Format(text, (1 - first) * 100);
        case ChangeBallColorOccurrenceRate:
            return Format(text, std::abs(second));
        case ChangeBallAmount:
        case CommandRecordLimit:
        case Fever:
            return Format(text, std::abs(first));
        case Undeath:
        case StateProtect:
        case Taunt:
        case ChangeBallColor:
        case ClearBall:
        case AD:
        case AR:
        case AP:
        case MR:
        case Accuracy:
        case Guard:
            return text;
        case ATK:
        case AOE:
        case PerforationATK:
        case BodySizeATK:
        case NatureATK:
        case TrueDamageATK:
        case SuicideATK:
        case Heal:
        case DamageReflect:
        case NatureProtect:
        case Critical:
        case StateATK:
        case EXPExtraReward:
        case COINSExtraReward:
            return Format(text, first * 100);
        case FirstStrikeATK:
        case ForceDamage:
        case Resurrect:
            break;
    }
    return "";
}

void RuvoSkillData::LinkTables(const RowTable<SkillTypeData>& types,
                               const RowTable<CommandData>& commands) {
    type = &types[skillType];
    balls = &commands[commandId].command;
}

}  // namespace ruvo
