#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "creatures/RuvoAttributeBasicUI.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// An overlay that shows a creature's new level and attributes. Touches pass through it.
class BattleResultPopupCharHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::BattleResultPopupCharHUD;

    using EndCallback = std::function<void(bool isEndAnimation)>;

    void OnCreated() override;

    /// Hides all content until the next `SetDisplay` call.
    void Clear();
    /// Shows the level and attribute changes from gaining `gainedExp`, then calls `onEnd`.
    void SetDisplay(const std::shared_ptr<Ruvo>& ruvo, int32_t gainedExp, EndCallback onEnd);

private:
    host::Coroutine PlayExpAnimation();
    void PlayLevelUpAnimation();
    void OnExpAnimationEnd(bool isAnimationEnd);

    EndCallback animEndCallback;
    host::Part<GameCharacterAttributeContent> charInfo{this, "RuvoDetail"};
    host::Part<host::Animator> levelUpAnimation{this, "LevelUp"};
    host::Part<UIText> txtLevel{this, "Level/Text"};
};

/// The level-up particle effect.
class BattleResultLevelUpEffect : public host::Component {
public:
    void OnCreated() override;

    void PlayEffect();
    void StopEffect();

private:
    std::vector<host::Ref<host::Particles>> ps;
};

}  // namespace ruvo
