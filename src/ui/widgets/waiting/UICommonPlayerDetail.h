#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A panel that shows a player's profile.
class UICommonPlayerDetail : public host::Component {
public:
    virtual void SetData(int32_t iconPID, std::string_view name, std::string_view battleValue,
                         std::string_view lastLogin, std::string_view donations, int32_t level);

protected:
    host::Part<host::Image> imgIcon{this, "PlayerIcon/imgRuvo"};
    host::Part<UIText> txtName{this, "Content/Player/Name/Text"};
    host::Part<UIText> txtBattleValue{this, "Content/Middle/BattleValue/Text"};
    host::Part<UIText> txtLastLogin{this, "Content/Middle/LastLogin/Text"};
    host::Part<UIText> txtDonations{this, "Content/Bottom/Donations/Text"};
    host::Part<UIText> txtLv{this, "Level/Text"};
};

}  // namespace ruvo
