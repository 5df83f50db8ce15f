#include <gmock/gmock.h>

#include "base/Errors.h"
#include "base/Json.h"
#include "base/Log.h"
#include "connection/model/ServerLink.h"
#include "connection/model/waiting/ObjectId.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/SecretStore.h"
#include "player/model/CreatureTransferManager.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

// Links that encode {"C": 1, "L": 2, "S": 3, "K": 4, "E": 5, "pid": 6, "uid": "x"}, and the same
// with "pid" 7.
const std::string species6Link =
    "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
const std::string species7Link =
    "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAHAAAAAnVpZAACAAAAeAAA";

struct CreatureTransfers : testing::Test {
    CreatureTransfers() {
        auto& link = Service<ServerLink>();
        link.isConnected = [this] { return isConnected; };
        link.sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentIds.push_back(Decode<C2STransferPet>(body).pid);
        };
    }
    static void SignIn(int32_t capacity = 1) {
        NetProfile profile;
        profile.uuid = "me";
        profile.ruvoCapacity = capacity;
        Service<ProfileManager>().createMe(profile);
    }

    host::Application app;
    bool isConnected = true;
    std::vector<int32_t> sentIds;
};

TEST_F(CreatureTransfers, TransferWaitsUntilTutorialEnds) {
    Service<StaticDataContainer>().Load(
        {{"kxp", {0}}, {"tutorialData", {Json::object(), Json::object(), Json::object()}}});
    SignIn();
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    EXPECT_FALSE(transfers.ResumeTransferPetFromV1());
    Service<TutorialMgr>().PushSpecificUi(2);
    sentIds.clear();
    Service<ServerLink>().sendMessage = [this](InnerGamePacketType type, const MessageBody&) {
        sentIds.push_back(static_cast<int32_t>(type));
    };
    Service<TutorialMgr>().NextStep();
    EXPECT_TRUE(transfers.ResumeTransferPetFromV1());
    EXPECT_THAT(sentIds, ElementsAre(113, 104));
}

TEST_F(CreatureTransfers, CreaturesAreRequestedOneByOneAfterLogin) {
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    transfers.didReceivedProfileFromGameOne(species7Link);
    EXPECT_FALSE(transfers.ResumeTransferPetFromV1());
    SignIn();
    EXPECT_TRUE(transfers.ResumeTransferPetFromV1());
    transfers.ResumeTransferPetFromV1();
    EXPECT_THAT(sentIds, ElementsAre(6));
    transfers.ClearPendingTransfer();
    transfers.ResumeTransferPetFromV1();
    EXPECT_THAT(sentIds, ElementsAre(6, 7)) << "a rejected creature doesn't block the next one";
    SignIn();
    transfers.ResumeTransferPetFromV1();
    transfers.ResumeTransferPetFromV1();
    EXPECT_THAT(sentIds, ElementsAre(6, 7, 6)) << "a new login requests the creature again";
    transfers.RemoveTransferPet();

    CreatureTransferManager reloadedTransfers;
    reloadedTransfers.didReceivedProfileFromGameOne(species6Link);
    EXPECT_TRUE(reloadedTransfers.ResumeTransferPetFromV1());
    EXPECT_THAT(sentIds, ElementsAre(6, 7, 6, 7)) << "the received creature isn't requested again";
    isConnected = false;
    reloadedTransfers.RemoveTransferPet();
    isConnected = true;
    EXPECT_FALSE(CreatureTransferManager().ResumeTransferPetFromV1());

    auto& secretStore = Service<host::SecretStore>();
    secretStore.Set("PLAYER_VER_1_UNBIND_RUVO_0", species7Link);
    secretStore.Set("PLAYER_VER_1_UNBIND_RUVO_COUNT", "1");
    EXPECT_FALSE(CreatureTransferManager().ResumeTransferPetFromV1())
        << "the creature was received right before a crash";
}

TEST_F(CreatureTransfers, TransferWaitsForFreeCapacityAndNotifiesPlayerOnce) {
    int popupCount = 0;
    Service<PopupPresenter>().show = [&](const PopupRequest&) -> HUD* {
        ++popupCount;
        return nullptr;
    };
    SignIn(0);
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    Service<ServerLink>().pendingRequests.FailOldest({"113"});
    EXPECT_FALSE(transfers.ResumeTransferPetFromV1());
    EXPECT_EQ(popupCount, 1);
    EXPECT_THAT(sentIds, ElementsAre(6));
    Me().Ruvos().SetCapacity(1);
    EXPECT_TRUE(transfers.ResumeTransferPetFromV1());
}

TEST_F(CreatureTransfers, TransferDataIsExtractedFromLinks) {
    EXPECT_EQ(CreatureTransferManager::ExtractTransferCode(
                  "ruvo://creature?from=one&id=a%2Fb%2Bc%3D&x=1"),
              "id=a/b+c=");
    EXPECT_EQ(CreatureTransferManager::ExtractTransferCode(species6Link), species6Link);
    EXPECT_EQ(CreatureTransferManager::ExtractTransferCode("--data"), "");
}

TEST_F(CreatureTransfers, MalformedLinksAreRejected) {
    Log::Capture log;
    // The same creature with 6000 more bytes in "uid". Links of this length are rejected, since
    // they could contain deeply nested data.
    const std::string oversizedLink =
        "id=rBcAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAByFwAAeAAA" +
        std::string(8000, 'A');
    for (const std::string& text :
         {std::string(), std::string("id="), std::string("id=%%%%"), std::string("id=AAAA"),
          species6Link.substr(0, 20), "x" + species6Link, oversizedLink}) {
        EXPECT_FALSE(CreatureTransferManager::ParseTransferCode(text)) << text;
    }
    SignIn();
    Service<CreatureTransferManager>().didReceivedProfileFromGameOne("id=AAAA");
    EXPECT_EQ(log.Count("AAAA"), 0);
    const auto& secretStore = Service<host::SecretStore>();
    EXPECT_FALSE(secretStore.Get("PLAYER_VER_1_UNBIND_RUVO_COUNT"));
    Service<CreatureTransferManager>().didReceivedProfileFromGameOne(species6Link);
    EXPECT_TRUE(secretStore.Get("PLAYER_VER_1_UNBIND_RUVO_COUNT")) << "valid links are stored";
}

TEST(ObjectIdTest, ConvertsToTextAndBytes) {
    host::Application app;
    const ObjectId id = {1, UInt24(2), -1, UInt24((1 << 24) + 3)};
    EXPECT_EQ(id.ToString(), "00000001000002FFFF000003");
    EXPECT_EQ(ObjectId::FromHexString("00000001000002ffff000003..."), id);
    EXPECT_THAT(id.Serialize(), ElementsAre(1, 0, 0, 0, 2, 0, 0, 255, 255, 3, 0, 0));
    EXPECT_EQ(ObjectId::Deserialize(id.Serialize()), id);
    EXPECT_THROW(ObjectId::Deserialize(std::array<uint8_t, 11>()), MalformedDataError);
    for (const char* text : {"", "00000001000", "0000000100000xFFFF000003"}) {
        EXPECT_THROW(ObjectId::FromHexString(text), std::invalid_argument) << text;
    }
    const ObjectId first = ObjectId::Generate(), second = ObjectId::Generate();
    EXPECT_EQ(second.cn, UInt24(first.cn.Value() + 1));
    EXPECT_EQ(second.mi, first.mi);
}

}  // namespace
}  // namespace ruvo
