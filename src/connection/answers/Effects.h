#pragma once

#include <string>
#include <string_view>

#include "base/Services.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/LanguageMgr.h"
#include "ui/model/PopupPresenter.h"

/// Helper functions for server message handlers.
namespace ruvo {

template <class Payload, class... Data>
void PostEvent(BusEvent<Payload> event, const Data&... data) {
    NotificationHelper::Instance().notice(event, data...);
}

}  // namespace ruvo
