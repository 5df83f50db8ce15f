#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "creatures/RuvoAttributeBasicUI.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// What a creature has grown to, and by how much, in front of the stage on which it stands. It lets
/// touches through to the result.
class BattleResultPopupCharHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::BattleResultPopupCharHUD;

    using OnEnd = std::function<void(bool isEndAnimation)>;

    void OnCreated() override;

    /// Until the next creature stands there.
    void Clear();
    /// With the experience that it has just gained.
    void SetDisplay(const std::shared_ptr<Ruvo>& ruvo, int32_t gainedExp, OnEnd onEnd);

private:
    host::Routine PlayExpAnimation();
    void PlayLevelUpAnimation();
    void OnExpAnimationEnd(bool isAnimationEnd);

    OnEnd animEndCallback;
    host::Part<GameCharacterAttributeContent> charInfo{this, "RuvoDetail"};
    host::Part<host::Animator> levelUpAnimation{this, "LevelUp"};
    host::Part<UIText> txtLevel{this, "Level/Text"};
};

/// All the particles of a level-up.
class BattleResultLevelUpEffect : public host::Component {
public:
    void OnCreated() override;

    void PlayEffect();
    void StopEffect();

private:
    std::vector<host::Ref<host::Particles>> ps;
};

}  // namespace ruvo
