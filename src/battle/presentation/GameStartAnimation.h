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

/// The banner that announces a round and the end of a battle: "Prefab/HUD/GameStartAnimation".
class GameStartAnimation final : public host::Component {
public:
    using AnimType = BattleBanner;

    void OnCreated() override;
    /// A tap ends what is shown.
    void OnFrame() override;
    void OnMessage(std::string_view message, const std::any& argument) override;

    /// `round` is shown by the start banner. The callback runs when the clip tells that it is done.
    void PlayAnimation(AnimType type, int32_t round, std::function<void()> callback);
    /// Sent by the clips: the battle may go on. With 0 the banner disappears.
    void OnAnimationEvent(int32_t idx);

private:
    void reset();
    void PlaySoundEffect(AnimType type);

    std::function<void()> endCallback;
    /// The clip runs, up to its event.
    bool isPlaying = false;
    host::Part<host::CanvasGroup> canvasgp{this, ""};
    host::Part<host::Image> BG{this, ""};
    host::Part<host::Animator> animator{this, ""};
    host::Part<host::Text> txtRound{this, "Start/Text"};
    /// By `AnimType`.
    std::array<host::Part<host::Node>, 4> animObj{
        {{this, "Start"}, {this, "Draw"}, {this, "Victory"}, {this, "Lose"}}};
};

}  // namespace ruvo
