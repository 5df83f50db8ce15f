#pragma once

#include "alliance/model/AllianceInfo.h"
#include "ui/widgets/waiting/UICommonPlayerDetail.h"

namespace ruvo {

/// A panel that shows an alliance member's details, including their role.
class AllianceManagePlayerDetail : public UICommonPlayerDetail {
public:
    void SetDisplay(const AllianceProfile& member);

private:
    host::Part<UIText> txtPos{this, "Content/Player/Pos/Text"};
};

}  // namespace ruvo
