#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// How screens show players.
namespace ruvo {

/// The creature that stands for a player.
class CommonPlayerIcon : public host::Component {
public:
    /// A species; nothing is shown for those below 1.
    void SetIcon(int32_t pid);

private:
    host::Part<host::Image> imgIcon{this, "PetIcon"};
};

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
