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
#include "tests/practice/Practice.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

using Game = Practice;

constexpr auto hour = 3600.0;
/// The ID of an event whose chapter closes within four years, and of one of its levels.
constexpr int32_t testEventId = 3, testEventLevelId = 921;
constexpr auto fourYears = 4 * 365 * 24 * hour;

template <class Answer, class Request>
Answer SendAndAwait(Peer& peer, const Request& request, InnerGamePacketType answer) {
    peer.Send(request);
    return peer.Await<Answer>(answer);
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

TEST_F(Game, CreaturesCanBeLevelledSoldAndTransferred) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    const MPRuvoStruct first = *me.ruvos->at(0), egg = *me.ruvos->at(3);
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[first.id];
    const int32_t cost = Def::FindLevelUpCost(species, first.exp).value();
    const auto grown = SendAndAwait<MPRuvoLevelUpStruct>(
        *peer, C2SRuvoLevelUp::Build(cost, *first.uid), kPetLevelUpResponse);
    EXPECT_EQ(grown.exp, species.GetRequiredExp(species.GetLevel(first.exp) + 1));
    EXPECT_EQ(grown.money, me.money - cost);

    const auto sold = SendAndAwait<MPRuvoSellStruct>(*peer, C2SRuvoSellRequest::Build({*egg.uid}),
                                                     kPetSellResponse);
    EXPECT_EQ(sold.money, grown.money + 100);

    const auto bringOver = C2STransferPet::Build(1, 1, 1, 1, 1, first.id);
    SendAndAwait<MPPetStatusUpdate>(*peer, bringOver, kAccountTransferPetReceived);
    EXPECT_EQ(ErrorOf([&] {
                  SendAndAwait<MPPetStatusUpdate>(*peer, bringOver, kAccountTransferPetReceived);
              }),
              "refused: 111");
    const auto another = C2STransferPet::Build(1, 1, 1, 1, 2, first.id);
    SendAndAwait<MPPetStatusUpdate>(*peer, another, kAccountTransferPetReceived);
    EXPECT_EQ(LogIn(*peer, "D", *me.uuid).ruvos->size(), 5u);
}

TEST_F(Game, BreedingRespectsParentsLocksAndPrices) {
    std::string id;
    CreatePlayer("D", id);
    std::vector<std::string> parents;
    Edit(id, [&](practice::Account& me) {
        practice::SetShifts(*me.profile.ruvos->at(0), {20, 3, 2, 1, 0});
        practice::SetShifts(*me.profile.ruvos->at(1), {1, 2, 3, 4, 19});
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
    server->Post([tables = WithGemsForLocks()] { Service<StaticDataContainer>().Replace(tables); });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    const auto& data = Service<StaticDataContainer>().GetRuvoData();
    const RuvoData& species = data[me.ruvos->at(0)->id];
    const int32_t otherLimit = data[me.ruvos->at(1)->id].rankMr;
    const int32_t lockedSkill = species.skillList.back(), lockedAttribute = 1;

    EXPECT_EQ(ErrorOf([&] {
                  SendAndAwait<MPCoupleStruct>(
                      *peer, C2SCouple::Build(parents[0], 0, parents[2], 0, 0, {}, {}),
                      kPetCoupleResponse);
              }),
              "refused: 111")
        << "a parent would lose its last life point";
    const auto bred = SendAndAwait<MPCoupleStruct>(
        *peer,
        C2SCouple::Build(parents[0], 0, parents[1], 0, -50, {lockedSkill}, {lockedAttribute}),
        kPetCoupleResponse);
    EXPECT_EQ(bred.money, me.money - CoupleCostCalculator::GetCoupleCostCoin(1, 1, 1));
    EXPECT_EQ(bred.gems, me.gems - CoupleCostCalculator::GetCoupleCostGem(1, 1, 1));
    ASSERT_EQ(bred.items->size(), 3u);
    for (const auto& stone : *bred.items) EXPECT_EQ(stone->itemquantity, 4);
    const auto check = [&](const MPRuvoStruct& egg) {
        EXPECT_EQ(egg.id, species.id);
        EXPECT_EQ(egg.uvhp, 20);
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.uvabilityDefense, species.rankMr),
                  Def::GetAttributeCrownLv(19, otherLimit))
            << "the same grade as displayed for the parent";
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.uvattack, species.rankAd), Def::RuvoCrownLv::Gold);
        EXPECT_EQ(std::ranges::count(*egg.skillIDs, lockedSkill), 1);
        for (const int32_t skill : *egg.skillIDs) {
            EXPECT_EQ(std::ranges::count(species.skillList, skill), 1);
        }
    };
    check(*bred.egg);
    const std::string egg = *bred.egg->uid;

    const auto reroll = [&] {
        return SendAndAwait<MPRerollStruct>(*peer, C2SCoupleRegenerateAttributeRequest::Build(egg),
                                            kPetReGenerateAttributeResponse);
    };
    EXPECT_EQ(reroll().gems, bred.gems - CoupleCostCalculator::GetRerollCostGem(1, 1, 1).value());
    const auto other = *peer->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    check(*other[0]);
    EXPECT_EQ(other[0]->uvattack, bred.egg->uvattack);
    for (int i = 1; i < Def::maxRerolls; ++i) reroll();
    EXPECT_EQ(ErrorOf(reroll), "refused: 111");
    // Locked values never change, however often the egg is rerolled.
    constexpr int32_t draws = 50;
    server->Post(
        [&] { server->accounts.Change(id).profile.lastCoupleRecord->rerollCount = draws; });
    for (int32_t i = 0; i < draws; ++i) {
        reroll();
        check(*peer->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data->at(0));
    }
    SendAndAwait<MPSimpleIncomePacket>(*peer, C2SCoupleAttributeConfirmRequest::Build(egg),
                                       kPetAttributeConfirmResponse);

    const MPRuvoStruct nestling =
        SendAndAwaitRuvo(*peer, C2SHatchEgg::Build(egg, Def::HatchNestType::Self));
    EXPECT_EQ(nestling.lastStatus, RuvoStatus::kLocateHatch);
    const auto oneMore = C2SHatchEgg::Build(*me.ruvos->at(3)->uid, Def::HatchNestType::Self);
    EXPECT_EQ(ErrorOf([&] { SendAndAwaitRuvo(*peer, oneMore); }), "refused: 113");
    const auto hatch = C2SRuvoStatusUpdate::Build(egg);
    EXPECT_EQ(ErrorOf([&] { SendAndAwaitRuvo(*peer, hatch); }), "refused: 111");
    const auto boost = [&](Def::HatchBoostType type) {
        return SendAndAwait<MPRuvoHatchBoostStruct>(*peer, C2SHatchBoost::Build(egg, type),
                                                    kHatchBoostResponse);
    };
    const auto seen = boost(Def::HatchBoostType::Video);
    const float skipped = Service<StaticDataContainer>().GetGMSetting("HatchVideoSkipTime");
    EXPECT_EQ(seen.egg->hatchTimeStamp, nestling.hatchTimeStamp - Truncate(skipped));
    const int32_t gems = Def::FindBoostCost(seen.egg->hatchTimeStamp - practice::Now()).value();
    EXPECT_EQ(boost(Def::HatchBoostType::Gem).gem, seen.gem - gems);
    EXPECT_EQ(boost(Def::HatchBoostType::Gem).gem, seen.gem - gems)
        << "the egg is ready, so the boost is free";
    EXPECT_EQ(SendAndAwaitRuvo(*peer, hatch).lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(Game, DungeonVictoryGrantsRewardsAndProgress) {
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
    EXPECT_EQ(ErrorOf([&] { WinLevel(*peer, 101, allMissions, {0, 0, 0}); }), "refused: 111")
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
    EXPECT_EQ(ErrorOf([&] { SendAndAwait<MPClaimQuestData>(*peer, quest, kClaimQuestResponse); }),
              "refused: 111");
    const MPProfile later = LogIn(*peer, "D", *me.uuid);
    EXPECT_EQ(later.completedDungeons->size(), 3u);
    EXPECT_EQ(later.completedDungeons->at(0).dungeons->at(0), 15);
    EXPECT_EQ(later.resumedungeonid, 0);
}

TEST_F(Game, ABoostLastsUntilItsBattleEnds) {
    std::string id;
    CreatePlayer("D", id);
    Edit(id, [](practice::Account& me) {
        me.AddItem({Def::DoubleExpMoney, 1, {}, {}});
        // The level has been won before, since a first victory may bring extra coins.
        me.profile.completedDungeons->push_back({101, {{1}}});
    });
    server->Post([&] {
        practice::Alliance alliance;
        alliance.people[id].role = static_cast<int32_t>(AllianceRole::kAMember);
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
    EXPECT_EQ(result.kxp - me.exp, level.rewardExp * 3 / 2 * 2);
    EXPECT_EQ(result.money - me.money, level.rewardCoin * 5 / 2 * 2)
        << "skills can at most double the coins, and the alliance adds 50 %";

    server->Post([&] {
        server->alliances.Change("").skills = {
            {static_cast<int32_t>(Def::AllianceSkillType::Exp), 1600}};
    });
    enter({});
    EXPECT_EQ(win(0, 0).kxp - result.kxp, level.rewardExp * 105 / 100);
}

TEST_F(Game, MissionsCountOnlyMatchingActions) {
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
    EXPECT_EQ(ErrorOf([&] { peer->Await(kGameEnterDungeonResponse); }), "refused: 105")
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
        std::string_view what;
    } cases[] = {
        {2, 0, "three stars"},
        {7, 6, "prey of one species, which others accompany"},
        {8, 3, "levels of the event"},
        {11, 3, "a combo in one battle"},
    };
    const MPProfile now = LogIn(*peer, "D", id);
    for (const auto& [number, progress, what] : cases) {
        for (const auto& group : *now.questEvent) {
            const auto quest = std::ranges::find(*group.detail, number, &MPQuestData::id);
            if (quest != group.detail->end()) EXPECT_EQ(quest->current, progress) << what;
        }
    }
}

TEST_F(Game, AllChapterStarsSendOneRewardMail) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    constexpr int32_t secondStar = 4;
    for (const int32_t level : {901, 902, 903}) WinLevel(*peer, level, allMissions - secondStar);
    const auto letters = [&] {
        const MPProfile now = LogIn(*peer, "D", *me.uuid);
        return std::ranges::count(*now.mails, "mail/star_reward_title", &MPMail::title);
    };
    for (const int32_t level : {901, 902}) WinLevel(*peer, level, secondStar);
    EXPECT_EQ(letters(), 0);
    for (int32_t i = 0; i < 2; ++i) WinLevel(*peer, 903, secondStar);
    EXPECT_EQ(letters(), 1);
}

TEST_F(Game, EventMissionsCountWinsAndLevelUps) {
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
        int32_t sum = 0;
        const MPProfile now = LogIn(*peer, "D", id);
        for (const auto& group : *now.questEvent) {
            if (group.groupId != event) continue;
            for (const MPQuestData& quest : *group.detail) sum += quest.current;
        }
        return sum;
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

TEST_F(Game, FinishedMissionStaysClaimableTheNextDay) {
    std::string id;
    CreatePlayer("D", id);
    constexpr int32_t daily = 0, dailyWins = 1, gamesWins = 12;
    const auto isMeant = [](const MPQuestData& quest) {
        return quest.id == dailyWins || quest.id == gamesWins;
    };
    Edit(id, [&](practice::Account& me) {
        for (auto& group : *me.profile.questEvent) {
            for (MPQuestData& quest : *group.detail) {
                if (isMeant(quest)) quest.state = static_cast<int32_t>(QuestState::kClear);
            }
        }
    });
    const auto peer = Connect();
    LogIn(*peer, "D", id);
    Service<host::Clock>().Advance(fourYears);
    WinLevel(*peer, 101);
    const MPProfile later = LogIn(*peer, "D", id);
    for (const auto& group : *later.questEvent) {
        for (const MPQuestData& quest : *group.detail) {
            EXPECT_EQ(quest.state == static_cast<int32_t>(QuestState::kClear), isMeant(quest))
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
        EXPECT_EQ(ErrorOf([&] { claim(group, group == daily ? dailyWins : gamesWins); }),
                  "refused: 111");
    }
}

TEST_F(Game, BattleHornCannotExceedInvasionLimit) {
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
    const int32_t most = LogIn(*peer, "D", id).aggressionCount;
    const auto claim = [&] {
        SendAndAwait<MPClaimQuestData>(*peer, C2SQuestClaimRewardRequest::Build(invasions, daily),
                                       kClaimQuestResponse);
    };
    EXPECT_EQ(ErrorOf(claim), "refused: 122");
    server->Post([&] { --server->accounts.Change(id).profile.aggressionCount; });
    EXPECT_EQ(ErrorOf(claim), "");
    EXPECT_EQ(LogIn(*peer, "D", id).aggressionCount, most);
}

TEST_F(Game, UnresumableBattleIsDiscardedAndRefunded) {
    std::string id;
    CreatePlayer("D", id);
    Service<host::Clock>().Advance(fourYears);
    constexpr int32_t invasion = -1, rescue = -2;
    const std::pair<int32_t, int32_t> cases[] = {
        {101, 101}, {testEventLevelId, 0}, {invasion, 0}, {rescue, 0}};
    Edit(id, [](practice::Account& me) { me.boosts = {Def::DoubleExpMoney}; });
    for (const auto& [battle, left] : cases) {
        Edit(id, [&](practice::Account& me) {
            me.profile.resumedungeonid = battle;
            me.opponent = "gone";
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
        me.boosts = {Def::DoubleExpMoney};
    });
    SendAndAwait<MPEnterDungeonStruct>(*peer, C2SEnterDungeonRequest::Build(101, {}, 0),
                                       kGameEnterDungeonResponse);
    EXPECT_EQ(LogIn(*peer, "D", id).inventory->at(0)->itemquantity, 2)
        << "the boost is refunded if the event ends after the login";
}

TEST_F(Game, SinglePlayerHasOffersAndRivalsDaily) {
    server.reset();
    practice::UpdateResidents(folder);
    const auto residents = [&](const auto& look) {
        practice::Accounts accounts(folder);
        for (const practice::Account& known : accounts.All()) {
            if (!known.IsResident()) continue;
            practice::Account& account = accounts.Change(known.Id());
            look(account);
            accounts.Save(account);
        }
    };
    // Only one creature of each resident's team is left.
    residents([](practice::Account& resident) {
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
        EXPECT_GT(cheapest->snapshot->uvhp, 0) << "the talent can be inherited";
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
    residents(
        [](const practice::Account& resident) { EXPECT_TRUE(resident.profile.mails->empty()); });
}

TEST_F(Game, ResidentOffersChangeOnlyAfterExpiry) {
    int64_t end = 0;
    const auto offered = [&] {
        server.reset();
        practice::UpdateResidents(folder);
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
    const auto first = offered();
    constexpr double minute = 60;
    Service<host::Clock>().Advance(static_cast<double>(end - practice::Now()) - minute);
    EXPECT_EQ(offered(), first);
    Service<host::Clock>().Advance(2 * minute);
    EXPECT_NE(offered(), first);
}

TEST_F(Game, ShopSellsUsableItemsWithinLimits) {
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
    const int32_t places = data.GetItemData()[offer.items[0].id].amount;
    const int32_t most = *Def::FindMaxAmount(Def::ItemCategory::RuvoCapacity);
    const int32_t missing = (most - me.ruvoCapacity) / places;
    const auto room = buy(roomOffer, missing);
    EXPECT_EQ(room.gems, me.gems - Truncate(offer.cost) * missing);
    EXPECT_EQ(room.items->at(0)->itemquantity, most);
    EXPECT_EQ(ErrorOf([&] { buy(roomOffer, 1); }), "refused: 113");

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

TEST_F(Game, ShopAndRewardsGiveEggsAndCreatures) {
    constexpr int32_t offer = 10, price = 7, eggs = 2, plainEgg = 3, creature = 12, partner = 33;
    std::string id;
    const auto create = CreatePlayer("D", id);
    const auto sell = [&](int32_t item, int32_t amount, int32_t freePlaces) {
        Edit(id, [&](practice::Account& me) {
            Json tables = ReadStaticData();
            tables["shopData"][offer] = {{"id", offer},
                                         {"items", {{{"id", item}, {"amount", amount}}}},
                                         {"cost", price},
                                         {"costType", 2}};
            tables["dailyRewardData"] = {{{"id", 1}, {"itemid", item}, {"quantity", amount}}};
            Service<StaticDataContainer>().Replace(tables);
            me.profile.gems = price;
            me.profile.ruvoCapacity = static_cast<int32_t>(me.profile.ruvos->size()) + freePlaces;
            me.rewardDay = 0;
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
        const std::size_t before = LogIn(*peer, "D", id).ruvos->size();
        const auto bought = buy(*peer);
        ASSERT_EQ(bought.size(), 2u);
        for (const auto& item : bought) {
            EXPECT_EQ(item->eggData2->lastStatus, RuvoStatus::kLocateEgg);
            practice::Shifts shifts = practice::ShiftsOf(*item->eggData2);
            // In the client, the third and fourth shifts are the other way round.
            std::swap(shifts[2], shifts[3]);
            EXPECT_EQ(Def::FindEggRate(shifts, item->eggData2->id), grade);
        }
        const MPProfile me = LogIn(*peer, "D", id);
        EXPECT_EQ(me.ruvos->size(), before + eggs);
        EXPECT_EQ(me.gems, 0);
    }
    auto peer = sell(plainEgg, eggs, 1);
    const std::size_t before = LogIn(*peer, "D", id).ruvos->size();
    EXPECT_EQ(ErrorOf([&] { buy(*peer); }), "refused: 113") << "there is room for only one egg";
    MPProfile me = LogIn(*peer, "D", id);
    EXPECT_EQ(me.ruvos->size(), before);
    EXPECT_EQ(me.gems, price);
    const auto openGift = [&] {
        return SendAndAwait<MPMailClaimStruct>(
            *peer, C2SMailClaimRequest::Build({me.mails->back().uid}), kMailClaimResponse);
    };
    EXPECT_EQ(openGift().claimeditems->size(), 2u);
    EXPECT_EQ(LogIn(*peer, "D", id).ruvos->size(), before + eggs);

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
    const int32_t places = Service<StaticDataContainer>().GetItemData()[castle].amount;
    EXPECT_EQ(LogIn(*peer, "D", id).ruvoCapacity, me.ruvoCapacity + places);
}

TEST_F(Game, CreatureIsSoldWhileOwnerIsOffline) {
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
    EXPECT_EQ(ErrorOf([&] { post(other); }), "refused: 111") << "the creature must rest first";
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
    const int32_t purse = LogIn(*bob, "bob", bobId).money;
    const auto search = [&](const std::vector<AuctionFilterCondition>& filters) {
        return *SendAndAwait<MPAuctionSearchItemStruct>(
                    *bob, C2SAuctionSearchItem::Build(filters, 0), kAuctionSearchItemResponse)
                    .auctionSellers;
    };
    const auto offers = search({});
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].snapshot->uid, creature);
    using enum AuctionFilterType;
    const MPCharacterStruct seen = practice::MakeFighter(*owner.ruvos->at(0));
    for (const auto& [type, value] : {std::pair(kAuctionFilterPetHPRange, seen.hp),
                                      {kAuctionFilterPetATKRange, seen.attack},
                                      {kAuctionFilterPetDEFRange, seen.defense},
                                      {kAuctionFilterPetAPRange, seen.abilityAttack},
                                      {kAuctionFilterPetMRRange, seen.abilityDefense}}) {
        EXPECT_EQ(search({{type, value, value}}).size(), 1u) << static_cast<int32_t>(type);
    }
    const auto buy = [&] {
        return SendAndAwait<MPAuctionBuyItemStruct>(*bob, C2SAuctionBuyItem::Build(creature),
                                                    kAuctionBuyItemResponse);
    };
    EXPECT_EQ(buy().money, purse - 700);
    EXPECT_EQ(ErrorOf(buy), "refused: 702");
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
    std::vector<NullableText> letters;
    for (const MPMail& mail : *seller.mails) letters.push_back(mail.uid);
    const auto gifts = *SendAndAwait<MPMailClaimStruct>(*ada, C2SMailClaimRequest::Build(letters),
                                                        kMailClaimResponse)
                            .claimeditems;
    EXPECT_EQ(letters.size(), 4u) << "the proceeds and three daily rewards";
    EXPECT_GE(gifts.size(), letters.size());
    EXPECT_EQ(std::ranges::count(gifts, 700, [](const auto& gift) { return gift->itemquantity; }),
              1);
    bob = Connect();
    EXPECT_EQ(LogIn(*bob, "bob", bobId).onceRuvos->size(), 1u);

    // An offer that has just ended can still be withdrawn.
    Service<host::Clock>().Advance(25 * hour);
    post(creature, 1);
    search({});
    Service<host::Clock>().Advance(25 * hour);
    EXPECT_EQ(ErrorOf(buy), "refused: 702");
    EXPECT_TRUE(SendAndAwait<MPAuctionSellItemStruct>(
                    *ada, C2SAuctionCancelSellItem::Build(creature), kAuctionSellItemResponse)
                    .isCancel);
    post(creature, 2);
    EXPECT_EQ(ErrorOf(buy), "refused: 702") << "the buyer saw a different price";
    search({});
    EXPECT_EQ(ErrorOf(buy), "");
}

TEST_F(Game, EggsAndOffersContainOnlyUsedSpecies) {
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
    practice::UpdateResidents(folder);
    const practice::Accounts accounts(folder);
    for (const practice::Account& resident : accounts.All()) {
        for (const auto& ruvo : *resident.profile.ruvos) {
            const bool isForSale = ruvo->lastStatus == RuvoStatus::kLocateAuctions;
            EXPECT_TRUE(!isForSale || isUsed(ruvo->id)) << ruvo->id;
        }
    }
}

TEST_F(Game, ResidentBuysExpiredOffersWithinDailyLimit) {
    const auto moveIn = [this] {
        server.reset();
        practice::UpdateResidents(folder);
        RestartServer();
    };
    moveIn();
    std::string id;
    auto peer = CreatePlayer("D", id);
    peer->Send(C2STeamEdit::Build({}));
    peer->Await(kAccountTeamEdit);
    const MPProfile me = LogIn(*peer, "D", id);
    const auto post = [&](std::size_t place, int32_t price) {
        SendAndAwait<MPAuctionSellItemStruct>(
            *peer, C2SAuctionSellItem::Build({*me.ruvos->at(place)->uid, price}),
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
        moveIn();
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

TEST_F(Game, DailyLimitFollowsOfferEndDate) {
    server.reset();
    practice::UpdateResidents(folder);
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

TEST_F(Game, NewOffersAppearAfterKnownOnes) {
    std::string adaId, bobId, cidId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId),
         cid = CreatePlayer("cid", cidId);
    int32_t known = 0;
    for (const auto& [seller, name, id, place] :
         {std::tuple(&ada, "ada", adaId, 0), {&bob, "bob", bobId, 0}, {&ada, "ada", adaId, 1}}) {
        Peer& peer = **seller;
        peer.Send(C2STeamEdit::Build({}));
        peer.Await(kAccountTeamEdit);
        const std::string uid = *LogIn(peer, name, id).ruvos->at(place)->uid;
        SendAndAwait<MPAuctionSellItemStruct>(peer, C2SAuctionSellItem::Build({uid, 700}),
                                              kAuctionSellItemResponse);
        const auto more =
            *SendAndAwait<MPAuctionSearchItemStruct>(*cid, C2SAuctionSearchItem::Build({}, known++),
                                                     kAuctionSearchItemResponse)
                 .auctionSellers;
        ASSERT_EQ(more.size(), 1u);
        EXPECT_EQ(more[0].snapshot->uid, uid);
        Service<host::Clock>().Advance(1);
    }
}

TEST_F(Game, AllianceAcceptsApplicantsAndSurvivesRestart) {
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
    EXPECT_EQ(founded.money, 20000 - Def::GetAllianceCost());
    const auto search = [&](AllianceInviteMode mode) {
        return *SendAndAwait<MPAllianceListStruct>(
                    *bob, C2SAllianceListRequest::Build("friend", mode, 0), kAllianceListResponse)
                    .allianceInfos;
    };
    EXPECT_TRUE(search(AllianceInviteMode::kInviteModeAuto).empty());
    const auto found = search(AllianceInviteMode::kInviteModeReview);
    const auto& alliance = std::get<MPSimpleAllianceInfoStruct>(*found.at(0));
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
    EXPECT_EQ(ErrorOf([&] { bob->Await(kAllianceUpdatePush); }), "refused: 114");
    // Public messages are kept, however much the members chat.
    ada->Send(SimpleChatSend::Build({}, "Hello", -1));
    ada->Await(kChatReceived);
    constexpr std::size_t most = 200;
    for (std::size_t i = 0; i < most; ++i) {
        ada->Send(SimpleChatSend::Build({}, "Welcome", 0));
        EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Welcome");
    }
    const auto lines = [&] {
        return *SendAndAwait<MPChatHistoryStruct>(*bob, SimpleChatHistoryRequest::Build(INT32_MAX),
                                                  kChatHistoryResponse)
                    .history;
    };
    EXPECT_EQ(lines().size(), 1u);
    ada->Send(accept);
    bob->Await(kAllianceUpdatePush);
    EXPECT_EQ(lines().size(), most + 1);
    Service<host::Clock>().Advance(2);
    constexpr std::size_t pageSize = 30;
    for (std::size_t i = 0; i < pageSize; ++i) {
        ada->Send(SimpleChatSend::Build({}, "Good evening", -1));
        ada->Await(kChatReceived);
    }
    EXPECT_GE(lines().size(), 2 * pageSize) << "includes the alliance's latest messages";
    ada->Send(C2SChangeName::Build("Adelaide"));
    const auto renamed = bob->Await<MPAllianceUpdatePushStruct>(kAllianceUpdatePush);
    EXPECT_EQ(std::get<MPAllianceInfo>(*renamed.allianceInfo).owner, "Adelaide");
    bob->Send(C2SAllianceSkillDonateRequest::Build(1, 500));
    EXPECT_EQ(ada->Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).skill.exp, 500);
    // More than the skill's maximum, and a negative amount.
    for (const int32_t coins : {69'501, -100}) {
        bob->Send(C2SAllianceSkillDonateRequest::Build(1, coins));
        EXPECT_EQ(ErrorOf([&] { bob->Await(kMailListResponse); }), "refused: 111") << coins;
    }
    bob->Send(SimpleChatSend::Build({}, "Hi", 0));
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Hi");
    // Simulates a message from a time when the server's clock was a day ahead.
    server->Post([&] {
        server->chat.AppendMessage(
            {bobId, "Hi", -1, "Bob", practice::Now() + practice::secondsPerDay}, "");
    });
    const std::size_t said = lines().size();
    RestartServer();

    ada = Connect();
    bob = Connect();
    for (const MPProfile& profile : {LogIn(*ada, "ada", adaId), LogIn(*bob, "bob", bobId)}) {
        const auto& info = std::get<MPAllianceInfo>(*profile.allianceInfo);
        EXPECT_EQ(info.members->size(), 2u);
        EXPECT_EQ(info.axp, 500);
        EXPECT_EQ(profile.allianceRole, profile.uuid == adaId ? 4 : 2);
    }
    EXPECT_EQ(lines().size(), said);
    ada->Send(SimpleChatSend::Build({}, "Good morning", -1));
    ada->Await(kChatReceived);
    EXPECT_TRUE(std::ranges::is_sorted(lines(), std::greater(), &ChatMessage::timestamp))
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
    const MPRuvoStruct nestling =
        SendAndAwaitRuvo(*bob, C2SHatchEgg::Build(egg, Def::HatchNestType::Self));
    EXPECT_NEAR(nestling.hatchTimeStamp - practice::Now(), hour / 2, 60)
        << "only the remaining time is left";
}

TEST_F(Game, ReadyEggHatchesWhenOwnerLeavesAlliance) {
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    server->Post([&] {
        practice::Alliance alliance;
        alliance.people[adaId].role = static_cast<int32_t>(AllianceRole::kAMember);
        alliance.people[bobId].role = static_cast<int32_t>(AllianceRole::kALeader);
        server->alliances.Add(alliance);
    });
    const std::string egg = *LogIn(*ada, "ada", adaId).ruvos->at(3)->uid;
    ada->Send(C2SChangeName::Build("Grace"));
    SendAndAwaitRuvo(*ada, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild));
    const auto told = bob->Await<MPAllianceHatchUpdateStruct>(kAllianceHatchUpdate);
    EXPECT_EQ(told.egg->at(0)->firstOwnerAlias, "Grace") << "the nest shows the owner's new name";
    Service<host::Clock>().Advance(6 * hour);
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));
    EXPECT_EQ(bob->Await<MPAllianceHatchPopStruct>(kAllianceHatchPop).eggsid->at(0), egg);
    const MPProfile home = LogIn(*ada, "ada", adaId);
    EXPECT_EQ(home.ruvos->at(3)->lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(Game, ConflictingAllianceRequestsGetSpecificErrors) {
    using enum AllianceRole;
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    server->Post([&] {
        practice::Alliance alliance;
        alliance.id = "club";
        alliance.people[adaId].role = static_cast<int32_t>(kALeader);
        server->alliances.Add(alliance);
    });
    const auto giveRole = [](Peer& who, const std::string& target, AllianceRole role) {
        return ErrorOf([&] {
            SendAndAwait<MPAllianceUpdateMemberRoleStruct>(
                who, C2SAllianceUpdateMemberRoleRequest::Build(target, role),
                kAllianceMemberUpdate);
        });
    };
    EXPECT_EQ(giveRole(*ada, bobId, kAMember), "refused: 119");
    EXPECT_EQ(giveRole(*ada, bobId, kAUnknown), "")
        << "removing a player who has already left isn't an error";
    EXPECT_EQ(giveRole(*bob, bobId, kAUnknown), "") << "leaving twice isn't an error";
    EXPECT_EQ(giveRole(*bob, adaId, kAUnknown), "refused: 118");
    EXPECT_EQ(giveRole(*ada, "nobody", kAMember), "refused: 106");
    ada->Send(C2SAllianceDismissRequest::Build());
    ada->Await(kAllianceMemberUpdate);
    EXPECT_EQ(ErrorOf([&] {
                  SendAndAwait<MPAllianceJoinStruct>(*bob, C2SAllianceJoinRequest::Build("club"),
                                                     kAllianceJoinResponse);
              }),
              "refused: 120");
}

TEST_F(Game, AbsentMembersEggVacatesSharedNest) {
    std::string adaId, bobId;
    auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    server->Post([&] {
        practice::Alliance alliance;
        for (const std::string& id : {adaId, bobId}) {
            alliance.people[id].role = static_cast<int32_t>(AllianceRole::kAMember);
        }
        server->alliances.Add(alliance);
    });
    const std::string egg = *LogIn(*ada, "ada", adaId).ruvos->at(3)->uid;
    SendAndAwaitRuvo(*ada, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild));
    ada.reset();
    const auto countEggs = [&] {
        const auto answer = SendAndAwait<MPAllianceUpdatePushStruct>(
            *bob, C2SAllianceInfoRequest::Build(), kAllianceUpdatePush);
        return std::get<MPAllianceInfo>(*answer.allianceInfo).eggs->size();
    };
    Service<host::Clock>().Advance(6 * hour);
    EXPECT_EQ(countEggs(), 1u);
    const std::string second = *LogIn(*bob, "bob", bobId).ruvos->at(3)->uid;
    EXPECT_EQ(ErrorOf([&] {
                  SendAndAwaitRuvo(*bob, C2SHatchEgg::Build(second, Def::HatchNestType::Guild));
              }),
              "refused: 113");
    Service<host::Clock>().Advance(24 * hour);
    EXPECT_EQ(countEggs(), 0u);
    const auto hatched = LogIn(*Connect(), "ada", adaId).ruvos->at(3);
    EXPECT_EQ(hatched->lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(Game, InvasionsAreRecordedAndCaptivesFreed) {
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
    const auto finish = [&](NetFinishStatus status) {
        return SendAndAwait<MPFinishAggressionStruct>(
            *ada, C2SFinishAggressionRequest::Build(status, {5, 5, 5}), kFinishAggressionResponse);
    };
    // Returns the trophy change reported to the invaded player.
    const auto reported = [&] { return bob->Await<MPMail>(kMailListResponse).parameters->at(0); };
    EXPECT_TRUE(search().empty()) << "players in the tutorial can't be invaded";
    const auto shieldBob = [&](int64_t until) {
        server->Post([&, until] {
            practice::Account& account = server->accounts.Change(bobId);
            account.profile.shieldTimeStamp = static_cast<int32_t>(until);
            account.profile.trophies = 50;
        });
    };
    shieldBob(practice::Now() + 60);
    bob->Send(
        C2STutorialUpdateRequest::Build(Service<StaticDataContainer>().GetTutorialData().Count()));
    bob->Await(kConditionalDungeonUpdate);
    EXPECT_TRUE(search().empty()) << "players with a shield can't be invaded";
    shieldBob(0);
    ASSERT_EQ(search().size(), 1u);
    std::string cleoId;
    const auto cleo = CreatePlayer("cleo", cleoId);
    server->Post([&] {
        FinishTutorial(server->accounts.Change(cleoId));
        practice::Alliance alliance;
        for (const std::string& id : {bobId, cleoId}) {
            alliance.people[id].role = static_cast<int32_t>(AllianceRole::kAMember);
        }
        server->alliances.Add(alliance);
    });
    EXPECT_EQ(search().size(), 1u);
    const int32_t gems = LogIn(*ada, "ada", adaId).gems;
    EXPECT_EQ(search(true).size(), 2u) << "a paid search finds new rivals";
    EXPECT_EQ(LogIn(*ada, "ada", adaId).gems, gems - Def::GetSearchCost())
        << "the search costs as much as displayed";
    EXPECT_EQ(ErrorOf([&] { search(true); }), "refused: 123")
        << "a search that finds no new rivals isn't charged";
    shieldBob(practice::Now() + 60);
    EXPECT_EQ(ErrorOf([&] { invade(bobId); }), "refused: 124")
        << "the shield was activated after the search";
    shieldBob(0);
    invade(bobId);
    shieldBob(practice::Now() + 60);
    EXPECT_EQ(ErrorOf([&] { invade(""); }), "refused: 124")
        << "an invasion can't be resumed against a shield";
    EXPECT_EQ(LogIn(*ada, "ada", adaId).resumedungeonid, 0);
    shieldBob(0);
    EXPECT_EQ(invade(bobId).aggressionCount, 4) << "the interrupted invasion was refunded";
    EXPECT_EQ(invade("").aggressionCount, 4) << "resuming an invasion is free";
    const auto won = finish(NetFinishStatus::Win);
    EXPECT_EQ(won.trophies, 2);
    EXPECT_EQ(won.winCombos, 1);
    EXPECT_EQ(reported(), "-2");
    EXPECT_EQ(
        cleo->Await<MPAllianceInfoUpdateStruct>(kAllianceInfoUpdate).allianceInfoUpdate.trophies,
        48);
    EXPECT_EQ(ErrorOf([&] { invade(bobId); }), "refused: 111")
        << "the same player can't be invaded twice in a row";
    search(true);
    invade(bobId);
    const auto lost = finish(NetFinishStatus::Lose);
    EXPECT_EQ(lost.trophies, 0);
    EXPECT_EQ(lost.winCombos, 0);
    EXPECT_EQ(reported(), "3");
    server->Post([&] { server->accounts.Change(adaId).profile.aggressionCount = 0; });
    EXPECT_EQ(ErrorOf([&] { invade(bobId); }), "refused: 109");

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
    EXPECT_EQ(ErrorOf([&] { bob->Await(kEnterResqueResponse); }), "refused: 105");
    const MPProfile profile = LogIn(*bob, "bob", bobId);
    for (const char* const captivity : {"for an hour", "that has just ended"}) {
        const auto ransomed = SendAndAwait<MPKidnapReduceTimeStruct>(
            *bob, C2SRedeuceKidnapRequest::Build(second, 1), kReduceKidnapTimeResponse);
        EXPECT_EQ(ransomed.items->at(0)->itemquantity,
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

TEST_F(Game, RankingsListBestPlayersAndGiveRewards) {
    std::string adaId, bobId;
    CreatePlayer("ada", adaId);
    CreatePlayer("bob", bobId);
    const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
    const SPRankingScheduleData& contest = *std::ranges::find_if(
        schedules, [](const auto& one) { return one.endDate > practice::Now(); });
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
    EXPECT_EQ(ErrorOf(claim), "refused: 111") << "the contest is still running";
    // The game keeps showing a contest for five months after it ends.
    constexpr auto threeMonths = 92 * 24 * hour;
    Service<host::Clock>().Advance(static_cast<double>(contest.endDate - practice::Now()) +
                                   threeMonths);
    const MPProfile before = LogIn(*ada, "ada", adaId);
    const auto prizes = claim();
    ASSERT_EQ(prizes.size(), contest.rewardsList[0].reward.size());
    ASSERT_EQ(prizes[0]->itemType, Def::GemItemId);
    EXPECT_EQ(LogIn(*ada, "ada", adaId).gems, before.gems + prizes[0]->itemquantity);
    EXPECT_EQ(ErrorOf(claim), "refused: 111");
}

TEST_F(Game, ContestsExcludeResidentsAndShareTiedRanks) {
    const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
    const int32_t contest = contests[0].id;
    std::string id;
    for (const auto& [name, points] :
         {std::pair{"resident", 9}, {"ada", 7}, {"bob", 7}, {"cleo", 3}}) {
        CreatePlayer(name, id);
        Edit(id, [&](practice::Account& one) {
            if (points == 9) one.device.clear();
            one.profile.rankingHistory = {{{contest, 0, 0, points}}};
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

TEST_F(Game, AllianceRolesLimitAllowedActions) {
    std::map<std::string, std::unique_ptr<Peer>> peers;
    std::map<std::string, std::string> ids;
    for (const char* const name : {"leader", "deputy", "member", "applicant", "stranger"}) {
        peers[name] = CreatePlayer(name, ids[name]);
    }
    const MPProfile applicant = LogIn(*peers["applicant"], "applicant", ids["applicant"]);
    constexpr std::size_t mostComments = 50;
    server->Post([&] {
        const auto add = [&](const std::string& name, AllianceInviteMode mode) -> auto& {
            practice::Alliance alliance;
            alliance.id = alliance.name = name;
            alliance.mode = mode;
            return server->alliances.Add(alliance);
        };
        add("open", AllianceInviteMode::kInviteModeAuto);
        add("private", AllianceInviteMode::kInviteModePrivate);
        practice::Alliance& full = add("full", AllianceInviteMode::kInviteModeAuto);
        const auto join = [&](const std::string& id, AllianceRole role) {
            full.people[id].role = static_cast<int32_t>(role);
        };
        join(ids["leader"], AllianceRole::kALeader);
        join(ids["deputy"], AllianceRole::kACoLeader);
        join(ids["member"], AllianceRole::kAMember);
        join(ids["applicant"], AllianceRole::kAInReivew);
        const int32_t places = Service<StaticDataContainer>().GetAllianceData()[1].member;
        for (int32_t i = 3; i < places; ++i) join(std::to_string(i), AllianceRole::kAMember);
        full.comments.resize(mostComments);
    });
    const auto change = [&](const std::string& name, AllianceRole role) {
        return EncodeRequest(C2SAllianceUpdateMemberRoleRequest::Build(ids[name], role));
    };
    const auto join = [](const std::string& alliance) {
        return EncodeRequest(C2SAllianceJoinRequest::Build(alliance));
    };
    const struct {
        std::string who, what;
        MessageBody request;
        int refusal;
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
    for (const auto& [who, what, request, refusal] : cases) {
        Peer& peer = *peers[who];
        peer.Send({PacketType::kStreamPacket, request});
        EXPECT_EQ(ErrorOf([&] { peer.Await(kAccountReceived); }),
                  "refused: " + std::to_string(refusal))
            << who << " " << what;
    }

    // The newest comment replaces the oldest.
    peers["member"]->Send(C2SAllianceCommentRequest::Build("News"));
    peers["member"]->Await(kAllianceCommentResponse);
    const auto shown = SendAndAwait<MPAllianceUpdatePushStruct>(
        *peers["leader"], C2SAllianceInfoRequest::Build(), kAllianceUpdatePush);
    const auto comments = *std::get<MPAllianceInfo>(*shown.allianceInfo).comments;
    EXPECT_EQ(comments.size(), mostComments);
    EXPECT_EQ(comments.back().content, "News");
}

TEST_F(Game, InvalidRequestsAreRejectedWithoutEffect) {
    std::string adaId, bobId;
    const auto ada = CreatePlayer("ada", adaId), bob = CreatePlayer("bob", bobId);
    // Prepares the accounts so that each request below is rejected for exactly one reason.
    server->Post([&] {
        for (const std::string& id : {adaId, bobId}) {
            practice::Account& seller = server->accounts.Change(id);
            FinishTutorial(seller);
            MPRuvoStruct offered = practice::MakeRuvo(1, id, RuvoStatus::kLocateAuctions);
            offered.lastInteractTimeStamp = practice::Now();
            seller.profile.ruvos->push_back(offered);
            seller.profile.myAuctionItems->push_back({offered.uid, 1});
        }
        MPProfile& cheat = server->accounts.Change(adaId).profile;
        constexpr int32_t freePotion = 1, freeBreeding = 2;
        cheat.finishPopupTutorial = {{freePotion, freeBreeding}};
        cheat.lastCoupleRecord = {"another egg", Def::maxRerolls, false, {{}}, {{}}, {{}}};
        cheat.coupleRuvoCapacity = 0;
        cheat.ruvos->at(0)->lifePoint = 0;
        cheat.ruvos->push_back(practice::MakeRuvo(1, adaId, RuvoStatus::kLocateHatch));
        cheat.ruvos->back()->hatchTimeStamp = practice::Now() + 3600;
    });
    const MPProfile me = LogIn(*ada, "ada", adaId), other = LogIn(*bob, "bob", bobId);
    const std::string mine = *me.ruvos->at(0)->uid, second = *me.ruvos->at(1)->uid,
                      egg = *me.ruvos->at(3)->uid, offered = *me.ruvos->at(4)->uid,
                      nestling = *me.ruvos->at(5)->uid, foreign = *other.ruvos->at(0)->uid,
                      forSale = *other.ruvos->at(4)->uid;
    const auto body = [](const auto& request) { return EncodeRequest(request); };
    const struct {
        std::string_view what;
        MessageBody request;
        int refusal;
    } cases[] = {
        {"level up too cheaply", body(C2SRuvoLevelUp::Build(1, mine)), 112},
        {"level up a foreign creature", body(C2SRuvoLevelUp::Build(24, foreign)), 110},
        {"level up an egg", body(C2SRuvoLevelUp::Build(24, egg)), 111},
        {"release a foreign creature", body(C2SRuvoSellRequest::Build({egg, foreign})), 110},
        {"release nobody", body(C2SRuvoSellRequest{{kPetSell}, {}}), 111},
        {"release a member of a team", body(C2SRuvoSellRequest::Build({egg, mine})), 111},
        {"breed with oneself", body(C2SCouple::Build(mine, 0, mine, 0, 0, {}, {})), 111},
        {"breed with a foreign creature", body(C2SCouple::Build(mine, 0, foreign, 0, 0, {}, {})),
         110},
        {"lock without stones", body(C2SCouple::Build(mine, 0, second, 0, -50, {}, {})), 109},
        {"breed with a partner that one hasn't got",
         body(C2SCouple::Build(mine, 0, foreign, 1, 0, {}, {})), 110},
        {"breed for nothing twice", body(C2SPetAdvCoupleTutorialRequest::Build(2)), 111},
        {"lock without a trend", body(C2SCouple::Build(mine, 0, second, 0, 0, {}, {0})), 111},
        {"lock a skill of others", body(C2SCouple::Build(mine, 0, second, 0, -50, {40}, {})), 111},
        {"lock what there isn't", body(C2SCouple::Build(mine, 0, second, 0, -50, {}, {-7})), 111},
        {"reroll an old egg", body(C2SCoupleRegenerateAttributeRequest::Build(egg)), 111},
        {"hatch outside a nest", body(C2SRuvoStatusUpdate::Build(egg)), 111},
        {"hatch in no alliance's nest", body(C2SHatchEgg::Build(egg, Def::HatchNestType::Guild)),
         118},
        {"hatch at once like a newcomer",
         body(C2SHatchBoost::Build(nestling, Def::HatchBoostType::Tutorial)), 111},
        {"use a potion that one hasn't got",
         body(C2SPetUsePotionRequest::Build(mine, Def::LpPotion)), 109},
        {"use a potion in vain", body(C2SPetUsePotionRequest::Build(second, Def::LpPotion)), 111},
        {"use a coin as a potion", body(C2SPetUsePotionRequest::Build(mine, Def::CoinItemId)), 111},
        {"sell for less than nothing", body(C2SAuctionSellItem::Build({mine, -5})), 112},
        {"sell an egg", body(C2SAuctionSellItem::Build({egg, 5})), 111},
        {"sell a member of a team", body(C2SAuctionSellItem::Build({mine, 5})), 111},
        {"sell a foreign creature", body(C2SAuctionSellItem::Build({foreign, 5})), 110},
        {"buy what isn't for sale", body(C2SAuctionBuyItem::Build(foreign)), 702},
        {"buy from oneself", body(C2SAuctionBuyItem::Build(offered)), 111},
        {"buy without room", body(C2SAuctionBuyItem::Build(forSale)), 113},
        {"withdraw an egg", body(C2SAuctionCancelSellItem::Build(egg)), 111},
        {"buy a negative amount", body(C2SBuyItem::Build(4, -3)), 111},
        {"buy too much", body(C2SBuyItem::Build(4, 99)), 109},
        {"buy no offer", body(C2SBuyItem::Build(0, 1)), 111},
        {"use an item that one hasn't got", body(C2SUseItem::Build(55)), 109},
        {"use a coin as a shield", body(C2SUseItem::Build(Def::CoinItemId)), 111},
        {"claim an open quest", body(C2SQuestClaimRewardRequest::Build(1, 0)), 111},
        {"enter a locked level", body(C2SEnterDungeonRequest::Build(105, {}, 0)), 111},
        {"enter with a team that there isn't", body(C2SEnterDungeonRequest::Build(101, {}, 4)),
         105},
        {"enter with a boost that one hasn't got",
         body(C2SEnterDungeonRequest::Build(101, {139}, 0)), 109},
        {"enter with a boost twice", body(C2SEnterDungeonRequest::Build(101, {139, 139}, 0)), 111},
        {"win without a battle",
         body(C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9}, 14, 3, 9, 9)), 111},
        {"invade whom one wasn't shown", body(C2SLobbyEnterAggressionRequest::Build(bobId, 0)),
         111},
        {"win no invasion", body(C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {9})),
         111},
        {"free who is free", body(C2SEnterResqueRequest::Build(foreign, 0)), 125},
        {"shorten no jail time", body(C2SRedeuceKidnapRequest::Build(egg, 0)), 111},
        {"found an alliance without coins",
         body(C2SAllianceCreateRequest::Build("A", AllianceInviteMode::kInviteModeAuto,
                                              {1, 2, 3, 4, 5, 6}, "")),
         109},
        {"dismiss no alliance", body(C2SAllianceDismissRequest::Build()), 118},
        {"donate to no alliance", body(C2SAllianceSkillDonateRequest::Build(1, 100)), 118},
        {"claim no contest", body(C2SSPRankingClaimRequest::Build(99)), 111},
        {"bring over no species", body(C2STransferPet::Build(1, 1, 1, 1, 1, 99)), 110},
    };
    const auto before = ReadAllFiles(folder);
    const std::string known = ServerState();
    for (const auto& [what, request, refusal] : cases) {
        ada->Send({PacketType::kStreamPacket, request});
        EXPECT_EQ(ErrorOf([&] { ada->Await(kAccountReceived); }),
                  "refused: " + std::to_string(refusal))
            << what;
        EXPECT_EQ(ReadAllFiles(folder), before) << what;
        EXPECT_EQ(ServerState(), known) << what;
    }
}

}  // namespace
}  // namespace ruvo
