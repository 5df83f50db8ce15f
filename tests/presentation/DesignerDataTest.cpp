#include <gtest/gtest.h>

#include "base/Json.h"
// The game includes neither of these headers, so they are compiled only here.
#include "battle/presentation/waiting/DesignerData.h"
#include "battle/presentation/waiting/SkillDummyData.h"

namespace ruvo {
namespace {

TEST(DesignerData, SkillDummyDataMapsEventsToObjects) {
    constexpr std::string_view stored = R"({"objectList": [
        {"eventKey": "charge", "objectPair": {"objectId": 8}},
        {"eventKey": "hit", "objectPair": {"objectId": 2}}]})";
    const auto skill = ParseJsonAs<SkillDummyData>(stored, "test");
    EXPECT_EQ(skill.GetObjectPair("hit").objectId, 2);
    constexpr int32_t noObject = 0;
    EXPECT_EQ(skill.GetObjectPair("miss").objectId, noObject);
}

}  // namespace
}  // namespace ruvo
