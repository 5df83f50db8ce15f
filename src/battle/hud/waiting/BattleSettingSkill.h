#pragma once

#include <array>
#include <vector>

#include "creatures/GameCharacterSkillCell.h"

namespace ruvo {

/// A skill's name and command icons.
class BattleSettingSkill final : public host::Component {
public:
    void SetData(std::string_view name, const std::vector<host::SpritePtr>& sprites);
    /// Sets the command icon at `index`. Pass null to hide it.
    void SetCommand(std::size_t index, const host::SpritePtr& sprite);
    /// Returns the image for the command icon at `index`, creating it if necessary.
    host::Image& GetCommandImage(std::size_t index);

private:
    std::vector<host::Ref<host::Image>> imgCommands;
    host::Part<UIText> txtName{this, "txtName"};
    host::Part<host::RectTransform> commandGroup{this, "CommandGroup"};
};

/// The panel for a creature's four skills.
class BattleSettingSkillGroup final : public host::Component {
public:
    /// Shows the skills, sorted by ID. Unused cells stay empty.
    void SetData(std::vector<const RuvoSkillData*> skills);
    /// Returns the ball icons for the command with the given ID.
    static std::vector<host::SpritePtr> GetCommandIconList(int32_t id);

private:
    std::array<host::Part<GameCharacterSkillCell>, 4> skillCells{{{this, "SkillCell (0)"},
                                                                  {this, "SkillCell (1)"},
                                                                  {this, "SkillCell (2)"},
                                                                  {this, "SkillCell (3)"}}};
};

}  // namespace ruvo
