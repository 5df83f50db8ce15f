#include <gmock/gmock.h>

#include "bench/battle/BattleSample.h"
#include "tests/gallery/BattleShow.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"
#include "ui/Components.h"

namespace ruvo {
namespace {

struct ShownBattle : host::Interface {
    ShownBattle() {
        RegisterUiComponents();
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
        constexpr int32_t longest = 20 * 60 * 20;
        for (int32_t i = 0; i < longest && !show.IsOver(); ++i) app.Frame(0.05);
        EXPECT_TRUE(show.IsOver()) << "seed " << seed;
        EXPECT_EQ(show.Field().DisplayPlaybackMgr().StuckSteps(), 0) << "seed " << seed;
        result = show.Game().GetBattle().Result();
        draws = show.Game().GetBattle().random.DrawCount();
        stage.DestroyImmediate();
        page.DestroyImmediate();
        app.Frame();
        return trace;
    }

    Battle::ResultState result{};
    int32_t draws = 0;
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
        EXPECT_EQ(result, expected.result) << "seed " << seed;
        EXPECT_EQ(draws, expected.draws) << "seed " << seed;
    }
}

}  // namespace
}  // namespace ruvo
