#include <gmock/gmock.h>

#include <fstream>
#include <set>
#include <sstream>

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

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr int64_t now = 1'800'000'000;

/// A scene that records the battle data it receives.
class BattleDoor : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { scene = ParseBattleSceneData(data); }
    std::optional<BattleSceneData> scene;
};

struct ServerMessages : Game {
    ServerMessages() {
        LoadStaticData();
        Service<host::ComponentRegistry>().Register<BattleDoor>();
        for (const char* name : {"Home", "MainGame2", "GamePrisonCarCutScene"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"BattleDoor": {}})");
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
        profile.inventory = {{61, Def::ItemCategory::LpPotion, 3}};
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

    /// Simulates a message from the server. Each "~" in `body` is replaced with the required fields
    /// of a creature.
    static void ReceiveMessage(int32_t type, std::string body = "{}") {
        body = ReplaceAll(body, "~", R"("id": 1, "activeSkillSet": [1], "lp": 3, "maxlp": 3)");
        Json message = ParseJson(body, "message");
        message["type"] = type;
        NetworkBaseReceiver().ReceiveCommand(Json::to_msgpack(message));
    }
    void SwitchScene(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        app.RunFor(1.2);
    }
    const BattleSceneData& GetBattleSceneData() {
        app.RunFor(1.2);
        return dynamic_cast<BattleDoor&>(*SceneManager::Instance().getScene()).scene.value();
    }
};

/// Compares the effects of each message with the trace in `answers.trace`, starting with a new
/// player each time. In that file, lines starting with ">" are messages, each followed by its
/// trace.
TEST_F(ServerMessages, EffectsOfEachMessageMatchTheRecording) {
    ClientTrace trace;
    std::set<int32_t> coveredTypes;
    std::ifstream file("tests/connection/answers.trace");
    // Each message with its expected trace.
    std::vector<std::pair<std::string, std::string>> expectedTraces;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with("> ")) {
            expectedTraces.emplace_back(line, "");
        } else if (!expectedTraces.empty()) {
            expectedTraces.back().second += line + "\n";
        }
    }
    for (const auto& [line, expected] : expectedTraces) {
        std::ostringstream actualTrace;
        SwitchScene(Def::SceneHome);
        SignIn();
        trace.TakeLines();
        std::istringstream input(line.substr(2));
        int32_t type = 0;
        std::string body;
        std::getline(input >> type, body);
        coveredTypes.insert(type);
        try {
            ReceiveMessage(type, body.empty() ? "{}" : body);
        } catch (const std::exception& error) {
            actualTrace << "refused: " << error.what() << "\n";
        }
        app.RunFor(1.2);
        for (const std::string& step : trace.TakeLines()) actualTrace << step << "\n";
        for (const std::string_view film :
             {Def::kGamePrisonCarCutScene, std::string_view("GameGetNewCharacterCutScene")}) {
            SceneManager::Instance().UnloadScene(film);
        }
        while (HUD* const open = Service<host::Scenes>().FindComponent<HUD>()) {
            open->Dismiss();
            app.AdvanceFrame();
        }
        EXPECT_EQ(actualTrace.str(), expected) << "after " << line;
    }
    for (const MessageHandler& row : GetMessageHandlers()) {
        EXPECT_TRUE(coveredTypes.contains(static_cast<int32_t>(row.type)))
            << "answers.trace has no entry for " << FindCatalogueEntry(row.type)->name;
    }
}

TEST_F(ServerMessages, BackgroundRequestErrorsAreNotShown) {
    auto& link = Service<ServerLink>();
    link.isConnected = [] { return true; };
    link.sendMessage = [](auto, const auto&) {};
    link.SendInBackground(C2SSearchResqueRequest::Build(-1));
    ReceiveMessage(999, R"({"message": "1"})");
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    ReceiveMessage(999, R"({"message": "1"})");
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

// Battles

TEST_F(ServerMessages, BattlesStartWithDataFromServer) {
    Me().Teams().SetLastSelectedTeam(2);
    const std::string battle = R"({"dungeonid": 901, "background": 3, "seed": 6,
        "skills": [{"id": 3}], "items": [{"itemtype": 61, "quantity": 1}], "aggressionCount": 0,
        "rivalteam": [{"order": 4, "enemy": {"pid": 1, "skilllist": []}}],
        "ai": {"enforceSkill": [], "actionPeriod": [], "numOfTrigger": 3}})";
    const struct {
        int32_t type;
        Def::GameBattleMode mode;
        int32_t background, dungeon;
        std::size_t items;
    } cases[] = {{551, Def::GameBattleMode::PVPRealTime, 1, 0, 0},
                 {1051, Def::GameBattleMode::PVE, 3, 901, 1},
                 {752, Def::GameBattleMode::PVPAggression, 6, 0, 0},
                 {754, Def::GameBattleMode::PVPRescue, 3, 0, 0}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.type);
        SwitchScene(Def::SceneHome);
        ReceiveMessage(expected.type, battle);
        const BattleSceneData& entered = GetBattleSceneData();
        EXPECT_EQ(entered.gameMode, expected.mode);
        EXPECT_EQ(entered.backgroundId, expected.background);
        EXPECT_EQ(entered.dungeonid, expected.dungeon);
        EXPECT_THAT(entered.usedItems, SizeIs(expected.items));
        EXPECT_EQ(entered.enemyData.at(0).order, 4);
        EXPECT_EQ(entered.seed, 6);
        EXPECT_EQ(entered.playerTeamIndex, 2);
        EXPECT_EQ(entered.aiSetting.numCharTriggerCommand, 3);
        EXPECT_THAT(entered.enemyAllianceSkills, SizeIs(expected.dungeon == 0 ? 1 : 0));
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

constexpr const char* dungeonResultJson =
    R"({"money": 1200, "gem": 12, "kxp": 40, "firstReward": [],
    "ruvoExp": [{"id": "a1", "exp": 150, "lp": 2}, {"id": "unknown", "exp": 5}],
    "fixedReward": [{"itemtype": 1, "quantity": 200}, {"itemtype": 61, "quantity": 5},
                    {"itemtype": 61, "quantity": 7}]})";

TEST_F(BattleResults, DungeonResultShowsAllGains) {
    std::vector<int32_t> coins;
    const auto subscription =
        Me().OnPlayerPropertyChanged.Subscribe([&](PlayerProperty property, int32_t value) {
            if (property == PlayerProperty::Coins) coins.push_back(value);
        });
    ReceiveMessage(1052, dungeonResultJson);
    EXPECT_THAT(coins, ElementsAre(1200));
    EXPECT_TRUE(Me().CheckItemQuantity(61, 7));
    ASSERT_THAT(services.results, SizeIs(1));
    const BattleResultData& result = services.results[0];
    EXPECT_EQ(result.deltaCoin, 200);
    EXPECT_EQ(result.deltaGem, 2);
    EXPECT_EQ(result.deltaExp, 40);
    ASSERT_THAT(result.ruvoExp, SizeIs(1));
    EXPECT_EQ(result.ruvoExp[0].ruvoid, "a1");
    EXPECT_EQ(result.ruvoExp[0].exp, 60);
    EXPECT_EQ(result.ruvoExp[0].lp, 0);
    std::vector<int32_t> gains;
    for (const ItemInstance& item : result.items) gains.push_back(item.quantity);
    EXPECT_THAT(gains, ElementsAre(200, 2, 2)) << "3 potions became 5, then 7";

    ReceiveMessage(1052, dungeonResultJson);
    EXPECT_THAT(services.results, SizeIs(1));
}

TEST_F(BattleResults, InvasionResultIsDecodedFromRawBytes) {
    Me().Ruvos().LevelUp("a1", 250);
    NetworkBaseReceiver().ReceiveCommand(FromHex(
        "85a474797065cd02f1a977696e436f6d626f7302a874726f706869657369a77275766f4578709183a26964"
        "a26131a3657870cd012ca26c7005a77265776172647390"));
    EXPECT_EQ(Me().Trophies(), 105);
    EXPECT_EQ(Me().PVPWinCombos(), 2);
    EXPECT_EQ(Me().Ruvos().getRuvo("a1")->LP(), 5);
    ASSERT_THAT(services.results, SizeIs(1));
    EXPECT_EQ(services.results[0].deltaTrophies, 5);
    EXPECT_EQ(services.results[0].ruvoExp.at(0).exp, 50);
}

TEST_F(BattleResults, DuelRewardsAreShownUnchanged) {
    ReceiveMessage(554, R"({"rewards": [{"itemtype": 60, "quantity": 12}]})");
    EXPECT_EQ(services.results.at(0).items.at(0).quantity, 12);
}

TEST_F(ServerMessages, LateBattleResultUpdatesOnlyPlayerData) {
    SwitchScene(Def::SceneHome);
    ReceiveMessage(1052, dungeonResultJson);
    ReceiveMessage(554, R"({"rewards": [{"itemtype": 1, "quantity": 1300}]})");
    ReceiveMessage(552);
    EXPECT_EQ(Me().Money(), 1300);
    EXPECT_EQ(Me().Ruvos().getRuvo("a1")->Exp(), 150);
    EXPECT_FALSE(MainGameMgr::TryGetInstance());
}

// The alliance and the lobby

TEST_F(ServerMessages, AllianceEggUpdatesAreReportedOnce) {
    std::vector<std::size_t> removedEggCounts;
    const auto subscription = Me().Alliance().OnAllianceInfoChanged.Subscribe(
        [&](const AllianceManager::InfoChange& change) {
            removedEggCounts.push_back(change.removedEggUids.size());
        });
    const auto receiveEggStatus = [&](int status) {
        ReceiveMessage(
            353, R"({"data": [{"uid": "egg", ~, "status": )" + std::to_string(status) + "}]}");
        return std::exchange(removedEggCounts, {});
    };
    EXPECT_THAT(receiveEggStatus(2), ElementsAre(0));
    EXPECT_THAT(receiveEggStatus(2), IsEmpty());
    EXPECT_THAT(Me().Alliance().GetFullInfo()->eggs, SizeIs(1));
    EXPECT_THAT(receiveEggStatus(0), ElementsAre(1));
    EXPECT_THAT(receiveEggStatus(0), IsEmpty());
}

TEST_F(ServerMessages, BroadcastInvitationsReachOnlyAvailablePlayers) {
    int invitationCount = 0;
    const auto subscription =
        Service<LobbyController>().OnLobbyReceivedBroadcast.Subscribe([&] { ++invitationCount; });
    const auto isInvited = [&] {
        invitationCount = 0;
        ReceiveMessage(757);
        return invitationCount == 1;
    };
    EXPECT_TRUE(isInvited());
    Me().SetResumeDungeonID(-1);
    EXPECT_FALSE(isInvited());
    Me().SetResumeDungeonID(0);
    Me().SetLastCoupleRecord(UnfinishedEgg());
    EXPECT_FALSE(isInvited());
    Me().SetLastCoupleRecord({});
    Service<LobbyController>().SetIsGlobalInviteOn(false);
    EXPECT_FALSE(isInvited());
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
    EXPECT_TRUE(demo.isPair && isGreen("P1") && isGreen("P2"));
    demo.didReceiveReset({});
    EXPECT_FALSE(demo.isPair || isGreen("P1") || isGreen("P2"));
    EXPECT_EQ(ToHex(Json::to_bson(DemoGameReady::Build())), "0f000000107479706500f501000000");
    EXPECT_EQ(DemoPushInput::Build({3, 1}).dump(), R"({"data":[3,1],"type":503})");
}

}  // namespace
}  // namespace ruvo
