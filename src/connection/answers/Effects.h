#pragma once

#include <string>
#include <string_view>

#include "base/Services.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/LanguageMgr.h"
#include "ui/model/PopupLink.h"

/// What many handlers do.
namespace ruvo {

template <class Carried, class... Data>
void Post(BusEvent<Carried> event, const Data&... data) {
    NotificationHelper::Instance().notice(event, data...);
}

}  // namespace ruvo
