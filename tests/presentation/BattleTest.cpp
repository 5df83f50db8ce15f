#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/Framing.h"
#include "creatures/model/Team.h"
#include "host/device/Screen.h"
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

    /// Plays a battle faster than real time, and returns a log of everything that was shown.
    std::string Play(int32_t seed) {
        host::Node& stage = host::CreateNode("Stage");
        auto& show = stage.Add<BattleShow>();
        std::string trace;
        const auto subscription = show.GetBattlefield().DisplayPlaybackMgr().SetLogDetail.Subscribe(
            [&](const std::string& line) { trace += line + "\n"; });
        host::Node& page = host::CreateNode<host::RectTransform>("Page", &canvas);
        show.StartBattle(MakeRandomBattle(seed), page);
        constexpr int32_t maxFrames = 60 * 60 * 20;
        const Battle& battle = show.GetGame().GetBattle();
        for (int32_t i = 0; i < maxFrames && !show.IsOver(); ++i) {
            // Some teams can protect themselves forever.
            if (battle.currentRound > BattleSample().maxRounds) break;
            app.AdvanceFrame(0.05);
        }
        hasEnded = show.IsOver();
        EXPECT_EQ(show.GetBattlefield().DisplayPlaybackMgr().TimedOutStepCount(), 0)
            << "seed " << seed;
        result = battle.Result();
        randomNumberCount = battle.random.GeneratedCount();
        stage.DestroyImmediate();
        page.DestroyImmediate();
        app.AdvanceFrame();
        return trace;
    }

    Battle::ResultState result{};
    int32_t randomNumberCount = 0;
    bool hasEnded = false;
};

TEST_F(BattlePresentation, ResultMatchesTheHeadlessBattle) {
    const char* const count = std::getenv("RUVO_BATTLES");
    const int32_t last = count ? std::atoi(count) : 3;
    for (int32_t seed = 1; seed <= last; ++seed) {
        const std::string trace = Play(seed);
        EXPECT_THAT(trace, testing::HasSubstr("from:Player"));
        BattleSample sample;
        sample.setup = MakeRandomBattle(seed);
        sample.startOffset = HeadlessServices().GetRandomCommandDelay();
        const BattleOutcome expected = PlayBattle(sample);
        EXPECT_EQ(hasEnded, !expected.report.empty()) << "seed " << seed;
        if (!hasEnded) continue;
        EXPECT_EQ(result, expected.result) << "seed " << seed;
        EXPECT_EQ(randomNumberCount, expected.randomNumberCount) << "seed " << seed;
    }
}

constexpr std::array windowSizes = {Vector2(540, 960), Vector2(420, 980), Vector2(720, 960)};

TEST_F(BattlePresentation, FightersFitIntoEveryWindow) {
    auto& show = host::CreateNode("Stage").Add<BattleShow>();
    show.StartBattle(MakeRandomBattle(7), canvas);
    app.RunFor(4);
    auto& cameras = CameraMotionMgr::Instance();
    cameras.clear.min.y = 0;
    for (const Vector2 window : windowSizes) {
        Service<host::Screen>().Resize(window);
        cameras.PlayGameNormalClip();
        app.AdvanceFrame();
        app.AdvanceFrame();
        for (const auto* team : show.GetGame().GetBattle().Teams()) {
            for (const ZeqCharacter* character : team->GetNotDeadCharacters()) {
                const ObjectBounds bounds = GetBounds(*cameras.BodyRegistry()->GetBody(*character));
                const Vector3 viewportPosition = cameras.MainCam().WorldToViewport(bounds.center);
                const Vector2 halfSize = bounds.halfSize * Vector2(window.y / window.x, 1) /
                                         cameras.MainCam().VisibleHeightAt(viewportPosition.z);
                const Vector2 lowerLeft = Vector2(viewportPosition) - halfSize,
                              upperRight = Vector2(viewportPosition) + halfSize;
                EXPECT_TRUE(lowerLeft.x > 0 && upperRight.x < 1 && lowerLeft.y > 0.49f &&
                            upperRight.y < 0.85f)
                    << character->ModelName() << " at " << viewportPosition.x << ", "
                    << viewportPosition.y << " in a window " << window.x << " wide";
            }
        }
    }
}

/// Checks that tapping a rival's face always hits that rival, whatever is in front of it.
TEST_F(BattlePresentation, EveryRivalCanBeTappedDuringInput) {
    // The smallest creatures are behind the largest.
    constexpr int32_t pebblit = 7, willowump = 5, thistlepip = 4, mammount = 21, hearthur = 14;
    for (const auto& [own, rival] : {std::pair(willowump, pebblit), std::pair(mammount, thistlepip),
                                     std::pair(hearthur, hearthur)}) {
        host::Node& stage = host::CreateNode("Stage");
        auto& show = stage.Add<BattleShow>();
        BattleSetup setup = MakeRandomBattle(7);
        const auto setSpecies = [](std::vector<NetBattleData>& team, int32_t species) {
            for (NetBattleData& entry : team) entry.enermy.id = species;
        };
        setSpecies(setup.playerData, own);
        setSpecies(setup.enemyData, rival);
        host::Node& page = host::CreateNode<host::RectTransform>("Page", &canvas);
        show.StartBattle(setup, page);
        app.RunFor(4);
        auto& cameras = CameraMotionMgr::Instance();
        cameras.clear.min.y = 0;
        cameras.PlayGameNormalClip();
        app.RunFor(0.2);
        for (const ZeqCharacter* character : show.GetGame().GetBattle().enemyTeam.AllCharacters()) {
            const host::Node& body = cameras.BodyRegistry()->GetBody(*character)->GetNode();
            const Vector2 facePosition(cameras.MainCam().WorldToScreen(
                body.Find("LocatorHead")->transform.WorldPosition()));
            std::array<host::RaycastHit, 8> hitBuffer;
            const auto hits = Service<host::Physics>().Raycast(
                cameras.MainCam().ScreenToRay(facePosition), hitBuffer, 100);
            EXPECT_TRUE(!hits.empty() && &hits[0].collider->GetNode() == &body)
                << character->ModelName() << " behind " << own;
        }
        stage.DestroyImmediate();
        page.DestroyImmediate();
    }
}

}  // namespace
}  // namespace ruvo
