#pragma once

#include "creatures/model/RuvoList.h"
#include "definitions/def/Creatures.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIButton.h"

/// Small widgets shared by many screens.
namespace ruvo {

/// A button that opens a help page.
class CommonHelpBtn : public host::Component {
public:
    using Requires = std::tuple<UIButton>;

    void OnCreated() override;

private:
    GameTipContent type{};

public:
    static constexpr auto fields = Fields(Field("type", &CommonHelpBtn::type));
};

/// The label of a sort button. Shows the sort criterion and direction.
class CommonSortButtonDisplay : public host::Component {
public:
    void OnCreated() override;

    void Refresh(Def::SortingOptions sort, bool isDescending);
    /// Updates the label to match the current sort order of the player's creatures.
    void Refresh();

private:
    /// The icon for the sort direction. Defaults to the child named "Image".
    host::Ref<host::Image> imgOrder;
    /// The label for the sort criterion. Defaults to the first `UIText` descendant.
    host::Ref<UIText> txtSort;

public:
    static constexpr auto fields = Fields(Field("imgOrder", &CommonSortButtonDisplay::imgOrder),
                                          Field("txtSort", &CommonSortButtonDisplay::txtSort));
};

/// Displays a team's best command: a combination of balls that triggers many of its skills.
class CommonBestCommandUI : public host::Component {
public:
    void OnCreated() override;

    /// Shows a team's best command. Does nothing if `list` is empty.
    void updateBestCommand(const RuvoList& list);
    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }

private:
    host::Part<host::Node> container{this, "Bg/CommandContainer"};
    std::vector<host::Image*> commands;
};

}  // namespace ruvo
