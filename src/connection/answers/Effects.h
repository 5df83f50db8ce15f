#pragma once

#include <string>
#include <string_view>

#include "base/Services.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/LanguageMgr.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupLink.h"

/// What many handlers do.
namespace ruvo {

inline Player& Me() {
    return Service<ProfileManager>().Me();
}

inline void Post(std::string_view event, const AnyRef& data = {}) {
    NotificationHelper::Instance().notice(event, data);
}

}  // namespace ruvo
