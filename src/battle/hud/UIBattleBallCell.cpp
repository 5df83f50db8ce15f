#include "battle/hud/UIBattleBallCell.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "base/Services.h"
#include "definitions/Icons.h"
#include "host/time/Clock.h"
#include "host/time/Tween.h"

namespace ruvo {

namespace {

constexpr float fadesPerSecond = 2;

/// The minimum loss of speed that counts as an impact, in units per second.
constexpr float minVisibleImpact = 500;

/// The minimum radius of a ball's touch area. Fingers are wider than small balls.
constexpr float minTouchRadius = 42;

void SetAlpha(host::Node& node, float alpha) {
    for (host::Graphic* const graphic : node.GetAllInChildren<host::Graphic>()) {
        host::Color color = graphic->GetColor();
        color.a = alpha;
        graphic->SetColor(color);
    }
}

}  // namespace

void UIBattleBallCell::OnFrame() {
    const float seconds = Service<host::Clock>().DeltaTime();
    if (seconds <= 0) return;
    if (glowing) UpdateGlow(seconds);
    SquashOnImpact(seconds);
}

void UIBattleBallCell::UpdateGlow(float seconds) {
    time += seconds * fadesPerSecond;
    if (time >= 1) {
        time = 0;
        std::swap(start, end);
    }
    SetAlpha(*glow, std::lerp(start, end, time));
}

void UIBattleBallCell::SquashOnImpact(float seconds) {
    host::Node& node = GetNode();
    const Vector2 position(node.transform.Position());
    const float previousSpeed =
        std::exchange(speed, glm::distance(position, previousPosition) / seconds);
    previousPosition = position;
    if (previousSpeed - speed < minVisibleImpact) return;
    host::StopTweens(node);
    host::Play(host::ScaleTo(node, {1.07f, 0.9f, 1}, 0.05f),
               host::ScaleTo(node, Vector3(1), 0.2f).Ease(host::Ease::OutBack));
}

void UIBattleBallCell::Drop(Vector2 position) {
    body->Teleport(position);
    previousPosition = position;
    speed = 0;
}

void UIBattleBallCell::InitData(const BattleBallData& ball) {
    ballUid = ball.uid;
    ChangeBall(ball);
}

void UIBattleBallCell::ChangeBall(const BattleBallData& ball) {
    currentBallId = ball.ballId;
    ballImage->SetSprite(Def::GetQuellarIcon(Def::Command(currentBallId), false));
    ActiveGlow(false);
}

void UIBattleBallCell::ActiveGlow(bool active) {
    glowing = active;
    glow->SetActive(active);
    if (!active) return;
    sprGlow->SetSprite(Def::GetQuellarIcon(Def::Command(currentBallId), false));
    SetAlpha(*glow, 0);
}

void UIBattleBallCell::SetDiameter(float diameter) {
    host::RectTransform::Of(&GetNode())->SetSizeDelta(Vector2(diameter));
    body->SetRadius(diameter / 2);
    touchArea->radius = std::max(diameter * 0.6f, minTouchRadius);
}

}  // namespace ruvo
