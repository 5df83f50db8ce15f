#pragma once

#include <string>
#include <vector>

#include "creatures/body/AnimatControl.h"

namespace ruvo {

/// A component that activates, deactivates and moves objects on animation events.
class AnimationActiveObjects final : public host::Component {
public:
    struct ActionData {
        host::Ref<host::Node> obj;
        bool isOn = true, isChangePos = false;
        Vector3 pos{0};

        static constexpr auto fields =
            Fields(Field("obj", &ActionData::obj), Field("IsOn", &ActionData::isOn),
                   Field("IsChangePos", &ActionData::isChangePos), Field("pos", &ActionData::pos));
    };
    struct EventData {
        std::string eventMsg;
        std::vector<ActionData> action;

        static constexpr auto fields =
            Fields(Field("EventMsg", &EventData::eventMsg), Field("action", &EventData::action));
    };

    void OnCreated() override;

private:
    void EventReceiver_OnAnimEvent(const std::string& message) const;

    std::vector<EventData> datas;

public:
    static constexpr auto fields = Fields(Field("datas", &AnimationActiveObjects::datas));
};

}  // namespace ruvo
