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
#include "wire/messages/Catalogue.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

// Links that encode {"C": 1, "L": 2, "S": 3, "K": 4, "E": 5, "pid": 6, "uid": "x"}, and the same
// with "pid" 7.
const std::string species6Link =
    "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
const std::string species7Link =
    "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAHAAAAAnVpZAACAAAAeAAA";

constexpr std::string_view queueSizeKey = "PLAYER_VER_1_UNBIND_RUVO_COUNT";

struct CreatureTransfers : testing::Test {
    CreatureTransfers() {
        auto& link = Service<ServerLink>();
        link.isConnected = [this] { return isConnected; };
        link.sendMessage = [this](InnerGamePacketType type, const MessageBody& body) {
            sentRequests.push_back(FindCatalogueEntry(type)->name);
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
    std::vector<std::string_view> sentRequests;
    std::vector<int32_t> sentIds;
};

TEST_F(CreatureTransfers, TransferWaitsUntilTutorialEnds) {
    Service<StaticDataContainer>().Load(ParseJson(R"({"tutorialData": [{}, {}, {}]})", "test"));
    constexpr int32_t lastStep = 2;
    SignIn();
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    EXPECT_FALSE(transfers.ResumeTransferPetFromV1()) << "the tutorial is still running";

    Service<TutorialMgr>().PushSpecificUi(lastStep);
    Service<TutorialMgr>().NextStep();
    EXPECT_TRUE(transfers.ResumeTransferPetFromV1());
    EXPECT_THAT(sentRequests, ElementsAre("kAccountTutorialUpdateRequest", "kAccountTransferPet"));
}

TEST_F(CreatureTransfers, EachLoginRequestsWaitingCreature) {
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    EXPECT_FALSE(transfers.ResumeTransferPetFromV1());
    SignIn();
    EXPECT_TRUE(transfers.ResumeTransferPetFromV1());
    SignIn();
    EXPECT_TRUE(transfers.ResumeTransferPetFromV1());
    EXPECT_THAT(sentIds, ElementsAre(6, 6));
}

TEST_F(CreatureTransfers, CreaturesAreRequestedOneByOne) {
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    transfers.didReceivedProfileFromGameOne(species7Link);
    SignIn();
    transfers.ResumeTransferPetFromV1();
    transfers.ResumeTransferPetFromV1();
    EXPECT_THAT(sentIds, ElementsAre(6));
    transfers.ClearPendingTransfer();
    transfers.ResumeTransferPetFromV1();
    EXPECT_THAT(sentIds, ElementsAre(6, 7)) << "a rejected creature doesn't block the next one";
}

TEST_F(CreatureTransfers, OnlyWaitingCreaturesAreRequestedAfterRestart) {
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    transfers.didReceivedProfileFromGameOne(species7Link);
    SignIn();
    transfers.ResumeTransferPetFromV1();
    transfers.RemoveTransferPet();

    CreatureTransferManager restartedTransfers;
    restartedTransfers.didReceivedProfileFromGameOne(species6Link);
    EXPECT_TRUE(restartedTransfers.ResumeTransferPetFromV1());
    EXPECT_THAT(sentIds, ElementsAre(6, 7));
}

TEST_F(CreatureTransfers, ReceivedCreaturesAreNeverRequestedAgain) {
    SignIn();
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    transfers.RemoveTransferPet();
    transfers.didReceivedProfileFromGameOne(species7Link);
    // The connection is lost right after the second creature was received.
    isConnected = false;
    transfers.RemoveTransferPet();
    isConnected = true;
    EXPECT_FALSE(CreatureTransferManager().ResumeTransferPetFromV1());

    // The game crashes before it removes this creature from the stored queue.
    auto& secretStore = Service<host::SecretStore>();
    secretStore.Set("PLAYER_VER_1_UNBIND_RUVO_0", species7Link);
    secretStore.Set(queueSizeKey, "1");
    EXPECT_FALSE(CreatureTransferManager().ResumeTransferPetFromV1());
}

TEST_F(CreatureTransfers, TransferWaitsForFreeCapacityAndNotifiesPlayerOnce) {
    int popupCount = 0;
    Service<PopupPresenter>().show = [&](const PopupRequest&) -> HUD* {
        ++popupCount;
        return nullptr;
    };
    constexpr int32_t noCapacity = 0;
    SignIn(noCapacity);
    auto& transfers = Service<CreatureTransferManager>();
    transfers.didReceivedProfileFromGameOne(species6Link);
    const std::string capacityReached = "113";
    Service<ServerLink>().pendingRequests.FailOldest({capacityReached});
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
    // The same creature with 6000 more bytes in "uid". Links of this length are rejected, since
    // they could contain deeply nested data.
    const std::string oversizedLink =
        "id=rBcAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAByFwAAeAAA" +
        std::string(8000, 'A');
    const std::string truncatedLink = species6Link.substr(0, 20);
    const std::vector<std::string> malformedLinks = {
        "", "id=", "id=%%%%", "id=AAAA", "x" + species6Link, truncatedLink, oversizedLink};
    const Log::Capture log;
    for (const std::string& link : malformedLinks) {
        EXPECT_FALSE(CreatureTransferManager::ParseTransferCode(link)) << link;
    }
    Service<CreatureTransferManager>().didReceivedProfileFromGameOne("id=AAAA");
    EXPECT_EQ(log.Count("AAAA"), 0) << "links must stay secret";
}

TEST_F(CreatureTransfers, OnlyValidLinksAreStored) {
    auto& transfers = Service<CreatureTransferManager>();
    const auto& secretStore = Service<host::SecretStore>();
    transfers.didReceivedProfileFromGameOne("id=AAAA");
    EXPECT_FALSE(secretStore.Get(queueSizeKey));
    transfers.didReceivedProfileFromGameOne(species6Link);
    EXPECT_TRUE(secretStore.Get(queueSizeKey));
}

struct ObjectIds : testing::Test {
    host::Application app;
};

TEST_F(ObjectIds, AreConvertedToTextAndBytes) {
    const ObjectId id = {1, UInt24(2), -1, UInt24((1 << 24) + 3)};
    EXPECT_EQ(id.ToString(), "00000001000002FFFF000003");
    EXPECT_EQ(ObjectId::FromHexString("00000001000002ffff000003..."), id);
    EXPECT_THAT(id.Serialize(), ElementsAre(1, 0, 0, 0, 2, 0, 0, 255, 255, 3, 0, 0));
    EXPECT_EQ(ObjectId::Deserialize(id.Serialize()), id);
}

TEST_F(ObjectIds, CannotBeReadFromInvalidData) {
    EXPECT_THROW(ObjectId::Deserialize(std::array<uint8_t, 11>()), MalformedDataError);
    for (const char* text : {"", "00000001000", "0000000100000xFFFF000003"}) {
        EXPECT_THROW(ObjectId::FromHexString(text), std::invalid_argument) << text;
    }
}

TEST_F(ObjectIds, AreNumberedWhenGenerated) {
    const ObjectId first = ObjectId::Generate(), second = ObjectId::Generate();
    EXPECT_EQ(second.cn, UInt24(first.cn.Value() + 1));
    EXPECT_EQ(second.mi, first.mi) << "both were generated on this device";
}

}  // namespace
}  // namespace ruvo
