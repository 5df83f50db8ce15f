#pragma once

#include "base/Event.h"
#include "base/Services.h"
#include "core/AnyRef.h"
#include "host/objects/Component.h"

namespace ruvo {

/// Raises the click events of all buttons.
class UIEventManager {
public:
    static UIEventManager& Instance() { return Service<UIEventManager>(); }

    void OnClick(host::Component& sender, const AnyRef& data = {}) {
        OnButtonClickedDelegate(sender, data);
    }

    Event<host::Component&, const AnyRef&> OnButtonClickedDelegate;
};

}  // namespace ruvo
