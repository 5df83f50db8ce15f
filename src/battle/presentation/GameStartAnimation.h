#pragma once

#include <array>
#include <functional>

#include "battle/rules/flow/BattleStage.h"
#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The banner that announces each round and the result of the battle (template
/// "Prefab/HUD/GameStartAnimation").
class GameStartAnimation final : public host::Component {
public:
    using AnimType = BattleBanner;

    void OnCreated() override;
    /// Skips the banner if the player taps the screen.
    void OnFrame() override;
    void OnMessage(std::string_view message, const std::any& argument) override;

    /// Shows a banner and calls `callback` when the battle can continue. `round` is only used by
    /// the start banner.
    void PlayAnimation(AnimType type, int32_t round, std::function<void()> callback);
    /// Called by the animation clips when the battle can continue. If `eventId` is 0, also hides
    /// the banner.
    void OnAnimationEvent(int32_t eventId);
    /// Hides the banner without calling its callback.
    void reset();

private:
    void PlaySoundEffect(AnimType type);

    std::function<void()> endCallback;
    /// True while a banner's animation blocks the battle.
    bool isPlaying = false;
    host::Part<host::CanvasGroup> canvasgp{this, ""};
    host::Part<host::Image> BG{this, ""};
    host::Part<host::Animator> animator{this, ""};
    host::Part<host::Text> txtRound{this, "Start/Text"};
    /// The banners, indexed by `AnimType`.
    std::array<host::Part<host::Node>, 4> animObj{
        {{this, "Start"}, {this, "Draw"}, {this, "Victory"}, {this, "Lose"}}};
};

}  // namespace ruvo
