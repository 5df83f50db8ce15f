#pragma once

#include "base/Event.h"
#include "base/Services.h"
#include "core/AnyRef.h"
#include "host/objects/Component.h"

namespace ruvo {

/// Raises an event whenever any button is clicked.
class UIEventManager {
public:
    static UIEventManager& Instance() { return Service<UIEventManager>(); }

    void OnClick(host::Component& sender, const AnyRef& data = {}) {
        OnButtonClickedDelegate(sender, data);
    }

    Event<host::Component&, const AnyRef&> OnButtonClickedDelegate;
};

}  // namespace ruvo
