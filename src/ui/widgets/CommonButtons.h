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

/// A sort button's label, which shows the sort criterion and direction.
class CommonSortButtonDisplay : public host::Component {
public:
    void OnCreated() override;

    void Refresh(Def::SortingOptions sort, bool isDescending);
    /// Shows the current sort order of the player's creatures.
    void Refresh();

private:
    /// Default to the child "Image" and the first text below the object.
    host::Ref<host::Image> imgOrder;
    host::Ref<UIText> txtSort;

public:
    static constexpr auto fields = Fields(Field("imgOrder", &CommonSortButtonDisplay::imgOrder),
                                          Field("txtSort", &CommonSortButtonDisplay::txtSort));
};

/// Shows a team's best command: the balls that trigger the most skills at once.
class CommonBestCommandUI : public host::Component {
public:
    void OnCreated() override;

    /// Does nothing if the team is empty.
    void updateBestCommand(const RuvoList& list);
    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }

private:
    host::Part<host::Node> container{this, "Bg/CommandContainer"};
    std::vector<host::Image*> commands;
};

}  // namespace ruvo
