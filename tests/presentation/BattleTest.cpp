#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "creatures/model/Team.h"
#include "host/device/Screen.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {
namespace {

struct ShownBattle : host::Interface {
    ShownBattle() {
        RegisterComponents();
        LoadGameData();
    }

    /// Plays a battle as fast as it goes, and gives the trace of what was shown.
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
            // Some teams can protect themselves for ever.
            if (battle.currentRound > BattleSample().maxRounds) break;
            app.Frame(0.05);
        }
        isOver = show.IsOver();
        EXPECT_EQ(show.Field().DisplayPlaybackMgr().StuckSteps(), 0) << "seed " << seed;
        result = battle.Result();
        draws = battle.random.DrawCount();
        stage.DestroyImmediate();
        page.DestroyImmediate();
        app.Frame();
        return trace;
    }

    Battle::ResultState result{};
    int32_t draws = 0;
    bool isOver = false;
};

TEST_F(ShownBattle, EndsAsTheRulesSayByItself) {
    const char* const count = std::getenv("RUVO_BATTLES");
    const int32_t last = count ? std::atoi(count) : 3;
    for (int32_t seed = 1; seed <= last; ++seed) {
        const std::string trace = Play(seed);
        EXPECT_THAT(trace, testing::HasSubstr("from:Player"));
        BattleSample sample;
        sample.setup = RandomBattle(seed);
        sample.startOffset = HeadlessOutside().DrawStartOffset();
        const BattleOutcome expected = PlayBattle(sample);
        EXPECT_EQ(isOver, !expected.report.empty()) << "seed " << seed;
        if (!isOver) continue;
        EXPECT_EQ(result, expected.result) << "seed " << seed;
        EXPECT_EQ(draws, expected.draws) << "seed " << seed;
    }
}

TEST_F(ShownBattle, FightersAreSeenWholeInEveryWindow) {
    auto& show = host::CreateNode("Stage").Add<BattleShow>();
    show.Begin(RandomBattle(7), canvas);
    app.PlayFor(4);
    auto& cameras = CameraMotionMgr::Instance();
    const auto check = [&](float lowest) {
        for (const auto* team : show.Game().GetBattle().Teams()) {
            for (const ZeqCharacter* character : team->GetNotDeadCharacters()) {
                const host::Node& body = cameras.Bodies()->GetBody(*character)->GetNode();
                // It may be away on an attack.
                const Vector3 home = body.Parent()->transform.WorldPosition();
                const Vector3 seen = cameras.MainCam().ToViewport(home + Vector3(0, 0.6f, 0));
                EXPECT_TRUE(seen.x > 0.07f && seen.x < 0.93f && seen.y > lowest && seen.y < 0.85f)
                    << character->Src() << " at " << seen.x << ", " << seen.y << " in a window "
                    << Service<host::Screen>().Width() << " wide";
            }
        }
    };
    for (const Vector2 window : {Vector2(540, 960), Vector2(420, 980), Vector2(720, 960)}) {
        Service<host::Screen>().Resize(window);
        cameras.covered = 0.5f;
        cameras.PlayGameNormalClip();
        app.Frame();
        app.Frame();
        check(cameras.covered);
        cameras.covered = 0;
        for (int32_t round = 0; round < 12; ++round) {
            cameras.PlayAttackClip(1 + round % 6);
            // On its way and once it is there.
            for (const double seconds : {0.3, 0.5}) {
                app.PlayFor(seconds);
                check(0.1f);
            }
        }
    }
}

}  // namespace
}  // namespace ruvo
