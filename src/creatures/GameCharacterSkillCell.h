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

/// A skill: what it does, and the balls that fire it. A text that is too long for the cell runs
/// through it.
class GameCharacterSkillCell : public GridViewItem, public host::SizeHandler {
public:
    void OnCreated() override;
    void OnSizeChanged() override;

    /// None is an empty cell.
    void SetData(const RuvoSkillData* skill);
    /// Shows the balls of a command.
    void UpdateCommand(int32_t commandID);
    static host::SpritePtr GetCommandIcon(int32_t id);

private:
    void ShowBadge(Def::Nature nature);
    void FitName();
    /// Many balls are drawn smaller in a narrow cell.
    void FitCommand();

    host::Part<host::Image> imgNature{this, "SkillNature"};
    host::Part<host::Image> imgSkType{this, "SkillType"};
    host::Part<UIText> txtName{this, "Name"};
    host::Part<host::HorizontalGroup> command{this, "Command"};
    host::Part<SkillSigns> signs{this, "Special"};
    host::Part<host::RectTransform> rectMoveLoop{this, "MoveLoop"};
    host::Part<UIAutoMoveLoop> moveLoopObj{this, "MoveLoop"};
    std::array<host::Part<UIText>, 2> txtLoopName{{{this, "MoveLoop/0"}, {this, "MoveLoop/1"}}};

    int32_t skillId = 0;
    std::vector<host::Ref<host::Image>> imgCommand;
    /// One badge for each nature that was shown, and the one shown now.
    std::array<host::Ref<host::Node>, 4> pool;
    host::Ref<host::Node> skillTransform;
};

/// The skills of a creature, one below the other.
class GameCharacterSkillContent : public UIBaseView {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup, host::VerticalGroup>;

    /// In the order of their ids.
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
