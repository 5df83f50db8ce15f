#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "creatures/RuvoAttributeBasicUI.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// The overlay that shows a creature's new level and attributes. Touches pass through to the result
/// popup.
class BattleResultPopupCharHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::BattleResultPopupCharHUD;

    using OnEnd = std::function<void(bool isEndAnimation)>;

    void OnCreated() override;

    /// Hides everything until the next `SetDisplay`.
    void Clear();
    /// Shows how gaining `gainedExp` has changed the creature's level and attributes, then calls
    /// `onEnd`.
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

/// The particle effect for a level-up.
class BattleResultLevelUpEffect : public host::Component {
public:
    void OnCreated() override;

    void PlayEffect();
    void StopEffect();

private:
    std::vector<host::Ref<host::Particles>> ps;
};

}  // namespace ruvo
