#include <gtest/gtest.h>

#include "host/Application.h"
#include "host/device/Files.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {
namespace {

/// Each sample, with partners that answer later and with partners that answer inside the call. The
/// last one fires every skill that does something on auto.
struct Samples : testing::TestWithParam<std::tuple<const char*, Answers>> {};

TEST_P(Samples, GoAsTheirTraceSays) {
    const auto& [name, answers] = GetParam();
    const host::Application app;
    const std::string file = std::string("tests/battle/") + name;
    const BattleSample sample = LoadBattleSample(file + ".json");
    std::string trace;
    PlayBattle(sample, &trace, answers);
    const std::string expected = host::ReadFile(file + ".trace").value_or("");
    EXPECT_FALSE(expected.empty());
    EXPECT_EQ(trace, expected)
        << "Whoever means to change the rules writes it anew, in the project's folder:\n"
        << "ninja -C build/debug battle_sim && build/debug/tools/battle_sim --trace " << file
        << ".json 2>/dev/null >" << file << ".trace";
}

INSTANTIATE_TEST_SUITE_P(All, Samples,
                         testing::Combine(testing::Values("duel", "raid", "skills"),
                                          testing::Values(Answers::OnNextTick,
                                                          Answers::InsideTheCall)));

}  // namespace
}  // namespace ruvo
