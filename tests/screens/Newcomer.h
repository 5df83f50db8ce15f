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

/// A new player, who does only what the guide's hand shows.
class Newcomer {
public:
    explicit Newcomer(host::Application& app) : app(app) {}

    /// Plays on until the tutorial is over. `onStep` hears of each step as it is shown.
    void Play(const std::function<void(int32_t)>& onStep = [](int32_t) {}) {
        constexpr int patience = 600;
        const auto& tutorial = Service<TutorialMgr>();
        int32_t last = 0;
        for (int tries = 0; !tutorial.IsFinish() && tries < patience; ++tries) {
            const auto place = Hand();
            const int32_t step = tutorial.GetCurrentStep();
            if (place && step != last) {
                last = step, tries = 0;
                onStep(step);
                continue;
            }
            if (TapIfThere("TroviHUD/Bg/Buttons/BtnConfirm") ||
                TapIfThere("BattleSettingHUD/bg/BtnBack")) {
                // The guide waits behind it.
            } else if (place) {
                finger.Tap(*place);
            } else if (!Service<host::Scenes>().FindComponent<TutorialHand>()) {
                // Else the guide has only begun to speak.
                GoOnAlone();
            }
            app.PlayFor(0.2);
            // The server has a time of its own.
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        ASSERT_TRUE(tutorial.IsFinish()) << "stuck at " << tutorial.GetCurrentStep();
    }

    /// Where the hand points now, if it can be seen.
    static std::optional<Vector2> Hand() {
        const auto* const hand = Service<host::Scenes>().FindComponent<TutorialHand>();
        if (!hand || AlphaOf(hand->GetNode()) < 1) return std::nullopt;
        return host::RectTransform::Of(&hand->GetNode())->ToScreen();
    }

private:
    bool TapIfThere(std::string_view path) {
        if (!Service<host::Scenes>().FindPath(path)) return false;
        finger.Tap(path);
        return true;
    }
    /// What a player does who isn't led: fights on, and closes what the battle or the egg brought.
    void GoOnAlone() {
        // The guide has a word to say about the victory.
        const bool isPraised =
            Service<TutorialMgr>().GetCurrentStep() != TutorialMgr::FinishBattleIntro;
        if (isPraised && TapIfThere("BattleResultPopup/Content/btnConfirm")) return;
        if (TapIfThere("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm")) {
            return;
        }
        const auto* const battle = MainGameMgr::InstanceIfAny();
        if (!battle || battle->CurrentGameState() != MainGameMgr::GameState::Input) return;
        const auto& balls = battle->GetBattle().ballPoolManager.GetCurrentBallsList();
        const auto ball = std::ranges::find_if(balls, [](auto& one) { return !one.IsFever(); });
        if (ball != balls.end()) {
            TapIfThere("MainGame2/BattleHUD/BallPanel/Container/" + std::to_string(ball->uid));
        }
    }

    host::Application& app;
    host::Finger finger;
};

}  // namespace ruvo
