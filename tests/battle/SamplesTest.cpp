#include <gtest/gtest.h>

#include "host/Application.h"
#include "host/device/Files.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {
namespace {

/// Runs each sample with immediate and with deferred callbacks. The "skills" sample uses every
/// skill that has an effect in automatic battles.
struct Samples : testing::TestWithParam<std::tuple<const char*, CallbackTiming>> {};

TEST_P(Samples, MatchTheirRecordedTrace) {
    const auto& [name, answers] = GetParam();
    const host::Application app;
    const std::string file = std::string("tests/battle/") + name;
    const BattleSample sample = LoadBattleSample(file + ".json");
    std::string trace;
    PlayBattle(sample, &trace, answers);
    const std::string expected = host::ReadFile(file + ".trace").value_or("");
    EXPECT_FALSE(expected.empty());
    EXPECT_EQ(trace, expected)
        << "If you have changed the rules on purpose, update the trace from the project's root:\n"
        << "ninja -C build/debug battle_sim && build/debug/tools/battle_sim --trace " << file
        << ".json 2>/dev/null >" << file << ".trace";
}

INSTANTIATE_TEST_SUITE_P(All, Samples,
                         testing::Combine(testing::Values("duel", "raid", "skills"),
                                          testing::Values(CallbackTiming::OnNextTick,
                                                          CallbackTiming::Immediate)));

}  // namespace
}  // namespace ruvo
