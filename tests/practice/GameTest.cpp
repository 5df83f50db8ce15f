#include <map>

#include "definitions/CoupleCostCalculator.h"
#include "definitions/Formulas.h"
#include "definitions/Quests.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Social.h"
#include "host/time/Clock.h"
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
/// An event whose chapter closes within four years.
constexpr int32_t games = 3, gamesLevel = 921;
constexpr auto fourYears = 4 * 365 * 24 * hour;

template <class Answer, class Request>
Answer Ask(Peer& peer, const Request& request, InnerGamePacketType answer) {
    peer.Send(request);
    return peer.Await<Answer>(answer);
}

template <class Request>
MPRuvoStruct AskForRuvo(Peer& peer, const Request& request) {
    peer.Send(request);
    const auto data = *peer.Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    return *data.at(0);
}

void Win(Peer& peer, int32_t level) {
    Ask<MPEnterDungeonStruct>(peer, C2SEnterDungeonRequest::Build(level, {}, 0),
                              kGameEnterDungeonResponse);
    peer.Send(C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9, 9, 9}, 14, 3, 0.0f, 0.0f));
    peer.Await(kGameFinishDungeonResponse);
}

TEST_F(Game, CreaturesGrowAndGoForTheirPrice) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    const MPRuvoStruct first = *me.ruvos->at(0), egg = *me.ruvos->at(3);
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[first.id];
    const int32_t cost = Def::FindLevelUpCost(species, first.exp).value();
    const auto grown = Ask<MPRuvoLevelUpStruct>(*peer, C2SRuvoLevelUp::Build(cost, *first.uid),
                                                kPetLevelUpResponse);
    EXPECT_EQ(grown.exp, species.GetRequiredExp(species.GetLevel(first.exp) + 1));
    EXPECT_EQ(grown.money, me.money - cost);

    const auto sold =
        Ask<MPRuvoSellStruct>(*peer, C2SRuvoSellRequest::Build({*egg.uid}), kPetSellResponse);
    EXPECT_EQ(sold.money, grown.money + 100);
    EXPECT_EQ(LogIn(*peer, "D", *me.uuid).ruvos->size(), 3u);
}

TEST_F(Game, AnEggIsWhatWasShownAndPaidForAndHatches) {
    std::string id;
    Join("D", id);
    std::vector<std::string> parents;
    Edit(id, [&](practice::Account& me) {
        practice::SetShifts(*me.profile.ruvos->at(0), {20, 3, 2, 1, 0});
        practice::SetShifts(*me.profile.ruvos->at(1), {1, 2, 3, 4, 19});
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            me.Take({stone, 5, {}, {}});
        }
        for (int i = 0; i < 2; ++i) parents.push_back(*me.profile.ruvos->at(i)->uid);
    });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[me.ruvos->at(0)->id];
    const int32_t lockedSkill = species.skillList.back(), lockedAttribute = 1;

    const auto bred = Ask<MPCoupleStruct>(
        *peer,
        C2SCouple::Build(parents[0], 0, parents[1], 0, -50, {lockedSkill}, {lockedAttribute}),
        kPetCoupleResponse);
    EXPECT_EQ(bred.money, me.money - CoupleCostCalculator::GetCoupleCostCoin(1, 1, 1).value());
    EXPECT_EQ(bred.gems, me.gems - CoupleCostCalculator::GetCoupleCostGem(1, 1, 1).value());
    ASSERT_EQ(bred.items->size(), 3u);
    for (const auto& stone : *bred.items) EXPECT_EQ(stone->itemquantity, 4);
    const auto check = [&](const MPRuvoStruct& egg) {
        EXPECT_EQ(egg.id, species.id);
        EXPECT_EQ(egg.uvhp, 20);
        EXPECT_EQ(egg.uvabilityDefense, 19);
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.uvattack, species.rankAd), Def::RuvoCrownLv::Gold);
        EXPECT_EQ(std::ranges::count(*egg.skillIDs, lockedSkill), 1);
        for (const int32_t skill : *egg.skillIDs) {
            EXPECT_EQ(std::ranges::count(species.skillList, skill), 1);
        }
    };
    check(*bred.egg);
    const std::string egg = *bred.egg->uid;

    const auto paid = Ask<MPRerollStruct>(*peer, C2SCoupleRegenerateAttributeRequest::Build(egg),
                                          kPetReGenerateAttributeResponse);
    EXPECT_EQ(paid.gems, bred.gems - CoupleCostCalculator::GetRerollCostGem(1, 1, 1).value());
    const auto other = *peer->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    check(*other[0]);
    EXPECT_EQ(other[0]->uvattack, bred.egg->uvattack);
    Ask<MPSimpleIncomePacket>(*peer, C2SCoupleAttributeConfirmRequest::Build(egg),
                              kPetAttributeConfirmResponse);

    const MPRuvoStruct nestling =
        AskForRuvo(*peer, C2SHatchEgg::Build(egg, Def::HatchNestType::Self));
    EXPECT_EQ(nestling.lastStatus, static_cast<int32_t>(RuvoStatus::kLocateHatch));
    const auto hatch = C2SRuvoStatusUpdate::Build(egg);
    EXPECT_EQ(ProblemOf([&] { AskForRuvo(*peer, hatch); }), "refused: 111");
    const auto boost = Ask<MPRuvoHatchBoostStruct>(
        *peer, C2SHatchBoost::Build(egg, Def::HatchBoostType::Video), kHatchBoostResponse);
    EXPECT_EQ(boost.egg->hatchTimeStamp, nestling.hatchTimeStamp - 1800);
    Service<host::Clock>().Advance(5 * hour);
    EXPECT_EQ(AskForRuvo(*peer, hatch).lastStatus,
              static_cast<int32_t>(RuvoStatus::kLocateUnknown));
}

TEST_F(Game, ADungeonBringsItsRewardsTheNextLevelAndQuests) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    for (const int32_t level : {101, 102, 103}) {
        const auto battle = Ask<MPEnterDungeonStruct>(
            *peer, C2SEnterDungeonRequest::Build(level, {}, 0), kGameEnterDungeonResponse);
        EXPECT_GE(battle.ai.numOfTrigger, 3);
        EXPECT_FALSE(battle.rivalteam->empty());
        peer->Send(
            C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9, 0, 9}, 14, 3, 0.0f, 0.0f));
        const auto result = peer->Await<MPFinishDungeonStruct>(kGameFinishDungeonResponse);
        EXPECT_GT(result.money, me.money);
        EXPECT_EQ(result.firstReward->size(), 1u);
        EXPECT_EQ(result.ruvoexps->at(1).lp, 9 - (level - 101));
        EXPECT_GT(result.ruvoexps->at(0).exp, 0);
    }
    const auto quest = C2SQuestClaimRewardRequest::Build(1, 0);
    const auto reward = Ask<MPClaimQuestData>(*peer, quest, kClaimQuestResponse);
    EXPECT_EQ(reward.items->size(), 1u);
    EXPECT_EQ(ProblemOf([&] { Ask<MPClaimQuestData>(*peer, quest, kClaimQuestResponse); }),
              "refused: 111");
    const MPProfile later = LogIn(*peer, "D", *me.uuid);
    EXPECT_EQ(later.completedDungeons->size(), 3u);
    EXPECT_EQ(later.completedDungeons->at(0).dungeons->at(0), 15);
    EXPECT_EQ(later.resumedungeonid, 0);
}

TEST_F(Game, MissionsOfAnEventCountWhatHappensInItAndEveryLevelGained) {
    std::string id;
    Join("D", id);
    constexpr int32_t hunt = 1, huntLevel = 901, athlete = 10;
    Edit(id, [](practice::Account& me) {
        me.profile.ruvos->push_back(practice::MakeRuvo(athlete, "D", RuvoStatus::kLocateUnknown));
    });
    const auto peer = Connect();
    const MPProfile me = LogIn(*peer, "D", id);
    // The missions of each event that have begun.
    const auto begun = [&] {
        std::map<int32_t, int> count;
        const MPProfile now = LogIn(*peer, "D", id);
        for (const auto& group : *now.questEvent) {
            count[group.groupId] = static_cast<int>(std::ranges::count_if(
                *group.detail, [](const MPQuestData& quest) { return quest.current > 0; }));
        }
        return count;
    };
    Win(*peer, 101);
    EXPECT_EQ(begun()[hunt] + begun()[games], 0);
    Win(*peer, huntLevel);
    EXPECT_GT(begun()[hunt], 0);
    EXPECT_EQ(begun()[games], 0);
    const MPRuvoStruct& runner = *me.ruvos->back();
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[athlete];
    Ask<MPRuvoLevelUpStruct>(
        *peer,
        C2SRuvoLevelUp::Build(Def::FindLevelUpCost(species, runner.exp).value(), *runner.uid),
        kPetLevelUpResponse);
    EXPECT_EQ(begun()[games], 1);
}

TEST_F(Game, AFinishedMissionWaitsForItsClaimWhileTheNextDayCounts) {
    std::string id;
    Join("D", id);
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
    Win(*peer, 101);
    const MPProfile later = LogIn(*peer, "D", id);
    for (const auto& group : *later.questEvent) {
        for (const MPQuestData& quest : *group.detail) {
            EXPECT_EQ(quest.state == static_cast<int32_t>(QuestState::kClear), isMeant(quest))
                << quest.id;
        }
    }
    const auto claim = [&](int32_t group, int32_t quest) {
        Ask<MPClaimQuestData>(*peer, C2SQuestClaimRewardRequest::Build(quest, group),
                              kClaimQuestResponse);
        const auto changed = peer->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate);
        return changed.open->at(0).detail->at(0);
    };
    EXPECT_EQ(claim(games, gamesWins).state, static_cast<int32_t>(QuestState::kRewarded));
    const MPQuestData today = claim(daily, dailyWins);
    EXPECT_EQ(today.state, static_cast<int32_t>(QuestState::kPending));
    EXPECT_EQ(today.current, 1);
    for (const int32_t group : {daily, games}) {
        EXPECT_EQ(ProblemOf([&] { claim(group, group == daily ? dailyWins : gamesWins); }),
                  "refused: 111");
    }
}

TEST_F(Game, ABattleThatCannotGoOnIsForgotten) {
    std::string id;
    Join("D", id);
    Service<host::Clock>().Advance(fourYears);
    constexpr int32_t invasion = -1, rescue = -2;
    const std::pair<int32_t, int32_t> cases[] = {
        {101, 101}, {gamesLevel, 0}, {invasion, 0}, {rescue, 0}};
    for (const auto& [battle, left] : cases) {
        Edit(id, [&](practice::Account& me) {
            me.profile.resumedungeonid = battle;
            me.opponent = "gone";
        });
        EXPECT_EQ(LogIn(*Connect(), "D", id).resumedungeonid, left) << battle;
    }
}

TEST_F(Game, ALonePlayerHasCompanyOnEveryDay) {
    server.reset();
    practice::MoveInResidents(folder);
    const auto residents = [&](const auto& look) {
        const practice::Accounts accounts(folder);
        for (practice::Account& account : accounts.All()) {
            if (!account.IsResident()) continue;
            look(account);
            accounts.Save(account);
        }
    };
    // One of each team is left.
    residents([](practice::Account& resident) {
        for (std::size_t i = 0; i < 2; ++i) {
            MPRuvoStruct& ruvo = *resident.profile.ruvos->at(i);
            ruvo.lastStatus = static_cast<int32_t>(RuvoStatus::kKidnapped);
            resident.captives[*ruvo.uid] = {"", practice::Now() + 8 * practice::secondsPerHour};
        }
    });
    Restart();
    const auto peer = Connect();
    Create(*peer, "D", "Ada");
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
        Ask<MPAuctionBuyItemStruct>(*peer, C2SAuctionBuyItem::Build(*cheapest->snapshot->uid),
                                    kAuctionBuyItemResponse);

        const auto rivals =
            *Ask<MPLobbySearchAggressionStruct>(
                 *peer, C2SLobbySearchAggressionRequest::Build(1, false), kSearchAggressionResponse)
                 .rival;
        ASSERT_FALSE(rivals.empty());
        const auto battle = Ask<MPLobbyEnterAggressionStruct>(
            *peer, C2SLobbyEnterAggressionRequest::Build(*rivals[0].uuid, 0),
            kEnterAggressionResponse);
        EXPECT_EQ(battle.rivalteam->size(), 3u);
        Ask<MPFinishAggressionStruct>(
            *peer, C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {5, 5, 5}),
            kFinishAggressionResponse);
    }
    residents(
        [](const practice::Account& resident) { EXPECT_TRUE(resident.profile.mails->empty()); });
}

TEST_F(Game, TheShopSellsAndItemsWork) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    constexpr int32_t roomOffer = 13, shieldOffer = 15, shield = 55;
    const auto room =
        Ask<MPShopBuyStruct>(*peer, C2SBuyItem::Build(roomOffer, 2), kShopBuyItemResponse);
    EXPECT_EQ(room.gems, me.gems - 60);
    EXPECT_EQ(room.items->at(0)->itemquantity, me.ruvoCapacity + 10);
    Ask<MPShopBuyStruct>(*peer, C2SBuyItem::Build(shieldOffer, 1), kShopBuyItemResponse);
    const auto used = Ask<MPItemUsedStruct>(*peer, C2SUseItem::Build(shield), kShopUseItemResponse);
    EXPECT_EQ(used.item->itemquantity, 0);
    EXPECT_NEAR(static_cast<double>(used.shieldTimeStamp - practice::Now()), 2 * hour, 10);
}

TEST_F(Game, ACreatureIsSoldWhileItsOwnerIsAway) {
    std::string adaId, bobId;
    auto ada = Join("ada", adaId), bob = Join("bob", bobId);
    ada->Send(C2STeamEdit::Build({}));
    ada->Await(kAccountTeamEdit);
    const std::string creature = *LogIn(*ada, "ada", adaId).ruvos->at(0)->uid;
    const auto posted = Ask<MPAuctionSellItemStruct>(
        *ada, C2SAuctionSellItem::Build({creature, 700}), kAuctionSellItemResponse);
    EXPECT_EQ(posted.money, 5000 - 200);
    ada.reset();
    bob.reset();
    Restart();

    bob = Connect();
    LogIn(*bob, "bob", bobId);
    const auto offers = *Ask<MPAuctionSearchItemStruct>(*bob, C2SAuctionSearchItem::Build({}, 0),
                                                        kAuctionSearchItemResponse)
                             .auctionSellers;
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].snapshot->uid, creature);
    const auto buy = C2SAuctionBuyItem::Build(creature);
    const auto bought = Ask<MPAuctionBuyItemStruct>(*bob, buy, kAuctionBuyItemResponse);
    EXPECT_EQ(bought.money, 5000 - 700);
    EXPECT_EQ(ProblemOf([&] { Ask<MPAuctionBuyItemStruct>(*bob, buy, kAuctionBuyItemResponse); }),
              "refused: 702");
    Restart();

    // However long she is away.
    Service<host::Clock>().Advance(60 * 24 * hour);
    ada = Connect();
    const MPProfile seller = LogIn(*ada, "ada", adaId);
    EXPECT_TRUE(seller.myAuctionItems->empty());
    EXPECT_EQ(seller.ruvos->at(0)->lastStatus, static_cast<int32_t>(RuvoStatus::kLocateUnknown));
    const auto gift = Ask<MPMailClaimStruct>(
        *ada, C2SMailClaimRequest::Build({seller.mails->front().uid}), kMailClaimResponse);
    EXPECT_EQ(gift.claimeditems->at(0)->itemquantity, 700);
    bob = Connect();
    EXPECT_EQ(LogIn(*bob, "bob", bobId).onceRuvos->size(), 1u);

    // Whoever takes back an offer that has just ended gets what they wanted.
    Service<host::Clock>().Advance(25 * hour);
    Ask<MPAuctionSellItemStruct>(*ada, C2SAuctionSellItem::Build({creature, 700}),
                                 kAuctionSellItemResponse);
    Service<host::Clock>().Advance(25 * hour);
    EXPECT_TRUE(Ask<MPAuctionSellItemStruct>(*ada, C2SAuctionCancelSellItem::Build(creature),
                                             kAuctionSellItemResponse)
                    .isCancel);
}

TEST_F(Game, AnAllianceTakesInWhoAppliesAndLastsOverARestart) {
    std::string adaId, bobId;
    Join("ada", adaId);
    Join("bob", bobId);
    Edit(adaId, [](practice::Account& ada) { ada.profile.money = 20000; });
    auto ada = Connect(), bob = Connect();
    LogIn(*ada, "ada", adaId);
    LogIn(*bob, "bob", bobId);
    const auto founded = Ask<MPAllianceCreateStruct>(
        *ada,
        C2SAllianceCreateRequest::Build("Friends", AllianceInviteMode::kInviteModeReview,
                                        {1, 2, 3, 4, 5, 6}, "Hello"),
        kAllianceCreateResponse);
    EXPECT_EQ(founded.money, 10000);
    const auto found = Ask<MPAllianceListStruct>(
        *bob, C2SAllianceListRequest::Build("friend", AllianceInviteMode::kInviteModeReview, 0),
        kAllianceListResponse);
    const auto& alliance = std::get<MPSimpleAllianceInfoStruct>(*found.allianceInfos->at(0));
    EXPECT_EQ(Ask<MPAllianceJoinStruct>(*bob, C2SAllianceJoinRequest::Build(*alliance.uid),
                                        kAllianceJoinResponse)
                  .role,
              1);
    const auto applied = ada->Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate);
    EXPECT_EQ(applied.allianceProfiles->at(0).uid, bobId);
    // Who only applies may not accept themselves.
    const auto accept = C2SAllianceUpdateMemberRoleRequest::Build(bobId, AllianceRole::kAMember);
    bob->Send(accept);
    EXPECT_EQ(ProblemOf([&] { bob->Await(kAllianceUpdatePush); }), "refused: 114");
    ada->Send(accept);
    bob->Await(kAllianceUpdatePush);
    bob->Send(C2SAllianceSkillDonateRequest::Build(1, 500));
    EXPECT_EQ(ada->Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).skill.exp, 500);
    // More than the skill takes.
    bob->Send(C2SAllianceSkillDonateRequest::Build(1, 69'501));
    EXPECT_EQ(ProblemOf([&] { bob->Await(kMailListResponse); }), "refused: 111");
    bob->Send(SimpleChatSend::Build({}, "Hi", 0));
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Hi");
    Restart();

    ada = Connect();
    bob = Connect();
    for (const MPProfile& profile : {LogIn(*ada, "ada", adaId), LogIn(*bob, "bob", bobId)}) {
        const auto& info = std::get<MPAllianceInfo>(*profile.allianceInfo);
        EXPECT_EQ(info.members->size(), 2u);
        EXPECT_EQ(info.axp, 500);
        EXPECT_EQ(profile.allianceRole, profile.uuid == adaId ? 4 : 2);
    }
    // The leadership passes on, and the former leader may leave.
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, AllianceRole::kALeader));
    bob->Await(kAllianceInfoUpdate);
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));
    const auto left = bob->Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate);
    EXPECT_EQ(left.allianceProfiles->at(0).role, 0);
}

TEST_F(Game, AnAbsentMembersEggDoesNotKeepTheSharedNest) {
    std::string adaId, bobId;
    auto ada = Join("ada", adaId), bob = Join("bob", bobId);
    server->Run([&] {
        practice::Alliance alliance;
        for (const std::string& id : {adaId, bobId}) {
            alliance.people[id].role = static_cast<int32_t>(AllianceRole::kAMember);
        }
        server->alliances.Add(alliance);
    });
    const std::string egg = *LogIn(*ada, "ada", adaId).ruvos->at(3)->uid;
    AskForRuvo(*ada, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild));
    ada.reset();
    const auto countEggs = [&] {
        const auto answer = Ask<MPAllianceUpdatePushStruct>(*bob, C2SAllianceInfoRequest::Build(),
                                                            kAllianceUpdatePush);
        return std::get<MPAllianceInfo>(*answer.allianceInfo).eggs->size();
    };
    Service<host::Clock>().Advance(6 * hour);
    EXPECT_EQ(countEggs(), 1u);
    Service<host::Clock>().Advance(24 * hour);
    EXPECT_EQ(countEggs(), 0u);
    const auto hatched = LogIn(*Connect(), "ada", adaId).ruvos->at(3);
    EXPECT_EQ(hatched->lastStatus, static_cast<int32_t>(RuvoStatus::kLocateUnknown));
}

TEST_F(Game, InvadersAreRememberedAndCaptivesFreed) {
    std::string adaId, bobId;
    auto ada = Join("ada", adaId), bob = Join("bob", bobId);
    const auto search = [&] {
        return *Ask<MPLobbySearchAggressionStruct>(*ada,
                                                   C2SLobbySearchAggressionRequest::Build(1, false),
                                                   kSearchAggressionResponse)
                    .rival;
    };
    EXPECT_TRUE(search().empty()) << "newcomers are left in peace";
    bob->Send(
        C2STutorialUpdateRequest::Build(Service<StaticDataContainer>().GetTutorialData().Count()));
    bob->Await(kConditionalDungeonUpdate);
    ASSERT_EQ(search().size(), 1u);
    const auto battle = Ask<MPLobbyEnterAggressionStruct>(
        *ada, C2SLobbyEnterAggressionRequest::Build(bobId, 0), kEnterAggressionResponse);
    EXPECT_EQ(battle.aggressionCount, 4);
    ada->Send(C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {5, 5, 5}));
    const auto result = ada->Await<MPFinishAggressionStruct>(kFinishAggressionResponse);
    EXPECT_EQ(result.trophies, 2);
    EXPECT_EQ(result.winCombos, 1);
    EXPECT_EQ(bob->Await<MPMail>(kMailListResponse).parameters->at(1), "ada");

    std::string captive;
    Edit(bobId, [&](practice::Account& account) {
        for (auto& each : *account.profile.ruvos) each->lastStatus = 0;
        MPRuvoStruct& ruvo = *account.profile.ruvos->at(0);
        captive = *ruvo.uid;
        ruvo.lastStatus = static_cast<int32_t>(RuvoStatus::kKidnapped);
        account.captives = {{captive, {adaId, practice::Now() + 3600}}};
    });
    bob = Connect();
    LogIn(*bob, "bob", bobId);
    const auto captives =
        Ask<MPResqueRivalDataList>(*bob, C2SSearchResqueRequest::Build(-1), kSearchResqueResponse);
    EXPECT_EQ(captives.rival->at(0).kidnapperalias, "ada");
    // One of the team is missing.
    bob->Send(C2SEnterResqueRequest::Build(captive, 0));
    EXPECT_EQ(ProblemOf([&] { bob->Await(kEnterResqueResponse); }), "refused: 105");
    const MPProfile profile = LogIn(*bob, "bob", bobId);
    bob->Send(C2STeamEdit::Build({{"", {{profile.ruvos->at(1)->uid}}}}));
    bob->Await(kAccountTeamEdit);
    Ask<MPLobbyEnterAggressionStruct>(*bob, C2SEnterResqueRequest::Build(captive, 0),
                                      kEnterResqueResponse);
    EXPECT_EQ(AskForRuvo(*bob, C2SFinishResqueRequest::Build(NetFinishStatus::Win, {1})).lastStatus,
              static_cast<int32_t>(RuvoStatus::kLocateUnknown));
}

TEST_F(Game, RankingsShowWhoIsBest) {
    std::string adaId, bobId;
    Join("ada", adaId);
    Join("bob", bobId);
    const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
    const SPRankingScheduleData& contest = schedules[0];
    Edit(adaId, [&](practice::Account& ada) {
        ada.profile.trophies = 50;
        ada.profile.rankingHistory = {{{contest.id, 0, 0, 7}}};
    });
    const auto ada = Connect();
    LogIn(*ada, "ada", adaId);
    const auto ranks = *Ask<MPPlayerRankingStruct>(*ada, C2SPlayerRankingRequest::Build(false),
                                                   kPlayerRankingResponse)
                            .ranks;
    ASSERT_EQ(ranks.size(), 2u);
    EXPECT_EQ(ranks[0].info.uid, adaId);
    Service<host::Clock>().Advance(static_cast<double>(contest.endDate + 10 - practice::Now()));
    const auto claim = C2SSPRankingClaimRequest::Build(contest.id);
    EXPECT_EQ(Ask<MPSPRankingClaimStruct>(*ada, claim, kSPRankingRankingClamResponse).items->size(),
              contest.rewardsList[0].reward.size());
    EXPECT_EQ(
        ProblemOf([&] { Ask<MPSPRankingClaimStruct>(*ada, claim, kSPRankingRankingClamResponse); }),
        "refused: 111");
}

std::map<std::string, std::string> ReadAll(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files[entry.path()] = *host::ReadFile(entry.path());
    }
    return files;
}

TEST_F(Game, WhoCheatsGetsNothingAndChangesNothing) {
    std::string adaId, bobId;
    const auto ada = Join("ada", adaId), bob = Join("bob", bobId);
    const MPProfile me = LogIn(*ada, "ada", adaId), other = LogIn(*bob, "bob", bobId);
    const std::string mine = *me.ruvos->at(0)->uid, second = *me.ruvos->at(1)->uid,
                      egg = *me.ruvos->at(3)->uid, foreign = *other.ruvos->at(0)->uid;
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
        {"lock without a trend", body(C2SCouple::Build(mine, 0, second, 0, 0, {1}, {})), 111},
        {"lock a skill of others", body(C2SCouple::Build(mine, 0, second, 0, -50, {40}, {})), 111},
        {"lock what there isn't", body(C2SCouple::Build(mine, 0, second, 0, -50, {}, {-7})), 111},
        {"reroll an old egg", body(C2SCoupleRegenerateAttributeRequest::Build(egg)), 111},
        {"hatch outside a nest", body(C2SRuvoStatusUpdate::Build(egg)), 111},
        {"hatch in no alliance's nest", body(C2SHatchEgg::Build(egg, Def::HatchNestType::Guild)),
         114},
        {"use a potion that one hasn't got", body(C2SPetUsePotionRequest::Build(mine, 61)), 111},
        {"sell for less than nothing", body(C2SAuctionSellItem::Build({egg, -5})), 111},
        {"sell a member of a team", body(C2SAuctionSellItem::Build({mine, 5})), 111},
        {"sell a foreign creature", body(C2SAuctionSellItem::Build({foreign, 5})), 110},
        {"buy what isn't for sale", body(C2SAuctionBuyItem::Build(foreign)), 702},
        {"withdraw an egg", body(C2SAuctionCancelSellItem::Build(egg)), 111},
        {"buy a negative amount", body(C2SBuyItem::Build(4, -3)), 111},
        {"buy too much", body(C2SBuyItem::Build(4, 99)), 109},
        {"buy no offer", body(C2SBuyItem::Build(0, 1)), 111},
        {"use an item that one hasn't got", body(C2SUseItem::Build(55)), 109},
        {"claim an open quest", body(C2SQuestClaimRewardRequest::Build(1, 0)), 111},
        {"enter a locked level", body(C2SEnterDungeonRequest::Build(105, {}, 0)), 111},
        {"enter with a team that there isn't", body(C2SEnterDungeonRequest::Build(101, {}, 4)),
         105},
        {"enter with a boost that one hasn't got",
         body(C2SEnterDungeonRequest::Build(101, {139}, 0)), 109},
        {"win without a battle",
         body(C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9}, 14, 3, 9, 9)), 111},
        {"invade whom one wasn't shown", body(C2SLobbyEnterAggressionRequest::Build(bobId, 0)),
         111},
        {"win no invasion", body(C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {9})),
         111},
        {"free who is free", body(C2SEnterResqueRequest::Build(foreign, 0)), 111},
        {"shorten no jail time", body(C2SRedeuceKidnapRequest::Build(mine, 0)), 111},
        {"found an alliance without coins",
         body(C2SAllianceCreateRequest::Build("A", AllianceInviteMode::kInviteModeAuto,
                                              {1, 2, 3, 4, 5, 6}, "")),
         109},
        {"dismiss no alliance", body(C2SAllianceDismissRequest::Build()), 114},
        {"donate to no alliance", body(C2SAllianceSkillDonateRequest::Build(1, -100)), 114},
        {"claim no contest", body(C2SSPRankingClaimRequest::Build(1)), 111},
        {"bring over no species", body(C2STransferPet::Build(1, 1, 1, 1, 1, 99)), 110},
    };
    const auto before = ReadAll(folder);
    for (const auto& [what, request, refusal] : cases) {
        ada->Send({PacketType::kStreamPacket, request});
        EXPECT_EQ(ProblemOf([&] { ada->Await(kAccountReceived); }),
                  "refused: " + std::to_string(refusal))
            << what;
        EXPECT_EQ(ReadAll(folder), before) << what;
    }
}

}  // namespace
}  // namespace ruvo
