#include "ui/effects/AnimateEventManager.h"

#include <algorithm>

#include "base/Services.h"

namespace ruvo {

void AnimateEventManager::RegisterEventCallback(IAnimateEventCallback& callback) {
    auto& listeners = eventCallbackDelegates;
    if (std::ranges::find(listeners, &callback) == listeners.end()) {
        listeners.emplace_back(&callback);
    }
}

void AnimateEventManager::UnRegisterEventCallback(IAnimateEventCallback& callback) {
    std::erase(eventCallbackDelegates, &callback);
}

void AnimateEventManager::OnAnimate(host::Node& node, std::string_view value) {
    const std::size_t colon = value.find(':');
    const std::string_view kind = value.substr(0, colon);
    const bool hasName = colon != value.npos;
    const std::string_view rest = hasName ? value.substr(colon + 1) : "";
    const std::string name(rest.substr(0, rest.find(':')));

    std::erase(eventCallbackDelegates, nullptr);
    // Iterates by index, so that listeners added during the loop are notified, too.
    for (std::size_t i = 0; i < eventCallbackDelegates.size(); ++i) {
        const auto listener = eventCallbackDelegates[i];
        if (!listener) continue;
        if (kind == "start") listener->OnStartCallback(node);
        if (kind == "complete") listener->OnCompleteCallback(node);
        if (kind == "trigger" && hasName) listener->OnTriggerCallback(node, name);
    }
}

void AnimateEventCallback::OnMessage(std::string_view name, const std::any& argument) {
    if (name != "SetValue") return;
    if (const auto* const value = std::any_cast<std::string>(&argument)) {
        Service<AnimateEventManager>().OnAnimate(GetNode(), *value);
    }
}

}  // namespace ruvo
