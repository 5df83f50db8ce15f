#pragma once

#include <vector>

#include "base/Event.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// Slides panels together between two places.
class UIMoveInOut : public host::Component {
public:
    /// To their ends, or back to their starts.
    void Play(bool forward);
    /// Puts them at a share of the way, without telling anyone.
    void OnMoving(float share);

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
