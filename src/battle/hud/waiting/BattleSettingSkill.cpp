#include "battle/hud/waiting/BattleSettingSkill.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

void BattleSettingSkill::SetData(std::string_view name,
                                 const std::vector<host::SpritePtr>& sprites) {
    txtName->SetText(name);
    for (std::size_t i = 0; i < std::max(sprites.size(), imgCommands.size()); ++i) {
        SetCommand(i, i < sprites.size() ? sprites[i] : nullptr);
    }
}

void BattleSettingSkill::SetCommand(std::size_t index, const host::SpritePtr& sprite) {
    host::Image& image = GetCommandImage(index);
    image.GetNode().SetActive(sprite != nullptr);
    if (sprite) image.SetSprite(sprite);
}

host::Image& BattleSettingSkill::GetCommandImage(std::size_t index) {
    while (imgCommands.size() <= index) {
        host::Node& node = host::CreateNode<host::Image>(std::to_string(imgCommands.size()),
                                                         &commandGroup->GetNode());
        host::RectTransform::Of(&node)->SetSize(Vector2(commandGroup->Height()));
        imgCommands.emplace_back(node.Get<host::Image>());
    }
    return *imgCommands[index];
}

void BattleSettingSkillGroup::SetData(std::vector<const RuvoSkillData*> skills) {
    std::ranges::sort(skills, {}, &RuvoSkillData::id);
    for (std::size_t i = 0; i < skillCells.size(); ++i) {
        skillCells[i]->SetData(i < skills.size() ? skills[i] : nullptr);
    }
}

std::vector<host::SpritePtr> BattleSettingSkillGroup::GetCommandIconList(int32_t id) {
    std::vector<host::SpritePtr> icons;
    for (const int32_t ball : Service<StaticDataContainer>().GetCommandData()[id].command) {
        icons.push_back(GameCharacterSkillCell::GetCommandIcon(ball));
    }
    return icons;
}

}  // namespace ruvo
