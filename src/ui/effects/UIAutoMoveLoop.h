#pragma once

#include <vector>

#include "core/NodePool.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A ticker that scrolls the rectangles below its object in an endless loop. Rectangles that leave
/// the view re-enter at the other end.
class UIAutoMoveLoop : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;
    void OnFrame() override;

    /// Lines up the rectangles and starts scrolling at the end of the frame.
    void Play();
    /// Stops scrolling. The rectangles stay where they are.
    void Stop();

private:
    using Cell = host::Ref<host::RectTransform>;

    void InitPos();
    void MoveObj();
    void CheckPos();
    bool IsOutside(const host::RectTransform& cell) const;
    /// Returns the position of a cell's far edge, measured along `inverseDir`.
    Vector2 GetOppositePoint(const host::RectTransform& cell) const;
    /// Appends the next spare cell, if any, at `position`.
    void AppendCell(Vector2 position);

    host::RectTransform& GetRect() const { return *host::RectTransform::Of(&GetNode()); }

    /// Units per second.
    Vector2 speed{0};
    Vector2 space{0};
    /// The direction in which cells are appended, opposite to the movement.
    Vector2 inverseDir{0};
    NodePool<host::RectTransform> cellPool;
    std::vector<Cell> currentCells;
    bool play = false;
    double lastTime = 0;

public:
    static constexpr auto fields =
        Fields(Field("speed", &UIAutoMoveLoop::speed), Field("space", &UIAutoMoveLoop::space));
};

}  // namespace ruvo
