#pragma once

#include "creatures/model/RuvoList.h"
#include "definitions/def/Creatures.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIButton.h"

/// Small parts that many screens have.
namespace ruvo {

/// Opens a page of the help.
class CommonHelpBtn : public host::Component {
public:
    using Requires = std::tuple<UIButton>;

    void OnCreated() override;

private:
    GameTipContent type{};

public:
    static constexpr auto fields = Fields(Field("type", &CommonHelpBtn::type));
};

/// Shows by what a list is sorted, and in which direction.
class CommonSortButtonDisplay : public host::Component {
public:
    void OnCreated() override;

    void Refresh(Def::SortingOptions sort, bool isDescending);
    /// For a list of the player's creatures.
    void Refresh();

private:
    /// The first ones below, unless the template names others.
    host::Ref<host::Image> imgOrder;
    host::Ref<UIText> txtSort;

public:
    static constexpr auto fields = Fields(Field("imgOrder", &CommonSortButtonDisplay::imgOrder),
                                          Field("txtSort", &CommonSortButtonDisplay::txtSort));
};

/// The balls by which a team fires most skills at once.
class CommonBestCommandUI : public host::Component {
public:
    void OnCreated() override;

    /// An empty team changes nothing.
    void updateBestCommand(const RuvoList& list);
    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }

private:
    host::Part<host::Node> container{this, "Bg/CommandContainer"};
    std::vector<host::Image*> commands;
};

}  // namespace ruvo
