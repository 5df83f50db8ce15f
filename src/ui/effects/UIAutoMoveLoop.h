#pragma once

#include <vector>

#include "core/NodePool.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A ticker that scrolls its cells, which are all its active descendants, in an endless loop.
class UIAutoMoveLoop : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;
    void OnFrame() override;

    /// Lines up the cells and starts scrolling at the end of the frame.
    void Play();
    /// Stops scrolling, leaving the cells in place.
    void Stop();

private:
    using Cell = host::Ref<host::RectTransform>;

    void InitPos();
    void MoveObj();
    void CheckPos();
    bool IsOutOfView(const host::RectTransform& cell) const;
    /// Returns the cell's far corner, in coordinates that increase along `inverseDir`.
    Vector2 GetOppositePoint(const host::RectTransform& cell) const;
    /// Appends a pooled cell at `position`. Does nothing if the pool is empty.
    void AppendCell(Vector2 position);

    host::RectTransform& GetRectTransform() const { return *host::RectTransform::Of(&GetNode()); }

    /// The scroll velocity, in canvas units per second.
    Vector2 speed{0};
    Vector2 space{0};
    /// The direction in which cells are appended, opposite to the scroll direction.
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
