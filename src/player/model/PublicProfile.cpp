#include "player/model/PublicProfile.h"

#include "base/OneLine.h"
#include "base/Text.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

PublicProfile::PublicProfile(ProfileValues newValues) : values(std::move(newValues)) {
    values.alias = ToOneLine(values.alias);
}

std::string PublicProfile::GetPlayerTitleString() const {
    if (values.playerTitle <= 0) return {};
    return LanguageMgr::getText(Format("common/playertitle/{0}", values.playerTitle));
}

}  // namespace ruvo
