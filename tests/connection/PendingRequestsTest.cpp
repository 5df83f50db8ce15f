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

    /// Sends a request. If it fails, records `name` and the reason.
    template <class Request>
    bool SendRequest(const std::string& name, const Request& request) {
        return link.send(request, [this, name](const RequestFailure& failure) {
            failures.push_back(
                name + ": " +
                (failure.isDisconnected ? "disconnected" : failure.code.value_or("no response")));
        });
    }
    void FailOldestRequest(const std::string& code) { link.pendingRequests.FailOldest({code}); }
    /// Simulates a message from the server. Returns true if it completes a pending request.
    bool IsCompletedBy(const MessageBody& message) {
        return !link.pendingRequests.ExtractCompleted(message).empty();
    }
    /// Simulates the regular checks until requests time out. Returns false if the game should then
    /// reconnect.
    bool WaitForTimeout() {
        for (int i = 0; i < checksBeforeTimeout; ++i) link.pendingRequests.Check();
        return link.pendingRequests.Check();
    }

    static MessageBody MakeStatusUpdate(const std::string& eggUid) {
        MPRuvoStruct egg;
        egg.uid = eggUid;
        return EncodeServerMessage(kPetStatusUpdateResponse, MPRuvoStatusUpdateStruct{{{egg}}});
    }
    static MessageBody MakeFriendList(std::initializer_list<std::string> uids) {
        MPFriendStatusChangeStruct found{std::vector<MPFriendStruct>()};
        for (const std::string& uid : uids) found.friends->emplace_back().uuid = uid;
        return EncodeServerMessage(kCommonFriendResponse, found);
    }
    static MessageBody MakeDonation(const std::string& playerUid) {
        MPAllianceDonateStruct donation;
        donation.donator.uid = playerUid;
        return EncodeServerMessage(kAllianceSkillDonateResponse, donation);
    }

    static constexpr int checksBeforeTimeout = 5;

    host::Application app;
    ServerLink& link = Service<ServerLink>();
    std::vector<std::string> failures;

    // Examples of requests and messages

    const C2SQuestClaimRewardRequest claim = C2SQuestClaimRewardRequest::Build(1, 0);
    const C2SBuyItem purchase = C2SBuyItem::Build(3, 1);
    const C2SAllianceSkillDonateRequest donation = C2SAllianceSkillDonateRequest::Build(1, 1700);
    const C2SSearchResqueRequest search = C2SSearchResqueRequest::Build(-1);
    /// The server only responds to this request if it fails.
    const C2SBattleRoundNext battleStep = C2SBattleRoundNext::Build({});
    const MessageBody chatMessage = EncodeServerMessage(kChatReceived);
};

TEST_F(PendingRequestsTest, ErrorFailsOldestRequest) {
    SendRequest("claim", claim);
    SendRequest("donation", donation);
    FailOldestRequest("error 1");
    EXPECT_THAT(failures, ElementsAre("claim: error 1"));
    FailOldestRequest("error 2");
    EXPECT_THAT(failures, ElementsAre("claim: error 1", "donation: error 2"));
}

TEST_F(PendingRequestsTest, ErrorFailsRequestWithoutResponseLast) {
    SendRequest("battle step", battleStep);
    SendRequest("claim", claim);
    FailOldestRequest("error 1");
    FailOldestRequest("error 2");
    EXPECT_THAT(failures, ElementsAre("claim: error 1", "battle step: error 2"));
}

TEST_F(PendingRequestsTest, ErrorWithoutRequestIsIgnored) {
    SendRequest("claim", claim);
    FailOldestRequest("error 1");
    FailOldestRequest("error 2");
    EXPECT_THAT(failures, ElementsAre("claim: error 1"));
}

TEST_F(PendingRequestsTest, RequestOfWrongTypeIsNotSent) {
    link.sendMessage = [](InnerGamePacketType, const MessageBody&) {
        ADD_FAILURE() << "the message type belongs to another class";
    };
    C2SBuyItem request = purchase;
    request.type = kPetSell;
    EXPECT_FALSE(SendRequest("sale", request));
}

TEST_F(PendingRequestsTest, PendingDonationIsNotSentTwice) {
    EXPECT_TRUE(SendRequest("first", donation));
    const auto donationToOtherSkill = C2SAllianceSkillDonateRequest::Build(2, 5);
    EXPECT_FALSE(SendRequest("second", donationToOtherSkill));
    link.pendingRequests.FailAll();
    EXPECT_THAT(failures, ElementsAre("first: disconnected"));
}

TEST_F(PendingRequestsTest, RecognisesBackgroundRequests) {
    link.SendInBackground(search);
    EXPECT_TRUE(link.pendingRequests.HasOnlyBackgroundRequests());
    SendRequest("claim", claim);
    EXPECT_FALSE(link.pendingRequests.HasOnlyBackgroundRequests());
}

TEST_F(PendingRequestsTest, DisconnectFailsAllRequests) {
    link.SendInBackground(search);
    SendRequest("claim", claim);
    SendRequest("purchase", purchase);
    link.pendingRequests.FailAll();
    EXPECT_THAT(failures, ElementsAre("claim: disconnected", "purchase: disconnected"));
}

TEST_F(PendingRequestsTest, DestroyedSenderIsNotNotified) {
    struct Screen : host::Object {};
    auto screen = std::make_unique<Screen>();
    link.send(purchase, *screen, [] { ADD_FAILURE() << "the screen is closed"; });
    screen.reset();
    FailOldestRequest("error");
}

TEST_F(PendingRequestsTest, PlayerWaitsUntilRequestIsCompleted) {
    link.send(purchase);
    EXPECT_FALSE(IsCompletedBy(chatMessage));
    EXPECT_TRUE(link.pendingRequests.IsPlayerWaiting());
    EXPECT_TRUE(IsCompletedBy(EncodeServerMessage(kShopBuyItemResponse)));
    EXPECT_FALSE(link.pendingRequests.IsPlayerWaiting());
}

// The responses to each request

TEST_F(PendingRequestsTest, PurchaseIsCompletedByShop) {
    link.send(purchase);
    EXPECT_FALSE(IsCompletedBy(chatMessage));
    EXPECT_FALSE(IsCompletedBy(EncodeServerMessage(kAccountTeamEdit)));
    EXPECT_FALSE(IsCompletedBy(MakeStatusUpdate("egg-1")));
    EXPECT_TRUE(IsCompletedBy(EncodeServerMessage(kShopBuyItemResponse)));
}

TEST_F(PendingRequestsTest, HatchingInAllianceNestIsCompletedByUpdateOfEgg) {
    link.send(C2SHatchEgg::Build("egg-1", Def::HatchNestType::Guild));
    EXPECT_FALSE(IsCompletedBy(EncodeServerMessage(kAllianceHatchUpdate)));
    EXPECT_FALSE(IsCompletedBy(EncodeServerMessage(kAllianceHatchPop)));
    EXPECT_FALSE(IsCompletedBy(MakeStatusUpdate("egg-2")));
    EXPECT_TRUE(IsCompletedBy(MakeStatusUpdate("egg-1")));
}

TEST_F(PendingRequestsTest, HatchingInOwnNestHasItsOwnResponse) {
    link.send(C2SHatchEgg::Build("egg-1", Def::HatchNestType::Self));
    EXPECT_FALSE(IsCompletedBy(MakeFriendList({})));
    EXPECT_TRUE(IsCompletedBy(EncodeServerMessage(kPetHatchResponse)));
}

TEST_F(PendingRequestsTest, DonationIsNotCompletedByOtherMembersDonation) {
    link.send(donation);
    EXPECT_FALSE(IsCompletedBy(MakeDonation("player-2")));
    EXPECT_FALSE(IsCompletedBy(EncodeServerMessage(kAllianceInfoUpdate)));
    EXPECT_TRUE(IsCompletedBy(MakeDonation("player-1")));
}

TEST_F(PendingRequestsTest, FriendSearchIgnoresCaseAndSpaces) {
    link.send(C2SSearchFriend::Build(" aBc1 "));
    EXPECT_FALSE(IsCompletedBy(MakeFriendList({"x"})));
    EXPECT_TRUE(IsCompletedBy(MakeFriendList({"AbC1"})));
}

TEST_F(PendingRequestsTest, FriendSearchMayHaveNoResult) {
    link.send(C2SSearchFriend::Build("nobody"));
    EXPECT_FALSE(IsCompletedBy(MakeFriendList({"x"})));
    EXPECT_TRUE(IsCompletedBy(MakeFriendList({})));
}

TEST_F(PendingRequestsTest, EndOfAllianceIsCompletedByNewRole) {
    link.send(C2SAllianceDismissRequest::Build());
    EXPECT_FALSE(IsCompletedBy(EncodeServerMessage(kAllianceUpdatePush)));
    EXPECT_TRUE(IsCompletedBy(EncodeServerMessage(kAllianceJoinResponse)));
}

TEST_F(PendingRequestsTest, ResponseCompletesEarlierRequests) {
    SendRequest("search", C2SSearchFriend::Build("x"));
    SendRequest("purchase", purchase);
    EXPECT_THAT(link.pendingRequests.ExtractCompleted(EncodeServerMessage(kShopBuyItemResponse)),
                SizeIs(2));
    FailOldestRequest("error");
    EXPECT_THAT(failures, IsEmpty());
}

// Missing responses

TEST_F(PendingRequestsTest, UnresponsiveServerClosesConnection) {
    SendRequest("claim", claim);
    for (int i = 0; i < checksBeforeTimeout; ++i) EXPECT_TRUE(link.pendingRequests.Check());
    EXPECT_FALSE(link.pendingRequests.Check());
    EXPECT_THAT(failures, IsEmpty()) << "closing the connection fails the request";
}

TEST_F(PendingRequestsTest, MissingResponseFailsOnlyItsRequest) {
    SendRequest("claim", claim);
    link.pendingRequests.ExtractCompleted(chatMessage);
    EXPECT_TRUE(WaitForTimeout()) << "the server is still sending messages";
    EXPECT_THAT(failures, ElementsAre("claim: no response"));
}

TEST_F(PendingRequestsTest, MissingPurchaseResponseClosesConnection) {
    SendRequest("purchase", purchase);
    link.pendingRequests.ExtractCompleted(chatMessage);
    EXPECT_FALSE(WaitForTimeout()) << "only a new login shows whether the player has paid";
    EXPECT_THAT(failures, IsEmpty());
}

TEST_F(PendingRequestsTest, RequestWithoutResponseNeverTimesOut) {
    SendRequest("battle step", battleStep);
    EXPECT_TRUE(WaitForTimeout());
    EXPECT_THAT(failures, IsEmpty());
}

}  // namespace
}  // namespace ruvo
