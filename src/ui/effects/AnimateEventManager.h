#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// Hears what the animations of cut scenes tell. `node` is the animated object.
class IAnimateEventCallback {
public:
    virtual ~IAnimateEventCallback() = default;
    virtual void OnStartCallback(host::Node& node) = 0;
    virtual void OnTriggerCallback(host::Node& node, const std::string& value) = 0;
    virtual void OnCompleteCallback(host::Node& node) = 0;
};

/// Hands the events of all `AnimateEventCallback`s to whoever listens.
class AnimateEventManager {
public:
    /// For as long as the listener lives; a component, for instance.
    void RegisterEventCallback(IAnimateEventCallback& callback);
    void UnRegisterEventCallback(IAnimateEventCallback& callback);

    /// Takes "start", "complete" and "trigger:name"; others mean nothing.
    void OnAnimate(host::Node& node, std::string_view value);

private:
    std::vector<host::Ref<IAnimateEventCallback>> eventCallbackDelegates;
};

/// Stands on an animated object, whose clips call `SetValue` with a text.
class AnimateEventCallback : public host::Component {
public:
    void OnMessage(std::string_view name, const std::any& argument) override;
};

}  // namespace ruvo
