#include <gmock/gmock.h>

#include "connection/model/ServerLink.h"
#include "host/Application.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"
#include "wire/records/AccountRecords.h"
#include "wire/records/AllianceRecords.h"
#include "wire/records/CreatureRecords.h"
#include "wire/records/SocialRecords.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

/// A player asks; the test answers in the server's place.
struct UnderWay : testing::Test {
    UnderWay() {
        link.isConnected = [] { return true; };
        link.deliver = [](InnerGamePacketType, const MessageBody&) {};
        NetProfile profile;
        profile.uuid = "player-1";
        Service<ProfileManager>().createMe(profile);
    }

    template <class Request>
    bool Ask(const std::string& name, const Request& request) {
        return link.send(request, [this, name](const Refusal& refusal) {
            told.push_back(
                name + (refusal.isLineLost ? " lost" : " " + refusal.code.value_or("unanswered")));
        });
    }
    void Refuse(const std::string& code) { link.underWay.Refuse({code}); }
    std::vector<std::string> Told() { return std::exchange(told, {}); }

    static MessageBody News(const std::string& uid) {
        MPRuvoStruct egg;
        egg.uid = uid;
        return EncodeAnswer(kPetStatusUpdateResponse, MPRuvoStatusUpdateStruct{{{egg}}});
    }
    static MessageBody Friends(std::initializer_list<std::string> uids) {
        MPFriendStatusChangeStruct found{std::vector<MPFriendStruct>()};
        for (const std::string& uid : uids) found.friends->emplace_back().uuid = uid;
        return EncodeAnswer(kCommonFriendResponse, found);
    }
    static MessageBody DonationOf(const std::string& uid) {
        MPAllianceDonateStruct donation;
        donation.donator.uid = uid;
        return EncodeAnswer(kAllianceSkillDonateResponse, donation);
    }

    host::Application app;
    ServerLink& link = Service<ServerLink>();
    std::vector<std::string> told;
};

TEST_F(UnderWay, ARefusalReachesTheOldestWhoWaitsAndNobodyElse) {
    Ask("claim", C2SQuestClaimRewardRequest::Build(1, 0));
    EXPECT_TRUE(Ask("donation", C2SAllianceSkillDonateRequest::Build(1, 1700)));
    EXPECT_FALSE(Ask("second", C2SAllianceSkillDonateRequest::Build(2, 5)));
    Ask("step", C2SBattleRoundNext::Build({}));
    Refuse("111");
    EXPECT_THAT(Told(), ElementsAre("claim 111"));
    EXPECT_TRUE(link.underWay.Contains(kAllianceSkillDonateRequest));
    Refuse("109");
    EXPECT_THAT(Told(), ElementsAre("donation 109"));
    Refuse("117");
    EXPECT_THAT(Told(), ElementsAre("step 117")) << "nobody else can be meant";
    Refuse("115");
    EXPECT_THAT(Told(), IsEmpty());

    link.SendUnseen(C2SSearchResqueRequest::Build(-1));
    EXPECT_TRUE(link.underWay.IsUnseen()) << "the player reads nothing about it";
    Ask("first", C2SQuestClaimRewardRequest::Build(1, 0));
    EXPECT_FALSE(link.underWay.IsUnseen());
    Ask("last", C2SBuyItem::Build(1, 1));
    link.underWay.LoseAll();
    EXPECT_THAT(Told(), ElementsAre("first lost", "last lost"));

    struct Screen : host::Object {};
    auto screen = std::make_unique<Screen>();
    link.send(C2SBuyItem::Build(1, 1), *screen, [&] { told.push_back("nobody"); });
    screen.reset();
    Refuse("109");
    EXPECT_THAT(Told(), IsEmpty()) << "who has asked is gone";
}

TEST_F(UnderWay, OnlyItsOwnAnswerEndsARequest) {
    const struct {
        std::function<void()> ask;
        std::vector<MessageBody> others;
        MessageBody own;
    } cases[] = {
        {[&] { Ask("egg", C2SHatchEgg::Build("egg-1", Def::HatchNestType::Guild)); },
         {EncodeAnswer(kAllianceHatchUpdate), EncodeAnswer(kAllianceHatchPop), News("egg-2")},
         News("egg-1")},
        {[&] { Ask("donation", C2SAllianceSkillDonateRequest::Build(1, 5)); },
         {DonationOf("player-2"), EncodeAnswer(kAllianceInfoUpdate)},
         DonationOf("player-1")},
        {[&] { Ask("purchase", C2SBuyItem::Build(3, 1)); },
         {EncodeAnswer(kChatReceived), EncodeAnswer(kAccountTeamEdit), News("egg-1")},
         EncodeAnswer(kShopBuyItemResponse)},
        {[&] { Ask("search", C2SSearchFriend::Build(" aBc1 ")); },
         {Friends({"x"})},
         Friends({"AbC1"})},
        {[&] { Ask("search", C2SSearchFriend::Build("nobody")); }, {Friends({"x"})}, Friends({})},
        {[&] { Ask("egg", C2SHatchEgg::Build("egg-1", Def::HatchNestType::Self)); },
         {Friends({})},
         EncodeAnswer(kPetHatchResponse)},
        {[&] { Ask("dismissal", C2SAllianceDismissRequest::Build()); },
         {EncodeAnswer(kAllianceUpdatePush)},
         EncodeAnswer(kAllianceJoinResponse)},
    };
    for (const auto& [ask, others, own] : cases) {
        ask();
        for (const MessageBody& other : others) EXPECT_THAT(link.underWay.Hear(other), IsEmpty());
        EXPECT_TRUE(link.underWay.IsAwaited());
        EXPECT_THAT(link.underWay.Hear(own), SizeIs(1));
        EXPECT_FALSE(link.underWay.IsAwaited());
    }
    // The server answers in order.
    Ask("search", C2SSearchFriend::Build("x"));
    Ask("purchase", C2SBuyItem::Build(3, 1));
    EXPECT_THAT(link.underWay.Hear(EncodeAnswer(kShopBuyItemResponse)), SizeIs(2));
    Refuse("1");
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(UnderWay, WhatIsNeverAnsweredEndsOnlyALineThatIsNoUse) {
    const auto claim = [&] { Ask("claim", C2SQuestClaimRewardRequest::Build(1, 0)); };
    const auto purchase = [&] { Ask("purchase", C2SBuyItem::Build(3, 1)); };
    const auto step = [&] { Ask("step", C2SBattleRoundNext::Build({})); };
    const struct {
        std::function<void()> ask;
        bool isAlive, isLineKept;
        std::vector<std::string> told;
    } cases[] = {{claim, false, false, {}},
                 {claim, true, true, {"claim unanswered"}},
                 {purchase, true, false, {}},
                 {step, false, true, {}}};
    for (const auto& [ask, isAlive, isLineKept, expected] : cases) {
        ask();
        if (isAlive) link.underWay.Hear(EncodeAnswer(kChatReceived));
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(link.underWay.Check());
        EXPECT_EQ(link.underWay.Check(), isLineKept);
        EXPECT_EQ(Told(), expected);
        link.underWay.LoseAll();
        Told();
    }
}

}  // namespace
}  // namespace ruvo
