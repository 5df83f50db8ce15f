#pragma once

#include <array>
#include <vector>

#include "creatures/GameCharacterSkillCell.h"

namespace ruvo {

/// A skill by its name and the pictures of its command.
class BattleSettingSkill final : public host::Component {
public:
    void SetData(std::string_view name, const std::vector<host::SpritePtr>& sprites);
    /// None hides the picture.
    void SetCommand(std::size_t idx, const host::SpritePtr& sprite);
    /// Made when it is first asked for.
    host::Image& GetCommandImage(std::size_t idx);

private:
    std::vector<host::Ref<host::Image>> imgCommands;
    host::Part<UIText> txtName{this, "txtName"};
    host::Part<host::RectTransform> commandGroup{this, "CommandGroup"};
};

/// The four skills of a creature.
class BattleSettingSkillGroup final : public host::Component {
public:
    /// In the order of their ids; what is left over stays empty.
    void SetData(std::vector<const RuvoSkillData*> skills);
    /// The balls of a command.
    static std::vector<host::SpritePtr> GetCommandIconList(int32_t id);

private:
    std::array<host::Part<GameCharacterSkillCell>, 4> skillCells{{{this, "SkillCell (0)"},
                                                                  {this, "SkillCell (1)"},
                                                                  {this, "SkillCell (2)"},
                                                                  {this, "SkillCell (3)"}}};
};

}  // namespace ruvo
