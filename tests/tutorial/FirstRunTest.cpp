#include <gmock/gmock.h>

#include <set>
#include <sstream>

#include "battle/hud/BattleSettingPopup.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/def/Screens.h"
#include "home/town/MenuScene3D.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/AtHome.h"
#include "tests/screens/Newcomer.h"
#include "tests/screens/Seen.h"
#include "tests/tutorial/Refusals.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {
namespace {

struct FirstRun : AtHome {
    void Enter() {
        AtHome::Enter([](practice::Account& account) { account.profile.tutorialStep = 1; });
    }

    /// Returns the names of all enabled controls, except the target and those of the guide.
    std::string Others() const {
        std::string names;
        for (const host::Selectable* const control : host::Selectable::AllActive()) {
            const host::Node& node = control->GetNode();
            const bool isMeant = &node == gate.GetCurrentTargetObject() ||
                                 node.GetInParents<TutorialUi>() || !control->IsInteractable();
            if (!isMeant) names += node.Name() + " ";
        }
        return names;
    }
    /// Returns the names of the buildings that react to taps, except the target.
    std::string OtherBuildings() const {
        std::string names;
        const auto* const town = MenuScene3D::TryGetInstance();
        if (!town) return names;
        for (const SceneHitObject* const building : town->HitObject()) {
            const host::Node& node = building->GetNode();
            const bool isMeant = &node == gate.GetCurrentTargetObject();
            if (!isMeant && building->Hitbox().IsEnabled()) names += node.Name() + " ";
        }
        return names;
    }

    /// Whether the hand is completely on the screen, ignoring its transparent edges.
    static bool IsHandWhole() {
        const auto* const guide = Service<host::Scenes>().FindComponent<TutorialHand>();
        const auto& hand = *host::RectTransform::Of(guide->GetNode().Find("Hand"));
        constexpr float edge = 0.15f;
        const Rect all = hand.GetRect();
        const Rect seen = ScreenBounds(hand, {all.At(Vector2(edge)), all.At(Vector2(1 - edge))});
        const Vector2 size = Service<host::Screen>().Size();
        return seen.min.x >= 0 && seen.min.y >= 0 && seen.max.x <= size.x && seen.max.y <= size.y;
    }

    /// Whether the veil covers the screen around the highlighted target.
    static bool VeilCovers(Vector2 screen) {
        const auto* const guide = Service<host::Scenes>().FindComponent<TutorialHand>();
        const host::Node* const light = guide ? guide->GetNode().Parent()->Find("Light") : nullptr;
        if (!light) return true;
        const auto edges = [&](const char* part) { return ScreenBounds(*light->Find(part)); };
        return edges("Left").min.x <= 0 && edges("Right").max.x >= screen.x &&
               edges("Below").min.y <= 0 && edges("Above").max.y >= screen.y;
    }

    /// Returns the number of hatched creatures.
    static std::size_t Creatures() {
        return Me()
            .Ruvos()
            .GetAllRuvo(
                [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateUnknown; })
            .size();
    }

    /// Disconnects during the first battle, and rejects the first request to resume it.
    void PlayWithInterruptedBattle(std::set<InnerGamePacketType>& left) {
        bool wasCut = false;
        newcomer.Play([&](int32_t step) {
            if (step != TutorialMgr::BattleStartTapBall || std::exchange(wasCut, true)) return;
            left.insert(InnerGamePacketType::kGameEnterDungeonRequest);
            game.RestartServerAndLogIn();
        });
        EXPECT_TRUE(wasCut);
    }

    Newcomer newcomer{app};
    const TutorialGate& gate = *Service<host::Scenes>().FindComponent<TutorialGate>();
};

TEST_F(FirstRun, LeadsFromHomeToTheFirstHatching) {
    constexpr Vector2 narrowest{360, 800};
    Service<host::Screen>().Resize(narrowest);
    Enter();
    const auto before = Creatures();
    const auto& tutorial = Service<TutorialMgr>();
    std::set<float> starSizes;
    const auto watching = app.Subscribe(host::FramePhase::Drawing, [&] {
        const host::Node* const star = Service<host::Scenes>().FindNodeByPath(
            "BattleResultPopup/Content/PageHandle/ItemGroup/StarGroup/2/Image");
        if (star && !tutorial.IsPause()) starSizes.insert(star->transform.Scale().x);
    });
    std::vector<int32_t> steps;
    newcomer.Play([&](int32_t step) {
        steps.push_back(step);
        // A list that has just appeared is locked in the next frame.
        app.AdvanceFrame();
        EXPECT_EQ(Others() + OtherBuildings(), "") << "at " << step;
        if (step == TutorialMgr::BattleSelectIntro) {
            EXPECT_EQ(tutorial.GetCurrentTutorialData().id, 16)
                << "the hint about the remaining time comes first";
        }
        // The target may still be moving.
        app.RunFor(0.5);
        EXPECT_TRUE(!Newcomer::HandPosition() || IsHandWhole()) << "at " << step;
        if (!MainGameMgr::TryGetInstance()) {
            constexpr Vector2 wide{1920, 800};
            Service<host::Screen>().Resize(wide);
            app.RunFor(0.1);
            EXPECT_TRUE(VeilCovers(wide)) << "at " << step;
            Service<host::Screen>().Resize(narrowest);
        }
        SaveScreenshot("step" + std::to_string(step));
        if (step != TutorialMgr::BattleTapPause) return;
        finger.Tap(*gate.GetCurrentTargetObject());
        app.RunFor(2);
        app.SetPaused(true);
        app.SetPaused(false);
        SaveScreenshot("paused");
        EXPECT_EQ(Service<host::Scenes>().FindComponents<BattleSettingPopup>().size(), 1u);
        EXPECT_FALSE(Newcomer::HandPosition()) << "the tutorial waits until the popup is closed";
    });
    std::vector<int32_t> all(39);
    std::iota(all.begin(), all.end(), 1);
    EXPECT_EQ(steps, all);
    EXPECT_THAT(starSizes, testing::ElementsAre(1))
        << "the tutorial waits until the stars have their final size";
    EXPECT_EQ(Creatures(), before + 1);
    EXPECT_NE(Others(), "");
    EXPECT_NE(OtherBuildings(), "");
    app.RunFor(2);
    SaveScreenshot("end");
    EXPECT_EQ(Current(), Def::DungeonSelectLayer);
    RunUntil([&] { return game.ServerAccount().profile.tutorialStep == 40; });
}

TEST_F(FirstRun, ReturnsToHomeFromOtherScreens) {
    AtHome::Enter([](practice::Account& account) { account.profile.tutorialStep = 28; });
    OpenScreen(Def::DungeonSelectLayer);
    app.RunFor(1);
    ASSERT_EQ(Current(), Def::DungeonSelectLayer);
    Service<TutorialMgr>().NextStep();
    app.RunFor(2);
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(FirstRun, TwoFingerTapAdvancesOneStep) {
    Enter();
    app.RunFor(2);
    const auto& tutorial = Service<TutorialMgr>();
    const int32_t before = tutorial.GetCurrentStep();
    const Vector2 size = Service<host::Screen>().Size();
    for (const auto touch : {&host::Input::Press, &host::Input::Release}) {
        for (const int32_t number : {1, 2}) {
            (Service<host::Input>().*touch)(size * Vector2(0.3f * number, 0.5f), number);
        }
        app.RunFor(0.1);
    }
    EXPECT_EQ(tutorial.GetCurrentStep(), before + 1);
}

TEST_F(FirstRun, SwipesDoNotMoveTheTarget) {
    Enter();
    const Vector2 size = Service<host::Screen>().Size();
    newcomer.Play([&](int32_t step) {
        const host::Node* const target = gate.GetCurrentTargetObject();
        // The town may move, since an arrow shows the way back to the target. Balls always move.
        const bool isInBattle = MainGameMgr::TryGetInstance();
        if (!host::RectTransform::Of(target) || isInBattle) return;
        app.RunFor(2);
        const Vector2 place = host::Finger::GetCenter(*target);
        const int32_t team = Me().Teams().LastSelectedTeam();
        for (const float height : {0.2f, 0.4f, 0.6f}) {
            for (const Vector2 way : {Vector2(0, 0.35f), Vector2(-0.45f, 0)}) {
                finger.Press(size * Vector2(0.7f, height));
                finger.MoveBy(size * way, 0.3);
                finger.Release();
            }
            Service<host::Input>().Move(size * Vector2(0.7f, height));
            Service<host::Input>().Scroll({0, -3});
            app.RunFor(0.3);
        }
        app.RunFor(2);
        ASSERT_EQ(gate.GetCurrentTargetObject(), target) << "at " << step;
        EXPECT_EQ(host::Finger::GetCenter(*target), place) << "at " << step;
        EXPECT_EQ(Me().Teams().LastSelectedTeam(), team) << "at " << step;
    });
}

TEST_F(FirstRun, RepeatsStepsRejectedByServer) {
    Enter();
    const auto before = Creatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> left{kGameEnterDungeonRequest, kGameFinishDungeonRequest,
                                       kPetHatch, kHatchBoost, kPetStatusUpdate};
    RefuseOnce(left);
    PlayWithInterruptedBattle(left);
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(Creatures(), before + 1);
}

TEST_F(FirstRun, ContinuesIfAnotherRequestWasRejected) {
    Enter();
    const auto before = Creatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> left{kGameEnterDungeonRequest, kPetHatch, kHatchBoost,
                                       kPetStatusUpdate};
    RefuseOnce(left, Refused::SomethingElse);
    PlayWithInterruptedBattle(left);
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(Creatures(), before + 1);
}

/// The environment variable STEPS, such as "5 12", sets the steps at which to disconnect.
TEST_F(FirstRun, ContinuesAfterADisconnect) {
    Enter();
    const auto before = Creatures();
    const char* const wanted = std::getenv("STEPS");
    std::istringstream steps(wanted ? wanted : "3 7 8 14 25 26 31 33 36 37 38");
    std::set<int32_t> left{std::istream_iterator<int32_t>(steps), {}};
    newcomer.Play([&](int32_t step) {
        if (left.erase(step) > 0) game.RestartServerAndLogIn();
    });
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(Creatures(), before + 1) << "the first egg must not be lost";
}

}  // namespace
}  // namespace ruvo
