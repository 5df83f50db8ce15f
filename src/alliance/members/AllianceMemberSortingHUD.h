#pragma once

#include "alliance/AlliancePopups.h"
#include "definitions/def/Social.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Displays the current sort option and order on the sort button.
class AllianceMemberSortBtnDisplay : public host::Component {
public:
    void Refresh(Def::AllianceMemeberSortingOptions sort, bool isDescending);

private:
    host::Part<UIText> txtSort{this, "Text"};
    host::Part<host::Node> imgOrder{this, "Image"};
};

/// The popup for sorting the member list. `AllianceMemberManager` applies and saves the selected
/// sort order.
class AllianceMemberSortingHUD : public MembershipBoundPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceMemberSortingHUD;

    void OnCreated() override;
    void Show() override;

private:
    /// Returns the toggles for all sort options.
    std::vector<host::Toggle*> GetOptionToggles() const {
        return options->GetAllInChildren<host::Toggle>();
    }
    void Apply();

    host::Part<host::Node> options{this, "bg/Options"};
    host::Part<host::Toggle> tgAscending{this, "bg/OrderGroup/Ascending"};
    host::Part<host::Toggle> tgDescending{this, "bg/OrderGroup/Descending"};
    host::Part<UIButton> btnApply{this, "bg/btnConfirm"};
};

}  // namespace ruvo
