#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "bench/battle/BattleSample.h"
#include "host/Application.h"

namespace ruvo {
namespace {

std::string ReadFile(const std::string& name) {
    std::ifstream stream(name, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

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
    const std::string expected = ReadFile(file + ".trace");
    ASSERT_FALSE(expected.empty());
    EXPECT_EQ(trace, expected);
}

INSTANTIATE_TEST_SUITE_P(All, Samples,
                         testing::Combine(testing::Values("duel", "raid", "skills"),
                                          testing::Values(Answers::OnNextTick,
                                                          Answers::InsideTheCall)));

}  // namespace
}  // namespace ruvo
