#pragma once

#include <span>
#include <vector>

#include "battle/hud/waiting/AnimatedGridLayout.h"
#include "battle/hud/waiting/BallUIHandler.h"

namespace ruvo {

/// Balls in a row, which a layout lines up.
class baseBallSlot : public host::Component {
public:
    host::RectTransform* BallQueueTrans() const { return ballQueue.Get(); }

    virtual void AddNewBall(BallUIHandler& ball);
    /// The ball stays where it is, for the caller to use.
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

/// The balls that can be entered.
class BattleMainBallColumn : public baseBallSlot {
public:
    BallUIHandler& Dequeue(int32_t index) { return RemoveBall(index); }
    /// None beyond the last.
    BallUIHandler* GetBall(int32_t index) const;
    void ResetBallHints();
};

/// Shows which balls come next.
class BattlePreFiller : public baseBallSlot {
public:
    BallUIHandler& Dequeue() { return RemoveBall(0); }
    /// The first one is the larger.
    void UpdateBall(std::span<BallUIHandler* const> balls);

private:
    host::Part<host::Node> txtNextLabel{this, "Text"};
    Vector2 nextBallSize{90}, normalBallSize{50};

public:
    static constexpr auto fields =
        Fields(Field("nextBallSize", &BattlePreFiller::nextBallSize),
               Field("normalBallSize", &BattlePreFiller::normalBallSize), baseBallSlot::fields);
};

/// The balls that wait to come up.
class BattleQueueUpBall : public baseBallSlot {
public:
    /// The last ones, so many.
    void DestroyRange(int32_t count);
};

}  // namespace ruvo
