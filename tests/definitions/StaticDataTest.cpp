#include <gtest/gtest.h>

#include "definitions/StaticDataContainer.h"
#include "host/Application.h"

namespace ruvo {
namespace {

TEST(StaticData, AttributesFollowFromLevelAndShift) {
    StaticDataContainer data;
    data.Load(ParseJson(R"({
        "exp1": [0, 10, 20, 30, 40, 50, 60, 70, 80, 90],
        "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 37, "baseAd": 50, "rankAp": 4, "rankPr": 3}]
    })", "test"));
    const RuvoData& species = data.GetRuvoData()[1];

    EXPECT_EQ(species.GetHP(20, 31), 22);
    EXPECT_EQ(species.GetAD(90, 20), 17);
}

}  // namespace
}  // namespace ruvo
