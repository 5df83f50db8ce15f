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

/// A fixture that sends requests as the player, and simulates the server's responses.
struct PendingRequestsTest : testing::Test {
    PendingRequestsTest() {
        link.isConnected = [] { return true; };
        link.sendMessage = [](InnerGamePacketType, const MessageBody&) {};
        NetProfile profile;
        profile.uuid = "player-1";
        Service<ProfileManager>().createMe(profile);
    }

    template <class Request>
    bool SendRequest(const std::string& name, const Request& request) {
        return link.send(request, [this, name](const RequestFailure& failure) {
            failures.push_back(name + (failure.isDisconnected
                                           ? " lost"
                                           : " " + failure.code.value_or("unanswered")));
        });
    }
    void FailOldestRequest(const std::string& code) { link.pendingRequests.FailOldest({code}); }
    std::vector<std::string> Told() { return std::exchange(failures, {}); }

    static MessageBody News(const std::string& uid) {
        MPRuvoStruct egg;
        egg.uid = uid;
        return EncodeServerMessage(kPetStatusUpdateResponse, MPRuvoStatusUpdateStruct{{{egg}}});
    }
    static MessageBody Friends(std::initializer_list<std::string> uids) {
        MPFriendStatusChangeStruct found{std::vector<MPFriendStruct>()};
        for (const std::string& uid : uids) found.friends->emplace_back().uuid = uid;
        return EncodeServerMessage(kCommonFriendResponse, found);
    }
    static MessageBody AllianceDonation(const std::string& uid) {
        MPAllianceDonateStruct donation;
        donation.donator.uid = uid;
        return EncodeServerMessage(kAllianceSkillDonateResponse, donation);
    }

    host::Application app;
    ServerLink& link = Service<ServerLink>();
    std::vector<std::string> failures;
};

TEST_F(PendingRequestsTest, ErrorsReachOldestMatchingRequestOnly) {
    SendRequest("claim", C2SQuestClaimRewardRequest::Build(1, 0));
    EXPECT_TRUE(SendRequest("donation", C2SAllianceSkillDonateRequest::Build(1, 1700)));
    EXPECT_FALSE(SendRequest("second", C2SAllianceSkillDonateRequest::Build(2, 5)));
    SendRequest("step", C2SBattleRoundNext::Build({}));
    FailOldestRequest("111");
    EXPECT_THAT(Told(), ElementsAre("claim 111"));
    EXPECT_TRUE(link.pendingRequests.Contains(kAllianceSkillDonateRequest));
    FailOldestRequest("109");
    EXPECT_THAT(Told(), ElementsAre("donation 109"));
    FailOldestRequest("117");
    EXPECT_THAT(Told(), ElementsAre("step 117")) << "only one request is still pending";
    FailOldestRequest("115");
    EXPECT_THAT(Told(), IsEmpty());

    link.SendInBackground(C2SSearchResqueRequest::Build(-1));
    EXPECT_TRUE(link.pendingRequests.HasOnlyBackgroundRequests())
        << "the player isn't informed about background requests";
    SendRequest("first", C2SQuestClaimRewardRequest::Build(1, 0));
    EXPECT_FALSE(link.pendingRequests.HasOnlyBackgroundRequests());
    SendRequest("last", C2SBuyItem::Build(1, 1));
    link.pendingRequests.FailAll();
    EXPECT_THAT(Told(), ElementsAre("first lost", "last lost"));

    struct Screen : host::Object {};
    auto screen = std::make_unique<Screen>();
    link.send(C2SBuyItem::Build(1, 1), *screen, [&] { failures.push_back("nobody"); });
    screen.reset();
    FailOldestRequest("109");
    EXPECT_THAT(Told(), IsEmpty()) << "the sender no longer exists";
}

TEST_F(PendingRequestsTest, OnlyMatchingResponseCompletesRequest) {
    const struct {
        std::function<void()> sendRequest;
        std::vector<MessageBody> unrelatedMessages;
        MessageBody response;
    } cases[] = {
        {[&] { SendRequest("egg", C2SHatchEgg::Build("egg-1", Def::HatchNestType::Guild)); },
         {EncodeServerMessage(kAllianceHatchUpdate), EncodeServerMessage(kAllianceHatchPop),
          News("egg-2")},
         News("egg-1")},
        {[&] { SendRequest("donation", C2SAllianceSkillDonateRequest::Build(1, 5)); },
         {AllianceDonation("player-2"), EncodeServerMessage(kAllianceInfoUpdate)},
         AllianceDonation("player-1")},
        {[&] { SendRequest("purchase", C2SBuyItem::Build(3, 1)); },
         {EncodeServerMessage(kChatReceived), EncodeServerMessage(kAccountTeamEdit), News("egg-1")},
         EncodeServerMessage(kShopBuyItemResponse)},
        {[&] { SendRequest("search", C2SSearchFriend::Build(" aBc1 ")); },
         {Friends({"x"})},
         Friends({"AbC1"})},
        {[&] { SendRequest("search", C2SSearchFriend::Build("nobody")); },
         {Friends({"x"})},
         Friends({})},
        {[&] { SendRequest("egg", C2SHatchEgg::Build("egg-1", Def::HatchNestType::Self)); },
         {Friends({})},
         EncodeServerMessage(kPetHatchResponse)},
        {[&] { SendRequest("dismissal", C2SAllianceDismissRequest::Build()); },
         {EncodeServerMessage(kAllianceUpdatePush)},
         EncodeServerMessage(kAllianceJoinResponse)},
    };
    for (const auto& [ask, others, own] : cases) {
        ask();
        for (const MessageBody& other : others)
            EXPECT_THAT(link.pendingRequests.ExtractCompleted(other), IsEmpty());
        EXPECT_TRUE(link.pendingRequests.IsPlayerWaiting());
        EXPECT_THAT(link.pendingRequests.ExtractCompleted(own), SizeIs(1));
        EXPECT_FALSE(link.pendingRequests.IsPlayerWaiting());
    }
    // Responses arrive in order, so each one also completes all earlier requests.
    SendRequest("search", C2SSearchFriend::Build("x"));
    SendRequest("purchase", C2SBuyItem::Build(3, 1));
    EXPECT_THAT(link.pendingRequests.ExtractCompleted(EncodeServerMessage(kShopBuyItemResponse)),
                SizeIs(2));
    FailOldestRequest("1");
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(PendingRequestsTest, TimeoutClosesConnectionOnlyIfNecessary) {
    const auto claim = [&] { SendRequest("claim", C2SQuestClaimRewardRequest::Build(1, 0)); };
    const auto purchase = [&] { SendRequest("purchase", C2SBuyItem::Build(3, 1)); };
    const auto step = [&] { SendRequest("step", C2SBattleRoundNext::Build({})); };
    const struct {
        std::function<void()> sendRequest;
        bool hasReceivedData, staysConnected;
        std::vector<std::string> expectedFailures;
    } cases[] = {{claim, false, false, {}},
                 {claim, true, true, {"claim unanswered"}},
                 {purchase, true, false, {}},
                 {step, false, true, {}}};
    for (const auto& [ask, isAlive, isLineKept, expected] : cases) {
        ask();
        if (isAlive) link.pendingRequests.ExtractCompleted(EncodeServerMessage(kChatReceived));
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(link.pendingRequests.Check());
        EXPECT_EQ(link.pendingRequests.Check(), isLineKept);
        EXPECT_EQ(Told(), expected);
        link.pendingRequests.FailAll();
        Told();
    }
}

}  // namespace
}  // namespace ruvo
