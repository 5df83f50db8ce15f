#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "alliance/model/AllianceManager.h"
#include "app/waiting/Components.h"
#include "battle/rules/BattleSetup.h"
#include "connection/NetworkBaseReceiver.h"
#include "connection/answers/MessageHandlers.h"
#include "connection/model/ServerLink.h"
#include "connection/waiting/DemoGame.h"
#include "connection/waiting/DemoRecords.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/def/Screens.h"
#include "host/objects/ComponentRegistry.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "tests/StaticData.h"
#include "tests/ui/Game.h"
#include "tests/wire/Hex.h"
#include "tools/play/ClientTrace.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/Catalogue.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr int64_t now = 1'800'000'000;

/// A scene that records the battle data it receives.
class BattleDataRecorder : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { scene = ParseBattleSceneData(data); }
    std::optional<BattleSceneData> scene;
};

struct ServerMessages : Game {
    ServerMessages() {
        LoadStaticData();
        Service<host::ComponentRegistry>().Register<BattleDataRecorder>();
        for (const char* name : {"Home", "MainGame2", "GamePrisonCarCutScene"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"BattleDataRecorder": {}})");
        }
        SignIn();
    }

    static std::shared_ptr<Ruvo> MakeCreature(const std::string& uid, RuvoStatus status,
                                              int32_t exp) {
        RuvoValues values;
        values.id = 1;
        values.exp = exp;
        values.status = status;
        values.lifePoint = 3;
        values.maxLifePoint = 5;
        return std::make_shared<Ruvo>(uid, values);
    }

    static Player& SignIn() {
        NetProfile profile;
        profile.uuid = "me";
        profile.alias = "Mo";
        profile.tutorialStep = 1000;
        profile.serverTimeStamp = now;
        profile.money = 1000;
        profile.gems = 10;
        profile.trophies = 100;
        profile.aggressionCount = 1;
        profile.ruvoCapacity = 20;
        profile.ruvos = {MakeCreature("a1", RuvoStatus::kLocateUnknown, 90),
                         MakeCreature("egg", RuvoStatus::kLocateEgg, 0)};
        profile.onceRuvos = {std::make_shared<RuvoSnapshot>("p1", profile.ruvos[0]->Values())};
        profile.inventory = {{potion, Def::ItemCategory::LpPotion, 3}};
        ProfileValues fay;
        fay.uniqueId = "fay";
        fay.alias = "Fay";
        profile.friends = {
            std::make_shared<Friend>(fay, Friend::FriendRelationShip::kRelationAcept, false)};
        profile.mails = {std::make_shared<Mail>()};
        profile.mails[0]->id = "m1";
        profile.mails[0]->title = "gift";
        profile.mails[0]->expireDate = now * 2;
        profile.allianceRole = AllianceRole::kAMember;
        auto club = std::make_shared<AllianceInfo>();
        club->uid = "club";
        club->alias = "Club";
        ProfileValues card;
        card.uniqueId = "me";
        club->member.Add("me", std::make_shared<AllianceProfile>(card, AllianceRole::kAMember, 0));
        profile.allianceInfo = club;
        Service<ProfileManager>().createMe(profile);
        return Me();
    }

    /// Simulates a message from the server. Each "~" in `body` is replaced with the species, skills
    /// and life points of a creature.
    static void ReceiveMessage(InnerGamePacketType type, std::string body = "{}") {
        body = ReplaceAll(body, "~", R"("id": 1, "activeSkillSet": [1], "lp": 3, "maxlp": 3)");
        Json message = ParseJson(body, "message");
        message["type"] = static_cast<int32_t>(type);
        NetworkBaseReceiver().ReceiveCommand(Json::to_msgpack(message));
    }
    void WaitForScene() { app.RunFor(1.2); }
    void SwitchScene(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        WaitForScene();
    }
    const BattleSceneData& GetBattleSceneData() {
        WaitForScene();
        return dynamic_cast<BattleDataRecorder&>(*SceneManager::Instance().getScene())
            .scene.value();
    }

    static constexpr int32_t potion = 61;
};

struct RecordedMessage {
    InnerGamePacketType type;
    std::string body, expectedEffects;
};

/// Reads `answers.trace`, in which each message starts with ">" and is followed by its effects.
std::vector<RecordedMessage> ReadRecordedMessages() {
    std::vector<RecordedMessage> messages;
    std::ifstream file("tests/connection/answers.trace");
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with("> ")) {
            const std::size_t start = line.find('{');
            messages.push_back({InnerGamePacketType{std::stoi(line.substr(2))},
                                start == line.npos ? "{}" : line.substr(start), ""});
        } else if (!messages.empty()) {
            messages.back().expectedEffects += line + "\n";
        }
    }
    return messages;
}

/// A fixture that records what the game does when it receives a message.
struct MessageEffects : ServerMessages {
    std::string GetEffects(InnerGamePacketType type, const std::string& body) {
        SwitchScene(Def::SceneHome);
        SignIn();
        trace.TakeLines();
        std::string effects;
        try {
            ReceiveMessage(type, body);
        } catch (const std::exception& error) {
            effects = std::string("refused: ") + error.what() + "\n";
        }
        WaitForScene();
        for (const std::string& line : trace.TakeLines()) effects += line + "\n";
        return effects;
    }
    /// Closes all popups and cut scenes.
    void ClearScreen() {
        SceneManager::Instance().UnloadScene(Def::kGamePrisonCarCutScene);
        SceneManager::Instance().UnloadScene("GameGetNewCharacterCutScene");
        while (HUD* const open = Service<host::Scenes>().FindComponent<HUD>()) {
            open->Dismiss();
            app.AdvanceFrame();
        }
    }

    ClientTrace trace;
};

TEST_F(MessageEffects, MatchRecording) {
    for (const auto& [type, body, expectedEffects] : ReadRecordedMessages()) {
        EXPECT_EQ(GetEffects(type, body), expectedEffects)
            << "after " << FindCatalogueEntry(type)->name << " " << body;
        ClearScreen();
    }
}

TEST(RecordedMessages, IncludeEveryType) {
    std::set<InnerGamePacketType> recordedTypes;
    for (const RecordedMessage& message : ReadRecordedMessages()) {
        recordedTypes.insert(message.type);
    }
    for (const MessageHandler& row : GetMessageHandlers()) {
        EXPECT_TRUE(recordedTypes.contains(row.type))
            << "answers.trace has no entry for " << FindCatalogueEntry(row.type)->name;
    }
}

TEST_F(ServerMessages, BackgroundRequestErrorsAreNotShown) {
    auto& link = Service<ServerLink>();
    link.isConnected = [] { return true; };
    link.sendMessage = [](auto, const auto&) {};
    const std::string error = R"({"message": "1"})";
    link.SendInBackground(C2SSearchResqueRequest::Build(-1));
    ReceiveMessage(kReceivedError, error);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // The background request is no longer pending.
    ReceiveMessage(kReceivedError, error);
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

// Battles

TEST_F(ServerMessages, BattlesStartWithDataFromServer) {
    constexpr int32_t team = 2;
    Me().Teams().SetLastSelectedTeam(team);
    const std::string battle = R"({"dungeonid": 901, "background": 3, "seed": 6,
        "skills": [{"id": 3}], "items": [{"itemtype": 61, "quantity": 1}], "aggressionCount": 0,
        "rivalteam": [{"order": 4, "enemy": {"pid": 1, "skilllist": []}}],
        "ai": {"enforceSkill": [], "actionPeriod": [], "numOfTrigger": 3}})";
    // The server sends no background for duels. For invasions, the client chooses it.
    constexpr int32_t duelBackground = 1;
    constexpr int32_t invasionBackground = 6;
    using enum Def::GameBattleMode;
    const struct {
        InnerGamePacketType message;
        Def::GameBattleMode mode;
        int32_t background = 3;
        int32_t dungeon = 0;
        std::size_t itemCount = 0;
        std::size_t allianceSkillCount = 1;
    } cases[] = {
        {.message = kGameBattleResourcesInit, .mode = PVPRealTime, .background = duelBackground},
        {.message = kGameEnterDungeonResponse,
         .mode = PVE,
         .dungeon = 901,
         .itemCount = 1,
         .allianceSkillCount = 0},
        {.message = kEnterAggressionResponse,
         .mode = PVPAggression,
         .background = invasionBackground},
        {.message = kEnterResqueResponse, .mode = PVPRescue}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(FindCatalogueEntry(expected.message)->name);
        SwitchScene(Def::SceneHome);
        ReceiveMessage(expected.message, battle);
        const BattleSceneData& entered = GetBattleSceneData();
        EXPECT_EQ(entered.gameMode, expected.mode);
        EXPECT_EQ(entered.backgroundId, expected.background);
        EXPECT_EQ(entered.dungeonid, expected.dungeon);
        EXPECT_THAT(entered.usedItems, SizeIs(expected.itemCount));
        EXPECT_THAT(entered.enemyAllianceSkills, SizeIs(expected.allianceSkillCount));
        EXPECT_EQ(entered.enemyData.at(0).order, 4);
        EXPECT_EQ(entered.seed, 6);
        EXPECT_EQ(entered.playerTeamIndex, team);
        EXPECT_EQ(entered.aiSetting.numCharTriggerCommand, 3);
    }
}

/// A fixture with a running battle that records its result.
struct BattleResults : ServerMessages {
    struct RecordingServices : HeadlessServices {
        void OnGameEnd(const BattleResultData& data) override { results.push_back(data); }
        std::vector<BattleResultData> results;
    };
    BattleResults() {
        SwitchScene(Def::SceneMainGame2);
        BattleSetup setup;
        setup.gameMode = Def::GameBattleMode::PVPAggression;
        NetBattleData creature;
        creature.cost = 1;
        creature.enermy = Def::RuvoToCharacter(*Me().Ruvos().getRuvo("a1"));
        setup.playerData = setup.enemyData = {creature};
        MainGameMgr::Instance().Init(setup, {stage, ui, services});
    }
    ~BattleResults() override { SwitchScene(Def::SceneHome); }

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI ui{ticks};
    RecordingServices services;
};

/// The player has 1000 coins, 10 gems and 3 potions before the battle.
constexpr const char* dungeonResultJson =
    R"({"money": 1200, "gem": 12, "kxp": 40, "firstReward": [],
    "ruvoExp": [{"id": "a1", "exp": 150, "lp": 2}, {"id": "unknown", "exp": 5}],
    "fixedReward": [{"itemtype": 1, "quantity": 200}, {"itemtype": 61, "quantity": 5},
                    {"itemtype": 61, "quantity": 7}]})";

TEST_F(BattleResults, DungeonResultSetsTotalsAndShowsGains) {
    std::vector<int32_t> coins;
    const auto subscription =
        Me().OnPlayerPropertyChanged.Subscribe([&](PlayerProperty property, int32_t value) {
            if (property == PlayerProperty::Coins) coins.push_back(value);
        });
    ReceiveMessage(kGameFinishDungeonResponse, dungeonResultJson);
    EXPECT_THAT(coins, ElementsAre(1200)) << "this includes the reward of 200 coins";
    EXPECT_TRUE(Me().CheckItemQuantity(potion, 7));

    ASSERT_THAT(services.results, SizeIs(1));
    const BattleResultData& result = services.results[0];
    EXPECT_EQ(result.deltaCoin, 200);
    EXPECT_EQ(result.deltaGem, 2);
    EXPECT_EQ(result.deltaExp, 40);
    ASSERT_THAT(result.ruvoExp, SizeIs(1)) << "the unknown creature is skipped";
    EXPECT_EQ(result.ruvoExp[0].ruvoid, "a1");
    EXPECT_EQ(result.ruvoExp[0].exp, 60);
    EXPECT_EQ(result.ruvoExp[0].lp, 0);
    std::vector<int32_t> quantities;
    for (const ItemInstance& item : result.items) quantities.push_back(item.quantity);
    EXPECT_THAT(quantities, ElementsAre(200, 2, 2)) << "3 potions became 5, then 7";
}

TEST_F(BattleResults, BattleEndsOnlyOnce) {
    ReceiveMessage(kGameFinishDungeonResponse, dungeonResultJson);
    ReceiveMessage(kGameFinishDungeonResponse, dungeonResultJson);
    EXPECT_THAT(services.results, SizeIs(1));
}

TEST_F(BattleResults, InvasionResultIsDecodedFromRawBytes) {
    const std::string result =
        "85"
        "a474797065cd02f1"        // "type": 753
        "a977696e436f6d626f7302"  // "winCombos": 2
        "a874726f706869657369"    // "trophies": 105
        "a77275766f457870"        // "ruvoExp":
        "9183"                    //   [{
        "a26964a26131"            //     "id": "a1"
        "a3657870cd012c"          //     "exp": 300
        "a26c7005"                //     "lp": 5
        "a77265776172647390";     // "rewards": []
    constexpr int32_t previousExp = 250;
    Me().Ruvos().LevelUp("a1", previousExp);
    NetworkBaseReceiver().ReceiveCommand(FromHex(result));
    EXPECT_EQ(Me().Trophies(), 105);
    EXPECT_EQ(Me().PVPWinCombos(), 2);
    EXPECT_EQ(Me().Ruvos().getRuvo("a1")->LP(), 5);
    ASSERT_THAT(services.results, SizeIs(1));
    EXPECT_EQ(services.results[0].deltaTrophies, 5);
    EXPECT_EQ(services.results[0].ruvoExp.at(0).exp, 50);
}

TEST_F(BattleResults, DuelResultShowsTrophiesWon) {
    const std::string twelveTrophies = R"({"rewards": [{"itemtype": 60, "quantity": 12}]})";
    ReceiveMessage(kGameBattleFinishResponse, twelveTrophies);
    EXPECT_EQ(services.results.at(0).items.at(0).quantity, 12);
}

TEST_F(ServerMessages, LateBattleResultUpdatesOnlyPlayerData) {
    SwitchScene(Def::SceneHome);
    ReceiveMessage(kGameFinishDungeonResponse, dungeonResultJson);
    ReceiveMessage(kGameBattleFinishResponse,
                   R"({"rewards": [{"itemtype": 1, "quantity": 1300}]})");
    ReceiveMessage(kGameBattleStart);
    EXPECT_EQ(Me().Money(), 1300);
    EXPECT_EQ(Me().Ruvos().getRuvo("a1")->Exp(), 150);
    EXPECT_FALSE(MainGameMgr::TryGetInstance());
}

// The alliance and the lobby

TEST_F(ServerMessages, AllianceEggUpdatesAreReportedOnce) {
    std::vector<std::string> changes;
    const auto subscription = Me().Alliance().OnAllianceInfoChanged.Subscribe(
        [&](const AllianceManager::InfoChange& change) {
            if (change.removedEggUids.empty()) changes.push_back("egg added");
            for (const std::string& uid : change.removedEggUids)
                changes.push_back(uid + " removed");
        });
    const auto receive = [&](const std::string& message) {
        ReceiveMessage(kPetStatusUpdateResponse, message);
        return std::exchange(changes, {});
    };
    const std::string eggInAllianceNest = R"({"data": [{"uid": "egg", ~, "status": 2}]})",
                      hatchedEgg = R"({"data": [{"uid": "egg", ~, "status": 0}]})";
    EXPECT_THAT(receive(eggInAllianceNest), ElementsAre("egg added"));
    EXPECT_THAT(receive(eggInAllianceNest), IsEmpty());
    EXPECT_THAT(Me().Alliance().GetFullInfo()->eggs, SizeIs(1));
    EXPECT_THAT(receive(hatchedEgg), ElementsAre("egg removed"));
    EXPECT_THAT(receive(hatchedEgg), IsEmpty());
}

TEST_F(ServerMessages, BroadcastInvitationsReachOnlyAvailablePlayers) {
    int invitationCount = 0;
    const auto subscription =
        Service<LobbyController>().OnLobbyReceivedBroadcast.Subscribe([&] { ++invitationCount; });
    const auto isInvited = [&] {
        invitationCount = 0;
        ReceiveMessage(kBoardcastInvitationPush);
        return invitationCount == 1;
    };
    EXPECT_TRUE(isInvited());

    constexpr int32_t invasion = -1, none = 0;
    Me().SetResumeDungeonID(invasion);
    EXPECT_FALSE(isInvited()) << "the player has to finish an invasion first";
    Me().SetResumeDungeonID(none);

    Me().SetLastCoupleRecord(UnfinishedEgg());
    EXPECT_FALSE(isInvited()) << "the player has to finish breeding first";
    Me().SetLastCoupleRecord({});

    Service<LobbyController>().SetIsGlobalInviteOn(false);
    EXPECT_FALSE(isInvited()) << "the player has opted out";
}

// The demo match

TEST_F(ServerMessages, DemoShowsConnectedPlayers) {
    RegisterWaitingComponents();
    auto& demo = *Load(R"({"DemoGame": {"p1Status": "P1", "p2Status": "P2"},
                           "/P1": {"Image": {}}, "/P2": {"Image": {}}})")
                      .Get<DemoGame>();
    const auto isGreen = [&](const char* name) {
        return demo.GetNode().Find(name)->Get<host::Image>()->GetColor() == host::Color{0, 1, 0, 1};
    };
    demo.onSocketConnected({});
    demo.didReceiveGameStart({});
    EXPECT_TRUE(demo.isPair);
    EXPECT_TRUE(isGreen("P1"));
    EXPECT_TRUE(isGreen("P2"));

    demo.didReceiveReset({});
    EXPECT_FALSE(demo.isPair);
    EXPECT_FALSE(isGreen("P1"));
    EXPECT_FALSE(isGreen("P2"));
}

TEST(DemoRequests, ContainTypeAndInput) {
    EXPECT_EQ(DemoGameReady::Build().dump(), R"({"type":501})");
    EXPECT_EQ(DemoPushInput::Build({3, 1}).dump(), R"({"data":[3,1],"type":503})");
}

}  // namespace
}  // namespace ruvo
