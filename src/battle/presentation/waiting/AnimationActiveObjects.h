#pragma once

#include <string>
#include <vector>

#include "creatures/body/AnimatControl.h"

namespace ruvo {

/// Activates, deactivates and moves objects in response to animation events.
class AnimationActiveObjects final : public host::Component {
public:
    struct ActionData {
        host::Ref<host::Node> targetNode;
        bool isOn = true, shouldMove = false;
        Vector3 position{0};

        static constexpr auto fields = Fields(
            Field("obj", &ActionData::targetNode), Field("IsOn", &ActionData::isOn),
            Field("IsChangePos", &ActionData::shouldMove), Field("pos", &ActionData::position));
    };
    struct EventData {
        std::string eventName;
        std::vector<ActionData> action;

        static constexpr auto fields =
            Fields(Field("EventMsg", &EventData::eventName), Field("action", &EventData::action));
    };

    void OnCreated() override;

private:
    void EventReceiver_OnAnimEvent(const std::string& message) const;

    std::vector<EventData> datas;

public:
    static constexpr auto fields = Fields(Field("datas", &AnimationActiveObjects::datas));
};

}  // namespace ruvo
