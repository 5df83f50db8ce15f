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
    static constexpr int32_t expForLevel3 = 200, lastInteractTime = 1000;
    static constexpr RuvoShiftValue shifts = {
        .fvHP = 1, .fvAttack = 2, .fvDefense = 3, .fvAbilityAttack = 4, .fvAbilityDefense = 5};

    CreatureModel() {
        const std::string_view tables = R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "baseAd": 50, "nature": 3}],
            "exp1": [0, 100, 200, 300],
            "gmSettings": [{"key": "TradePostingDuration", "value": 3600}]
        })";
        Service<StaticDataContainer>().Load(ParseJson(tables, "creatures"));
    }

    static std::shared_ptr<Ruvo> MakeRuvo(std::string uid, int32_t exp = 0) {
        RuvoValues values;
        values.id = 1;
        values.exp = exp;
        values.attributeShifts = shifts;
        values.lifePoint = 3;
        values.lastInteractTime = lastInteractTime;
        return std::make_shared<Ruvo>(std::move(uid), values);
    }

    host::Application app;
    TeamManager teams;
};

TEST_F(CreatureModel, AttributesDependOnLevelAndLifePoints) {
    const auto ruvo = MakeRuvo("a", expForLevel3);
    EXPECT_EQ(ruvo->Level(), 3);
    EXPECT_EQ(ruvo->Attack(), 9) << "level 3 * (shift 2 + 2 * 50) / 100 + 5 = 8.06, rounded up";

    ruvo->ChangeLP(0);
    EXPECT_EQ(ruvo->HP(), 1);
    EXPECT_EQ(ruvo->AbilityDefense(), 1);
    ruvo->ChangeLP(1);
    EXPECT_EQ(ruvo->Attack(), 9);
}

TEST_F(CreatureModel, ShiftsAreFoundByAttribute) {
    const auto ruvo = MakeRuvo("a");
    EXPECT_EQ(ruvo->GetUVvalue(AP), shifts.fvAbilityAttack);
    EXPECT_EQ(ruvo->GetUVvalue(PR), shifts.fvDefense);
    EXPECT_EQ(Def::FindHighestUV(*ruvo), MR);
}

TEST_F(CreatureModel, SkillsAreSorted) {
    RuvoValues values;
    values.id = 1;
    values.skillIds = {7, 3, 5};
    EXPECT_THAT(Ruvo("a", values).SkillList(), ElementsAre(3, 5, 7));
}

TEST_F(CreatureModel, ExperienceIsClamped) {
    constexpr int32_t maxExp = 10'000'000;
    const auto ruvo = MakeRuvo("a", expForLevel3);
    EXPECT_FALSE(ruvo->LevelUp(-5));
    EXPECT_EQ(ruvo->Exp(), 0);
    EXPECT_EQ(ruvo->Level(), 3) << "levels never decrease";
    EXPECT_TRUE(ruvo->LevelUp(2 * maxExp));
    EXPECT_EQ(ruvo->Exp(), maxExp);
}

TEST_F(CreatureModel, MarketTimestampsDependOnStatus) {
    constexpr DateTime none;
    const auto ruvo = MakeRuvo("a");
    EXPECT_EQ(ruvo->GetPostingTimeStamp(), none);
    constexpr int64_t postingDuration = 3600, cooldownEnd = lastInteractTime + postingDuration;
    EXPECT_EQ(ruvo->GetPostingCooldownTimeStamp().ticks,
              DateTime::unixEpochTicks + cooldownEnd * TimeSpan::ticksPerSecond);

    ruvo->SetStatus(RuvoStatus::kLocateAuctions);
    EXPECT_EQ(ruvo->GetPostingCooldownTimeStamp(), none);
}

TEST_F(CreatureModel, SnapshotHasNoStatusAndTimes) {
    const auto ruvo = MakeRuvo("a");
    ruvo->SetStatus(RuvoStatus::kLocateAuctions);
    const RuvoSnapshot snapshot("s", ruvo->Values());
    EXPECT_EQ(snapshot.Status(), RuvoStatus::kLocateUnknown);
    EXPECT_EQ(snapshot.LastInteractTimeStamp(), -1);
}

TEST_F(CreatureModel, DamagedHistoryEntryDoesNotAffectOthers) {
    Service<host::Preferences>().SetString("RuvoHistory", "3:x:12");
    const RuvoManager manager(teams);
    EXPECT_FALSE(manager.IsNew(12));
    EXPECT_TRUE(manager.IsNew(1));
}

TEST_F(CreatureModel, UpdatesPreserveExistingObjects) {
    RuvoManager manager(teams);
    int32_t reportedCount = 0;
    const Subscription listener = manager.OnRuvoChanged.Subscribe(
        [&](const RuvoList& ruvos) { reportedCount += std::ssize(ruvos); });
    manager.updateRuvos({MakeRuvo("a"), MakeRuvo("b")});
    const auto existingRuvo = manager.getRuvo("a");
    manager.updateRuvos({MakeRuvo("a", expForLevel3)});
    EXPECT_EQ(existingRuvo->Exp(), expForLevel3);
    EXPECT_EQ(manager.GetCount(), 2);
    EXPECT_EQ(reportedCount, 3) << "two new creatures and an updated one";
}

TEST_F(CreatureModel, InvalidValuesAreRejected) {
    const auto ruvo = MakeRuvo("a");
    RuvoValues values = ruvo->Values();
    constexpr int32_t unknownSpecies = 99;
    values.id = unknownSpecies;
    EXPECT_THROW(Ruvo("b", values), std::out_of_range);
    EXPECT_THROW(ruvo->UpdateRuvo(values), std::out_of_range);
    EXPECT_EQ(ruvo->SpeciesId(), 1);
    EXPECT_EQ(Def::FindEggRate(std::array{1, 2, 3, 4, 5}, unknownSpecies), 1) << "the lowest grade";

    constexpr int64_t tooLate = 1LL << 60;
    EXPECT_THROW(ruvo->SetHatchTimeStamp(tooLate), std::out_of_range);
}

TEST_F(CreatureModel, SpeciesIsNewOnlyOnceAcrossRestarts) {
    Service<host::Preferences>().SetString("RuvoHistory", "3:12");
    const auto egg = MakeRuvo("a");
    egg->SetStatus(RuvoStatus::kLocateHatch);
    RuvoManager(teams).updateRuvos({egg});
    EXPECT_TRUE(RuvoManager(teams).IsNew(1)) << "the species of an egg is unknown";

    RuvoManager manager(teams);
    manager.updateRuvos({MakeRuvo("a")});
    EXPECT_FALSE(manager.IsNew(1));
    EXPECT_FALSE(RuvoManager(teams).IsNew(1));
    EXPECT_EQ(Service<host::Preferences>().GetString("RuvoHistory"), "1:3:12");
}

TEST_F(CreatureModel, PlayerHasFiveTeamsOfThree) {
    Team first(0);
    first.UpdateMember({"a", "", "b", "there is no fourth slot"});
    teams.SetTeam({first});
    EXPECT_EQ(teams.GetTeam(0)->GetMembersCount(), 2);
    EXPECT_EQ(teams.GetTeam(4)->TeamName(), "team 5");
    EXPECT_EQ(teams.GetTeam(5), nullptr);
}

TEST_F(CreatureModel, TeamChangeIsReported) {
    teams.SetTeam({});
    int32_t changes = 0;
    const Subscription listener = teams.OnTeamsChanged.Subscribe([&](const Team&) { ++changes; });
    constexpr int32_t unknownTeam = 7;
    teams.UpdateTeamMember(unknownTeam, 0, "a");
    EXPECT_EQ(changes, 0);
    teams.UpdateTeamMember(0, 0, "a");
    EXPECT_EQ(changes, 1);
}

TEST_F(CreatureModel, TeamMembersAreUnavailable) {
    RuvoManager manager(teams);
    manager.updateRuvos({MakeRuvo("member"), MakeRuvo("other")});
    teams.SetTeam({});
    teams.UpdateTeamMember(0, 0, "member");
    EXPECT_FALSE(manager.isEnable("member"));
    EXPECT_TRUE(manager.isEnable("other"));
}

TEST_F(CreatureModel, TeamMayContainUnknownCreatures) {
    RuvoManager manager(teams);
    manager.updateRuvos({MakeRuvo("healthy"), MakeRuvo("exhausted")});
    const auto healthy = manager.getRuvo("healthy"), exhausted = manager.getRuvo("exhausted");
    exhausted->ChangeLP(0);
    const Team::Members uids = {"healthy", "unknown", "exhausted"};

    const RuvoList members = Def::ToRuvos(manager, uids);
    EXPECT_THAT(members, ElementsAre(healthy, nullptr, exhausted));
    EXPECT_THAT(Def::GetZeroLpRuvos(members), ElementsAre(exhausted));
    EXPECT_EQ(Def::GetBattleValue(members),
              Def::GetBattleValue(*healthy) + Def::GetBattleValue(*exhausted));
}

TEST_F(CreatureModel, EmptyTeamsAreIgnoredWhenLookingForKidnappedMembers) {
    RuvoManager manager(teams);
    manager.updateRuvos({MakeRuvo("a"), MakeRuvo("b")});
    Team onlyTeam(0);
    onlyTeam.UpdateMember({"a", "unknown", "b"});
    teams.SetTeam({onlyTeam});
    EXPECT_FALSE(Def::IsAllTeamHaveKidnap(manager, teams));
    manager.getRuvo("b")->SetStatus(RuvoStatus::kKidnapped);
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
    EXPECT_EQ(getMultipliedHp(1 + 0.2f), 121) << "slightly more than 120 in single precision";
}

TEST_F(CreatureModel, FighterHasCreaturesAttributes) {
    const auto ruvo = MakeRuvo("a", expForLevel3);
    const Character fighter = Def::RuvoToCharacter(*ruvo, {1, 2, 1, 1, 1});
    EXPECT_EQ(fighter.attack, 2 * ruvo->Attack());
    EXPECT_EQ(fighter.nature, Def::Nature::Ground);
}

}  // namespace
}  // namespace ruvo
