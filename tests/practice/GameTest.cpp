#include <map>
#include <set>

#include "base/Numbers.h"
#include "definitions/CoupleCostCalculator.h"
#include "definitions/Formulas.h"
#include "definitions/Quests.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Social.h"
#include "host/time/Clock.h"
#include "practice-server/Fighters.h"
#include "practice-server/Residents.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

using GameRequests = PracticeServerTest;

constexpr auto hour = 3600.0;
/// The IDs of an event that ends within four years, and of one of its levels.
constexpr int32_t testEventId = 3, testEventLevelId = 921;
constexpr auto fourYears = 4 * 365 * 24 * hour;

template <class Response, class Request>
Response SendAndAwait(Peer& peer, const Request& request, InnerGamePacketType responseType) {
    peer.Send(request);
    return peer.Await<Response>(responseType);
}

template <class Request>
MPRuvoStruct SendAndAwaitRuvo(Peer& peer, const Request& request) {
    peer.Send(request);
    const auto data = *peer.Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    return *data.at(0);
}

void FinishTutorial(practice::Account& account) {
    account.profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
}

constexpr int32_t allMissions = 14;

MPFinishDungeonStruct WinLevel(Peer& peer, int32_t level, int32_t missions = allMissions,
                               const std::vector<int32_t>& hp = {9, 0, 9}) {
    SendAndAwait<MPEnterDungeonStruct>(peer, C2SEnterDungeonRequest::Build(level, {}, 0),
                                       kGameEnterDungeonResponse);
    return SendAndAwait<MPFinishDungeonStruct>(
        peer, C2SFinishDungeonRequest::Build(NetFinishStatus::Win, hp, missions, 3, 0.0f, 0.0f),
        kGameFinishDungeonResponse);
}

TEST_F(GameRequests, CreaturesCanBeLevelledSoldAndTransferred) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    const MPRuvoStruct firstRuvo = *me.ruvos->at(0), egg = *me.ruvos->at(3);
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[firstRuvo.id];
    const int32_t cost = Def::FindLevelUpCost(species, firstRuvo.exp).value();
    const auto levelUpResult = SendAndAwait<MPRuvoLevelUpStruct>(
        *peer, C2SRuvoLevelUp::Build(cost, *firstRuvo.uid), kPetLevelUpResponse);
    EXPECT_EQ(levelUpResult.exp, species.GetRequiredExp(species.GetLevel(firstRuvo.exp) + 1));
    EXPECT_EQ(levelUpResult.money, me.money - cost);

    const auto saleResult = SendAndAwait<MPRuvoSellStruct>(
        *peer, C2SRuvoSellRequest::Build({*egg.uid}), kPetSellResponse);
    EXPECT_EQ(saleResult.money, levelUpResult.money + 100);

    const auto transfer = C2STransferPet::Build(1, 1, 1, 1, 1, firstRuvo.id);
    SendAndAwait<MPPetStatusUpdate>(*peer, transfer, kAccountTransferPetReceived);
    EXPECT_EQ(CatchError([&] {
                  SendAndAwait<MPPetStatusUpdate>(*peer, transfer, kAccountTransferPetReceived);
              }),
              "refused: 111");
    const auto anotherTransfer = C2STransferPet::Build(1, 1, 1, 1, 2, firstRuvo.id);
    SendAndAwait<MPPetStatusUpdate>(*peer, anotherTransfer, kAccountTransferPetReceived);
    EXPECT_EQ(LogIn(*peer, "D", *me.uuid).ruvos->size(), 5u);
}

TEST_F(GameRequests, BreedingAppliesInheritanceLocksAndCosts) {
    std::string id;
    CreatePlayer("D", id);
    std::vector<std::string> parents;
    Edit(id, [&](practice::Account& me) {
        practice::SetAttributeShifts(*me.profile.ruvos->at(0), {20, 3, 2, 1, 0});
        practice::SetAttributeShifts(*me.profile.ruvos->at(1), {1, 2, 3, 4, 19});
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            me.AddItem({stone, 5, {}, {}});
        }
        for (int i = 0; i < 3; ++i) parents.push_back(*me.profile.ruvos->at(i)->uid);
        me.profile.ruvos->at(2)->maxLifePoint = 1;
        me.profile.money = me.profile.gems = 10'000;
        // Eggs don't require free capacity for partners.
        me.profile.coupleRuvoCapacity = 0;
        for (int i = 1; i < Def::nestCount; ++i) {
            me.profile.ruvos->push_back(practice::MakeRuvo(7, "D", RuvoStatus::kLocateHatch));
        }
    });
    server->Post([tables = ReadStaticDataWithLockCosts()] {
        Service<StaticDataContainer>().Replace(tables);
    });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    const auto& data = Service<StaticDataContainer>().GetRuvoData();
    const RuvoData& species = data[me.ruvos->at(0)->id];
    const int32_t otherLimit = data[me.ruvos->at(1)->id].rankMr;
    const int32_t lockedSkill = species.skillList.back(), lockedAttribute = 1;

    EXPECT_EQ(CatchError([&] {
                  SendAndAwait<MPCoupleStruct>(
                      *peer, C2SCouple::Build(parents[0], 0, parents[2], 0, 0, {}, {}),
                      kPetCoupleResponse);
              }),
              "refused: 111")
        << "a parent would lose its last life point";
    const auto breedingResult = SendAndAwait<MPCoupleStruct>(
        *peer,
        C2SCouple::Build(parents[0], 0, parents[1], 0, -50, {lockedSkill}, {lockedAttribute}),
        kPetCoupleResponse);
    EXPECT_EQ(breedingResult.money, me.money - CoupleCostCalculator::GetCoupleCostCoin(1, 1, 1));
    EXPECT_EQ(breedingResult.gems, me.gems - CoupleCostCalculator::GetCoupleCostGem(1, 1, 1));
    ASSERT_EQ(breedingResult.items->size(), 3u);
    for (const auto& stone : *breedingResult.items) EXPECT_EQ(stone->itemquantity, 4);
    const auto check = [&](const MPRuvoStruct& egg) {
        EXPECT_EQ(egg.id, species.id);
        EXPECT_EQ(egg.hpShift, 20);
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.abilityDefenseShift, species.rankMr),
                  Def::GetAttributeCrownLv(19, otherLimit))
            << "the same grade as displayed for the parent";
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.attackShift, species.rankAd),
                  Def::RuvoCrownLv::Gold);
        EXPECT_EQ(std::ranges::count(*egg.skillIds, lockedSkill), 1);
        for (const int32_t skill : *egg.skillIds) {
            EXPECT_EQ(std::ranges::count(species.skillList, skill), 1);
        }
    };
    check(*breedingResult.egg);
    const std::string egg = *breedingResult.egg->uid;

    const auto reroll = [&] {
        return SendAndAwait<MPRerollStruct>(*peer, C2SCoupleRegenerateAttributeRequest::Build(egg),
                                            kPetReGenerateAttributeResponse);
    };
    EXPECT_EQ(reroll().gems,
              breedingResult.gems - CoupleCostCalculator::GetRerollCostGem(1, 1, 1).value());
    const auto other = *peer->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    check(*other[0]);
    EXPECT_EQ(other[0]->attackShift, breedingResult.egg->attackShift);
    for (int i = 1; i < Def::maxRerolls; ++i) reroll();
    EXPECT_EQ(CatchError(reroll), "refused: 111");
    // Locked values never change, however often the egg is rerolled.
    constexpr int32_t extraRerolls = 50;
    server->Post(
        [&] { server->accounts.Change(id).profile.lastCoupleRecord->rerollCount = extraRerolls; });
    for (int32_t i = 0; i < extraRerolls; ++i) {
        reroll();
        check(*peer->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data->at(0));
    }
    SendAndAwait<MPSimpleIncomePacket>(*peer, C2SCoupleAttributeConfirmRequest::Build(egg),
                                       kPetAttributeConfirmResponse);

    const MPRuvoStruct hatchingEgg =
        SendAndAwaitRuvo(*peer, C2SHatchEgg::Build(egg, Def::HatchNestType::Self));
    EXPECT_EQ(hatchingEgg.lastStatus, RuvoStatus::kLocateHatch);
    const auto extraEggRequest =
        C2SHatchEgg::Build(*me.ruvos->at(3)->uid, Def::HatchNestType::Self);
    EXPECT_EQ(CatchError([&] { SendAndAwaitRuvo(*peer, extraEggRequest); }), "refused: 113");
    const auto hatch = C2SRuvoStatusUpdate::Build(egg);
    EXPECT_EQ(CatchError([&] { SendAndAwaitRuvo(*peer, hatch); }), "refused: 111");
    const auto boost = [&](Def::HatchBoostType type) {
        return SendAndAwait<MPRuvoHatchBoostStruct>(*peer, C2SHatchBoost::Build(egg, type),
                                                    kHatchBoostResponse);
    };
    const auto videoBoost = boost(Def::HatchBoostType::Video);
    const float skipped = Service<StaticDataContainer>().GetGMSetting("HatchVideoSkipTime");
    EXPECT_EQ(videoBoost.egg->hatchTime, hatchingEgg.hatchTime - Truncate(skipped));
    const int32_t gems = Def::FindBoostCost(videoBoost.egg->hatchTime - practice::Now()).value();
    EXPECT_EQ(boost(Def::HatchBoostType::Gem).gems, videoBoost.gems - gems);
    EXPECT_EQ(boost(Def::HatchBoostType::Gem).gems, videoBoost.gems - gems)
        << "the egg is ready, so the boost is free";
    EXPECT_EQ(SendAndAwaitRuvo(*peer, hatch).lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(GameRequests, DungeonVictoryGrantsRewardsAndProgress) {
    // Uses its own rewards, since the real ones may change.
    constexpr int32_t gems = 1, honey = 2;
    Json tables = ReadStaticData();
    tables["rewards"][gems]["items"] = {{"_id", Def::GemItemId}, {"_amount", 5}};
    tables["rewards"][honey]["items"] = {{"_id", Def::LpPotion}, {"_amount", 1}};
    for (Json& chapter : tables["dungeonChapterData"]) {
        for (Json& level : chapter["Levels"]) {
            level["firstReward"] = {gems};
            level["rewardItems"] = {honey};
        }
    }
    server->Post([tables] { Service<StaticDataContainer>().Replace(tables); });
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    server->Post([&] {
        for (auto& ruvo : *server->accounts.Change(*me.uuid).profile.ruvos) ruvo->lifePoint = 3;
    });
    EXPECT_EQ(CatchError([&] { WinLevel(*peer, 101, allMissions, {0, 0, 0}); }), "refused: 111")
        << "a victory needs a surviving creature";
    for (const int32_t level : {101, 102, 103}) {
        const MPFinishDungeonStruct result = WinLevel(*peer, level);
        EXPECT_GT(result.money, me.money);
        EXPECT_EQ(result.firstReward->size(), 1u);
        EXPECT_EQ(result.ruvoexps->at(1).lp, 103 - level);
        EXPECT_GT(result.ruvoexps->at(0).exp, 0);
    }
    EXPECT_TRUE(WinLevel(*peer, 101, 0).firstReward->empty());
    // Each victory brings a potion. The first potion for a creature without life points is free.
    for (const auto& [creature, left] : {std::pair(0, 3), {1, 3}, {1, 2}}) {
        const auto used = SendAndAwait<MPItemUsedStruct>(
            *peer, C2SPetUsePotionRequest::Build(*me.ruvos->at(creature)->uid, Def::LpPotion),
            kPetUseLpPotionResponse);
        EXPECT_EQ(used.item->itemquantity, left);
    }
    const auto quest = C2SQuestClaimRewardRequest::Build(1, 0);
    const auto reward = SendAndAwait<MPClaimQuestData>(*peer, quest, kClaimQuestResponse);
    EXPECT_EQ(reward.items->size(), 1u);
    EXPECT_EQ(
        CatchError([&] { SendAndAwait<MPClaimQuestData>(*peer, quest, kClaimQuestResponse); }),
        "refused: 111");
    const MPProfile updatedProfile = LogIn(*peer, "D", *me.uuid);
    EXPECT_EQ(updatedProfile.completedDungeons->size(), 3u);
    EXPECT_EQ(updatedProfile.completedDungeons->at(0).dungeons->at(0), 15);
    EXPECT_EQ(updatedProfile.resumedungeonid, 0);
}

TEST_F(GameRequests, BoostLastsUntilBattleEnds) {
    std::string id;
    CreatePlayer("D", id);
    Edit(id, [](practice::Account& me) {
        me.AddItem({Def::DoubleExpMoney, 1, {}, {}});
        // The level has been won before, since a first victory may bring extra coins.
        me.profile.completedDungeons->push_back({101, {{1}}});
    });
    server->Post([&] {
        practice::Alliance alliance;
        alliance.memberships[id].role = static_cast<int32_t>(AllianceRole::kAMember);
        alliance.skills = {{static_cast<int32_t>(Def::AllianceSkillType::Coins), 70'000}};
        server->alliances.Add(alliance);
    });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    const DungeonLevelData& level = *Service<StaticDataContainer>().GetDungeonLevelDataByID(101);
    const auto enter = [&](const std::vector<int32_t>& boosts) {
        return SendAndAwait<MPEnterDungeonStruct>(
            *peer, C2SEnterDungeonRequest::Build(level.id, boosts, 0), kGameEnterDungeonResponse);
    };
    enter({Def::DoubleExpMoney});
    EXPECT_EQ(enter({}).items->size(), 1u) << "the boost is kept until the battle is finished";
    const auto win = [&](float coinRate, float expRate) {
        return SendAndAwait<MPFinishDungeonStruct>(
            *peer,
            C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9, 9, 9}, 14, 3, coinRate,
                                           expRate),
            kGameFinishDungeonResponse);
    };
    const auto result = win(9, 0.5f);
    EXPECT_EQ(result.playerExp - me.exp, level.rewardExp * 3 / 2 * 2);
    EXPECT_EQ(result.money - me.money, level.rewardCoin * 5 / 2 * 2)
        << "skills can at most double the coins, and the alliance adds 50 %";

    server->Post([&] {
        server->alliances.Change("").skills = {
            {static_cast<int32_t>(Def::AllianceSkillType::Exp), 1600}};
    });
    enter({});
    EXPECT_EQ(win(0, 0).playerExp - result.playerExp, level.rewardExp * 105 / 100);
}

TEST_F(GameRequests, MissionsCountOnlyMatchingActions) {
    std::string id;
    CreatePlayer("D", id);
    constexpr int32_t medium = 2, hunt = 1001;
    Edit(id, [](practice::Account& me) {
        FinishTutorial(me);
        const auto ruvo = practice::MakeRuvo(medium, "D", RuvoStatus::kLocateUnknown);
        me.profile.ruvos->push_back(ruvo);
        me.profile.teams->push_back({"", {{ruvo.uid}}});
    });
    const auto peer = Connect();
    LogIn(*peer, "D", id);
    peer->Send(C2SEnterDungeonRequest::Build(testEventLevelId, {}, 1));
    EXPECT_EQ(CatchError([&] { peer->Await(kGameEnterDungeonResponse); }), "refused: 105")
        << "this event is only for small creatures";
    for (const int32_t level : {911, 911, 901, 902, 903}) WinLevel(*peer, level, 0);
    // A repeatable chapter stays open.
    const auto open =
        *peer->Await<MPConditionalDungeonUpdateData>(kConditionalDungeonUpdate).update;
    for (const auto& chapters : {open[0].openChapterIds, open[0].onceClearedChapterID}) {
        EXPECT_EQ(*chapters, std::vector{hunt});
    }

    const struct {
        int32_t quest, progress;
        std::string_view description;
    } cases[] = {
        {2, 0, "three stars"},
        {7, 6, "prey of one species, which others accompany"},
        {8, 3, "levels of the event"},
        {11, 3, "a combo in one battle"},
    };
    const MPProfile profile = LogIn(*peer, "D", id);
    for (const auto& [number, progress, description] : cases) {
        for (const auto& group : *profile.questEvent) {
            const auto quest = std::ranges::find(*group.detail, number, &MPQuestData::id);
            if (quest != group.detail->end()) EXPECT_EQ(quest->current, progress) << description;
        }
    }
}

TEST_F(GameRequests, EarningAllChapterStarsSendsOneRewardMail) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    constexpr int32_t secondStar = 4;
    for (const int32_t level : {901, 902, 903}) WinLevel(*peer, level, allMissions - secondStar);
    const auto countRewardMails = [&] {
        const MPProfile profile = LogIn(*peer, "D", *me.uuid);
        return std::ranges::count(*profile.mails, "mail/star_reward_title", &MPMail::title);
    };
    for (const int32_t level : {901, 902}) WinLevel(*peer, level, secondStar);
    EXPECT_EQ(countRewardMails(), 0);
    for (int32_t i = 0; i < 2; ++i) WinLevel(*peer, 903, secondStar);
    EXPECT_EQ(countRewardMails(), 1);
}

TEST_F(GameRequests, EventMissionsCountWinsAndLevelUps) {
    std::string id;
    CreatePlayer("D", id);
    constexpr int32_t hunt = 1, huntLevel = 901, athlete = 10;
    Edit(id, [](practice::Account& me) {
        me.profile.ruvos->push_back(practice::MakeRuvo(athlete, "D", RuvoStatus::kLocateUnknown));
    });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    // Returns the total progress of an event's missions.
    const auto progress = [&](int32_t event) {
        int32_t totalProgress = 0;
        const MPProfile profile = LogIn(*peer, "D", id);
        for (const auto& group : *profile.questEvent) {
            if (group.groupId != event) continue;
            for (const MPQuestData& quest : *group.detail) totalProgress += quest.current;
        }
        return totalProgress;
    };
    WinLevel(*peer, 101);
    EXPECT_EQ(progress(hunt), 0);
    EXPECT_EQ(progress(testEventId), 3) << "each team member has gained enough experience";
    WinLevel(*peer, huntLevel);
    EXPECT_GT(progress(hunt), 0);
    EXPECT_EQ(progress(testEventId), 3);
    const MPRuvoStruct& runner = *me.ruvos->back();
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[athlete];
    SendAndAwait<MPRuvoLevelUpStruct>(
        *peer,
        C2SRuvoLevelUp::Build(Def::FindLevelUpCost(species, runner.exp).value(), *runner.uid),
        kPetLevelUpResponse);
    EXPECT_EQ(progress(testEventId), 4);
}

TEST_F(GameRequests, FinishedMissionStaysClaimableNextDay) {
    std::string id;
    CreatePlayer("D", id);
    constexpr int32_t daily = 0, dailyWins = 1, gamesWins = 12;
    const auto isFinishedMission = [](const MPQuestData& quest) {
        return quest.id == dailyWins || quest.id == gamesWins;
    };
    Edit(id, [&](practice::Account& me) {
        for (auto& group : *me.profile.questEvent) {
            for (MPQuestData& quest : *group.detail) {
                if (isFinishedMission(quest))
                    quest.state = static_cast<int32_t>(QuestState::kClear);
            }
        }
    });
    const auto peer = Connect();
    LogIn(*peer, "D", id);
    Service<host::Clock>().Advance(fourYears);
    WinLevel(*peer, 101);
    const MPProfile nextDayProfile = LogIn(*peer, "D", id);
    for (const auto& group : *nextDayProfile.questEvent) {
        for (const MPQuestData& quest : *group.detail) {
            EXPECT_EQ(quest.state == static_cast<int32_t>(QuestState::kClear),
                      isFinishedMission(quest))
                << quest.id;
        }
    }
    const auto claim = [&](int32_t group, int32_t quest) {
        SendAndAwait<MPClaimQuestData>(*peer, C2SQuestClaimRewardRequest::Build(quest, group),
                                       kClaimQuestResponse);
        const auto changed = peer->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate);
        return changed.open->at(0).detail->at(0);
    };
    EXPECT_EQ(claim(testEventId, gamesWins).state, static_cast<int32_t>(QuestState::kRewarded));
    const MPQuestData today = claim(daily, dailyWins);
    EXPECT_EQ(today.state, static_cast<int32_t>(QuestState::kPending));
    EXPECT_EQ(today.current, 1);
    for (const int32_t group : {daily, testEventId}) {
        EXPECT_EQ(CatchError([&] { claim(group, group == daily ? dailyWins : gamesWins); }),
                  "refused: 111");
    }
}

TEST_F(GameRequests, BattleHornCannotExceedInvasionLimit) {
    std::string id;
    CreatePlayer("D", id);
    constexpr int32_t daily = 0, invasions = 4, battleHorn = 23;
    Edit(id, [&](practice::Account& me) {
        for (MPQuestData& quest : *me.profile.questEvent->at(daily).detail) {
            if (quest.id == invasions) quest.state = static_cast<int32_t>(QuestState::kClear);
        }
    });
    Json tables = ReadStaticData();
    tables["quests"][invasions]["rewardId"] = {battleHorn};
    server->Post([tables] { Service<StaticDataContainer>().Replace(tables); });
    const auto peer = Connect();
    const int32_t maxInvasions = LogIn(*peer, "D", id).aggressionCount;
    const auto claim = [&] {
        SendAndAwait<MPClaimQuestData>(*peer, C2SQuestClaimRewardRequest::Build(invasions, daily),
                                       kClaimQuestResponse);
    };
    EXPECT_EQ(CatchError(claim), "refused: 122");
    server->Post([&] { --server->accounts.Change(id).profile.aggressionCount; });
    EXPECT_EQ(CatchError(claim), "");
    EXPECT_EQ(LogIn(*peer, "D", id).aggressionCount, maxInvasions);
}

TEST_F(GameRequests, UnresumableBattleIsDiscardedAndRefunded) {
    std::string id;
    CreatePlayer("D", id);
    Service<host::Clock>().Advance(fourYears);
    constexpr int32_t invasion = -1, rescue = -2;
    const std::pair<int32_t, int32_t> cases[] = {
        {101, 101}, {testEventLevelId, 0}, {invasion, 0}, {rescue, 0}};
    Edit(id, [](practice::Account& me) { me.activeBoostIds = {Def::DoubleExpMoney}; });
    for (const auto& [battle, left] : cases) {
        Edit(id, [&](practice::Account& me) {
            me.profile.resumedungeonid = battle;
            me.opponentId = "gone";
            me.profile.aggressionCount = 0;
        });
        const MPProfile me = LogIn(*Connect(), "D", id);
        EXPECT_EQ(me.resumedungeonid, left) << battle;
        EXPECT_EQ(me.inventory->size(), left == 0 ? 1u : 0u) << "the boost is refunded once";
        if (battle < 0) EXPECT_EQ(me.aggressionCount, 1) << "the invasion is refunded, too";
    }
    // After a disconnect, a battle can only be resumed if none of its fighters has been captured.
    for (const auto& [member, left] :
         {std::pair(RuvoStatus::kKidnapped, 0), {RuvoStatus::kLocateUnknown, 101}}) {
        Edit(id, [&](practice::Account& me) {
            me.profile.resumedungeonid = 101;
            me.profile.ruvos->front()->lastStatus = member;
        });
        EXPECT_EQ(Return(*Connect(), "D", id, practice::Now()).resumedungeonid, left);
    }
    const auto peer = Connect();
    LogIn(*peer, "D", id);
    server->Post([&] {
        practice::Account& me = server->accounts.Change(id);
        me.profile.resumedungeonid = testEventLevelId;
        me.activeBoostIds = {Def::DoubleExpMoney};
    });
    SendAndAwait<MPEnterDungeonStruct>(*peer, C2SEnterDungeonRequest::Build(101, {}, 0),
                                       kGameEnterDungeonResponse);
    EXPECT_EQ(LogIn(*peer, "D", id).inventory->at(0)->itemquantity, 2)
        << "the boost is refunded if the event ends after the login";
}

TEST_F(GameRequests, ResidentsProvideDailyOffersAndRivals) {
    server.reset();
    practice::UpdateNpcAccounts(folder);
    const auto forEachResident = [&](const auto& editResident) {
        practice::Accounts accounts(folder);
        for (const practice::Account& resident : accounts.All()) {
            if (!resident.IsNpc()) continue;
            practice::Account& account = accounts.Change(resident.Id());
            editResident(account);
            accounts.Save(account);
        }
    };
    // Only one creature of each resident's team is left.
    forEachResident([](practice::Account& resident) {
        for (std::size_t i = 0; i < 2; ++i) {
            MPRuvoStruct& ruvo = *resident.profile.ruvos->at(i);
            ruvo.lastStatus = RuvoStatus::kKidnapped;
            resident.captives[*ruvo.uid] = {"", practice::Now() + 8 * practice::secondsPerHour};
        }
    });
    RestartServer();
    const auto peer = Connect();
    const std::string id = *Create(*peer, "D", "Ada").uuid;
    server->Post([&] { server->accounts.Change(id).profile.money = 10'000; });
    for (const int days : {1, 8, 31}) {
        Service<host::Clock>().Advance(days * 24 * hour);
        peer->Send(C2SAuctionSearchItem::Build({}, 0));
        const auto missions = peer->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate);
        const auto today = std::ranges::find(*missions.open, 0, &MPQuestGroupData::groupId);
        ASSERT_NE(today, missions.open->end()) << days;
        EXPECT_EQ(today->detail->size(), 5u);
        const auto offers =
            *peer->Await<MPAuctionSearchItemStruct>(kAuctionSearchItemResponse).auctionSellers;
        ASSERT_EQ(offers.size(), 3u) << days;
        const auto cheapest = std::ranges::min_element(offers, {}, &MPAuctionSellerStruct::price);
        EXPECT_GT(cheapest->snapshot->hpShift, 0) << "the talent can be inherited";
        SendAndAwait<MPAuctionBuyItemStruct>(
            *peer, C2SAuctionBuyItem::Build(*cheapest->snapshot->uid), kAuctionBuyItemResponse);

        const auto rivals =
            *SendAndAwait<MPLobbySearchAggressionStruct>(
                 *peer, C2SLobbySearchAggressionRequest::Build(1, false), kSearchAggressionResponse)
                 .rival;
        ASSERT_FALSE(rivals.empty());
        const auto battle = SendAndAwait<MPLobbyEnterAggressionStruct>(
            *peer, C2SLobbyEnterAggressionRequest::Build(*rivals[0].uuid, 0),
            kEnterAggressionResponse);
        EXPECT_EQ(battle.rivalteam->size(), 3u);
        SendAndAwait<MPFinishAggressionStruct>(
            *peer, C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {5, 5, 5}),
            kFinishAggressionResponse);
    }
    forEachResident(
        [](const practice::Account& resident) { EXPECT_TRUE(resident.profile.mails->empty()); });
}

TEST_F(GameRequests, ResidentOffersChangeOnlyAfterExpiry) {
    int64_t end = 0;
    const auto getOfferedSpecies = [&] {
        server.reset();
        practice::UpdateNpcAccounts(folder);
        RestartServer();
        const auto peer = Connect();
        Create(*peer, "D", "Ada");
        std::set<int32_t> species;
        const auto page = SendAndAwait<MPAuctionSearchItemStruct>(
            *peer, C2SAuctionSearchItem::Build({}, 0), kAuctionSearchItemResponse);
        for (const auto& offer : *page.auctionSellers) {
            species.insert(offer.snapshot->id);
            end = offer.timeStamp;
        }
        return species;
    };
    const auto initialSpecies = getOfferedSpecies();
    constexpr double minute = 60;
    Service<host::Clock>().Advance(static_cast<double>(end - practice::Now()) - minute);
    EXPECT_EQ(getOfferedSpecies(), initialSpecies);
    Service<host::Clock>().Advance(2 * minute);
    EXPECT_NE(getOfferedSpecies(), initialSpecies);
}

TEST_F(GameRequests, ShopSellsUsableItemsWithinLimits) {
    std::string id;
    CreatePlayer("D", id);
    Edit(id, [](practice::Account& me) { me.profile.gems = 5000; });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    constexpr int32_t roomOffer = 13, shieldOffer = 15, shield = 55;
    const auto buy = [&](int32_t offer, int32_t amount) {
        return SendAndAwait<MPShopBuyStruct>(*peer, C2SBuyItem::Build(offer, amount),
                                             kShopBuyItemResponse);
    };
    const auto& data = Service<StaticDataContainer>();
    const auto offers = data.GetShopData();
    const ShopData& offer = *std::ranges::find(offers, roomOffer, &ShopData::id);
    const int32_t capacityPerItem = data.GetItemData()[offer.items[0].id].amount;
    const int32_t maxCapacity = *Def::FindMaxAmount(Def::ItemCategory::RuvoCapacity);
    const int32_t missing = (maxCapacity - me.ruvoCapacity) / capacityPerItem;
    const auto purchase = buy(roomOffer, missing);
    EXPECT_EQ(purchase.gems, me.gems - Truncate(offer.cost) * missing);
    EXPECT_EQ(purchase.items->at(0)->itemquantity, maxCapacity);
    EXPECT_EQ(CatchError([&] { buy(roomOffer, 1); }), "refused: 113");

    // A second shield extends the first one.
    buy(shieldOffer, 2);
    for (const int number : {1, 2}) {
        const auto used =
            SendAndAwait<MPItemUsedStruct>(*peer, C2SUseItem::Build(shield), kShopUseItemResponse);
        EXPECT_EQ(used.item->itemquantity, 2 - number);
        EXPECT_NEAR(static_cast<double>(used.shieldTimeStamp - practice::Now()),
                    number * data.GetItemData()[shield].amount * hour, 10);
    }
}

TEST_F(GameRequests, ShopAndRewardsGrantEggsAndCreatures) {
    constexpr int32_t offer = 10, price = 7, eggs = 2, plainEgg = 3, creature = 12, partner = 33;
    std::string id;
    const auto create = CreatePlayer("D", id);
    const auto sell = [&](int32_t item, int32_t amount, int32_t freeSlots) {
        Edit(id, [&](practice::Account& me) {
            Json tables = ReadStaticData();
            tables["shopData"][offer] = {{"id", offer},
                                         {"items", {{{"id", item}, {"amount", amount}}}},
                                         {"cost", price},
                                         {"costType", 2}};
            tables["dailyRewardData"] = {{{"id", 1}, {"itemid", item}, {"quantity", amount}}};
            Service<StaticDataContainer>().Replace(tables);
            me.profile.gems = price;
            me.profile.ruvoCapacity = static_cast<int32_t>(me.profile.ruvos->size()) + freeSlots;
            me.lastRewardDay = 0;
            me.profile.mails->clear();
        });
        return Connect();
    };
    const auto buy = [](Peer& peer) {
        return *SendAndAwait<MPShopBuyStruct>(peer, C2SBuyItem::Build(offer, 1),
                                              kShopBuyItemResponse)
                    .items;
    };

    // The quality of each egg matches its name.
    for (int32_t grade = 1; grade <= 5; ++grade) {
        const auto peer = sell(plainEgg - 1 + grade, eggs, eggs);
        const std::size_t initialCount = LogIn(*peer, "D", id).ruvos->size();
        const auto bought = buy(*peer);
        ASSERT_EQ(bought.size(), 2u);
        for (const auto& item : bought) {
            EXPECT_EQ(item->eggData2->lastStatus, RuvoStatus::kLocateEgg);
            practice::AttributeShifts shifts = practice::GetAttributeShifts(*item->eggData2);
            // The client stores the third and fourth shifts in reverse order.
            std::swap(shifts[2], shifts[3]);
            EXPECT_EQ(Def::FindEggRate(shifts, item->eggData2->id), grade);
        }
        const MPProfile me = LogIn(*peer, "D", id);
        EXPECT_EQ(me.ruvos->size(), initialCount + eggs);
        EXPECT_EQ(me.gems, 0);
    }
    auto peer = sell(plainEgg, eggs, 1);
    const std::size_t initialCount = LogIn(*peer, "D", id).ruvos->size();
    EXPECT_EQ(CatchError([&] { buy(*peer); }), "refused: 113") << "there is room for only one egg";
    MPProfile me = LogIn(*peer, "D", id);
    EXPECT_EQ(me.ruvos->size(), initialCount);
    EXPECT_EQ(me.gems, price);
    const auto openGift = [&] {
        return SendAndAwait<MPMailClaimStruct>(
            *peer, C2SMailClaimRequest::Build({me.mails->back().uid}), kMailClaimResponse);
    };
    EXPECT_EQ(openGift().claimeditems->size(), 2u);
    EXPECT_EQ(LogIn(*peer, "D", id).ruvos->size(), initialCount + eggs);

    peer = sell(creature, 1, 1);
    LogIn(*peer, "D", id);
    EXPECT_EQ(buy(*peer).at(0)->eggData2->id, 2);
    peer = sell(partner, 1, 0);
    LogIn(*peer, "D", id);
    EXPECT_EQ(buy(*peer).at(0)->eggData->id, 3);
    EXPECT_EQ(LogIn(*peer, "D", id).onceRuvos->size(), 1u);

    constexpr int32_t castle = 43;
    peer = sell(castle, 1, 0);
    me = LogIn(*peer, "D", id);
    openGift();
    const int32_t addedCapacity = Service<StaticDataContainer>().GetItemData()[castle].amount;
    EXPECT_EQ(LogIn(*peer, "D", id).ruvoCapacity, me.ruvoCapacity + addedCapacity);
}

TEST_F(GameRequests, CreatureIsSoldWhileOwnerIsOffline) {
    // Sets a posting fee. In the real data, offers are free.
    server->Post([tables = ReadStaticData({{"TradePostingFee", 200}})] {
        Service<StaticDataContainer>().Replace(tables);
    });
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
    const auto contest = std::ranges::find(contests, Def::SPRankingType::MarketSoldRuvo,
                                           &SPRankingScheduleData::type);
    Service<host::Clock>().Advance(static_cast<double>(contest->startDate - practice::Now()));
    ada->Send(C2STeamEdit::Build({}));
    ada->Await(kAccountTeamEdit);
    const MPProfile owner = LogIn(*ada, "ada", adaId);
    const std::string creature = *owner.ruvos->at(0)->uid, other = *owner.ruvos->at(1)->uid;
    const auto post = [&](const std::string& uid, int32_t price = 700) {
        return SendAndAwait<MPAuctionSellItemStruct>(*ada, C2SAuctionSellItem::Build({uid, price}),
                                                     kAuctionSellItemResponse);
    };
    EXPECT_EQ(post(creature).money, owner.money - 200);
    post(other);
    SendAndAwait<MPAuctionSellItemStruct>(*ada, C2SAuctionCancelSellItem::Build(other),
                                          kAuctionSellItemResponse);
    EXPECT_EQ(CatchError([&] { post(other); }), "refused: 111") << "the creature must rest first";
    EXPECT_TRUE(SendAndAwait<MPAuctionSearchItemStruct>(*ada, C2SAuctionSearchItem::Build({}, 0),
                                                        kAuctionSearchItemResponse)
                    .auctionSellers->empty());
    ada.reset();
    bob.reset();
    // Partners don't require free capacity for creatures.
    Edit(bobId, [](practice::Account& buyer) { buyer.profile.ruvoCapacity = 0; });
    // A tired creature's offer contains the values that it has when rested, and searches use those.
    Edit(adaId, [](practice::Account& seller) { seller.profile.ruvos->at(0)->lifePoint = 0; });

    bob = Connect();
    const int32_t initialCoins = LogIn(*bob, "bob", bobId).money;
    const auto search = [&](const std::vector<AuctionFilterCondition>& filters) {
        return *SendAndAwait<MPAuctionSearchItemStruct>(
                    *bob, C2SAuctionSearchItem::Build(filters, 0), kAuctionSearchItemResponse)
                    .auctionSellers;
    };
    const auto offers = search({});
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].snapshot->uid, creature);
    using enum AuctionFilterType;
    const MPCharacterStruct fighter = practice::MakeFighter(*owner.ruvos->at(0));
    for (const auto& [type, value] : {std::pair(kAuctionFilterPetHPRange, fighter.hp),
                                      {kAuctionFilterPetATKRange, fighter.attack},
                                      {kAuctionFilterPetDEFRange, fighter.defense},
                                      {kAuctionFilterPetAPRange, fighter.abilityAttack},
                                      {kAuctionFilterPetMRRange, fighter.abilityDefense}}) {
        EXPECT_EQ(search({{type, value, value}}).size(), 1u) << static_cast<int32_t>(type);
    }
    const auto buy = [&] {
        return SendAndAwait<MPAuctionBuyItemStruct>(*bob, C2SAuctionBuyItem::Build(creature),
                                                    kAuctionBuyItemResponse);
    };
    EXPECT_EQ(buy().money, initialCoins - 700);
    EXPECT_EQ(CatchError(buy), "refused: 702");
    // Her mails are from an older version, in which mails expired together with their gifts.
    Edit(adaId, [](practice::Account& seller) {
        for (MPMail& mail : *seller.profile.mails) mail.expiredate = practice::Now();
    });

    // She stays away for a long time.
    Service<host::Clock>().Advance(60 * 24 * hour);
    ada = Connect();
    const MPProfile seller = LogIn(*ada, "ada", adaId);
    EXPECT_TRUE(seller.myAuctionItems->empty());
    ASSERT_EQ(seller.rankingHistory->size(), 1u);
    EXPECT_EQ(seller.rankingHistory->front().value, 1);
    EXPECT_EQ(seller.ruvos->at(0)->lastStatus, RuvoStatus::kLocateUnknown);
    std::vector<NullableText> mailIds;
    for (const MPMail& mail : *seller.mails) mailIds.push_back(mail.uid);
    const auto gifts = *SendAndAwait<MPMailClaimStruct>(*ada, C2SMailClaimRequest::Build(mailIds),
                                                        kMailClaimResponse)
                            .claimeditems;
    EXPECT_EQ(mailIds.size(), 4u) << "the proceeds and three daily rewards";
    EXPECT_GE(gifts.size(), mailIds.size());
    EXPECT_EQ(std::ranges::count(gifts, 700, [](const auto& gift) { return gift->itemquantity; }),
              1);
    bob = Connect();
    EXPECT_EQ(LogIn(*bob, "bob", bobId).onceRuvos->size(), 1u);

    // An offer that has just ended can still be withdrawn.
    Service<host::Clock>().Advance(25 * hour);
    post(creature, 1);
    search({});
    Service<host::Clock>().Advance(25 * hour);
    EXPECT_EQ(CatchError(buy), "refused: 702");
    EXPECT_TRUE(SendAndAwait<MPAuctionSellItemStruct>(
                    *ada, C2SAuctionCancelSellItem::Build(creature), kAuctionSellItemResponse)
                    .isCancel);
    post(creature, 2);
    EXPECT_EQ(CatchError(buy), "refused: 702") << "the buyer saw a different price";
    search({});
    EXPECT_EQ(CatchError(buy), "");
}

TEST_F(GameRequests, EggsAndOffersContainOnlyDefinedSpecies) {
    server.reset();
    Json tables = ReadStaticData();
    constexpr int32_t inUse = 2, goldenEgg = 6;
    for (std::size_t id = inUse + 1; id < tables["ruvoDatas"].size(); ++id) {
        tables["ruvoDatas"][id] = Json::object();
    }
    Service<StaticDataContainer>().Replace(tables);
    const auto isUsed = [](int32_t species) { return 0 < species && species <= inUse; };
    for (int i = 0; i < 20; ++i) {
        EXPECT_TRUE(isUsed(practice::MakeItem(goldenEgg, 1, "Ada").eggData2->id));
    }
    practice::UpdateNpcAccounts(folder);
    const practice::Accounts accounts(folder);
    for (const practice::Account& resident : accounts.All()) {
        for (const auto& ruvo : *resident.profile.ruvos) {
            const bool isForSale = ruvo->lastStatus == RuvoStatus::kLocateAuctions;
            EXPECT_TRUE(!isForSale || isUsed(ruvo->id)) << ruvo->id;
        }
    }
}

TEST_F(GameRequests, ResidentBuysExpiredOffersWithinDailyLimit) {
    const auto restartWithResidents = [this] {
        server.reset();
        practice::UpdateNpcAccounts(folder);
        RestartServer();
    };
    restartWithResidents();
    std::string id;
    auto peer = CreatePlayer("D", id);
    peer->Send(C2STeamEdit::Build({}));
    peer->Await(kAccountTeamEdit);
    const MPProfile me = LogIn(*peer, "D", id);
    const auto post = [&](std::size_t ruvoIndex, int32_t price) {
        SendAndAwait<MPAuctionSellItemStruct>(
            *peer, C2SAuctionSellItem::Build({*me.ruvos->at(ruvoIndex)->uid, price}),
            kAuctionSellItemResponse);
    };
    post(0, 1);
    post(1, 600);
    Service<host::Clock>().Advance(hour);
    post(2, 1);
    Service<host::Clock>().Advance(hour);
    // Each offer ends on the next day, and the server is restarted in between.
    for (const int hours : {22, 1}) {
        Service<host::Clock>().Advance(hours * hour);
        restartWithResidents();
        peer = Connect();
        const MPProfile seller = LogIn(*peer, "D", id);
        std::vector<int32_t> proceeds;
        for (const MPMail& mail : *seller.mails) {
            if (mail.title != "mail/sold/title") continue;
            proceeds.push_back(mail.items->front()->itemquantity);
        }
        EXPECT_EQ(proceeds, std::vector{600}) << "the most expensive creature is sold first";
        EXPECT_EQ(std::ssize(*seller.myAuctionItems), hours == 1 ? 0 : 1);
    }
}

TEST_F(GameRequests, DailyLimitFollowsOfferEndDate) {
    server.reset();
    practice::UpdateNpcAccounts(folder);
    RestartServer();
    std::string adaId, bobId;
    const auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    const auto sell = [&](Peer& peer, const std::string& device, const std::string& id) {
        peer.Send(C2STeamEdit::Build({}));
        peer.Await(kAccountTeamEdit);
        const NullableText ruvo = LogIn(peer, device, id).ruvos->front()->uid;
        SendAndAwait<MPAuctionSellItemStruct>(peer, C2SAuctionSellItem::Build({*ruvo, 600}),
                                              kAuctionSellItemResponse);
    };
    const auto countSold = [&](Peer& peer, const std::string& device, const std::string& id) {
        return std::ranges::count(*LogIn(peer, device, id).mails, "mail/sold/title",
                                  &MPMail::title);
    };
    // No request arrives until both offers have ended, on different days.
    sell(*ada, "ada", adaId);
    Service<host::Clock>().Advance(23 * hour);
    sell(*bob, "bob", bobId);
    Service<host::Clock>().Advance(25 * hour);
    EXPECT_EQ(countSold(*bob, "bob", bobId), 1);
    EXPECT_EQ(countSold(*ada, "ada", adaId), 1);
}

TEST_F(GameRequests, NewOffersAppearAfterKnownOnes) {
    std::string adaId, bobId, cidId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId),
         cid = CreatePlayer("cid", cidId);
    int32_t knownOfferCount = 0;
    for (const auto& [seller, name, id, place] :
         {std::tuple(&ada, "ada", adaId, 0), {&bob, "bob", bobId, 0}, {&ada, "ada", adaId, 1}}) {
        Peer& peer = **seller;
        peer.Send(C2STeamEdit::Build({}));
        peer.Await(kAccountTeamEdit);
        const std::string uid = *LogIn(peer, name, id).ruvos->at(place)->uid;
        SendAndAwait<MPAuctionSellItemStruct>(peer, C2SAuctionSellItem::Build({uid, 700}),
                                              kAuctionSellItemResponse);
        const auto newOffers = *SendAndAwait<MPAuctionSearchItemStruct>(
                                    *cid, C2SAuctionSearchItem::Build({}, knownOfferCount++),
                                    kAuctionSearchItemResponse)
                                    .auctionSellers;
        ASSERT_EQ(newOffers.size(), 1u);
        EXPECT_EQ(newOffers[0].snapshot->uid, uid);
        Service<host::Clock>().Advance(1);
    }
}

TEST_F(GameRequests, AllianceAcceptsApplicantsAndSurvivesRestart) {
    std::string adaId, bobId;
    CreatePlayer("ada", adaId);
    CreatePlayer("bob", bobId);
    Edit(adaId, [](practice::Account& ada) { ada.profile.money = 20000; });
    auto ada = Connect(), bob = Connect();
    LogIn(*ada, "ada", adaId);
    LogIn(*bob, "bob", bobId);
    const auto founded = SendAndAwait<MPAllianceCreateStruct>(
        *ada,
        C2SAllianceCreateRequest::Build("Friends", AllianceInviteMode::kInviteModeReview,
                                        {1, 2, 3, 4, 5, 6}, "Hello"),
        kAllianceCreateResponse);
    EXPECT_EQ(founded.money, 20000 - Def::GetAllianceFoundingCost());
    const auto search = [&](AllianceInviteMode mode) {
        return *SendAndAwait<MPAllianceListStruct>(
                    *bob, C2SAllianceListRequest::Build("friend", mode, 0), kAllianceListResponse)
                    .allianceInfos;
    };
    EXPECT_TRUE(search(AllianceInviteMode::kInviteModeAuto).empty());
    const auto matchingAlliances = search(AllianceInviteMode::kInviteModeReview);
    const auto& alliance = std::get<MPSimpleAllianceInfoStruct>(*matchingAlliances.at(0));
    EXPECT_EQ(SendAndAwait<MPAllianceJoinStruct>(*bob, C2SAllianceJoinRequest::Build(*alliance.uid),
                                                 kAllianceJoinResponse)
                  .role,
              1);
    const auto applied = ada->Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate);
    EXPECT_EQ(applied.allianceProfiles->at(0).uid, bobId);
    // Applicants can neither chat with the alliance nor accept themselves.
    bob->Send(SimpleChatSend::Build({}, "Let me in", 0));
    const auto accept = C2SAllianceUpdateMemberRoleRequest::Build(bobId, AllianceRole::kAMember);
    bob->Send(accept);
    EXPECT_EQ(CatchError([&] { bob->Await(kAllianceUpdatePush); }), "refused: 114");
    // Public messages are kept, however much the members chat.
    ada->Send(SimpleChatSend::Build({}, "Hello", -1));
    ada->Await(kChatReceived);
    constexpr std::size_t messageCount = 200;
    for (std::size_t i = 0; i < messageCount; ++i) {
        ada->Send(SimpleChatSend::Build({}, "Welcome", 0));
        EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Welcome");
    }
    const auto getChatHistory = [&] {
        return *SendAndAwait<MPChatHistoryStruct>(*bob, SimpleChatHistoryRequest::Build(INT32_MAX),
                                                  kChatHistoryResponse)
                    .history;
    };
    EXPECT_EQ(getChatHistory().size(), 1u);
    ada->Send(accept);
    bob->Await(kAllianceUpdatePush);
    EXPECT_EQ(getChatHistory().size(), messageCount + 1);
    Service<host::Clock>().Advance(2);
    constexpr std::size_t pageSize = 30;
    for (std::size_t i = 0; i < pageSize; ++i) {
        ada->Send(SimpleChatSend::Build({}, "Good evening", -1));
        ada->Await(kChatReceived);
    }
    EXPECT_GE(getChatHistory().size(), 2 * pageSize) << "includes the alliance's latest messages";
    ada->Send(C2SChangeName::Build("Adelaide"));
    const auto allianceUpdate = bob->Await<MPAllianceUpdatePushStruct>(kAllianceUpdatePush);
    EXPECT_EQ(std::get<MPAllianceInfo>(*allianceUpdate.allianceInfo).owner, "Adelaide");
    bob->Send(C2SAllianceSkillDonateRequest::Build(1, 500));
    EXPECT_EQ(ada->Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).skill.exp, 500);
    // More than the skill's maximum, and a negative amount.
    for (const int32_t coins : {69'501, -100}) {
        bob->Send(C2SAllianceSkillDonateRequest::Build(1, coins));
        EXPECT_EQ(CatchError([&] { bob->Await(kMailListResponse); }), "refused: 111") << coins;
    }
    bob->Send(SimpleChatSend::Build({}, "Hi", 0));
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Hi");
    // Simulates a message from a time when the server's clock was a day ahead.
    server->Post([&] {
        server->chat.AppendMessage(
            {bobId, "Hi", -1, "Bob", practice::Now() + practice::secondsPerDay}, "");
    });
    const std::size_t previousMessageCount = getChatHistory().size();
    RestartServer();

    ada = Connect();
    bob = Connect();
    for (const MPProfile& profile : {LogIn(*ada, "ada", adaId), LogIn(*bob, "bob", bobId)}) {
        const auto& info = std::get<MPAllianceInfo>(*profile.allianceInfo);
        EXPECT_EQ(info.members->size(), 2u);
        EXPECT_EQ(info.exp, 500);
        EXPECT_EQ(profile.allianceRole, profile.uuid == adaId ? 4 : 2);
    }
    EXPECT_EQ(getChatHistory().size(), previousMessageCount);
    ada->Send(SimpleChatSend::Build({}, "Good morning", -1));
    ada->Await(kChatReceived);
    EXPECT_TRUE(std::ranges::is_sorted(getChatHistory(), std::greater(), &ChatMessage::timestamp))
        << "new messages come after the old ones";
    // After handing over the leadership, the former leader may leave.
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, AllianceRole::kALeader));
    bob->Await(kAllianceInfoUpdate);
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));
    const auto left = bob->Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate);
    EXPECT_EQ(left.allianceProfiles->at(0).role, 0);

    const std::string egg = *LogIn(*bob, "bob", bobId).ruvos->at(3)->uid;
    SendAndAwaitRuvo(*bob, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild));
    Service<host::Clock>().Advance(hour / 2);
    bob->Send(C2SAllianceDismissRequest::Build());
    bob->Await(kAllianceMemberUpdate);
    EXPECT_EQ(LogIn(*bob, "bob", bobId).ruvos->at(3)->lastStatus, RuvoStatus::kLocateEgg)
        << "eggs in the shared nest are returned when the alliance is dissolved";
    const MPRuvoStruct hatchingEgg =
        SendAndAwaitRuvo(*bob, C2SHatchEgg::Build(egg, Def::HatchNestType::Self));
    EXPECT_NEAR(hatchingEgg.hatchTime - practice::Now(), hour / 2, 60)
        << "only the remaining time is left";
}

TEST_F(GameRequests, ReadyEggHatchesWhenOwnerLeavesAlliance) {
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    server->Post([&] {
        practice::Alliance alliance;
        alliance.memberships[adaId].role = static_cast<int32_t>(AllianceRole::kAMember);
        alliance.memberships[bobId].role = static_cast<int32_t>(AllianceRole::kALeader);
        server->alliances.Add(alliance);
    });
    const std::string egg = *LogIn(*ada, "ada", adaId).ruvos->at(3)->uid;
    ada->Send(C2SChangeName::Build("Grace"));
    SendAndAwaitRuvo(*ada, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild));
    const auto hatchUpdate = bob->Await<MPAllianceHatchUpdateStruct>(kAllianceHatchUpdate);
    EXPECT_EQ(hatchUpdate.eggs->at(0)->firstOwnerAlias, "Grace")
        << "the nest shows the owner's new name";
    Service<host::Clock>().Advance(6 * hour);
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));
    EXPECT_EQ(bob->Await<MPAllianceHatchPopStruct>(kAllianceHatchPop).eggsid->at(0), egg);
    const MPProfile profile = LogIn(*ada, "ada", adaId);
    EXPECT_EQ(profile.ruvos->at(3)->lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(GameRequests, ConflictingAllianceRequestsGetSpecificErrors) {
    using enum AllianceRole;
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    server->Post([&] {
        practice::Alliance alliance;
        alliance.id = "club";
        alliance.memberships[adaId].role = static_cast<int32_t>(kALeader);
        server->alliances.Add(alliance);
    });
    const auto changeRole = [](Peer& client, const std::string& target, AllianceRole role) {
        return CatchError([&] {
            SendAndAwait<MPAllianceUpdateMemberRoleStruct>(
                client, C2SAllianceUpdateMemberRoleRequest::Build(target, role),
                kAllianceMemberUpdate);
        });
    };
    EXPECT_EQ(changeRole(*ada, bobId, kAMember), "refused: 119");
    EXPECT_EQ(changeRole(*ada, bobId, kAUnknown), "")
        << "removing a player who has already left isn't an error";
    EXPECT_EQ(changeRole(*bob, bobId, kAUnknown), "") << "leaving twice isn't an error";
    EXPECT_EQ(changeRole(*bob, adaId, kAUnknown), "refused: 118");
    EXPECT_EQ(changeRole(*ada, "nobody", kAMember), "refused: 106");
    ada->Send(C2SAllianceDismissRequest::Build());
    ada->Await(kAllianceMemberUpdate);
    EXPECT_EQ(CatchError([&] {
                  SendAndAwait<MPAllianceJoinStruct>(*bob, C2SAllianceJoinRequest::Build("club"),
                                                     kAllianceJoinResponse);
              }),
              "refused: 120");
}

TEST_F(GameRequests, ReadyEggOfAbsentMemberLeavesSharedNest) {
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    server->Post([&] {
        practice::Alliance alliance;
        for (const std::string& id : {adaId, bobId}) {
            alliance.memberships[id].role = static_cast<int32_t>(AllianceRole::kAMember);
        }
        server->alliances.Add(alliance);
    });
    const std::string egg = *LogIn(*ada, "ada", adaId).ruvos->at(3)->uid;
    SendAndAwaitRuvo(*ada, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild));
    ada.reset();
    const auto countEggs = [&] {
        const auto response = SendAndAwait<MPAllianceUpdatePushStruct>(
            *bob, C2SAllianceInfoRequest::Build(), kAllianceUpdatePush);
        return std::get<MPAllianceInfo>(*response.allianceInfo).eggs->size();
    };
    Service<host::Clock>().Advance(6 * hour);
    EXPECT_EQ(countEggs(), 1u);
    const std::string second = *LogIn(*bob, "bob", bobId).ruvos->at(3)->uid;
    EXPECT_EQ(CatchError([&] {
                  SendAndAwaitRuvo(*bob, C2SHatchEgg::Build(second, Def::HatchNestType::Guild));
              }),
              "refused: 113");
    Service<host::Clock>().Advance(24 * hour);
    EXPECT_EQ(countEggs(), 0u);
    const auto hatchedRuvo = LogIn(*Connect(), "ada", adaId).ruvos->at(3);
    EXPECT_EQ(hatchedRuvo->lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(GameRequests, InvasionsChangeTrophiesAndCaptivesCanBeFreed) {
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    const auto search = [&](bool isNew = false) {
        return *SendAndAwait<MPLobbySearchAggressionStruct>(
                    *ada, C2SLobbySearchAggressionRequest::Build(1, isNew),
                    kSearchAggressionResponse)
                    .rival;
    };
    const auto invade = [&](const std::string& id) {
        return SendAndAwait<MPLobbyEnterAggressionStruct>(
            *ada, C2SLobbyEnterAggressionRequest::Build(id, 0), kEnterAggressionResponse);
    };
    const auto finishInvasion = [&](NetFinishStatus status) {
        return SendAndAwait<MPFinishAggressionStruct>(
            *ada, C2SFinishAggressionRequest::Build(status, {5, 5, 5}), kFinishAggressionResponse);
    };
    // Returns the trophy change reported to the invaded player.
    const auto awaitReportedTrophies = [&] {
        return bob->Await<MPMail>(kMailListResponse).parameters->at(0);
    };
    EXPECT_TRUE(search().empty()) << "players in the tutorial can't be invaded";
    const auto setBobsShield = [&](int64_t endTime) {
        server->Post([&, endTime] {
            practice::Account& account = server->accounts.Change(bobId);
            account.profile.shieldTimeStamp = static_cast<int32_t>(endTime);
            account.profile.trophies = 50;
        });
    };
    setBobsShield(practice::Now() + 60);
    bob->Send(
        C2STutorialUpdateRequest::Build(Service<StaticDataContainer>().GetTutorialData().Count()));
    bob->Await(kConditionalDungeonUpdate);
    EXPECT_TRUE(search().empty()) << "players with a shield can't be invaded";
    setBobsShield(0);
    ASSERT_EQ(search().size(), 1u);
    std::string cleoId;
    const auto cleo = CreatePlayer("cleo", cleoId);
    server->Post([&] {
        FinishTutorial(server->accounts.Change(cleoId));
        practice::Alliance alliance;
        for (const std::string& id : {bobId, cleoId}) {
            alliance.memberships[id].role = static_cast<int32_t>(AllianceRole::kAMember);
        }
        server->alliances.Add(alliance);
    });
    EXPECT_EQ(search().size(), 1u);
    const int32_t gems = LogIn(*ada, "ada", adaId).gems;
    EXPECT_EQ(search(true).size(), 2u) << "a paid search finds new rivals";
    EXPECT_EQ(LogIn(*ada, "ada", adaId).gems, gems - Def::GetInvasionSearchCost())
        << "the search costs as much as displayed";
    EXPECT_EQ(CatchError([&] { search(true); }), "refused: 123")
        << "a search that finds no new rivals isn't charged";
    setBobsShield(practice::Now() + 60);
    EXPECT_EQ(CatchError([&] { invade(bobId); }), "refused: 124")
        << "the shield was activated after the search";
    setBobsShield(0);
    invade(bobId);
    setBobsShield(practice::Now() + 60);
    EXPECT_EQ(CatchError([&] { invade(""); }), "refused: 124")
        << "an invasion can't be resumed against a shield";
    EXPECT_EQ(LogIn(*ada, "ada", adaId).resumedungeonid, 0);
    setBobsShield(0);
    EXPECT_EQ(invade(bobId).aggressionCount, 4) << "the interrupted invasion was refunded";
    EXPECT_EQ(invade("").aggressionCount, 4) << "resuming an invasion is free";
    const auto victory = finishInvasion(NetFinishStatus::Win);
    EXPECT_EQ(victory.trophies, 2);
    EXPECT_EQ(victory.winCombos, 1);
    EXPECT_EQ(awaitReportedTrophies(), "-2");
    EXPECT_EQ(
        cleo->Await<MPAllianceInfoUpdateStruct>(kAllianceInfoUpdate).allianceInfoUpdate.trophies,
        48);
    EXPECT_EQ(CatchError([&] { invade(bobId); }), "refused: 111")
        << "the same player can't be invaded twice in a row";
    search(true);
    invade(bobId);
    const auto defeat = finishInvasion(NetFinishStatus::Lose);
    EXPECT_EQ(defeat.trophies, 0);
    EXPECT_EQ(defeat.winCombos, 0);
    EXPECT_EQ(awaitReportedTrophies(), "3");
    server->Post([&] { server->accounts.Change(adaId).profile.aggressionCount = 0; });
    EXPECT_EQ(CatchError([&] { invade(bobId); }), "refused: 109");

    std::string captive, second;
    Edit(bobId, [&](practice::Account& account) {
        for (auto& each : *account.profile.ruvos) each->lastStatus = {};
        for (std::size_t i = 0; i < 2; ++i) {
            MPRuvoStruct& ruvo = *account.profile.ruvos->at(i);
            (i == 0 ? captive : second) = *ruvo.uid;
            ruvo.lastStatus = RuvoStatus::kKidnapped;
            account.captives[*ruvo.uid] = {adaId, practice::Now() + 3600};
        }
    });
    bob = Connect();
    LogIn(*bob, "bob", bobId);
    const auto captives = SendAndAwait<MPResqueRivalDataList>(
        *bob, C2SSearchResqueRequest::Build(-1), kSearchResqueResponse);
    EXPECT_EQ(captives.rival->at(0).kidnapperalias, "ada");
    // A member of the team is missing.
    bob->Send(C2SEnterResqueRequest::Build(captive, 0));
    EXPECT_EQ(CatchError([&] { bob->Await(kEnterResqueResponse); }), "refused: 105");
    const MPProfile profile = LogIn(*bob, "bob", bobId);
    for (const char* const captivity : {"for an hour", "that has just ended"}) {
        const auto ransomResult = SendAndAwait<MPKidnapReduceTimeStruct>(
            *bob, C2SRedeuceKidnapRequest::Build(second, 1), kReduceKidnapTimeResponse);
        EXPECT_EQ(ransomResult.items->at(0)->itemquantity,
                  profile.gems - Def::FindBoostCost(3600).value())
            << captivity;
    }
    bob->Send(C2STeamEdit::Build({{"", {{profile.ruvos->at(1)->uid}}}}));
    bob->Await(kAccountTeamEdit);
    const auto rescue = [&] {
        SendAndAwait<MPLobbyEnterAggressionStruct>(*bob, C2SEnterResqueRequest::Build(captive, 0),
                                                   kEnterResqueResponse);
    };
    rescue();
    bob->Send(C2SFinishResqueRequest::Build(NetFinishStatus::Lose, {0}));
    bob->Await(kFinishResqueResponse);
    // The captive isn't free yet.
    rescue();
    EXPECT_EQ(
        SendAndAwaitRuvo(*bob, C2SFinishResqueRequest::Build(NetFinishStatus::Win, {1})).lastStatus,
        RuvoStatus::kLocateUnknown);
}

TEST_F(GameRequests, RankingsListBestPlayersAndGrantRewards) {
    std::string adaId, bobId;
    CreatePlayer("ada", adaId);
    CreatePlayer("bob", bobId);
    const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
    const SPRankingScheduleData& contest = *std::ranges::find_if(
        schedules, [](const auto& candidate) { return candidate.endDate > practice::Now(); });
    Edit(adaId, [&](practice::Account& ada) {
        ada.profile.trophies = 50;
        ada.profile.exp = 50'000;
        ada.profile.rankingHistory = {{{contest.id, 0, 0, 7}}};
    });
    const auto ada = Connect();
    constexpr int32_t expert = 3;
    EXPECT_EQ(LogIn(*ada, "ada", adaId).playerTitle, expert);
    const auto ranks = *SendAndAwait<MPPlayerRankingStruct>(
                            *ada, C2SPlayerRankingRequest::Build(false), kPlayerRankingResponse)
                            .ranks;
    ASSERT_EQ(ranks.size(), 2u);
    EXPECT_EQ(ranks[0].info.uid, adaId);
    EXPECT_EQ(ranks[0].info.title, expert);
    EXPECT_EQ(ranks[1].info.title, 0);
    const auto claim = [&] {
        return *SendAndAwait<MPSPRankingClaimStruct>(*ada,
                                                     C2SSPRankingClaimRequest::Build(contest.id),
                                                     kSPRankingRankingClamResponse)
                    .items;
    };
    EXPECT_EQ(CatchError(claim), "refused: 111") << "the contest is still running";
    // The game keeps showing a contest for five months after it ends.
    constexpr auto threeMonths = 92 * 24 * hour;
    Service<host::Clock>().Advance(static_cast<double>(contest.endDate - practice::Now()) +
                                   threeMonths);
    const MPProfile previousProfile = LogIn(*ada, "ada", adaId);
    const auto rewards = claim();
    ASSERT_EQ(rewards.size(), contest.rewardsList[0].reward.size());
    ASSERT_EQ(rewards[0]->itemType, Def::GemItemId);
    EXPECT_EQ(LogIn(*ada, "ada", adaId).gems, previousProfile.gems + rewards[0]->itemquantity);
    EXPECT_EQ(CatchError(claim), "refused: 111");
}

TEST_F(GameRequests, ContestsExcludeResidentsAndShareTiedRanks) {
    const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
    const int32_t contest = contests[0].id;
    std::string id;
    for (const auto& [name, points] :
         {std::pair{"resident", 9}, {"ada", 7}, {"bob", 7}, {"cleo", 3}}) {
        CreatePlayer(name, id);
        Edit(id, [&](practice::Account& account) {
            if (points == 9) account.deviceId.clear();
            account.profile.rankingHistory = {{{contest, 0, 0, points}}};
        });
    }
    const auto cleo = Connect();
    LogIn(*cleo, "cleo", id);
    const auto page = SendAndAwait<MPSPRankingStruct>(
        *cleo, C2SSPRankingListRequest::Build(contest, 0), kSPRankingResponse);
    std::vector<int32_t> ranks;
    for (const auto& row : *page.rankData) ranks.push_back(row.rank);
    EXPECT_EQ(ranks, (std::vector{1, 1, 3}));
    EXPECT_EQ(page.selfRank.rank, 3);
}

std::map<std::string, std::string> ReadAllFiles(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files[entry.path()] = *host::ReadFile(entry.path());
    }
    return files;
}

TEST_F(GameRequests, AllianceRolesLimitAllowedActions) {
    std::map<std::string, std::unique_ptr<Peer>> peers;
    std::map<std::string, std::string> ids;
    for (const char* const name : {"leader", "deputy", "member", "applicant", "stranger"}) {
        peers[name] = CreatePlayer(name, ids[name]);
    }
    const MPProfile applicant = LogIn(*peers["applicant"], "applicant", ids["applicant"]);
    constexpr std::size_t maxComments = 50;
    server->Post([&] {
        const auto addAlliance = [&](const std::string& name, AllianceInviteMode mode) -> auto& {
            practice::Alliance alliance;
            alliance.id = alliance.name = name;
            alliance.mode = mode;
            return server->alliances.Add(alliance);
        };
        addAlliance("open", AllianceInviteMode::kInviteModeAuto);
        addAlliance("private", AllianceInviteMode::kInviteModePrivate);
        practice::Alliance& fullAlliance = addAlliance("full", AllianceInviteMode::kInviteModeAuto);
        const auto join = [&](const std::string& id, AllianceRole role) {
            fullAlliance.memberships[id].role = static_cast<int32_t>(role);
        };
        join(ids["leader"], AllianceRole::kALeader);
        join(ids["deputy"], AllianceRole::kACoLeader);
        join(ids["member"], AllianceRole::kAMember);
        join(ids["applicant"], AllianceRole::kAInReivew);
        const int32_t maxMembers = Service<StaticDataContainer>().GetAllianceData()[1].member;
        for (int32_t i = 3; i < maxMembers; ++i) join(std::to_string(i), AllianceRole::kAMember);
        fullAlliance.comments.resize(maxComments);
    });
    const auto change = [&](const std::string& name, AllianceRole role) {
        return EncodeRequest(C2SAllianceUpdateMemberRoleRequest::Build(ids[name], role));
    };
    const auto join = [](const std::string& alliance) {
        return EncodeRequest(C2SAllianceJoinRequest::Build(alliance));
    };
    const struct {
        std::string actor, action;
        MessageBody request;
        int errorCode;
    } cases[] = {
        {"deputy", "exiles a member", change("member", AllianceRole::kAUnknown), 114},
        {"member", "fills the board with nothing",
         EncodeRequest(C2SAllianceCommentRequest::Build(std::string(400, '\n') + "!")), 104},
        {"deputy", "demotes the leader", change("leader", AllianceRole::kAMember), 114},
        {"deputy", "appoints a leader", change("member", AllianceRole::kALeader), 114},
        {"deputy", "accepts one too many", change("applicant", AllianceRole::kAMember), 113},
        {"member", "dissolves it", EncodeRequest(C2SAllianceDismissRequest::Build()), 114},
        {"member", "edits it",
         EncodeRequest(C2SAllianceInfoUpdateRequest::Build(
             {{Def::AllianceInfoUpdateFlags::intro, std::string("Mine!")}})),
         114},
        {"applicant", "uses its nest",
         EncodeRequest(C2SHatchEgg::Build(*applicant.ruvos->at(3)->uid, Def::HatchNestType::Guild)),
         114},
        {"leader", "joins another one", join("open"), 111},
        {"stranger", "joins a full one", join("full"), 113},
        {"stranger", "joins a private one", join("private"), 120},
    };
    for (const auto& [actor, action, request, errorCode] : cases) {
        Peer& peer = *peers[actor];
        peer.Send({PacketType::kStreamPacket, request});
        EXPECT_EQ(CatchError([&] { peer.Await(kAccountReceived); }),
                  "refused: " + std::to_string(errorCode))
            << actor << " " << action;
    }

    // The newest comment replaces the oldest.
    peers["member"]->Send(C2SAllianceCommentRequest::Build("News"));
    peers["member"]->Await(kAllianceCommentResponse);
    const auto allianceUpdate = SendAndAwait<MPAllianceUpdatePushStruct>(
        *peers["leader"], C2SAllianceInfoRequest::Build(), kAllianceUpdatePush);
    const auto comments = *std::get<MPAllianceInfo>(*allianceUpdate.allianceInfo).comments;
    EXPECT_EQ(comments.size(), maxComments);
    EXPECT_EQ(comments.back().content, "News");
}

TEST_F(GameRequests, InvalidRequestsAreRejectedWithoutEffect) {
    std::string adaId, bobId;
    const auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    // Prepares the accounts so that each request below is rejected for exactly one reason.
    server->Post([&] {
        for (const std::string& id : {adaId, bobId}) {
            practice::Account& seller = server->accounts.Change(id);
            FinishTutorial(seller);
            MPRuvoStruct offeredRuvo = practice::MakeRuvo(1, id, RuvoStatus::kLocateAuctions);
            offeredRuvo.lastInteractionTime = practice::Now();
            seller.profile.ruvos->push_back(offeredRuvo);
            seller.profile.myAuctionItems->push_back({offeredRuvo.uid, 1});
        }
        MPProfile& profile = server->accounts.Change(adaId).profile;
        constexpr int32_t freePotion = 1, freeBreeding = 2;
        profile.finishPopupTutorial = {{freePotion, freeBreeding}};
        profile.lastCoupleRecord = {"another egg", Def::maxRerolls, false, {{}}, {{}}, {{}}};
        profile.coupleRuvoCapacity = 0;
        profile.ruvos->at(0)->lifePoint = 0;
        profile.ruvos->push_back(practice::MakeRuvo(1, adaId, RuvoStatus::kLocateHatch));
        profile.ruvos->back()->hatchTime = practice::Now() + 3600;
    });
    const MPProfile me = LogIn(*ada, "ada", adaId), other = LogIn(*bob, "bob", bobId);
    const std::string ownRuvo = *me.ruvos->at(0)->uid, second = *me.ruvos->at(1)->uid,
                      egg = *me.ruvos->at(3)->uid, offeredRuvo = *me.ruvos->at(4)->uid,
                      hatchingEgg = *me.ruvos->at(5)->uid, foreignRuvo = *other.ruvos->at(0)->uid,
                      offeredForeignRuvo = *other.ruvos->at(4)->uid;
    const auto encode = [](const auto& request) { return EncodeRequest(request); };
    const struct {
        std::string_view description;
        MessageBody request;
        int errorCode;
    } cases[] = {
        {"level up too cheaply", encode(C2SRuvoLevelUp::Build(1, ownRuvo)), 112},
        {"level up a foreign creature", encode(C2SRuvoLevelUp::Build(24, foreignRuvo)), 110},
        {"level up an egg", encode(C2SRuvoLevelUp::Build(24, egg)), 111},
        {"release a foreign creature", encode(C2SRuvoSellRequest::Build({egg, foreignRuvo})), 110},
        {"release nobody", encode(C2SRuvoSellRequest{{kPetSell}, {}}), 111},
        {"release a member of a team", encode(C2SRuvoSellRequest::Build({egg, ownRuvo})), 111},
        {"breed with oneself", encode(C2SCouple::Build(ownRuvo, 0, ownRuvo, 0, 0, {}, {})), 111},
        {"breed with a foreign creature",
         encode(C2SCouple::Build(ownRuvo, 0, foreignRuvo, 0, 0, {}, {})), 110},
        {"lock without stones", encode(C2SCouple::Build(ownRuvo, 0, second, 0, -50, {}, {})), 109},
        {"breed with a partner that one hasn't got",
         encode(C2SCouple::Build(ownRuvo, 0, foreignRuvo, 1, 0, {}, {})), 110},
        {"breed for nothing twice", encode(C2SPetAdvCoupleTutorialRequest::Build(2)), 111},
        {"lock without a trend", encode(C2SCouple::Build(ownRuvo, 0, second, 0, 0, {}, {0})), 111},
        {"lock a skill of others", encode(C2SCouple::Build(ownRuvo, 0, second, 0, -50, {40}, {})),
         111},
        {"lock what there isn't", encode(C2SCouple::Build(ownRuvo, 0, second, 0, -50, {}, {-7})),
         111},
        {"reroll an old egg", encode(C2SCoupleRegenerateAttributeRequest::Build(egg)), 111},
        {"hatch outside a nest", encode(C2SRuvoStatusUpdate::Build(egg)), 111},
        {"hatch in no alliance's nest", encode(C2SHatchEgg::Build(egg, Def::HatchNestType::Guild)),
         118},
        {"hatch at once like a newcomer",
         encode(C2SHatchBoost::Build(hatchingEgg, Def::HatchBoostType::Tutorial)), 111},
        {"use a potion that one hasn't got",
         encode(C2SPetUsePotionRequest::Build(ownRuvo, Def::LpPotion)), 109},
        {"use a potion in vain", encode(C2SPetUsePotionRequest::Build(second, Def::LpPotion)), 111},
        {"use a coin as a potion", encode(C2SPetUsePotionRequest::Build(ownRuvo, Def::CoinItemId)),
         111},
        {"sell for less than nothing", encode(C2SAuctionSellItem::Build({ownRuvo, -5})), 112},
        {"sell an egg", encode(C2SAuctionSellItem::Build({egg, 5})), 111},
        {"sell a member of a team", encode(C2SAuctionSellItem::Build({ownRuvo, 5})), 111},
        {"sell a foreign creature", encode(C2SAuctionSellItem::Build({foreignRuvo, 5})), 110},
        {"buy what isn't for sale", encode(C2SAuctionBuyItem::Build(foreignRuvo)), 702},
        {"buy from oneself", encode(C2SAuctionBuyItem::Build(offeredRuvo)), 111},
        {"buy without room", encode(C2SAuctionBuyItem::Build(offeredForeignRuvo)), 113},
        {"withdraw an egg", encode(C2SAuctionCancelSellItem::Build(egg)), 111},
        {"buy a negative amount", encode(C2SBuyItem::Build(4, -3)), 111},
        {"buy too much", encode(C2SBuyItem::Build(4, 99)), 109},
        {"buy no offer", encode(C2SBuyItem::Build(0, 1)), 111},
        {"use an item that one hasn't got", encode(C2SUseItem::Build(55)), 109},
        {"use a coin as a shield", encode(C2SUseItem::Build(Def::CoinItemId)), 111},
        {"claim an open quest", encode(C2SQuestClaimRewardRequest::Build(1, 0)), 111},
        {"enter a locked level", encode(C2SEnterDungeonRequest::Build(105, {}, 0)), 111},
        {"enter with a team that there isn't", encode(C2SEnterDungeonRequest::Build(101, {}, 4)),
         105},
        {"enter with a boost that one hasn't got",
         encode(C2SEnterDungeonRequest::Build(101, {139}, 0)), 109},
        {"enter with a boost twice", encode(C2SEnterDungeonRequest::Build(101, {139, 139}, 0)),
         111},
        {"win without a battle",
         encode(C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9}, 14, 3, 9, 9)), 111},
        {"invade whom one wasn't shown", encode(C2SLobbyEnterAggressionRequest::Build(bobId, 0)),
         111},
        {"win no invasion", encode(C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {9})),
         111},
        {"free who is free", encode(C2SEnterResqueRequest::Build(foreignRuvo, 0)), 125},
        {"shorten no jail time", encode(C2SRedeuceKidnapRequest::Build(egg, 0)), 111},
        {"found an alliance without coins",
         encode(C2SAllianceCreateRequest::Build("A", AllianceInviteMode::kInviteModeAuto,
                                                {1, 2, 3, 4, 5, 6}, "")),
         109},
        {"dismiss no alliance", encode(C2SAllianceDismissRequest::Build()), 118},
        {"donate to no alliance", encode(C2SAllianceSkillDonateRequest::Build(1, 100)), 118},
        {"claim no contest", encode(C2SSPRankingClaimRequest::Build(99)), 111},
        {"bring over no species", encode(C2STransferPet::Build(1, 1, 1, 1, 1, 99)), 110},
    };
    const auto initialFiles = ReadAllFiles(folder);
    const std::string initialState = ServerState();
    for (const auto& [description, request, errorCode] : cases) {
        ada->Send({PacketType::kStreamPacket, request});
        EXPECT_EQ(CatchError([&] { ada->Await(kAccountReceived); }),
                  "refused: " + std::to_string(errorCode))
            << description;
        EXPECT_EQ(ReadAllFiles(folder), initialFiles) << description;
        EXPECT_EQ(ServerState(), initialState) << description;
    }
}

}  // namespace
}  // namespace ruvo
