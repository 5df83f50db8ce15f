#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/model/Team.h"

/// List items for the invasion screens.
namespace ruvo {

/// A list item that displays a captured creature behind bars.
class GameJailGridViewCell : public GridViewItem, public host::ResizeHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    void OnSizeChanged() override;
    void SetData(const Ruvo& ruvo);
    void ActiveRaycasts(bool value) { canvasGroup->SetBlocksRaycasts(value); }

private:
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Node> child{this, "child"};
    host::Part<host::Image> icon{this, "child/Icon"};
};

/// A list item that displays the members of a team side by side.
class GameAggressionTeamGridViewItem : public GridViewItem {
public:
    void SetTeam(const Team& team);

private:
    host::Part<host::Node> container{this, "Container"};
    host::Part<host::Node> txtMember{this, "Container/Text"};
};

}  // namespace ruvo
