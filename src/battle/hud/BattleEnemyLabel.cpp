#include "battle/hud/BattleEnemyLabel.h"

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

void RotateAroundY(host::Node& node, float degrees) {
    host::Transform& transform = node.transform;
    // Multiplies quaternions, because the Euler angles of a flat object are in gimbal lock.
    transform.SetRotation(host::FromEuler({0, degrees, 0}) * transform.Rotation());
}

}  // namespace

void BattleEnemyLabel::OnCreated() {
    col00 = circle00->material.color;
    col01 = circle01->material.color;
}

void BattleEnemyLabel::ChangeState(bool select) {
    circle00->material.color = select ? host::white.WithAlpha(col00.a) : col00;
    circle01->material.color = select ? host::white.WithAlpha(col01.a) : col01;
}

void BattleEnemyLabel::OnFrame() {
    const float seconds = Service<host::Clock>().DeltaTime();
    RotateAroundY(circle00->GetNode(), SPEED00 * seconds);
    RotateAroundY(circle01->GetNode(), -SPEED01 * seconds);
}

}  // namespace ruvo
