#pragma once

#include <array>
#include <span>
#include <vector>

#include "creatures/SkillSigns.h"
#include "definitions/rows/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "ui/effects/UIAutoMoveLoop.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// Displays a skill's description and the balls that trigger the skill.
class GameCharacterSkillCell : public GridViewItem, public host::ResizeHandler {
public:
    void OnCreated() override;
    void OnSizeChanged() override;

    /// Shows a skill, or an empty cell if `skill` is null.
    void SetData(const RuvoSkillData* skill);
    /// Shows a command (the ball combination that triggers a skill).
    void UpdateCommand(int32_t commandID);
    static host::SpritePtr GetCommandIcon(int32_t id);

private:
    void ShowNatureBadge(Def::Nature nature);
    /// Scrolls the skill's description if it is too long for the cell.
    void UpdateNameScrolling();
    /// Shrinks the balls if they don't fit in the cell.
    void ScaleCommandToFit();

    host::Part<host::Image> imgNature{this, "SkillNature"};
    host::Part<host::Image> imgSkType{this, "SkillType"};
    host::Part<UIText> txtName{this, "Name"};
    host::Part<host::HorizontalGroup> command{this, "Command"};
    host::Part<SkillSigns> skillIcons{this, "Special"};
    host::Part<host::RectTransform> rectMoveLoop{this, "MoveLoop"};
    host::Part<UIAutoMoveLoop> moveLoopObj{this, "MoveLoop"};
    std::array<host::Part<UIText>, 2> txtLoopName{{{this, "MoveLoop/0"}, {this, "MoveLoop/1"}}};

    int32_t skillId = 0;
    std::vector<host::Ref<host::Image>> imgCommand;
    /// The badge for each nature, instantiated on first use.
    std::array<host::Ref<host::Node>, 4> pool;
    /// The visible nature badge.
    host::Ref<host::Node> skillTransform;
};

/// Displays a creature's skills in a vertical list.
class GameCharacterSkillContent : public UIBaseView {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup, host::VerticalGroup>;

    /// Shows the skills, sorted by ID.
    void UpdateView(std::span<const int32_t> skills);

private:
    void CreateSkillCell();

    Vector3 cellScale{1};
    float space = 0;
    std::vector<host::Ref<GameCharacterSkillCell>> cells;

public:
    static constexpr auto fields =
        Fields(Field("cellScale", &GameCharacterSkillContent::cellScale));
};

}  // namespace ruvo
