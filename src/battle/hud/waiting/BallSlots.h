#pragma once

#include <span>
#include <vector>

#include "battle/hud/waiting/AnimatedGridLayout.h"
#include "battle/hud/waiting/BallUIHandler.h"

namespace ruvo {

/// Base class for rows of balls positioned by a layout component.
class baseBallSlot : public host::Component {
public:
    host::RectTransform* BallQueueTrans() const { return ballQueue.Get(); }

    virtual void AddNewBall(BallUIHandler& ball);
    /// Removes a ball from the row without destroying it.
    virtual BallUIHandler& RemoveBall(int32_t index);
    virtual void Clear();

protected:
    host::Ref<AnimatedGridLayout> gridLayout;
    host::Ref<host::RectTransform> ballQueue;
    std::vector<BallUIHandler*> ballList;

public:
    static constexpr auto fields = Fields(Field("gridLayout", &baseBallSlot::gridLayout),
                                          Field("ballQueue", &baseBallSlot::ballQueue));
};

/// The balls that the player can choose from.
class BattleMainBallColumn : public baseBallSlot {
public:
    BallUIHandler& Dequeue(int32_t index) { return RemoveBall(index); }
    /// Returns the ball at `index`, or null if the index is out of range.
    BallUIHandler* GetBall(int32_t index) const;
    void ResetBallHints();
};

/// A preview of the upcoming balls.
class BattlePreFiller : public baseBallSlot {
public:
    BallUIHandler& Dequeue() { return RemoveBall(0); }
    /// Resizes the balls, making the first one larger than the others.
    void UpdateBall(std::span<BallUIHandler* const> balls);

private:
    host::Part<host::Node> txtNextLabel{this, "Text"};
    Vector2 nextBallSize{90}, normalBallSize{50};

public:
    static constexpr auto fields =
        Fields(Field("nextBallSize", &BattlePreFiller::nextBallSize),
               Field("normalBallSize", &BattlePreFiller::normalBallSize), baseBallSlot::fields);
};

/// The queue of upcoming balls.
class BattleQueueUpBall : public baseBallSlot {
public:
    /// Destroys the last `count` balls. Throws `std::out_of_range` if there are fewer.
    void DestroyLastBalls(int32_t count);
};

}  // namespace ruvo
