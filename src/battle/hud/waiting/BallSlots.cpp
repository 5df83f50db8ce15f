#include "battle/hud/waiting/BallSlots.h"

#include <stdexcept>

namespace ruvo {

void baseBallSlot::AddNewBall(BallUIHandler& ball) {
    ballList.push_back(&ball);
    gridLayout->AddCell(ball.GetImage().GetRectTransform());
}

BallUIHandler& baseBallSlot::RemoveBall(int32_t index) {
    BallUIHandler& ball = *ballList.at(static_cast<std::size_t>(index));
    ballList.erase(ballList.begin() + index);
    gridLayout->OnRemoveCell(ball.GetImage().GetRectTransform());
    return ball;
}

void baseBallSlot::Clear() {
    for (BallUIHandler* const ball : ballList) ball->GetNode().Destroy();
    ballList.clear();
}

BallUIHandler* BattleMainBallColumn::GetBall(int32_t index) const {
    const auto i = static_cast<std::size_t>(index);
    return i < ballList.size() ? ballList[i] : nullptr;
}

void BattleMainBallColumn::ResetBallHints() {
    for (BallUIHandler* const ball : ballList) ball->SetActiveHints(false);
}

void BattlePreFiller::UpdateBall(std::span<BallUIHandler* const> balls) {
    for (std::size_t i = 0; i < balls.size(); ++i) {
        balls[i]->SetSize(i == 0 ? nextBallSize : normalBallSize);
    }
}

void BattleQueueUpBall::DestroyLastBalls(int32_t count) {
    if (count < 0 || static_cast<std::size_t>(count) > ballList.size()) {
        throw std::out_of_range("Can't remove more balls than there are");
    }
    for (int32_t i = 0; i < count; ++i) {
        RemoveBall(static_cast<int32_t>(ballList.size()) - 1).GetNode().DestroyImmediate();
    }
}

}  // namespace ruvo
