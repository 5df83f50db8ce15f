#pragma once

#include <vector>

#include "host/motion/Particles.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A layout that arranges its children along one axis and animates new cells.
class AnimatedGridLayout : public host::Component {
public:
    enum class Direction : int32_t { BottomToTop, TopToBottom, RightToLeft, LeftToRight };

    void OnCreated() override;

    virtual void Init();
    /// Called when a cell is removed. Stops the cell's animation.
    virtual void OnRemoveCell(host::RectTransform& cell);
    virtual void AddCell(host::RectTransform& cell);
    /// Slides the cell to its position in the layout.
    virtual void AnimateCell(host::RectTransform& cell);
    virtual Vector2 GetPosition(int32_t index) const;

protected:
    /// Returns the layout axis: 0 for x, 1 for y.
    int GetAxis() const { return direction <= Direction::TopToBottom ? 1 : 0; }
    float DirectionSign() const { return direction == Direction::BottomToTop ? -1.0f : 1.0f; }
    float Length() const { return host::RectTransform::Of(&GetNode())->Size()[GetAxis()]; }
    float CellStride() const { return spacing + cellInitSize[GetAxis()]; }
    std::vector<host::RectTransform*> GetChildren() const;

    float spacing = 0;
    Vector2 cellInitSize{50};
    /// The first cell's offset from the edge at which the row of cells starts.
    Vector2 offset{0};
    Direction direction = Direction::TopToBottom;
    float animateTime = 0.2f;

private:
    void InitCell(host::RectTransform& cell) const;
    Vector2 GetNewCellPos() const;

    bool skipAnimation = false;

public:
    static constexpr auto fields =
        Fields(Field("spacing", &AnimatedGridLayout::spacing),
               Field("cellInitSize", &AnimatedGridLayout::cellInitSize),
               Field("offset", &AnimatedGridLayout::offset),
               Field("direction", &AnimatedGridLayout::direction),
               Field("animateTime", &AnimatedGridLayout::animateTime),
               Field("skipAnimation", &AnimatedGridLayout::skipAnimation));
};

/// A layout that hides its oldest cells when it runs out of room.
class BattleInputGrid : public AnimatedGridLayout {
public:
    void Init() override;
    void AddCell(host::RectTransform& cell) override;
    Vector2 GetPosition(int32_t index) const override;

    int32_t MaxChildCount() const { return maxChildCount; }

private:
    /// Hides the oldest visible cell if there are already more cells than fit.
    void DisableImage();

    int32_t maxChildCount = 0;
    host::Ref<host::Particles> particle, particle2;

public:
    static constexpr auto fields =
        Fields(Field("particle", &BattleInputGrid::particle),
               Field("particle2", &BattleInputGrid::particle2), AnimatedGridLayout::fields);
};

/// A layout whose first cell is larger than the others.
class BattlePrefillGrid : public AnimatedGridLayout {
public:
    void AnimateCell(host::RectTransform& cell) override;
    Vector2 GetPosition(int32_t index) const override;

private:
    Vector2 nextBallSize{90};

public:
    static constexpr auto fields =
        Fields(Field("nextBallSize", &BattlePrefillGrid::nextBallSize), AnimatedGridLayout::fields);
};

template <>
inline constexpr std::array enumNames<AnimatedGridLayout::Direction> = {
    "BottomToTop", "TopToBottom", "RightToLeft", "LeftToRight"};

}  // namespace ruvo
