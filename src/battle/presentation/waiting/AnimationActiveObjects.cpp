#include "battle/presentation/waiting/AnimationActiveObjects.h"

namespace ruvo {

void AnimationActiveObjects::OnCreated() {
    if (auto* const eventReceiver = GetNode().Get<AnimationEventReceiver>()) {
        Listen(eventReceiver->OnAnimEvent,
               [this](const std::string& message) { EventReceiver_OnAnimEvent(message); });
    }
}

void AnimationActiveObjects::EventReceiver_OnAnimEvent(const std::string& message) const {
    for (const EventData& data : datas) {
        if (data.eventName != message) continue;
        for (const ActionData& action : data.action) {
            if (!action.targetNode) continue;
            action.targetNode->SetActive(action.isOn);
            if (action.shouldMove) action.targetNode->transform.SetPosition(action.position);
        }
    }
}

}  // namespace ruvo
