#pragma once

#include "host/objects/Part.h"
#include "host/render/SpriteRenderer.h"

namespace ruvo {

/// The ground marker below an enemy. Shows whether the enemy is targeted.
class BattleEnemyLabel final : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    void ChangeState(bool select);

private:
    static constexpr float SPEED00 = 30, SPEED01 = 20;

    host::Color col00, col01;
    host::Part<host::SpriteRenderer> circle00{this, "Circle00"};
    host::Part<host::SpriteRenderer> circle01{this, "Circle01"};
};

}  // namespace ruvo
