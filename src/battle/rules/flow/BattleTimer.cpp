#include "battle/rules/flow/BattleTimer.h"

namespace ruvo {

void BattleTimer::ResetTimer() {
    if (handler) totalTime = countDown = handler->GetCountDownTime();
}

void BattleTimer::CountDownStart() {
    isPause = false;
    if (countDown <= 0) ResetTimer();
    if (countDown <= 0) StopCountDown();
}

void BattleTimer::SkipTime() {
    isPause = false;
    if (!handler) return;
    totalTime = handler->GetCountDownTime();
    StopCountDown();
}

void BattleTimer::Update(float deltaTime) {
    if (isPause || countDown <= 0) return;
    countDown -= deltaTime;
    if (countDown <= 0) {
        StopCountDown();
    } else {
        Show();
    }
}

void BattleTimer::StopCountDown() {
    countDown = 0;
    isPause = true;
    Show();
    if (handler) handler->OnTimeEnd();
}

void BattleTimer::Show() {
    if (uiHandler) uiHandler->OnCountingDown(countDown, totalTime);
}

}  // namespace ruvo
