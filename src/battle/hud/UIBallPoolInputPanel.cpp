#include "battle/hud/UIBallPoolInputPanel.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Services.h"
#include "host/Random.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"
#include "host/time/CoroutineScheduler.h"

namespace ruvo {

namespace {

constexpr int32_t spawnBatchSize = 6;
/// The vertical distance between the starting positions of balls that drop at the same time.
constexpr float spawnSpacing = 100;

constexpr float maxDiameter = 98;
/// The fraction of the tray that the balls' bounding squares cover when they pile up to the rim.
constexpr float filledFraction = 0.81f;
/// The maximum change of the ball diameter per second.
constexpr float maxDiameterChange = 60;

constexpr float physicsTimeStep = 0.04f;

}  // namespace

void UIBallPoolInputPanel::OnCreated() {
    ballTemplate->GetNode().SetActive(false);
}

void UIBallPoolInputPanel::OnDestroyed() {
    Service<host::Clock>().SetFixedDeltaTime(host::Clock::defaultFixedDeltaTime);
}

// Adding and removing balls

void UIBallPoolInputPanel::SpawnBall(const BattleBalls& balls) {
    for (const BattleBallData& ball : balls) {
        const bool isQueued =
            std::ranges::find(spawnQ, ball.uid, &BattleBallData::uid) != spawnQ.end();
        if (!isQueued && !FindBall(ball.uid)) spawnQ.push_back(ball);
    }
    if (!spawnQ.empty() && !spawnCoroutine.IsRunning()) spawnCoroutine = Start(SpawnQueuedBalls());
}

host::Coroutine UIBallPoolInputPanel::SpawnQueuedBalls() {
    while (!spawnQ.empty()) {
        DequeueSpawnBall(spawnBatchSize);
        co_await host::Seconds(SpawnCooldown);
    }
}

void UIBallPoolInputPanel::DequeueSpawnBall(int32_t spawnCount) {
    if (ballList.empty()) SetDiameter(CalculateDiameter(spawnQ.size()));
    for (int32_t i = 0; i < spawnCount && !spawnQ.empty(); ++i) {
        const BattleBallData ball = spawnQ.front();
        spawnQ.pop_front();
        UIBattleBallCell* const pooledCell = ballPool.Acquire();
        UIBattleBallCell* const cell = pooledCell ? pooledCell : &InstantiateBall();
        cell->GetNode().SetName(ball.IsFever() ? "fever" : std::to_string(ball.uid));
        cell->SetDiameter(diameter);
        cell->Drop(Vector2(Service<host::Random>().Range(-2, 2), 4 + i) * spawnSpacing);
        cell->InitData(ball);
        const bool isHint = hintBallIds && std::ranges::count(*hintBallIds, ball.ballId);
        if (isHint || ball.IsFever()) cell->ActiveGlow(true);
        ballList.push_back(cell);
    }
}

UIBattleBallCell& UIBallPoolInputPanel::InstantiateBall() {
    auto& cell = host::Clone(*ballTemplate, &ballContainer->GetNode());
    cell.GetNode().SetActive(true);
    raycaster->RegisterTarget(cell, cell.GetCollider(),
                              [this](const host::RaycastHit2D& hit, int32_t, TouchState state) {
                                  return HandleTouch(hit, state);
                              });
    return cell;
}

void UIBallPoolInputPanel::RemoveCurrentBall(const BattleBalls& balls) {
    for (const BattleBallData& ball : balls) ReturnBall(ball);
}

void UIBallPoolInputPanel::ReturnBall(const BattleBallData& ball) {
    if (UIBattleBallCell* const cell = FindBall(ball.uid)) {
        std::erase(ballList, cell);
        ballPool.Release(*cell);
    } else {
        std::erase_if(spawnQ, [&](const BattleBallData& queued) { return queued.uid == ball.uid; });
    }
}

void UIBallPoolInputPanel::ChangeCurrentBall(const BattleBalls& balls) {
    for (const BattleBallData& ball : balls) {
        if (UIBattleBallCell* const cell = FindBall(ball.uid)) cell->ChangeBall(ball);
        const auto queued = std::ranges::find(spawnQ, ball.uid, &BattleBallData::uid);
        if (queued != spawnQ.end()) *queued = ball;
    }
}

UIBattleBallCell* UIBallPoolInputPanel::FindBall(int32_t ballUid) const {
    const auto found = std::ranges::find(ballList, ballUid, &UIBattleBallCell::BallUID);
    return found == ballList.end() ? nullptr : *found;
}

// Appearance

void UIBallPoolInputPanel::ActiveFeverBall(bool active) {
    for (UIBattleBallCell* const cell : ballList) {
        if (cell->IsFever()) cell->GetNode().SetActive(active);
    }
}

void UIBallPoolInputPanel::RefreshFeverBall() {
    for (UIBattleBallCell* const cell : ballList) cell->ActiveGlow(cell->IsFever());
}

void UIBallPoolInputPanel::RefreshHint(std::optional<std::vector<int32_t>> ballIds) {
    hintBallIds = std::move(ballIds);
    for (UIBattleBallCell* const cell : ballList) {
        cell->ActiveGlow(hintBallIds && std::ranges::count(*hintBallIds, cell->CurrentBallId()));
    }
}

float UIBallPoolInputPanel::CalculateDiameter(std::size_t count) const {
    const Vector2 traySize = ballContainer->Size();
    const float areaPerBall = filledFraction * traySize.x * traySize.y /
                              static_cast<float>(std::max<std::size_t>(count, 1));
    return std::min(maxDiameter, std::sqrt(areaPerBall));
}

void UIBallPoolInputPanel::SetDiameter(float value) {
    diameter = value;
    for (UIBattleBallCell* const cell : ballList) cell->SetDiameter(value);
}

void UIBallPoolInputPanel::OnFrame() {
    // The panel moves while it slides in.
    AlignCamera();
    const std::size_t count = ballList.size() + spawnQ.size();
    const float remainingChange = CalculateDiameter(count) - diameter;
    if (count == 0 || remainingChange == 0) return;
    const float maxChange = maxDiameterChange * Service<host::Clock>().DeltaTime();
    SetDiameter(std::abs(remainingChange) <= maxChange
                    ? diameter + remainingChange
                    : diameter + std::copysign(maxChange, remainingChange));
}

// Showing and hiding

void UIBallPoolInputPanel::ShowUI() {
    SetActive(true);
    AlignCamera();
    Service<host::Clock>().SetFixedDeltaTime(physicsTimeStep);
}

void UIBallPoolInputPanel::HideUI() {
    RefreshHint(std::nullopt);
    SetActive(false);
    Service<host::Clock>().SetFixedDeltaTime(host::Clock::defaultFixedDeltaTime);
}

void UIBallPoolInputPanel::SetActive(bool active) {
    ballContainer->GetNode().SetActive(active);
    raycaster->GetNode().SetActive(active);
    trayBackground->SetActive(active);
}

void UIBallPoolInputPanel::AlignCamera() {
    // In an overlay canvas, world coordinates are screen pixels.
    const Vector2 screen = Service<host::Screen>().Size();
    raycaster->GetNode().transform.SetWorldPosition(Vector3(screen / 2.0f, -10));
    raycaster->GetCamera().size = screen.y / 2;
}

// Taps

TouchHandledState UIBallPoolInputPanel::HandleTouch(const host::RaycastHit2D& hit,
                                                    TouchState state) {
    if (NormalState(state) == TouchState::EndTouch) return TouchHandledState::Handled;
    if (NormalState(state) != TouchState::StartTouch) return TouchHandledState::NonBlocked;
    // Touch areas are larger than the balls, so a finger may hit several of them. Balls above the
    // tray aren't visible yet.
    const auto& tray = *host::RectTransform::Of(&ballContainer->GetNode());
    auto* const cell = hit.collider->GetNode().Get<UIBattleBallCell>();
    if (cell != FindNearestBall(hit.point) ||
        !tray.GetRect().Contains(tray.ScreenToLocal(hit.point))) {
        return TouchHandledState::NonBlocked;
    }
    if (listener) {
        const Vector3 center = cell->GetNode().transform.WorldPosition();
        listener->OnClickBall(cell->BallUID(),
                              Vector2(raycaster->GetCamera().WorldToScreen(center)));
    }
    return TouchHandledState::Handled;
}

UIBattleBallCell* UIBallPoolInputPanel::FindNearestBall(Vector2 point) const {
    UIBattleBallCell* nearest = nullptr;
    float minDistance = 0;
    for (UIBattleBallCell* const cell : ballList) {
        if (!cell->GetNode().IsActive()) continue;
        const Vector2 center(cell->GetNode().transform.WorldPosition());
        const float distance = glm::distance(center, point);
        if (nearest && distance >= minDistance) continue;
        nearest = cell;
        minDistance = distance;
    }
    return nearest;
}

}  // namespace ruvo
