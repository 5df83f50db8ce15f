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

struct BattlePresentation : host::Interface {
    BattlePresentation() {
        RegisterComponents();
        LoadGameData();
    }

    /// Plays a battle faster than real time, and returns a log of everything that was shown.
    std::string Play(int32_t seed) {
        host::Node& stage = host::CreateNode("Stage");
        auto& show = stage.Add<BattleShow>();
        std::string trace;
        const auto lines = show.Field().DisplayPlaybackMgr().SetLogDetail.Subscribe(
            [&](const std::string& line) { trace += line + "\n"; });
        host::Node& page = host::CreateNode<host::RectTransform>("Page", &canvas);
        show.Begin(RandomBattle(seed), page);
        constexpr int32_t longest = 60 * 60 * 20;
        const Battle& battle = show.Game().GetBattle();
        for (int32_t i = 0; i < longest && !show.IsOver(); ++i) {
            // Some teams can protect themselves forever.
            if (battle.currentRound > BattleSample().maxRounds) break;
            app.AdvanceFrame(0.05);
        }
        isOver = show.IsOver();
        EXPECT_EQ(show.Field().DisplayPlaybackMgr().TimedOutStepCount(), 0) << "seed " << seed;
        result = battle.Result();
        draws = battle.random.GeneratedCount();
        stage.DestroyImmediate();
        page.DestroyImmediate();
        app.AdvanceFrame();
        return trace;
    }

    Battle::ResultState result{};
    int32_t draws = 0;
    bool isOver = false;
};

TEST_F(BattlePresentation, ResultMatchesTheHeadlessBattle) {
    const char* const count = std::getenv("RUVO_BATTLES");
    const int32_t last = count ? std::atoi(count) : 3;
    for (int32_t seed = 1; seed <= last; ++seed) {
        const std::string trace = Play(seed);
        EXPECT_THAT(trace, testing::HasSubstr("from:Player"));
        BattleSample sample;
        sample.setup = RandomBattle(seed);
        sample.startOffset = HeadlessServices().RandomStartOffset();
        const BattleOutcome expected = PlayBattle(sample);
        EXPECT_EQ(isOver, !expected.report.empty()) << "seed " << seed;
        if (!isOver) continue;
        EXPECT_EQ(result, expected.result) << "seed " << seed;
        EXPECT_EQ(draws, expected.generatedCount) << "seed " << seed;
    }
}

constexpr std::array windows = {Vector2(540, 960), Vector2(420, 980), Vector2(720, 960)};

TEST_F(BattlePresentation, FightersFitIntoEveryWindow) {
    auto& show = host::CreateNode("Stage").Add<BattleShow>();
    show.Begin(RandomBattle(7), canvas);
    app.RunFor(4);
    auto& cameras = CameraMotionMgr::Instance();
    cameras.clear.min.y = 0;
    for (const Vector2 window : windows) {
        Service<host::Screen>().Resize(window);
        cameras.PlayGameNormalClip();
        app.AdvanceFrame();
        app.AdvanceFrame();
        for (const auto* team : show.Game().GetBattle().Teams()) {
            for (const ZeqCharacter* character : team->GetNotDeadCharacters()) {
                const ObjectBounds extent = GetBounds(*cameras.Bodies()->GetBody(*character));
                const Vector3 seen = cameras.MainCam().ToViewport(extent.center);
                const Vector2 half = extent.halfSize * Vector2(window.y / window.x, 1) /
                                     cameras.MainCam().HeightAt(seen.z);
                const Vector2 low = Vector2(seen) - half, high = Vector2(seen) + half;
                EXPECT_TRUE(low.x > 0 && high.x < 1 && low.y > 0.49f && high.y < 0.85f)
                    << character->Src() << " at " << seen.x << ", " << seen.y << " in a window "
                    << window.x << " wide";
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
        BattleSetup setup = RandomBattle(7);
        const auto be = [](std::vector<NetBattleData>& team, int32_t species) {
            for (NetBattleData& entry : team) entry.enermy.id = species;
        };
        be(setup.playerData, own);
        be(setup.enemyData, rival);
        host::Node& page = host::CreateNode<host::RectTransform>("Page", &canvas);
        show.Begin(setup, page);
        app.RunFor(4);
        auto& cameras = CameraMotionMgr::Instance();
        cameras.clear.min.y = 0;
        cameras.PlayGameNormalClip();
        app.RunFor(0.2);
        for (const ZeqCharacter* one : show.Game().GetBattle().enemyTeam.AllCharacters()) {
            const host::Node& body = cameras.Bodies()->GetBody(*one)->GetNode();
            const Vector2 face(
                cameras.MainCam().ToScreen(body.Find("LocatorHead")->transform.WorldPosition()));
            std::array<host::RaycastHit, 8> room;
            const auto hits =
                Service<host::Physics>().Raycast(cameras.MainCam().RayThrough(face), room, 100);
            EXPECT_TRUE(!hits.empty() && &hits[0].collider->GetNode() == &body)
                << one->Src() << " behind " << own;
        }
        stage.DestroyImmediate();
        page.DestroyImmediate();
    }
}

}  // namespace
}  // namespace ruvo
