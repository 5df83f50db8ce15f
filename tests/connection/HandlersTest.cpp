#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "alliance/model/AllianceManager.h"
#include "app/model/LocalDataMgr.h"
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
#include "tests/connection/SignedInFixture.h"
#include "tests/ui/Game.h"
#include "tools/play/ClientTrace.h"
#include "tools/play/battle/HeadlessPartners.h"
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

/// Simulates a message from the server.
void ReceiveMessage(InnerGamePacketType type, Json message = Json::object()) {
    message["type"] = static_cast<int32_t>(type);
    NetworkBaseReceiver().ReceiveCommand(Json::to_msgpack(message));
}

/// A scene that records the battle data it receives.
class BattleDataRecorder : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { scene = ParseBattleSceneData(data); }
    std::optional<BattleSceneData> scene;
};

/// A fixture with a signed-in player and empty scenes.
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
        constexpr int64_t now = 1'800'000'000;
        NetProfile profile;
        profile.uuid = "me";
        profile.alias = "Mo";
        profile.tutorialStep = 1000;
        profile.serverTimeStamp = now;
        profile.money = coins;
        profile.gems = gems;
        profile.trophies = trophies;
        profile.aggressionCount = 1;
        profile.ruvoCapacity = 20;
        profile.ruvos = {MakeCreature("a1", RuvoStatus::kLocateUnknown, creatureExp),
                         MakeCreature("egg", RuvoStatus::kLocateEgg, 0)};
        profile.onceRuvos = {std::make_shared<RuvoSnapshot>("p1", profile.ruvos[0]->Values())};
        profile.inventory = {{Def::LpPotion, Def::ItemCategory::LpPotion, potions}};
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

    void WaitForScene() { app.RunFor(1.2); }
    void SwitchScene(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        WaitForScene();
    }

    /// The player's possessions after signing in.
    static constexpr int32_t coins = 1000, gems = 10, trophies = 100, potions = 3;
    static constexpr int32_t creatureExp = 90;
};

// Recorded effects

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

struct MessageEffects : ServerMessages {
    /// Receives a message on the home screen. Returns its effects in the format of `answers.trace`.
    /// "~" in the message stands for the species, skills and life points of a creature.
    std::string ReceiveAndTrace(InnerGamePacketType type, const std::string& body) {
        const Json message = ParseJson(
            ReplaceAll(body, "~", R"("id": 1, "activeSkillSet": [1], "lp": 3, "maxlp": 3)"),
            "answers.trace");
        SwitchScene(Def::SceneHome);
        SignIn();
        trace.TakeLines();
        std::string effects;
        try {
            ReceiveMessage(type, message);
        } catch (const std::exception& error) {
            effects = std::string("refused: ") + error.what() + "\n";
        }
        WaitForScene();
        for (const std::string& line : trace.TakeLines()) effects += line + "\n";
        return effects;
    }
    void ClosePopupsAndCutscenes() {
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
        EXPECT_EQ(ReceiveAndTrace(type, body), expectedEffects)
            << "after " << FindCatalogueEntry(type)->name << " " << body;
        ClosePopupsAndCutscenes();
    }
}

// Errors

/// A fixture that sends requests without a server.
struct ErrorResponses : ServerMessages {
    ErrorResponses() {
        link.isConnected = [] { return true; };
        link.sendMessage = [](auto, const auto&) {};
    }
    const C2SSearchResqueRequest request = C2SSearchResqueRequest::Build(-1);
    ServerLink& link = Service<ServerLink>();
};

TEST_F(ErrorResponses, AreNotShownForBackgroundRequests) {
    link.SendInBackground(request);
    ReceiveMessage(kReceivedError);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(ErrorResponses, AreShownAfterBackgroundRequestHasFailed) {
    link.SendInBackground(request);
    ReceiveMessage(kReceivedError);
    ReceiveMessage(kReceivedError);
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

// The start of a battle

struct BattleStart : ServerMessages {
    /// Receives a message that starts a battle against one enemy. `members` are added to it.
    BattleSceneData StartBattle(InnerGamePacketType type, const Json& members = Json::object()) {
        SwitchScene(Def::SceneHome);
        Json message = {{"rivalteam", Json::array({{{"enemy", {{"pid", 1}}}}})},
                        {"ai", Json::object()}};
        message.update(members);
        ReceiveMessage(type, message);
        WaitForScene();
        return dynamic_cast<BattleDataRecorder&>(*SceneManager::Instance().getScene())
            .scene.value();
    }

    static constexpr auto duel = kGameBattleResourcesInit, dungeon = kGameEnterDungeonResponse,
                          invasion = kEnterAggressionResponse, rescue = kEnterResqueResponse;
};

TEST_F(BattleStart, DeterminesMode) {
    using enum Def::GameBattleMode;
    EXPECT_EQ(StartBattle(duel).gameMode, PVPRealTime);
    EXPECT_EQ(StartBattle(dungeon).gameMode, PVE);
    EXPECT_EQ(StartBattle(invasion).gameMode, PVPAggression);
    EXPECT_EQ(StartBattle(rescue).gameMode, PVPRescue);
}

TEST_F(BattleStart, DeterminesBackground) {
    LocalDataMgr::Instance().TempAggressionBattleBg = 7;
    const Json message = {{"background", 3}};
    EXPECT_EQ(StartBattle(duel, message).backgroundId, 1) << "all duels have the same background";
    EXPECT_EQ(StartBattle(dungeon, message).backgroundId, 3);
    EXPECT_EQ(StartBattle(invasion, message).backgroundId, 7) << "this is the chosen island's";
    EXPECT_EQ(StartBattle(rescue, message).backgroundId, 3);
}

TEST_F(BattleStart, IncludesDungeonAndUsedItems) {
    const Json item = {{"itemtype", Def::DoubleFever}, {"quantity", 1}};
    const BattleSceneData battle =
        StartBattle(dungeon, {{"dungeonid", 901}, {"items", Json::array({item})}});
    EXPECT_EQ(battle.dungeonid, 901);
    ASSERT_THAT(battle.usedItems, SizeIs(1));
    EXPECT_EQ(battle.usedItems[0].id, Def::DoubleFever);
}

TEST_F(BattleStart, IncludesAllianceSkillsOfOtherPlayers) {
    const Json message = {{"skills", Json::array({{{"id", 3}}})}};
    EXPECT_THAT(StartBattle(dungeon, message).enemyAllianceSkills, IsEmpty());
    for (const auto type : {duel, invasion, rescue}) {
        EXPECT_THAT(StartBattle(type, message).enemyAllianceSkills, SizeIs(1))
            << FindCatalogueEntry(type)->name;
    }
}

TEST_F(BattleStart, IncludesSelectedTeam) {
    Me().Teams().SetLastSelectedTeam(2);
    for (const auto type : {duel, dungeon, invasion, rescue}) {
        EXPECT_EQ(StartBattle(type).playerTeamIndex, 2) << FindCatalogueEntry(type)->name;
    }
}

TEST_F(BattleStart, IncludesEnemiesWithSeedAndAI) {
    for (const auto type : {duel, dungeon, invasion, rescue}) {
        SCOPED_TRACE(FindCatalogueEntry(type)->name);
        const BattleSceneData battle =
            StartBattle(type, {{"seed", 6}, {"ai", {{"numOfTrigger", 5}}}});
        EXPECT_THAT(battle.enemyData, SizeIs(1));
        EXPECT_EQ(battle.seed, 6);
        EXPECT_EQ(battle.aiSetting.numCharTriggerCommand, 5);
    }
}

/// A fixture with a running battle of one creature against another.
struct RunningBattle : ServerMessages {
    struct RecordingServices : HeadlessServices {
        void OnGameEnd(const BattleResultData& data) override { results.push_back(data); }
        std::vector<BattleResultData> results;
    };
    explicit RunningBattle(Def::GameBattleMode mode) {
        SwitchScene(Def::SceneMainGame2);
        BattleSetup setup;
        setup.gameMode = mode;
        NetBattleData creature;
        creature.cost = 1;
        creature.enermy = Def::RuvoToCharacter(*Me().Ruvos().getRuvo("a1"));
        setup.playerData = setup.enemyData = {creature};
        MainGameMgr::Instance().Init(setup, {stage, ui, services});
    }
    ~RunningBattle() override { SwitchScene(Def::SceneHome); }

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI ui{ticks};
    RecordingServices services;
};

struct DuelMessages : RunningBattle {
    DuelMessages() : RunningBattle(Def::GameBattleMode::PVPRealTime) {}
    void FinishAnimations() {
        while (ticks.RunDue()) {
        }
    }
    void ReceiveQteStart() {
        FinishAnimations();
        ReceiveMessage(kGameBattleStart, {{"qte", {{"qte", 1}, {"reward", 1}}}});
        FinishAnimations();
    }
    /// Ends the time for tapping balls, and shows the QTE's result to the player.
    void FinishQte() {
        constexpr double longerThanQte = 10;
        app.RunFor(longerThanQte);
        ReceiveMessage(kGamePvpQTEInputEndResponse, {{"enemyScore", 1}});
        FinishAnimations();
    }

    const MainGameMgr& battle = MainGameMgr::Instance();
};

TEST_F(DuelMessages, StartQte) {
    using enum MainGameMgr::GameState;
    FinishAnimations();
    EXPECT_EQ(battle.CurrentGameState(), RoundStart);
    ReceiveQteStart();
    EXPECT_EQ(battle.CurrentGameState(), QTE);
}

TEST_F(DuelMessages, EndQteOnceRivalHasSeenResult) {
    using enum MainGameMgr::GameState;
    ReceiveQteStart();
    FinishQte();
    EXPECT_EQ(battle.CurrentGameState(), QTE) << "the rival is still watching the result";
    ReceiveMessage(kGamePvpQTEResultEndResponse);
    EXPECT_EQ(battle.CurrentGameState(), Input);
}

// The end of a battle

struct BattleResults : RunningBattle {
    BattleResults() : RunningBattle(Def::GameBattleMode::PVPAggression) {}

    /// Receives a message that ends the battle, and returns the displayed result.
    BattleResultData ReceiveResult(InnerGamePacketType type, const Json& message) {
        ReceiveMessage(type, message);
        return services.results.at(0);
    }
    static Json MakeItem(int32_t id, int32_t quantity) {
        return {{"itemtype", id}, {"quantity", quantity}};
    }
};

TEST_F(BattleResults, ShowGainsInDungeon) {
    const BattleResultData result =
        ReceiveResult(kGameFinishDungeonResponse, {{"money", 1200}, {"gem", 12}, {"kxp", 40}});
    EXPECT_EQ(result.deltaCoin, 1200 - coins);
    EXPECT_EQ(result.deltaGem, 12 - gems);
    EXPECT_EQ(result.deltaExp, 40);
}

TEST_F(BattleResults, ShowExperienceOfOwnCreatures) {
    const Json ownCreature = {{"id", "a1"}, {"exp", 150}}, unknownCreature = {{"id", "x"}};
    const BattleResultData result = ReceiveResult(
        kGameFinishDungeonResponse, {{"ruvoExp", Json::array({ownCreature, unknownCreature})}});
    ASSERT_THAT(result.ruvoExp, SizeIs(1));
    EXPECT_EQ(result.ruvoExp[0].ruvoid, "a1");
    EXPECT_EQ(result.ruvoExp[0].exp, 150 - creatureExp);
}

TEST_F(BattleResults, ShowGainedQuantityOfItems) {
    constexpr int32_t firstTotal = 5, secondTotal = 7;
    const Json totals =
        Json::array({MakeItem(Def::LpPotion, firstTotal), MakeItem(Def::LpPotion, secondTotal)});
    const BattleResultData result =
        ReceiveResult(kGameFinishDungeonResponse, {{"fixedReward", totals}});
    ASSERT_THAT(result.items, SizeIs(2));
    EXPECT_EQ(result.items[0].quantity, firstTotal - potions);
    EXPECT_EQ(result.items[1].quantity, secondTotal - firstTotal);
    EXPECT_EQ(Me().GetQuantity(Def::LpPotion), secondTotal);
}

TEST_F(BattleResults, NewBalanceIncludesCoinsOfReward) {
    const Json reward = Json::array({MakeItem(Def::CoinItemId, 50)});
    ReceiveResult(kGameFinishDungeonResponse, {{"money", 1200}, {"fixedReward", reward}});
    EXPECT_EQ(Me().Money(), 1200) << "the reward shouldn't be added again";
}

TEST_F(BattleResults, ShowCoinsOfReward) {
    const Json reward = Json::array({MakeItem(Def::CoinItemId, 50)});
    const BattleResultData result =
        ReceiveResult(kGameFinishDungeonResponse, {{"money", 1200}, {"fixedReward", reward}});
    ASSERT_THAT(result.items, SizeIs(1));
    EXPECT_EQ(result.items[0].quantity, 50);
}

TEST_F(BattleResults, AreShownOnce) {
    ReceiveMessage(kGameFinishDungeonResponse);
    ReceiveMessage(kGameFinishDungeonResponse);
    EXPECT_THAT(services.results, SizeIs(1));
}

TEST_F(BattleResults, ShowTrophiesOfInvasion) {
    EXPECT_EQ(ReceiveResult(kFinishAggressionResponse, {{"trophies", 105}}).deltaTrophies,
              105 - trophies);
}

TEST_F(BattleResults, ShowTrophiesOfDuel) {
    const Json rewards = Json::array({MakeItem(Def::TrophyItemId, 12)});
    const BattleResultData result =
        ReceiveResult(kGameBattleFinishResponse, {{"rewards", rewards}});
    ASSERT_THAT(result.items, SizeIs(1));
    EXPECT_EQ(result.items[0].quantity, 12);
}

TEST_F(ServerMessages, BattleResultAfterBattleUpdatesOnlyPlayer) {
    SwitchScene(Def::SceneHome);
    ReceiveMessage(kGameFinishDungeonResponse, {{"money", 1200}});
    EXPECT_EQ(Me().Money(), 1200);
    EXPECT_FALSE(MainGameMgr::TryGetInstance()) << "no battle should start";
}

// The alliance and the lobby

/// A fixture for a member of an alliance who has an egg.
struct AllianceEggs : SignedInFixture {
    AllianceEggs() : SignedInFixture(R"({"ruvoDatas": [{}, {"id": 1}]})") {
        profile.ruvos = {MakeCreature("egg", 1, RuvoStatus::kLocateEgg)};
        profile.allianceRole = AllianceRole::kAMember;
        profile.allianceInfo = std::make_shared<AllianceInfo>();
        subscription = SignIn().Alliance().OnAllianceInfoChanged.Subscribe(
            [this](const AllianceManager::InfoChange& change) {
                changes.push_back(change.removedEggUids.empty() ? "added" : "removed");
            });
    }
    static void ReceiveStatus(RuvoStatus status) {
        ReceiveMessage(kPetStatusUpdateResponse,
                       {{"data", Json::array({{{"uid", "egg"}, {"id", 1}, {"status", status}}})}});
    }

    std::vector<std::string> changes;
    Subscription subscription;
};

TEST_F(AllianceEggs, AdditionIsReportedOnce) {
    ReceiveStatus(RuvoStatus::kLocateGuild);
    ReceiveStatus(RuvoStatus::kLocateGuild);
    EXPECT_THAT(changes, ElementsAre("added"));
    EXPECT_THAT(Me().Alliance().GetFullInfo()->eggs, SizeIs(1));
}

TEST_F(AllianceEggs, HatchingIsReportedOnce) {
    ReceiveStatus(RuvoStatus::kLocateGuild);
    ReceiveStatus(RuvoStatus::kLocateUnknown);
    ReceiveStatus(RuvoStatus::kLocateUnknown);
    EXPECT_THAT(changes, ElementsAre("added", "removed"));
}

/// A fixture for invitations to a duel that the server sends to all players.
struct BroadcastInvitations : SignedInFixture {
    BroadcastInvitations() : SignedInFixture("{}") { SignIn(); }
    int invitationCount = 0;
    const Subscription subscription =
        Service<LobbyController>().OnLobbyReceivedBroadcast.Subscribe([&] { ++invitationCount; });
};

TEST_F(BroadcastInvitations, ReachPlayerWithNothingToFinish) {
    ReceiveMessage(kBoardcastInvitationPush);
    EXPECT_EQ(invitationCount, 1);
}

TEST_F(BroadcastInvitations, DoNotReachPlayerWithUnfinishedBattle) {
    Me().SetResumeDungeonID(static_cast<int32_t>(Def::ResumeDungeonMode::Aggression));
    ReceiveMessage(kBoardcastInvitationPush);
    EXPECT_EQ(invitationCount, 0);
}

TEST_F(BroadcastInvitations, DoNotReachPlayerWithUnfinishedEgg) {
    Me().SetLastCoupleRecord(UnfinishedEgg());
    ReceiveMessage(kBoardcastInvitationPush);
    EXPECT_EQ(invitationCount, 0);
}

TEST_F(BroadcastInvitations, DoNotReachPlayerWhoOptedOut) {
    Service<LobbyController>().SetIsGlobalInviteOn(false);
    ReceiveMessage(kBoardcastInvitationPush);
    EXPECT_EQ(invitationCount, 0);
}

// The demo match

/// A fixture for a demo match with a light for each player, which is green if they are connected.
struct DemoMatch : Game {
    DemoGame& LoadDemo() {
        RegisterWaitingComponents();
        return *Load(R"({"DemoGame": {"p1Status": "Player", "p2Status": "Opponent"},
                         "/Player": {"Image": {}}, "/Opponent": {"Image": {}}})")
                    .Get<DemoGame>();
    }
    host::Color GetLight(std::string_view name) const {
        return demo.GetNode().Find(name)->Get<host::Image>()->GetColor();
    }

    static constexpr host::Color green{0, 1, 0, 1};
    DemoGame& demo = LoadDemo();
};

TEST_F(DemoMatch, ShowsWhoIsConnected) {
    demo.onSocketConnected({});
    EXPECT_EQ(GetLight("Player"), green);
    EXPECT_NE(GetLight("Opponent"), green);
    EXPECT_FALSE(demo.isPair);

    demo.didReceiveGameStart({});
    EXPECT_EQ(GetLight("Opponent"), green);
    EXPECT_TRUE(demo.isPair);
}

TEST_F(DemoMatch, ResetDisconnectsPlayers) {
    demo.onSocketConnected({});
    demo.didReceiveGameStart({});
    demo.didReceiveReset({});
    EXPECT_NE(GetLight("Player"), green);
    EXPECT_NE(GetLight("Opponent"), green);
    EXPECT_FALSE(demo.isPair);
}

TEST(DemoRequests, ContainTypeAndInput) {
    EXPECT_EQ(DemoGameReady::Build().dump(), R"({"type":501})");
    EXPECT_EQ(DemoPushInput::Build({3, 1}).dump(), R"({"data":[3,1],"type":503})");
}

}  // namespace
}  // namespace ruvo
