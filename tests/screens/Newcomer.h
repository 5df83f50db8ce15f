#pragma once

#include <gtest/gtest.h>

#include <thread>

#include "battle/rules/flow/MainGameMgr.h"
#include "host/objects/Scenes.h"
#include "host/ui/Finger.h"
#include "tests/screens/Seen.h"
#include "tutorial/TutorialGuide.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

/// A simulated new player who only taps where the tutorial's hand points.
class Newcomer {
public:
    explicit Newcomer(host::Application& app) : app(app) {}

    /// Plays until the tutorial is finished. Calls `onStep` for each step once it is shown.
    void Play(const std::function<void(int32_t)>& onStep = [](int32_t) {}) {
        constexpr int maxAttempts = 600;
        const auto& tutorial = Service<TutorialMgr>();
        int32_t last = 0;
        for (int attempts = 0; !tutorial.IsFinish() && attempts < maxAttempts; ++attempts) {
            const auto handPosition = GetHandPosition();
            const int32_t step = tutorial.GetCurrentStep();
            if (handPosition && step != last) {
                last = step, attempts = 0;
                onStep(step);
                continue;
            }
            if (TryTap("TroviHUD/Bg/Buttons/BtnConfirm") || TryTap("BattleSettingHUD/bg/BtnBack")) {
                // The popup was covering the tutorial.
            } else if (handPosition) {
                finger.Tap(*handPosition);
            } else if (!Service<host::Scenes>().FindComponent<TutorialHand>()) {
                // If the hand is only hidden, it reappears once the guide has finished speaking.
                ActWithoutGuidance();
            }
            app.RunFor(0.2);
            // The server runs in real time.
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        ASSERT_TRUE(tutorial.IsFinish()) << "stuck at " << tutorial.GetCurrentStep();
    }

    /// Returns the screen position that the hand points at, in pixels, or `std::nullopt` if the
    /// hand isn't fully visible.
    static std::optional<Vector2> GetHandPosition() {
        const auto* const hand = Service<host::Scenes>().FindComponent<TutorialHand>();
        if (!hand || EffectiveAlpha(hand->GetNode()) < 1) return std::nullopt;
        return host::RectTransform::Of(&hand->GetNode())->LocalToScreen();
    }

private:
    bool TryTap(std::string_view path) {
        if (!Service<host::Scenes>().FindNodeByPath(path)) return false;
        finger.Tap(path);
        return true;
    }
    /// Performs a tutorial step that shows no hand: taps a ball, or closes the battle result or the
    /// screen of a hatched creature.
    void ActWithoutGuidance() {
        // In this step, the guide comments on the victory first.
        const bool canCloseResult =
            Service<TutorialMgr>().GetCurrentStep() != TutorialMgr::FinishBattleIntro;
        if (canCloseResult && TryTap("BattleResultPopup/Content/btnConfirm")) return;
        if (TryTap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm")) {
            return;
        }
        const auto* const battle = MainGameMgr::TryGetInstance();
        if (!battle || battle->CurrentGameState() != MainGameMgr::GameState::Input) return;
        const auto& balls = battle->GetBattle().ballPoolMgr.GetCurrentBallsList();
        const auto ball =
            std::ranges::find_if(balls, [](auto& candidate) { return !candidate.IsFever(); });
        if (ball != balls.end()) {
            TryTap("MainGame2/BattleHUD/BallPanel/Container/" + std::to_string(ball->uid));
        }
    }

    host::Application& app;
    host::Finger finger;
};

}  // namespace ruvo
