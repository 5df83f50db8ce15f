#include <gmock/gmock.h>

#include "base/Json.h"
#include "core/DateTimeHelper.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/Preferences.h"

namespace ruvo {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::Gt;

/// A fixture with a single species of ground creatures.
struct CreatureModel : testing::Test {
    static constexpr int32_t species = 1, unknownSpecies = 99;
    static constexpr int32_t expForLevel3 = 200;
    static constexpr int64_t postingDuration = 3600;
    static constexpr const char* historyKey = "RuvoHistory";

    CreatureModel() {
        const std::string_view tables = R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "baseAd": 50, "nature": 3}],
            "exp1": [0, 100, 200, 300],
            "gmSettings": [{"key": "TradePostingDuration", "value": 3600}]
        })";
        Service<StaticDataContainer>().Load(ParseJson(tables, "creatures"));
        values.id = species;
        values.lifePoint = 3;
        teams.SetTeam({});
    }

    /// Creates a creature with the current `values`.
    std::shared_ptr<Ruvo> MakeRuvo(std::string uid) const {
        return std::make_shared<Ruvo>(std::move(uid), values);
    }
    static std::array<int32_t, 5> GetAttributes(const Ruvo& ruvo) {
        return {ruvo.HP(), ruvo.Attack(), ruvo.Defense(), ruvo.AbilityAttack(),
                ruvo.AbilityDefense()};
    }

    host::Application app;
    RuvoValues values;
    /// Contains five empty teams.
    TeamManager teams;
    RuvoManager manager{teams};
};

TEST_F(CreatureModel, AttackDependsOnLevelAndTalent) {
    values.exp = expForLevel3;
    values.attributeShifts.fvAttack = 10;
    const auto ruvo = MakeRuvo("a");
    EXPECT_EQ(ruvo->Level(), 3);
    EXPECT_EQ(ruvo->Attack(), 9)
        << "level 3 * (2 * base attack 50 + talent 10) / 100 + 5 = 8.3, rounded up";
}

TEST_F(CreatureModel, AttributesAreOneWithoutLifePoints) {
    const auto ruvo = MakeRuvo("a");
    const auto attributes = GetAttributes(*ruvo);
    EXPECT_THAT(attributes, Each(Gt(1)));

    ruvo->ChangeLP(0);
    EXPECT_THAT(GetAttributes(*ruvo), Each(1));

    ruvo->ChangeLP(1);
    EXPECT_EQ(GetAttributes(*ruvo), attributes);
}

TEST_F(CreatureModel, EachAttributeHasItsOwnTalent) {
    using enum Def::RuvoAttributeType;
    values.attributeShifts = {
        .fvHP = 1, .fvAttack = 2, .fvDefense = 3, .fvAbilityAttack = 4, .fvAbilityDefense = 5};
    const auto ruvo = MakeRuvo("a");
    EXPECT_EQ(ruvo->GetUVvalue(HP), 1);
    EXPECT_EQ(ruvo->GetUVvalue(AD), 2);
    EXPECT_EQ(ruvo->GetUVvalue(PR), 3);
    EXPECT_EQ(ruvo->GetUVvalue(AP), 4);
    EXPECT_EQ(ruvo->GetUVvalue(MR), 5);
}

TEST_F(CreatureModel, HighestTalentIsFound) {
    values.attributeShifts = {.fvAttack = 2, .fvAbilityDefense = 5};
    EXPECT_EQ(Def::FindHighestUV(*MakeRuvo("a")), Def::RuvoAttributeType::MR);
}

TEST_F(CreatureModel, SkillsAreSorted) {
    values.skillIds = {7, 3, 5};
    EXPECT_THAT(MakeRuvo("a")->SkillList(), ElementsAre(3, 5, 7));
}

TEST_F(CreatureModel, ExperienceIsClamped) {
    constexpr int32_t maxExp = 10'000'000;
    const auto ruvo = MakeRuvo("a");
    ruvo->LevelUp(maxExp + 1);
    EXPECT_EQ(ruvo->Exp(), maxExp);
    ruvo->LevelUp(-1);
    EXPECT_EQ(ruvo->Exp(), 0);
}

TEST_F(CreatureModel, LevelNeverDecreases) {
    const auto ruvo = MakeRuvo("a");
    EXPECT_TRUE(ruvo->LevelUp(expForLevel3));
    EXPECT_FALSE(ruvo->LevelUp(0));
    EXPECT_EQ(ruvo->Level(), 3);
}

TEST_F(CreatureModel, CreatureAtHomeHasOnlyMarketCooldown) {
    values.lastInteractTime = 1000;
    const auto ruvo = MakeRuvo("a");
    EXPECT_EQ(DateTimeHelper::ToUnixTime(ruvo->GetPostingCooldownTimeStamp()),
              1000 + postingDuration);
    EXPECT_EQ(ruvo->GetPostingTimeStamp().ticks, 0);
}

TEST_F(CreatureModel, CreatureOnMarketHasOnlyExpiryTime) {
    values.lastInteractTime = 1000;
    values.status = RuvoStatus::kLocateAuctions;
    const auto ruvo = MakeRuvo("a");
    EXPECT_EQ(DateTimeHelper::ToUnixTime(ruvo->GetPostingTimeStamp()), 1000 + postingDuration);
    EXPECT_EQ(ruvo->GetPostingCooldownTimeStamp().ticks, 0);
}

TEST_F(CreatureModel, SnapshotOmitsCurrentState) {
    values.lastInteractTime = 1000;
    values.status = RuvoStatus::kLocateAuctions;
    const RuvoSnapshot snapshot("a", values);
    EXPECT_EQ(snapshot.Status(), RuvoStatus::kLocateUnknown);
    EXPECT_EQ(snapshot.LastInteractTimeStamp(), -1);
}

TEST_F(CreatureModel, UnknownSpeciesIsRejected) {
    values.id = unknownSpecies;
    EXPECT_THROW(MakeRuvo("a"), std::out_of_range);
}

TEST_F(CreatureModel, RejectedUpdateLeavesCreatureUnchanged) {
    const auto ruvo = MakeRuvo("a");
    values.id = unknownSpecies;
    EXPECT_THROW(ruvo->UpdateRuvo(values), std::out_of_range);
    EXPECT_EQ(ruvo->SpeciesId(), species);
}

TEST_F(CreatureModel, HatchTimeBeyondCalendarIsRejected) {
    constexpr int64_t tooLate = std::numeric_limits<int64_t>::max();
    EXPECT_THROW(MakeRuvo("a")->SetHatchTimeStamp(tooLate), std::out_of_range);
}

TEST_F(CreatureModel, EggOfUnknownSpeciesHasLowestGrade) {
    constexpr std::array talents = {1, 2, 3, 4, 5};
    EXPECT_EQ(Def::FindEggRate(talents, unknownSpecies), 1);
}

TEST_F(CreatureModel, UpdateChangesExistingObject) {
    const auto ruvo = MakeRuvo("a");
    manager.updateRuvos({ruvo});
    values.exp = 50;
    manager.updateRuvos({MakeRuvo("a")});
    EXPECT_EQ(ruvo->Exp(), 50);
    EXPECT_THAT(manager.GetAllRuvo(), ElementsAre(ruvo));
}

TEST_F(CreatureModel, ReceivedCreaturesAreReported) {
    manager.updateRuvos({MakeRuvo("existing")});
    std::vector<std::string> reportedUids;
    const Subscription listener = manager.OnRuvoChanged.Subscribe([&](const RuvoList& ruvos) {
        for (const auto& ruvo : ruvos) reportedUids.push_back(ruvo->UID());
    });
    manager.updateRuvos({MakeRuvo("existing"), MakeRuvo("new")});
    EXPECT_THAT(reportedUids, ElementsAre("existing", "new"));
}

TEST_F(CreatureModel, SpeciesIsNewUntilEggHatches) {
    values.status = RuvoStatus::kLocateHatch;
    manager.updateRuvos({MakeRuvo("a")});
    EXPECT_TRUE(manager.IsNew(species));

    values.status = RuvoStatus::kLocateUnknown;
    manager.updateRuvos({MakeRuvo("a")});
    EXPECT_FALSE(manager.IsNew(species));
}

TEST_F(CreatureModel, KnownSpeciesAreSaved) {
    Service<host::Preferences>().SetString(historyKey, "3:12");
    RuvoManager(teams).updateRuvos({MakeRuvo("a")});
    EXPECT_EQ(Service<host::Preferences>().GetString(historyKey), "1:3:12");
}

TEST_F(CreatureModel, DamagedEntryInSpeciesHistoryIsSkipped) {
    Service<host::Preferences>().SetString(historyKey, "3:damaged:12");
    const RuvoManager restartedManager(teams);
    EXPECT_FALSE(restartedManager.IsNew(3));
    EXPECT_FALSE(restartedManager.IsNew(12));
    EXPECT_TRUE(restartedManager.IsNew(1)) << "the history doesn't contain this species";
}

TEST_F(CreatureModel, TeamHasThreeSlots) {
    Team team(0);
    team.UpdateMember({"a", "b", "c", "there is no fourth slot"});
    EXPECT_THAT(team.GetMembers(), ElementsAre("a", "b", "c"));
}

TEST_F(CreatureModel, EmptySlotsAreNotCounted) {
    Team team(0);
    team.UpdateMember({"a", "", "b"});
    EXPECT_EQ(team.GetMembersCount(), 2);
}

TEST_F(CreatureModel, PlayerAlwaysHasFiveTeams) {
    Team onlyTeam(0);
    onlyTeam.SetTeamName("Champions");
    teams.SetTeam({onlyTeam});

    std::vector<std::string> names;
    for (const Team& team : teams.GetAllTeam()) names.push_back(team.TeamName());
    EXPECT_THAT(names, ElementsAre("Champions", "team 2", "team 3", "team 4", "team 5"));
    EXPECT_EQ(teams.GetTeam(5), nullptr);
}

TEST_F(CreatureModel, OnlyExistingTeamsReportChanges) {
    int32_t changes = 0;
    const Subscription listener = teams.OnTeamsChanged.Subscribe([&](const Team&) { ++changes; });
    constexpr int32_t unknownTeam = 7;
    teams.UpdateTeamMember(unknownTeam, 0, "a");
    EXPECT_EQ(changes, 0);
    teams.UpdateTeamMember(0, 0, "a");
    EXPECT_EQ(changes, 1);
}

TEST_F(CreatureModel, TeamMembersAreUnavailable) {
    manager.updateRuvos({MakeRuvo("member"), MakeRuvo("other")});
    teams.UpdateTeamMember(0, 0, "member");
    EXPECT_FALSE(manager.isEnable("member"));
    EXPECT_TRUE(manager.isEnable("other"));
}

TEST_F(CreatureModel, UnknownTeamMembersAreNull) {
    const auto known = MakeRuvo("known");
    manager.updateRuvos({known});
    const Team::Members uids = {"known", "unknown", ""};
    EXPECT_THAT(Def::ToRuvos(manager, uids), ElementsAre(known, nullptr, nullptr));
}

TEST_F(CreatureModel, ExhaustedTeamMembersAreFound) {
    const auto healthy = MakeRuvo("healthy"), exhausted = MakeRuvo("exhausted");
    exhausted->ChangeLP(0);
    EXPECT_THAT(Def::GetZeroLpRuvos({healthy, nullptr, exhausted}), ElementsAre(exhausted));
}

TEST_F(CreatureModel, TeamPowerIsSumOfItsMembers) {
    const auto weak = MakeRuvo("weak"), strong = MakeRuvo("strong");
    strong->LevelUp(expForLevel3);
    EXPECT_EQ(Def::GetBattleValue({weak, nullptr, strong}),
              Def::GetBattleValue(*weak) + Def::GetBattleValue(*strong));
}

TEST_F(CreatureModel, EmptyTeamsDoNotCountAsFreeOfCaptives) {
    const auto ruvo = MakeRuvo("a");
    manager.updateRuvos({ruvo, MakeRuvo("b")});
    teams.SetTeamMember(0, 0, "a");
    teams.SetTeamMember(0, 1, "b");
    // The other teams stay empty.
    EXPECT_FALSE(Def::IsAllTeamHaveKidnap(manager, teams));
    ruvo->SetStatus(RuvoStatus::kKidnapped);
    EXPECT_TRUE(Def::IsAllTeamHaveKidnap(manager, teams));
}

TEST_F(CreatureModel, UnknownTeamMemberIsNoCaptive) {
    teams.SetTeamMember(0, 0, "unknown");
    EXPECT_FALSE(Def::IsAllTeamHaveKidnap(manager, teams));
}

TEST_F(CreatureModel, MultipliedStatsAreRoundedUpInSinglePrecision) {
    const auto getMultipliedHp = [](float multiplier) {
        Character creature;
        creature.hp = 100;
        MultiplyStats(creature, {multiplier, 1, 1, 1, 1});
        return creature.hp;
    };
    EXPECT_EQ(getMultipliedHp(1.1f), 110) << "double precision would give 111";
    EXPECT_EQ(getMultipliedHp(1.2f), 121) << "the product is slightly more than 120";
}

TEST_F(CreatureModel, AllianceSkillStrengthensFighter) {
    constexpr StatMultipliers doubleAttack = {1, 2, 1, 1, 1};
    const auto ruvo = MakeRuvo("a");
    const Character fighter = Def::RuvoToCharacter(*ruvo, doubleAttack);
    EXPECT_EQ(fighter.attack, 2 * ruvo->Attack());
    EXPECT_EQ(fighter.defense, ruvo->Defense());
}

TEST_F(CreatureModel, FighterHasCreaturesElement) {
    EXPECT_EQ(Def::RuvoToCharacter(*MakeRuvo("a")).nature, Def::Nature::Ground);
}

}  // namespace
}  // namespace ruvo
