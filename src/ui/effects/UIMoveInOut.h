#pragma once

#include <vector>

#include "base/Event.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// Slides a group of panels between their start and end positions.
class UIMoveInOut : public host::Component {
public:
    /// Slides the panels to their end positions, or back to their start positions if `forward` is
    /// false.
    void Play(bool forward);
    /// Moves the panels immediately, without raising events. `progress` ranges from 0 (start
    /// positions) to 1 (end positions).
    void OnMoving(float progress);

    Event<float> OnMovingCallback;
    Event<> OnMoveEndCallback;

private:
    struct UIMoveInOutData {
        host::Ref<host::RectTransform> rectObj;
        Vector2 StartPos{0}, EndPos{0};

        static constexpr auto fields = Fields(Field("rectObj", &UIMoveInOutData::rectObj),
                                              Field("StartPos", &UIMoveInOutData::StartPos),
                                              Field("EndPos", &UIMoveInOutData::EndPos));
    };

    std::vector<UIMoveInOutData> moveList;
    float moveTime = 0.2f;

public:
    static constexpr auto fields = Fields(Field("moveList", &UIMoveInOut::moveList),
                                          Field("moveTime", &UIMoveInOut::moveTime));
};

}  // namespace ruvo
