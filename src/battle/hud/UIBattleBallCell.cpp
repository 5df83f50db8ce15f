#include "battle/hud/UIBattleBallCell.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Services.h"
#include "definitions/Icons.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

constexpr float pulsesPerSecond = 2;

/// Fingers are wider than what they aim at.
constexpr float leastTouchRadius = 42;

void SetAlpha(host::Node& node, float alpha) {
    for (host::Graphic* const graphic : node.GetAllBelow<host::Graphic>()) {
        host::Color color = graphic->GetColor();
        color.a = alpha;
        graphic->SetColor(color);
    }
}

}  // namespace

void UIBattleBallCell::OnFrame() {
    if (!glowing) return;
    time += Service<host::Clock>().DeltaTime() * pulsesPerSecond;
    if (time >= 1) {
        time = 0;
        std::swap(start, end);
    }
    SetAlpha(*glow, std::lerp(start, end, time));
}

void UIBattleBallCell::InitData(const BattleBallData& ball) {
    ballUid = ball.uid;
    ChangeBall(ball);
}

void UIBattleBallCell::ChangeBall(const BattleBallData& ball) {
    currentBallId = ball.ballId;
    spr->SetSprite(Def::GetQuellarIcon(Def::Command(currentBallId), false));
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
    touchArea->radius = std::max(diameter * 0.6f, leastTouchRadius);
}

}  // namespace ruvo
