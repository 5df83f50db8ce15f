#include "definitions/rows/Skills.h"

namespace ruvo {

float RuvoSkillData::GetSkillTypeParam(int32_t index) const {
    const auto place = static_cast<std::size_t>(index);
    if (place < overrideSkillTypeParam.size()) return overrideSkillTypeParam[place];
    return place < type->param.size() ? type->param[place] : 0.0f;
}

void RuvoSkillData::Link(const RowTable<SkillTypeData>& types,
                         const RowTable<CommandData>& commands) {
    type = &types[skillType];
    balls = &commands[commandId].command;
}

}  // namespace ruvo
