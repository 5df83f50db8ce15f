#pragma once

#include "alliance/AlliancePopups.h"
#include "definitions/def/Social.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Shows by what the members are sorted, and in which direction.
class AllianceMemberSortBtnDisplay : public host::Component {
public:
    void Refresh(Def::AllianceMemeberSortingOptions sort, bool isDescending);

private:
    host::Part<UIText> txtSort{this, "Text"};
    host::Part<host::Node> imgOrder{this, "Image"};
};

/// Chooses how the members are sorted. The page that shows them follows.
class AllianceMemberSortingHUD : public MembersPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceMemberSortingHUD;

    void OnCreated() override;
    void Show() override;

private:
    /// One for each of the options.
    std::vector<host::Toggle*> Options() const { return options->GetAllBelow<host::Toggle>(); }
    void Apply();

    host::Part<host::Node> options{this, "bg/Options"};
    host::Part<host::Toggle> tgAscending{this, "bg/OrderGroup/Ascending"};
    host::Part<host::Toggle> tgDescending{this, "bg/OrderGroup/Descending"};
    host::Part<UIButton> btnApply{this, "bg/btnConfirm"};
};

}  // namespace ruvo
