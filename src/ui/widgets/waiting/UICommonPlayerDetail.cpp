#include "ui/widgets/waiting/UICommonPlayerDetail.h"

#include "base/Text.h"
#include "definitions/Icons.h"

namespace ruvo {

void UICommonPlayerDetail::SetData(int32_t iconPID, std::string_view name,
                                   std::string_view battleValue, std::string_view lastLogin,
                                   std::string_view donations, int32_t level) {
    imgIcon->SetSprite(Def::GetBattleRuvoIcon(iconPID));
    txtName->SetText(name);
    txtBattleValue->SetText(battleValue);
    txtLastLogin->SetText(lastLogin);
    txtDonations->SetText(donations);
    txtLv->SetText(Format("{0}\n{1}", LanguageMgr::getText("common/player/lv"), level));
}

}  // namespace ruvo
