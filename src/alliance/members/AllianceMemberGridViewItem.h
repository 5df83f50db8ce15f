#pragma once

#include "alliance/model/AllianceInfo.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A list item for an alliance member or applicant. Items for applicants have Accept and Reject
/// buttons.
class AllianceMemberGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void Init(std::shared_ptr<AllianceProfile> profile, bool isApplicant);

private:
    void SetJobPosition(AllianceRole role);

    host::Part<host::RectTransform> iconLocator{this, "PlayerIconLocator"};
    host::Part<UIText> txtPlayerName{this, "Player/Text"};
    host::Part<UIText> txtPlayerTitle{this, "Player/PlayerTitle/UIText"};
    host::Part<host::Node> rectJob{this, "Layout/Job"};
    host::Part<host::Image> imgJobBg{this, "Layout/Job/Image"};
    host::Part<UIText> txtJobPos{this, "Layout/Job/Text"};
    host::Part<host::Node> rectDonation{this, "Layout/Donation"};
    host::Part<UIText> txtDonation{this, "Layout/Donation/Text"};
    host::Part<host::Node> rectLastLogin{this, "Layout/LastLogin"};
    host::Part<UIText> txtLastLogin{this, "Layout/LastLogin/Text"};
    host::Part<host::Node> rectButtons{this, "Layout/Buttons"};
    host::Part<UIButton> btnAccept{this, "Layout/Buttons/btnAccept"};
    host::Part<UIButton> btnReject{this, "Layout/Buttons/btnReject"};
    host::Ref<GameCharacterGridViewItemCell> playerIcon;
    std::shared_ptr<AllianceProfile> current;
    double displayStartTime = 0;
};

}  // namespace ruvo
