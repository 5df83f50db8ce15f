#pragma once

#include <vector>

#include "host/motion/Particles.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A layout that arranges its children along one axis. New cells slide into place from the far end.
class AnimatedGridLayout : public host::Component {
public:
    enum class Direction : int32_t { BottomToTop, TopToBottom, RightToLeft, LeftToRight };

    void OnCreated() override;

    virtual void Init();
    /// Stops the cell's animation.
    virtual void OnRemoveCell(host::RectTransform& cell);
    virtual void AddCell(host::RectTransform& cell);
    /// Slides the cell to its position.
    virtual void AnimateCell(host::RectTransform& cell);
    virtual Vector2 GetPosition(int32_t index) const;

protected:
    /// Returns 0 for x, 1 for y.
    int Axis() const { return direction <= Direction::TopToBottom ? 1 : 0; }
    float DirectionSign() const { return direction == Direction::BottomToTop ? -1.0f : 1.0f; }
    float Length() const { return host::RectTransform::Of(&GetNode())->Size()[Axis()]; }
    float CellStride() const { return spacing + cellInitSize[Axis()]; }
    std::vector<host::RectTransform*> GetChildren() const;

    float spacing = 0;
    Vector2 cellInitSize{50};
    /// The position of the first cell.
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

/// A layout that only shows the newest cells that fit. Older cells slide out past the first
/// position.
class BattleInputGrid : public AnimatedGridLayout {
public:
    void Init() override;
    void AddCell(host::RectTransform& cell) override;
    Vector2 GetPosition(int32_t index) const override;

    int32_t MaxChildCount() const { return maxChildCount; }

private:
    /// Hides the oldest visible cell if a new one needs space.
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
