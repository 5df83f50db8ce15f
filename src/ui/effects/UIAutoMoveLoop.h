#pragma once

#include <vector>

#include "core/Spares.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// Moves the rectangles below it along without end, like a news ticker. What has left comes back
/// behind the last one.
class UIAutoMoveLoop : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;
    void OnFrame() override;

    /// Lines the rectangles up at the end of the frame and sets them going.
    void Play();
    /// They stay where they are.
    void Stop();

private:
    using Cell = host::Ref<host::RectTransform>;

    void InitPos();
    void MoveObj();
    void CheckPos();
    bool IsOutside(const host::RectTransform& cell) const;
    /// Where its far edge is, along the line.
    Vector2 GetOppositePoint(const host::RectTransform& cell) const;
    /// Takes the next waiting cell to the end of the line, `place` from its start.
    void Pop(Vector2 place);

    host::RectTransform& GetRect() const { return *host::RectTransform::Of(&GetNode()); }

    /// Units per second.
    Vector2 speed{0};
    Vector2 space{0};
    /// The direction of the line, against the movement.
    Vector2 inverseDir{0};
    Spares<host::RectTransform> spares;
    std::vector<Cell> currentCells;
    bool play = false;
    double lastTime = 0;

public:
    static constexpr auto fields =
        Fields(Field("speed", &UIAutoMoveLoop::speed), Field("space", &UIAutoMoveLoop::space));
};

}  // namespace ruvo
