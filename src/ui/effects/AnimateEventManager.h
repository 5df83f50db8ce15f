#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// Interface for receiving cutscene animation events. `node` is the animated object.
class IAnimateEventCallback {
public:
    virtual ~IAnimateEventCallback() = default;
    virtual void OnStartCallback(host::Node& node) = 0;
    virtual void OnTriggerCallback(host::Node& node, const std::string& value) = 0;
    virtual void OnCompleteCallback(host::Node& node) = 0;
};

/// Dispatches events from `AnimateEventCallback` components to the registered listeners.
class AnimateEventManager {
public:
    /// Registers a listener, which must derive from `host::Object`. Destroyed listeners are
    /// unregistered automatically.
    void RegisterEventCallback(IAnimateEventCallback& callback);
    void UnRegisterEventCallback(IAnimateEventCallback& callback);

    /// Dispatches an animation event to the listeners. `value` is "start", "complete" or
    /// "trigger:<name>". Other values are ignored.
    void OnAnimate(host::Node& node, std::string_view value);

private:
    std::vector<host::Ref<IAnimateEventCallback>> eventCallbackDelegates;
};

/// Forwards an object's animation events to `AnimateEventManager`. Animation clips trigger an event
/// by calling `SetValue` with a string.
class AnimateEventCallback : public host::Component {
public:
    void OnMessage(std::string_view name, const std::any& argument) override;
};

}  // namespace ruvo
