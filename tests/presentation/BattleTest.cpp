#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "host/motion/Physics.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {
namespace {

/// A fixture that shows battles in which both teams are controlled by the computer.
struct BattlePresentation : host::UiTest {
    BattlePresentation() {
        RegisterComponents();
        LoadStaticData();
    }
    /// Shows a new battle, which replaces the previous one.
    BattleShow& StartBattle(const BattleSetup& setup) {
        if (stage) RemoveBattle();
        stage = &host::CreateNode("Stage");
        page = &host::CreateNode<host::RectTransform>("Page", &canvas);
        auto& show = stage->Add<BattleShow>();
        show.StartBattle(setup, *page);
        return show;
    }
    /// Runs the battle faster than real time, until it is over or has reached the round limit.
    void PlayToEnd(const BattleShow& show) {
        const Battle& battle = show.GetGame().GetBattle();
        constexpr int32_t maxFrames = 72000;
        for (int32_t i = 0; i < maxFrames && !show.IsOver(); ++i) {
            // Some teams can protect themselves forever.
            if (battle.currentRound > BattleSample().maxRounds) break;
            app.AdvanceFrame(0.05);
        }
    }
    void RemoveBattle() {
        stage->DestroyImmediate();
        page->DestroyImmediate();
        app.AdvanceFrame();
    }
    /// Starts a battle between a team of one species and one of another, and waits for the
    /// overview, in which the player can select targets.
    const Battle& StartInputPhase(int32_t ownSpecies, int32_t rivalSpecies) {
        BattleSetup setup = MakeRandomBattle(7);
        for (NetBattleData& entry : setup.playerData) entry.enermy.id = ownSpecies;
        for (NetBattleData& entry : setup.enemyData) entry.enermy.id = rivalSpecies;
        const Battle& battle = StartBattle(setup).GetGame().GetBattle();
        constexpr double opening = 4;
        app.RunFor(opening);
        // During the input phase, panels cover the lower half of the screen.
        CameraMotionMgr::Instance().clear.min.y = 0;
        CameraMotionMgr::Instance().PlayGameNormalClip();
        app.RunFor(0.2);
        return battle;
    }

    host::Ref<host::Node> stage, page;
};

BattleOutcome PlayHeadlessBattle(const BattleSetup& setup) {
    BattleSample sample;
    sample.setup = setup;
    // Commands are entered with the same delay as in a shown battle.
    sample.startOffset = HeadlessServices().GetRandomCommandDelay();
    return PlayBattle(sample);
}

/// Returns the environment variable RUVO_BATTLES, or 3 if it isn't set.
int32_t GetBattleCount() {
    const char* const requestedCount = std::getenv("RUVO_BATTLES");
    return requestedCount ? std::atoi(requestedCount) : 3;
}

TEST_F(BattlePresentation, ShownBattleEndsLikeHeadlessBattle) {
    for (int32_t seed = 1; seed <= GetBattleCount(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        const BattleSetup setup = MakeRandomBattle(seed);
        const BattleOutcome headless = PlayHeadlessBattle(setup);
        const BattleShow& show = StartBattle(setup);
        PlayToEnd(show);
        const Battle& battle = show.GetGame().GetBattle();
        EXPECT_EQ(battle.Result(), headless.result);
        EXPECT_EQ(battle.random.GeneratedCount(), headless.randomNumberCount);
        EXPECT_EQ(show.IsOver(), headless.result != Battle::ResultState::NotYet)
            << "the result of a decided battle should be shown";
        EXPECT_EQ(show.GetBattlefield().DisplayPlaybackMgr().TimedOutStepCount(), 0);
        // A headless battle can't be played while another battle exists.
        RemoveBattle();
    }
}

TEST_F(BattlePresentation, AttacksAreLogged) {
    const BattleShow& show = StartBattle(MakeRandomBattle(1));
    std::vector<std::string> log;
    const auto subscription = show.GetBattlefield().DisplayPlaybackMgr().SetLogDetail.Subscribe(
        [&](const std::string& entry) { log.push_back(entry); });
    PlayToEnd(show);
    EXPECT_THAT(log, testing::Contains(testing::HasSubstr("from:Player")));
}

const host::Node& GetBodyNode(const ZeqCharacter& character) {
    return CameraMotionMgr::Instance().BodyRegistry()->GetBody(character)->GetNode();
}

Vector2 GetFaceOnScreen(const host::Node& body) {
    const Vector3 position = body.Find("LocatorHead")->transform.WorldPosition();
    return CameraMotionMgr::Instance().MainCam().WorldToScreen(position);
}

/// Returns the object that a tap at the given screen position hits, or null.
const host::Node* FindNodeAt(Vector2 screenPosition) {
    const host::Camera& camera = CameraMotionMgr::Instance().MainCam();
    std::array<host::RaycastHit, 8> hitBuffer;
    const auto hits =
        Service<host::Physics>().Raycast(camera.ScreenToRay(screenPosition), hitBuffer, 100);
    return hits.empty() ? nullptr : &hits[0].collider->GetNode();
}

TEST_F(BattlePresentation, EveryRivalCanBeTappedDuringInput) {
    // IDs of species
    constexpr int32_t largest = 5, secondLargest = 21, medium = 14, small = 4, smallest = 7;
    for (const auto& [own, rival] : {std::pair(largest, smallest), std::pair(secondLargest, small),
                                     std::pair(medium, medium)}) {
        const Battle& battle = StartInputPhase(own, rival);
        for (const ZeqCharacter* const character : battle.enemyTeam.AllCharacters()) {
            const host::Node& body = GetBodyNode(*character);
            EXPECT_EQ(FindNodeAt(GetFaceOnScreen(body)), &body)
                << character->ModelName() << " behind "
                << battle.selfTeam.AllCharacters()[0]->ModelName();
        }
    }
}

TEST_F(BattlePresentation, EndOfBattleHidesRoundBanner) {
    Battlefield& battlefield = StartBattle(MakeRandomBattle(7)).GetBattlefield();
    auto& banner =
        host::CreateFromTemplate<GameStartAnimation>("Prefab/HUD/GameStartAnimation", &canvas);
    const auto& group = *banner.GetNode().Get<host::CanvasGroup>();
    battlefield.SetBanner(&banner);
    battlefield.PlayBanner(BattleBanner::Start, [] {});
    constexpr double fadeIn = 0.3;
    app.RunFor(fadeIn / 2);
    EXPECT_GT(group.Alpha(), 0);

    battlefield.OnGameEnd();
    app.RunFor(fadeIn);
    EXPECT_EQ(group.Alpha(), 0);
}

}  // namespace
}  // namespace ruvo
