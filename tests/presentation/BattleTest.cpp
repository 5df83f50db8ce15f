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

struct BattlePresentation : host::UiTest {
    BattlePresentation() {
        RegisterComponents();
        LoadGameData();
    }
    BattleShow& StartBattle(const BattleSetup& setup) {
        stage = &host::CreateNode("Stage");
        page = &host::CreateNode<host::RectTransform>("Page", &canvas);
        auto& show = stage->Add<BattleShow>();
        show.StartBattle(setup, *page);
        return show;
    }
    void RemoveBattle() const {
        stage->DestroyImmediate();
        page->DestroyImmediate();
    }

    struct ShownBattle {
        bool hasEnded = false;
        Battle::ResultState result{};
        int32_t randomNumberCount = 0;
        int32_t timedOutStepCount = 0;
        /// A log of everything that was shown.
        std::string log;
    };
    /// Plays a battle faster than real time.
    ShownBattle Play(const BattleSetup& setup) {
        ShownBattle shown;
        const BattleShow& show = StartBattle(setup);
        const Battle& battle = show.GetGame().GetBattle();
        auto& playback = show.GetBattlefield().DisplayPlaybackMgr();
        const auto subscription = playback.SetLogDetail.Subscribe(
            [&](const std::string& line) { shown.log += line + "\n"; });
        constexpr int32_t maxFrames = 60 * 60 * 20;
        for (int32_t i = 0; i < maxFrames && !show.IsOver(); ++i) {
            // Some teams can protect themselves forever.
            if (battle.currentRound > BattleSample().maxRounds) break;
            app.AdvanceFrame(0.05);
        }
        shown.hasEnded = show.IsOver();
        shown.result = battle.Result();
        shown.randomNumberCount = battle.random.GeneratedCount();
        shown.timedOutStepCount = playback.TimedOutStepCount();
        RemoveBattle();
        app.AdvanceFrame();
        return shown;
    }

    host::Ref<host::Node> stage, page;
};

/// Returns the environment variable RUVO_BATTLES, or 3 if it isn't set.
int32_t GetBattleCount() {
    const char* const requestedCount = std::getenv("RUVO_BATTLES");
    return requestedCount ? std::atoi(requestedCount) : 3;
}

TEST_F(BattlePresentation, ResultMatchesTheHeadlessBattle) {
    for (int32_t seed = 1; seed <= GetBattleCount(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        BattleSample sample;
        sample.setup = MakeRandomBattle(seed);
        const ShownBattle shown = Play(sample.setup);
        EXPECT_THAT(shown.log, testing::HasSubstr("from:Player"));
        EXPECT_EQ(shown.timedOutStepCount, 0);

        sample.startOffset = HeadlessServices().GetRandomCommandDelay();
        const BattleOutcome expected = PlayBattle(sample);
        const bool shouldEnd = !expected.report.empty();
        EXPECT_EQ(shown.hasEnded, shouldEnd);
        if (shouldEnd) {
            EXPECT_EQ(shown.result, expected.result);
            EXPECT_EQ(shown.randomNumberCount, expected.randomNumberCount);
        }
    }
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
    // In the first two battles, the smallest creatures are behind the largest.
    constexpr int32_t pebblit = 7, willowump = 5, thistlepip = 4, mammount = 21, hearthur = 14;
    for (const auto& [own, rival] : {std::pair(willowump, pebblit), std::pair(mammount, thistlepip),
                                     std::pair(hearthur, hearthur)}) {
        BattleSetup setup = MakeRandomBattle(7);
        for (NetBattleData& entry : setup.playerData) entry.enermy.id = own;
        for (NetBattleData& entry : setup.enemyData) entry.enermy.id = rival;
        const Battle& battle = StartBattle(setup).GetGame().GetBattle();
        app.RunFor(4);
        auto& cameras = CameraMotionMgr::Instance();
        cameras.clear.min.y = 0;
        cameras.PlayGameNormalClip();
        app.RunFor(0.2);

        for (const ZeqCharacter* const character : battle.enemyTeam.AllCharacters()) {
            const host::Node& body = cameras.BodyRegistry()->GetBody(*character)->GetNode();
            const host::Node& face = *body.Find("LocatorHead");
            const Vector2 tap(cameras.MainCam().WorldToScreen(face.transform.WorldPosition()));
            EXPECT_EQ(FindNodeAt(tap), &body) << character->ModelName() << " behind "
                                              << battle.selfTeam.AllCharacters()[0]->ModelName();
        }
        RemoveBattle();
    }
}

TEST_F(BattlePresentation, EndOfBattleHidesRoundBanner) {
    Battlefield& battlefield = StartBattle(MakeRandomBattle(7)).GetBattlefield();
    auto& banner =
        host::CreateFromTemplate<GameStartAnimation>("Prefab/HUD/GameStartAnimation", &canvas);
    battlefield.SetBanner(&banner);

    battlefield.PlayBanner(BattleBanner::Start, [] {});
    constexpr double halfOfFadeIn = 0.15;
    app.RunFor(halfOfFadeIn);
    battlefield.OnGameEnd();
    app.RunFor(halfOfFadeIn + 0.1);

    EXPECT_EQ(banner.GetNode().Get<host::CanvasGroup>()->Alpha(), 0);
}

}  // namespace
}  // namespace ruvo
