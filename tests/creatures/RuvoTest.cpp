#include <gmock/gmock.h>

#include "base/Json.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/Preferences.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using enum Def::RuvoAttributeType;

struct CreatureModel : testing::Test {
    CreatureModel() {
        Service<StaticDataContainer>().Load(ParseJson(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "baseAd": 50, "nature": 3}],
            "exp1": [0, 100, 200, 300],
            "gmSettings": [{"key": "TradePostingDuration", "value": 3600}]
        })",
                                                      "creatures"));
    }

    static std::shared_ptr<Ruvo> MakeRuvo(std::string uid, int32_t exp, int32_t lp = 3) {
        RuvoValues values;
        values.id = 1;
        values.exp = exp;
        values.skillIds = {7, 3, 5};
        values.attributeShifts = {1, 2, 3, 4, 5};
        values.lifePoint = lp;
        values.lastInteractTime = 1000;
        return std::make_shared<Ruvo>(std::move(uid), values);
    }

    host::Application app;
    TeamManager teams;
};

TEST_F(CreatureModel, AttributesDependOnLevelAndLifePoints) {
    const auto ruvo = MakeRuvo("a", 200);
    EXPECT_EQ(ruvo->Level(), 3);
    EXPECT_EQ(ruvo->Attack(), 9) << "3 * (2 + 100) / 100 + 5, rounded up";
    EXPECT_THAT(ruvo->SkillList(), ElementsAre(3, 5, 7));
    EXPECT_EQ(ruvo->GetUVvalue(AP), 4);
    EXPECT_EQ(ruvo->GetUVvalue(PR), 3);
    EXPECT_EQ(Def::FindHighestUV(*ruvo), MR);
    ruvo->ChangeLP(0);
    EXPECT_EQ(ruvo->HP() + ruvo->AbilityDefense(), 2);
    ruvo->ChangeLP(1);
    EXPECT_EQ(ruvo->Attack(), 9);

    EXPECT_FALSE(ruvo->LevelUp(-5));
    EXPECT_EQ(ruvo->Exp(), 0);
    EXPECT_EQ(ruvo->Level(), 3) << "levels never decrease";
    EXPECT_TRUE(ruvo->LevelUp(20'000'000));
    EXPECT_EQ(ruvo->Exp(), 10'000'000);
}

TEST_F(CreatureModel, MarketTimestampsDependOnStatus) {
    const auto ruvo = MakeRuvo("a", 0);
    EXPECT_EQ(ruvo->GetPostingTimeStamp(), DateTime());
    EXPECT_EQ(ruvo->GetPostingCooldownTimeStamp().ticks,
              DateTime::unixEpochTicks + 4600 * TimeSpan::ticksPerSecond);
    ruvo->SetStatus(RuvoStatus::kLocateAuctions);
    EXPECT_EQ(ruvo->GetPostingCooldownTimeStamp(), DateTime());
    EXPECT_THROW(ruvo->SetHatchTimeStamp(1LL << 60), std::out_of_range);
    RuvoValues values = ruvo->Values();
    const RuvoSnapshot snapshot("s", values);
    EXPECT_EQ(snapshot.Status(), RuvoStatus::kLocateUnknown);
    EXPECT_EQ(snapshot.LastInteractTimeStamp(), -1);
}

TEST_F(CreatureModel, UpdatesPreserveExistingObjects) {
    Service<host::Preferences>().SetString("RuvoHistory", "3:x:12");
    RuvoManager manager(teams);
    EXPECT_FALSE(manager.IsNew(12)) << "a damaged entry doesn't affect the others";
    EXPECT_TRUE(manager.IsNew(1));
    int32_t reportedCount = 0;
    const Subscription listener = manager.OnRuvoChanged.Subscribe(
        [&](const RuvoList& ruvos) { reportedCount += std::ssize(ruvos); });
    manager.updateRuvos({MakeRuvo("a", 0), MakeRuvo("b", 0)});
    const auto existingRuvo = manager.getRuvo("a");
    manager.updateRuvos({MakeRuvo("a", 300)});
    EXPECT_EQ(existingRuvo->Exp(), 300);
    EXPECT_EQ(manager.GetCount(), 2);
    EXPECT_EQ(reportedCount, 3);
    EXPECT_FALSE(manager.IsNew(1));
}

TEST_F(CreatureModel, UnknownSpeciesAreRejected) {
    const auto ruvo = MakeRuvo("a", 200);
    RuvoValues values = ruvo->Values();
    values.id = 99;
    EXPECT_THROW(Ruvo("b", values), std::out_of_range);
    EXPECT_THROW(ruvo->UpdateRuvo(values), std::out_of_range);
    EXPECT_EQ(ruvo->SpeciesId(), 1);
    EXPECT_EQ(Def::FindEggRate(std::array{1, 2, 3, 4, 5}, 99), 1);
}

TEST_F(CreatureModel, SpeciesIsNewOnlyOnceAcrossRestarts) {
    Service<host::Preferences>().SetString("RuvoHistory", "3:12");
    const auto egg = MakeRuvo("a", 0);
    egg->SetStatus(RuvoStatus::kLocateHatch);
    RuvoManager(teams).updateRuvos({egg});
    EXPECT_TRUE(RuvoManager(teams).IsNew(1)) << "the species of an egg is unknown";
    RuvoManager(teams).updateRuvos({MakeRuvo("a", 0)});
    EXPECT_FALSE(RuvoManager(teams).IsNew(1));
    EXPECT_EQ(Service<host::Preferences>().GetString("RuvoHistory"), "1:3:12");
}

TEST_F(CreatureModel, TeamMembersAreUnavailable) {
    RuvoManager manager(teams);
    manager.updateRuvos({MakeRuvo("a", 0), MakeRuvo("b", 0, 0), MakeRuvo("c", 0)});
    Team first(0);
    first.UpdateMember({"a", "", "b", "there is no fourth slot"});
    teams.SetTeam({first});
    EXPECT_EQ(teams.GetTeam(4)->TeamName(), "team 5");
    EXPECT_EQ(teams.GetTeam(5), nullptr);
    EXPECT_EQ(teams.GetTeam(0)->GetMembersCount(), 2);
    EXPECT_FALSE(manager.isEnable("a"));
    EXPECT_TRUE(manager.isEnable("c"));

    int32_t changes = 0;
    const Subscription listener = teams.OnTeamsChanged.Subscribe([&](const Team&) { ++changes; });
    teams.UpdateTeamMember(7, 0, "c");
    EXPECT_EQ(changes, 0);
    teams.UpdateTeamMember(0, 1, "gone");
    EXPECT_EQ(changes, 1);

    const RuvoList members = Def::ToRuvos(manager, teams.GetTeam(0)->GetMembers());
    EXPECT_EQ(members[1], nullptr);
    EXPECT_THAT(Def::GetZeroLpRuvos(members), ElementsAre(manager.getRuvo("b")));
    EXPECT_EQ(Def::GetBattleValue(members),
              Def::GetBattleValue(*members[0]) + Def::GetBattleValue(*members[2]));
    EXPECT_FALSE(Def::IsAllTeamHaveKidnap(manager, teams));
    members[2]->SetStatus(RuvoStatus::kKidnapped);
    EXPECT_TRUE(Def::IsAllTeamHaveKidnap(manager, teams));
}

TEST_F(CreatureModel, MultipliedStatsAreRoundedUp) {
    const auto getMultipliedHp = [](float multiplier) {
        Character creature;
        creature.hp = 100;
        MultiplyStats(creature, {multiplier, 1, 1, 1, 1});
        return creature.hp;
    };
    EXPECT_EQ(getMultipliedHp(1 + 0.1f), 110);
    EXPECT_EQ(getMultipliedHp(1 + 0.2f), 121);
    const Character creature = Def::RuvoToCharacter(*MakeRuvo("a", 200), {1, 2, 1, 1, 1});
    EXPECT_EQ(creature.attack, 18);
    EXPECT_EQ(creature.nature, Def::Nature::Ground);
}

}  // namespace
}  // namespace ruvo
