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
        if (data.eventMsg != message) continue;
        for (const ActionData& action : data.action) {
            if (!action.obj) continue;
            action.obj->SetActive(action.isOn);
            if (action.isChangePos) action.obj->transform.SetPosition(action.pos);
        }
    }
}

}  // namespace ruvo
