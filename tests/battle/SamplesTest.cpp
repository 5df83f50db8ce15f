#include <gtest/gtest.h>

#include "host/Application.h"
#include "host/device/Files.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {
namespace {

/// Runs each sample with immediate and with deferred callbacks. The "skills" sample uses every
/// skill that has an effect in automatic battles.
struct BattleSampleTest : testing::TestWithParam<std::tuple<const char*, CallbackTiming>> {};

TEST_P(BattleSampleTest, MatchesRecordedTrace) {
    const auto& [name, callbackTiming] = GetParam();
    const host::Application app;
    const std::string samplePath = std::string("tests/battle/") + name;
    const BattleSample sample = LoadBattleSample(samplePath + ".json");
    std::string trace;
    PlayBattle(sample, &trace, callbackTiming);
    const std::string expected = host::ReadFile(samplePath + ".trace").value_or("");
    EXPECT_FALSE(expected.empty());
    EXPECT_EQ(trace, expected)
        << "If you have changed the rules on purpose, update the trace from the project's root:\n"
        << "ninja -C build/debug battle_sim && build/debug/tools/battle_sim --trace " << samplePath
        << ".json 2>/dev/null >" << samplePath << ".trace";
}

INSTANTIATE_TEST_SUITE_P(All, BattleSampleTest,
                         testing::Combine(testing::Values("duel", "raid", "skills"),
                                          testing::Values(CallbackTiming::NextTick,
                                                          CallbackTiming::Immediate)));

}  // namespace
}  // namespace ruvo
