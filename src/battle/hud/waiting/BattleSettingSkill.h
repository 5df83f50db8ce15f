#pragma once

#include <array>
#include <vector>

#include "creatures/GameCharacterSkillCell.h"

namespace ruvo {

/// The name of a skill and the icons of its command.
class BattleSettingSkill final : public host::Component {
public:
    void SetData(std::string_view name, const std::vector<host::SpritePtr>& sprites);
    /// Hides the icon if `sprite` is null.
    void SetCommand(std::size_t idx, const host::SpritePtr& sprite);
    /// Returns the image for an icon, creating it if necessary.
    host::Image& GetCommandImage(std::size_t idx);

private:
    std::vector<host::Ref<host::Image>> imgCommands;
    host::Part<UIText> txtName{this, "txtName"};
    host::Part<host::RectTransform> commandGroup{this, "CommandGroup"};
};

/// A creature's four skills.
class BattleSettingSkillGroup final : public host::Component {
public:
    /// Sorts the skills by ID. The remaining cells stay empty.
    void SetData(std::vector<const RuvoSkillData*> skills);
    /// Returns the icons of the balls in a command.
    static std::vector<host::SpritePtr> GetCommandIconList(int32_t id);

private:
    std::array<host::Part<GameCharacterSkillCell>, 4> skillCells{{{this, "SkillCell (0)"},
                                                                  {this, "SkillCell (1)"},
                                                                  {this, "SkillCell (2)"},
                                                                  {this, "SkillCell (3)"}}};
};

}  // namespace ruvo
