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

std::string EncodeBase64(const std::vector<uint8_t>& bytes) {
    constexpr std::string_view digits =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (const uint8_t byte : bytes) {
        bits = bits << 8 | byte;
        for (count += 8; count >= 6; count -= 6) text += digits[bits >> (count - 6) & 63];
    }
    if (count > 0) text += digits[bits << (6 - count) & 63];
    while (text.size() % 4 != 0) text += '=';
    return text;
}

/// Returns the code with which the previous game transfers a creature.
std::string MakeTransferCode(int32_t species, const std::string& uid = "x") {
    const Json creature = {{"C", 1}, {"L", 2},         {"S", 3},    {"K", 4},
                           {"E", 5}, {"pid", species}, {"uid", uid}};
    return "id=" + EncodeBase64(Json::to_bson(creature));
}

/// A fixture that records the species of the requested creatures.
struct CreatureTransfers : testing::Test {
    CreatureTransfers() {
        auto& link = Service<ServerLink>();
        link.isConnected = [this] { return isConnected; };
        link.sendMessage = [this](InnerGamePacketType type, const MessageBody& body) {
            if (type != InnerGamePacketType::kAccountTransferPet) return;
            requestedSpecies.push_back(Decode<C2STransferPet>(body).pid);
        };
    }
    static void SignIn(int32_t capacity = 1) {
        NetProfile profile;
        profile.uuid = "me";
        profile.ruvoCapacity = capacity;
        Service<ProfileManager>().createMe(profile);
    }

    /// Opens a code from the previous game.
    void ImportCreature(const std::string& code) { transfers.didReceivedProfileFromGameOne(code); }
    /// Returns true if the game has requested a creature.
    bool RequestNextCreature() { return transfers.ResumeTransferPetFromV1(); }
    static bool ResumeAfterRestart() { return CreatureTransferManager().ResumeTransferPetFromV1(); }

    // The server's responses to a request
    void AcceptCreature() { transfers.RemoveTransferPet(); }
    void RejectCreature() { transfers.ClearPendingTransfer(); }
    /// Simulates a crash before the accepted creature is removed from the stored queue.
    void AcceptCreatureAndCrash() {
        auto& secretStore = Service<host::SecretStore>();
        const std::string queueSize = secretStore.Get(queueSizeKey).value();
        const std::string firstCreature = secretStore.Get(firstCreatureKey).value();
        AcceptCreature();
        secretStore.Set(queueSizeKey, queueSize);
        secretStore.Set(firstCreatureKey, firstCreature);
    }

    /// Signs in a player whose tutorial isn't finished.
    static void StartTutorial() {
        Service<StaticDataContainer>().Load(ParseJson(R"({"tutorialData": [{}, {}, {}]})", "test"));
        SignIn();
    }
    static void FinishTutorial() {
        constexpr int32_t lastStep = 2;
        Service<TutorialMgr>().PushSpecificUi(lastStep);
        Service<TutorialMgr>().NextStep();
    }

    /// The keys under which the number of waiting creatures and the first one are stored.
    static constexpr std::string_view queueSizeKey = "PLAYER_VER_1_UNBIND_RUVO_COUNT",
                                      firstCreatureKey = "PLAYER_VER_1_UNBIND_RUVO_0";
    const std::string species6 = MakeTransferCode(6), species7 = MakeTransferCode(7);

    host::Application app;
    bool isConnected = true;
    std::vector<int32_t> requestedSpecies;
    CreatureTransferManager& transfers = Service<CreatureTransferManager>();
};

TEST_F(CreatureTransfers, StartAfterTutorial) {
    StartTutorial();
    ImportCreature(species6);
    EXPECT_FALSE(RequestNextCreature());

    FinishTutorial();
    EXPECT_TRUE(RequestNextCreature());
    EXPECT_THAT(requestedSpecies, ElementsAre(6));
}

TEST_F(CreatureTransfers, AreRequestedAgainAfterEachLogin) {
    ImportCreature(species6);
    EXPECT_FALSE(RequestNextCreature()) << "nobody has signed in";
    SignIn();
    EXPECT_TRUE(RequestNextCreature());
    SignIn();
    EXPECT_TRUE(RequestNextCreature());
    EXPECT_THAT(requestedSpecies, ElementsAre(6, 6));
}

TEST_F(CreatureTransfers, AreRequestedOneByOne) {
    ImportCreature(species6);
    ImportCreature(species7);
    SignIn();
    RequestNextCreature();
    RequestNextCreature();
    EXPECT_THAT(requestedSpecies, ElementsAre(6));
    AcceptCreature();
    RequestNextCreature();
    EXPECT_THAT(requestedSpecies, ElementsAre(6, 7));
}

TEST_F(CreatureTransfers, RejectedCreatureIsRequestedAgainAfterOthers) {
    ImportCreature(species6);
    ImportCreature(species7);
    SignIn();
    RequestNextCreature();
    RejectCreature();
    RequestNextCreature();
    AcceptCreature();
    RequestNextCreature();
    EXPECT_THAT(requestedSpecies, ElementsAre(6, 7, 6));
}

TEST_F(CreatureTransfers, ContinueAfterRestart) {
    SignIn();
    ImportCreature(species6);
    ImportCreature(species7);
    EXPECT_THAT(requestedSpecies, ElementsAre(6));
    AcceptCreature();

    EXPECT_TRUE(ResumeAfterRestart());
    EXPECT_THAT(requestedSpecies, ElementsAre(6, 7));
}

TEST_F(CreatureTransfers, HappenOnlyOncePerCreature) {
    SignIn();
    ImportCreature(species6);
    AcceptCreature();
    ImportCreature(species6);
    EXPECT_THAT(requestedSpecies, ElementsAre(6));
}

TEST_F(CreatureTransfers, AreFinishedEvenIfConnectionIsLost) {
    SignIn();
    ImportCreature(species6);
    isConnected = false;
    AcceptCreature();
    isConnected = true;
    EXPECT_FALSE(ResumeAfterRestart());
}

TEST_F(CreatureTransfers, AreNotRepeatedAfterCrash) {
    SignIn();
    ImportCreature(species6);
    AcceptCreatureAndCrash();
    EXPECT_FALSE(ResumeAfterRestart());
}

/// A fixture in which the server has rejected a creature because the player has no room for it.
struct TransferToFullCastle : CreatureTransfers {
    TransferToFullCastle() {
        Service<PopupPresenter>().show = [this](const PopupRequest&) -> HUD* {
            ++popupCount;
            return nullptr;
        };
        SignIn(/*capacity=*/0);
        ImportCreature(species6);
        const std::string capacityReached = "113";
        Service<ServerLink>().pendingRequests.FailOldest({capacityReached});
    }
    int popupCount = 0;
};

TEST_F(TransferToFullCastle, IsReportedOnce) {
    EXPECT_EQ(popupCount, 1);
    EXPECT_FALSE(RequestNextCreature());
    EXPECT_EQ(popupCount, 1);
}

TEST_F(TransferToFullCastle, ContinuesWhenThereIsRoom) {
    EXPECT_FALSE(RequestNextCreature());
    Me().Ruvos().SetCapacity(1);
    EXPECT_TRUE(RequestNextCreature());
    EXPECT_THAT(requestedSpecies, ElementsAre(6, 6));
}

// Transfer codes

TEST(TransferCodes, AreExtractedFromLinks) {
    using Transfers = CreatureTransferManager;
    EXPECT_EQ(Transfers::ExtractTransferCode("ruvo://creature?from=one&id=a%2Fb%2Bc%3D&x=1"),
              "id=a/b+c=");
    EXPECT_EQ(Transfers::ExtractTransferCode("id=a/b+c="), "id=a/b+c=");
    EXPECT_EQ(Transfers::ExtractTransferCode("--data"), "");
}

TEST(TransferCodes, AreRejectedIfMalformed) {
    const std::string validCode = MakeTransferCode(6);
    EXPECT_TRUE(CreatureTransferManager::ParseTransferCode(validCode));
    const std::pair<const char*, std::string> malformedCodes[] = {
        {"empty", ""},
        {"without data", "id="},
        {"not Base64", "id=%%%%"},
        {"not BSON", "id=AAAA"},
        {"unknown prefix", "x" + validCode},
        {"truncated", validCode.substr(0, 20)},
        {"so long that it could be deeply nested", MakeTransferCode(6, std::string(6000, 'x'))}};
    for (const auto& [name, code] : malformedCodes) {
        EXPECT_FALSE(CreatureTransferManager::ParseTransferCode(code)) << name;
    }
}

TEST_F(CreatureTransfers, DoNotLogMalformedCode) {
    const Log::Capture log;
    ImportCreature("id=AAAA");
    EXPECT_EQ(log.Count("Ignoring an invalid creature"), 1);
    EXPECT_EQ(log.Count("AAAA"), 0) << "transfer codes are secret";
}

TEST_F(CreatureTransfers, StoreOnlyValidCodes) {
    const auto& secretStore = Service<host::SecretStore>();
    ImportCreature("id=AAAA");
    EXPECT_FALSE(secretStore.Get(queueSizeKey));
    ImportCreature(species6);
    EXPECT_EQ(secretStore.Get(queueSizeKey), "1");
}

// Object IDs

TEST(UInt24, KeepsLowest24Bits) {
    EXPECT_EQ(UInt24((1 << 24) + 3).Value(), 3);
}

struct ObjectIds : testing::Test {
    host::Application app;
    const ObjectId id = {.ep = 1, .mi = UInt24(2), .pi = -1, .cn = UInt24(3)};
};

TEST_F(ObjectIds, AreWrittenAsHexadecimalText) {
    EXPECT_EQ(id.ToString(), "00000001000002FFFF000003");
}

TEST_F(ObjectIds, AreReadFromBeginningOfText) {
    EXPECT_EQ(ObjectId::FromHexString("00000001000002ffff000003..."), id);
}

TEST_F(ObjectIds, AreSerialisedInLittleEndianOrder) {
    EXPECT_THAT(id.Serialize(), ElementsAre(1, 0, 0, 0, 2, 0, 0, 255, 255, 3, 0, 0));
    EXPECT_EQ(ObjectId::Deserialize(id.Serialize()), id);
}

TEST_F(ObjectIds, AreNotReadFromInvalidText) {
    for (const char* text : {"", "00000001000", "0000000100000xFFFF000003"}) {
        EXPECT_THROW(ObjectId::FromHexString(text), std::invalid_argument) << text;
    }
}

TEST_F(ObjectIds, AreNotReadFromTooFewBytes) {
    EXPECT_THROW(ObjectId::Deserialize(std::array<uint8_t, 11>()), MalformedDataError);
}

TEST_F(ObjectIds, AreNumberedWhenGenerated) {
    const ObjectId first = ObjectId::Generate(), second = ObjectId::Generate();
    EXPECT_EQ(second.cn, UInt24(first.cn.Value() + 1));
    EXPECT_EQ(second.mi, first.mi) << "both were generated on this device";
}

}  // namespace
}  // namespace ruvo
