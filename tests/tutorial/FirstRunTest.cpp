#include <gmock/gmock.h>

#include <set>
#include <sstream>

#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/model/RuvoManager.h"
#include "tests/screens/AtHome.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/CommonHUD.h"

namespace ruvo {
namespace {

/// A new player, who does only what the hand shows.
struct FirstRun : AtHome {
    void Enter() {
        AtHome::Enter([](practice::Account& account) { account.profile.tutorialStep = 1; });
    }

    /// Where the hand points now, if it does.
    static std::optional<Vector2> Hand() {
        const auto* const hand = Service<host::Scenes>().FindComponent<TutorialHand>();
        if (!hand || hand->GetNode().Get<host::CanvasGroup>()->Alpha() < 1) return std::nullopt;
        return host::RectTransform::Of(&hand->GetNode())->ToScreen();
    }
    /// What can be used besides the target and the guide.
    std::string Others() const {
        std::string names;
        for (const host::Selectable* const control : host::Selectable::AllActive()) {
            const host::Node& node = control->GetNode();
            const bool isMeant = &node == gate.GetCurrentTargetObject() ||
                                 node.GetAbove<TutorialUi>() || !control->IsInteractable();
            if (!isMeant) names += node.Name() + " ";
        }
        return names;
    }
    bool TapIfThere(std::string_view path) {
        if (!Service<host::Scenes>().FindPath(path)) return false;
        finger.Tap(path);
        return true;
    }
    /// What a player does who isn't led: fights on, and closes what the battle or the egg brought.
    void GoOnAlone() {
        if (TapIfThere("BattleResultPopup/Content/btnConfirm")) return;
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
    /// Plays on until the tutorial is over. `onStep` hears of each step as it is shown.
    void Play(const std::function<void(int32_t)>& onStep) {
        constexpr int patience = 600;
        int32_t last = 0;
        for (int tries = 0; !tutorial.IsFinish() && tries < patience; ++tries) {
            const auto place = Hand();
            const int32_t step = tutorial.GetCurrentStep();
            if (place && step != last) {
                last = step, tries = 0;
                onStep(step);
                continue;
            }
            place ? finger.Tap(*place) : GoOnAlone();
            app.PlayFor(0.2);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        ASSERT_TRUE(tutorial.IsFinish()) << "stuck at " << tutorial.GetCurrentStep();
    }

    TutorialMgr& tutorial = Service<TutorialMgr>();
    const TutorialGate& gate = *Service<host::Scenes>().FindComponent<TutorialGate>();
};

TEST_F(FirstRun, LeadsFromHomeToTheFirstHatching) {
    Enter();
    const auto creatures = [] {
        return Me()
            .Ruvos()
            .GetAllRuvo(
                [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateUnknown; })
            .size();
    };
    const auto before = creatures();
    std::vector<int32_t> steps;
    Play([&](int32_t step) {
        steps.push_back(step);
        EXPECT_EQ(Others(), "") << "at " << step;
        Shoot("step" + std::to_string(step));
    });
    std::vector<int32_t> all(39);
    std::iota(all.begin(), all.end(), 1);
    EXPECT_EQ(steps, all);
    EXPECT_EQ(creatures(), before + 1);
    EXPECT_NE(Others(), "");
    EXPECT_EQ(game.OnServer().profile.tutorialStep, 40);
}

/// STEPS="5 12" cuts the line at these steps.
TEST_F(FirstRun, GoesOnAfterACut) {
    Enter();
    const char* const wanted = std::getenv("STEPS");
    std::istringstream steps(wanted ? wanted : "3 7 8 14 25 26 31 33 37 38");
    std::set<int32_t> left{std::istream_iterator<int32_t>(steps), {}};
    Play([&](int32_t step) {
        if (left.erase(step) > 0) game.LogInAgain();
    });
    EXPECT_THAT(left, testing::IsEmpty());
}

}  // namespace
}  // namespace ruvo
