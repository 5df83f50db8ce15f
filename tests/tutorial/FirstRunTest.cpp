#include <gmock/gmock.h>

#include "battle/hud/BattleResultPopup.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/model/RuvoManager.h"
#include "host/time/Clock.h"
#include "tests/screens/AtHome.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

/// A new player, who does only what the hand shows.
struct FirstRun : AtHome {
    void EnterNew() {
        Enter([](practice::Account& account) {
            account.profile.tutorialStep = 1;
            account.profile.finishPopupTutorial.emplace();
        });
    }

    /// Where the hand points now, if it does.
    static std::optional<Vector2> Hand() {
        const auto* const gate = Service<host::Scenes>().FindComponent<TutorialGate>();
        const auto* const shown = Service<host::Scenes>().FindComponent<TutorialHand>();
        if (!gate || !gate->GetUi() || !shown) return std::nullopt;
        if (shown->GetNode().Get<host::CanvasGroup>()->Alpha() < 1) return std::nullopt;
        return host::RectTransform::Of(&shown->GetNode())->ToScreen();
    }
    /// What a player does who isn't led: ends the battle and closes what it brought.
    void GoOnAlone() {
        const auto tap = [&](std::string_view path) {
            const bool isThere = Service<host::Scenes>().FindPath(path) != nullptr;
            if (isThere) finger.Tap(path);
            return isThere;
        };
        if (tap("BattleResultPopup/Content/btnConfirm")) return;
        const auto* const battle = MainGameMgr::InstanceIfAny();
        if (battle && battle->CurrentGameState() == MainGameMgr::GameState::Input) {
            for (int i = 1; i < 400; ++i) {
                if (tap("MainGame2/BattleHUD/BallPanel/Container/" + std::to_string(i))) return;
            }
        }
    }

    TutorialMgr& tutorial = Service<TutorialMgr>();
};

TEST_F(FirstRun, LeadsToTheEnd) {
    EnterNew();
    int32_t last = 0, tries = 0;
    for (int i = 0; i < 2000 && !tutorial.IsFinish(); ++i) {
        const int32_t step = tutorial.GetCurrentStep();
        if (step != last) {
            app.PlayFor(1.1);
            Shoot("step" + std::to_string(step));
            std::printf("step %d after %d\n", step, tries);
            last = step, tries = 0;
        }
        if (++tries > 600) { Shoot("stuck"); break; }
        if (tries == 500) {
            const auto* const gate = Service<host::Scenes>().FindComponent<TutorialGate>();
            std::printf("DBG pause %d ui %d scale %f hud %d result %d\n", tutorial.IsPause(), gate->GetUi() != nullptr, Service<host::Clock>().TimeScale(), HUDController::Instance().AnyAlert(), Service<host::Scenes>().FindPath("BattleResultPopup/Content/btnConfirm") != nullptr);
            std::function<void(const host::Node&, int)> dump = [&](const host::Node& n, int d) {
                if (!n.IsActive()) return;
                std::printf("%*s%s%s\n", d, "", n.Name().c_str(), n.Get<host::Button>() ? " [button]" : "");
                if (d < 9) for (int c = 0; c < n.ChildCount(); ++c) dump(n.Child(c), d + 1);
            };
            if (HUD* h = Service<host::Scenes>().FindComponent<HUD>()) dump(h->GetNode(), 0);
            const auto* l = Service<host::Scenes>().FindPath("UIHolder/DungeonSelectLayer");
            std::printf("layer %d home %d close %d\n", l != nullptr, l && l->Find("BtnHome"), l && l->Find("BtnCloseLayer"));
            if (auto h = Hand()) std::printf("hand %f %f\n", h->x, h->y);
        }
        if (const auto place = Hand()) {
            finger.Tap(*place);
        } else {
            GoOnAlone();
        }
        app.PlayFor(0.2);
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
    }
    EXPECT_TRUE(tutorial.IsFinish()) << "stuck at " << tutorial.GetCurrentStep();
}

}  // namespace
}  // namespace ruvo
