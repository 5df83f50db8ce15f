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
    /// The same in the town.
    std::string OtherBuildings() const {
        std::string names;
        const auto* const town = MenuScene3D::InstanceIfAny();
        if (!town) return names;
        for (const SceneHitObject* const building : town->HitObject()) {
            const host::Node& node = building->GetNode();
            const bool isMeant = &node == gate.GetCurrentTargetObject();
            if (!isMeant && building->Hitbox().IsEnabled()) names += node.Name() + " ";
        }
        return names;
    }

    /// But for the clear edges of its picture.
    static bool IsHandWhole() {
        const auto* const guide = Service<host::Scenes>().FindComponent<TutorialHand>();
        const auto& hand = *host::RectTransform::Of(guide->GetNode().Find("Hand"));
        constexpr float edge = 0.15f;
        const Rect all = hand.GetRect();
        const Rect seen = OnScreen(hand, {all.At(Vector2(edge)), all.At(Vector2(1 - edge))});
        const Vector2 size = Service<host::Screen>().Size();
        return seen.min.x >= 0 && seen.min.y >= 0 && seen.max.x <= size.x && seen.max.y <= size.y;
    }

    /// Around the light on what is to be tapped.
    static bool VeilCovers(Vector2 screen) {
        const auto* const guide = Service<host::Scenes>().FindComponent<TutorialHand>();
        const host::Node* const light = guide ? guide->GetNode().Parent()->Find("Light") : nullptr;
        if (!light) return true;
        const auto edges = [&](const char* part) { return OnScreen(*light->Find(part)); };
        return edges("Left").min.x <= 0 && edges("Right").max.x >= screen.x &&
               edges("Below").min.y <= 0 && edges("Above").max.y >= screen.y;
    }

    /// Those that are no eggs.
    static std::size_t Creatures() {
        return Me()
            .Ruvos()
            .GetAllRuvo(
                [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateUnknown; })
            .size();
    }

    /// The first battle is cut off, and going on with it brings one more refusal.
    void PlayWithACutBattle(std::set<InnerGamePacketType>& left) {
        bool wasCut = false;
        newcomer.Play([&](int32_t step) {
            if (step != TutorialMgr::BattleStartTapBall || std::exchange(wasCut, true)) return;
            left.insert(InnerGamePacketType::kGameEnterDungeonRequest);
            game.LogInAgain();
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
    const auto watching = app.During(host::FramePhase::Drawing, [&] {
        const host::Node* const star = Service<host::Scenes>().FindPath(
            "BattleResultPopup/Content/PageHandle/ItemGroup/StarGroup/2/Image");
        if (star && !tutorial.IsPause()) starSizes.insert(star->transform.Scale().x);
    });
    std::vector<int32_t> steps;
    newcomer.Play([&](int32_t step) {
        steps.push_back(step);
        // A list that has only just come is locked with the next frame.
        app.Frame();
        EXPECT_EQ(Others() + OtherBuildings(), "") << "at " << step;
        if (step == TutorialMgr::BattleSelectIntro) {
            EXPECT_EQ(tutorial.GetCurrentTutorialData().id, 16)
                << "first the player hears that there is time for more balls";
        }
        // What it points at may be on its way.
        app.PlayFor(0.5);
        EXPECT_TRUE(!Newcomer::Hand() || IsHandWhole()) << "at " << step;
        if (!MainGameMgr::InstanceIfAny()) {
            constexpr Vector2 wide{1920, 800};
            Service<host::Screen>().Resize(wide);
            app.PlayFor(0.1);
            EXPECT_TRUE(VeilCovers(wide)) << "at " << step;
            Service<host::Screen>().Resize(narrowest);
        }
        Shoot("step" + std::to_string(step));
        if (step != TutorialMgr::BattleTapPause) return;
        finger.Tap(*gate.GetCurrentTargetObject());
        app.PlayFor(2);
        app.SetPaused(true);
        app.SetPaused(false);
        Shoot("paused");
        EXPECT_EQ(Service<host::Scenes>().FindComponents<BattleSettingPopup>().size(), 1u);
        EXPECT_FALSE(Newcomer::Hand()) << "the guide waits until it is closed";
    });
    std::vector<int32_t> all(39);
    std::iota(all.begin(), all.end(), 1);
    EXPECT_EQ(steps, all);
    EXPECT_THAT(starSizes, testing::ElementsAre(1)) << "the stars land before the guide speaks";
    EXPECT_EQ(Creatures(), before + 1);
    EXPECT_NE(Others(), "");
    EXPECT_NE(OtherBuildings(), "");
    app.PlayFor(2);
    Shoot("end");
    EXPECT_EQ(Current(), Def::DungeonSelectLayer);
    PlayUntil([&] { return game.OnServer().profile.tutorialStep == 40; });
}

TEST_F(FirstRun, LeadsBackToATownThatAScreenCovers) {
    AtHome::Enter([](practice::Account& account) { account.profile.tutorialStep = 28; });
    OpenScreen(Def::DungeonSelectLayer);
    app.PlayFor(1);
    ASSERT_EQ(Current(), Def::DungeonSelectLayer);
    Service<TutorialMgr>().NextStep();
    app.PlayFor(2);
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(FirstRun, TwoFingersThatAreLiftedTogetherGoOnByOneStep) {
    Enter();
    app.PlayFor(2);
    const auto& tutorial = Service<TutorialMgr>();
    const int32_t before = tutorial.GetCurrentStep();
    const Vector2 size = Service<host::Screen>().Size();
    for (const auto touch : {&host::Input::Press, &host::Input::Release}) {
        for (const int32_t number : {1, 2}) {
            (Service<host::Input>().*touch)(size * Vector2(0.3f * number, 0.5f), number);
        }
        app.PlayFor(0.1);
    }
    EXPECT_EQ(tutorial.GetCurrentStep(), before + 1);
}

TEST_F(FirstRun, NoSwipeCarriesTheTargetOff) {
    Enter();
    const Vector2 size = Service<host::Screen>().Size();
    newcomer.Play([&](int32_t step) {
        const host::Node* const target = gate.GetCurrentTargetObject();
        // The town may be turned, since an arrow shows the way back. Balls move by themselves.
        const bool isInBattle = MainGameMgr::InstanceIfAny();
        if (!host::RectTransform::Of(target) || isInBattle) return;
        app.PlayFor(2);
        const Vector2 place = host::Finger::MiddleOf(*target);
        const int32_t team = Me().Teams().LastSelectedTeam();
        for (const float height : {0.2f, 0.4f, 0.6f}) {
            for (const Vector2 way : {Vector2(0, 0.35f), Vector2(-0.45f, 0)}) {
                finger.Press(size * Vector2(0.7f, height));
                finger.MoveBy(size * way, 0.3);
                finger.Release();
            }
            Service<host::Input>().Move(size * Vector2(0.7f, height));
            Service<host::Input>().Turn({0, -3});
            app.PlayFor(0.3);
        }
        app.PlayFor(2);
        ASSERT_EQ(gate.GetCurrentTargetObject(), target) << "at " << step;
        EXPECT_EQ(host::Finger::MiddleOf(*target), place) << "at " << step;
        EXPECT_EQ(Me().Teams().LastSelectedTeam(), team) << "at " << step;
    });
}

TEST_F(FirstRun, TeachesAgainWhatTheServerHasRefused) {
    Enter();
    const auto before = Creatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> left{kGameEnterDungeonRequest, kGameFinishDungeonRequest,
                                       kPetHatch, kHatchBoost, kPetStatusUpdate};
    RefuseOnce(left);
    PlayWithACutBattle(left);
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(Creatures(), before + 1);
}

TEST_F(FirstRun, GoesOnWhenTheRefusalWasAboutSomethingElse) {
    Enter();
    const auto before = Creatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> left{kGameEnterDungeonRequest, kPetHatch, kHatchBoost,
                                       kPetStatusUpdate};
    RefuseOnce(left, Refused::SomethingElse);
    PlayWithACutBattle(left);
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(Creatures(), before + 1);
}

/// STEPS="5 12" cuts the line at these steps.
TEST_F(FirstRun, GoesOnAfterACut) {
    Enter();
    const auto before = Creatures();
    const char* const wanted = std::getenv("STEPS");
    std::istringstream steps(wanted ? wanted : "3 7 8 14 25 26 31 33 36 37 38");
    std::set<int32_t> left{std::istream_iterator<int32_t>(steps), {}};
    newcomer.Play([&](int32_t step) {
        if (left.erase(step) > 0) game.LogInAgain();
    });
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(Creatures(), before + 1) << "the first egg was forgotten";
}

}  // namespace
}  // namespace ruvo
