#include <unistd.h>

#include <iostream>
#include <mutex>
#include <random>
#include <thread>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/RivalMonitor.h"
#include "connection/SimpleSocket.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/ReadMessage.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "host/Application.h"
#include "host/Random.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tools/play/Process.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/records/SocialRecords.h"

/// Simulates a real-time duel between two clients on the practice server.
namespace ruvo {
namespace {

using enum InnerGamePacketType;

constexpr const char* device = "device";

// The client. It controls its own clock, so that the duel runs faster than real time.

class DuelClient : HeadlessServices {
public:
    DuelClient(uint16_t port, const std::string& account, uint32_t seed, int report)
        : report(report), chance(seed) {
        Service<host::Random>().Seed(seed);
        const host::NetworkAddress server{"127.0.0.1", port};
        socket = SimpleSocket::Create(server, {[] {},
                                               [this](MessageBody body) {
                                                   const std::lock_guard guard(lock);
                                                   arrived.push_back(std::move(body));
                                               },
                                               [] { _exit(1); }});
        while (!socket->isConnected()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Ask(C2SLoginAccount::Build(Def::Platform, device, account, ""));
    }

    void Run() {
        while (!isOver) {
            for (const MessageBody& body : Received()) Answer(body);
            ticks.Run();
            if (mgr) Tap();
            host::Application::Current().AdvanceFrame(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

private:
    struct UI : HeadlessUI {
        UI(TickQueue& ticks, bool& isOver) : HeadlessUI(ticks), isOver(isOver) {}
        void ShowResult(const BattleResultData&) override { isOver = true; }
        bool& isOver;
    };

    std::vector<MessageBody> Received() {
        const std::lock_guard guard(lock);
        return std::exchange(arrived, {});
    }
    template <class Request>
    void Ask(const Request& request) {
        socket->Send({PacketType::kStreamPacket, EncodeRequest(request)});
    }

    void Answer(const MessageBody& body) {
        const auto type = Decode<MPSimpleIncomePacket>(body).type;
        switch (type) {
            case kAccountReceived:
                Service<ProfileManager>().createMe(ReadMessage<NetProfile>(body));
                return Ask(C2SLobbyEnter::Build(0, {}, false));
            case kOpenedRoomResponse:
                rivalUuid = Decode<MPLobbyRoomOpenStruct>(body).rival.uuid.value_or("");
                return Ask(C2SBattleReady::Build(0));
            case kGameBattleResourcesInit:
                return Begin(ReadMessage<S2CBattleInit>(body).response);
            case kGameBattleStart:
                return mgr->OnReceivePacket({type, Decode<MPBattleStart>(body)});
            case kPvpInputSkillReceivePush:
                return mgr->OnReceivePacket({type, Decode<MPPvpInputSkill>(body)});
            case kPvpInputEndReceive:
                return mgr->OnReceivePacket({type, Decode<MPPvpInputEnd>(body)});
            case kGamePvpQTEInputEndResponse:
                return mgr->OnReceivePacket({type, Decode<MPPvpQTEInputEnd>(body)});
            case kGamePvpQTEResultEndResponse:
                return mgr->OnReceivePacket({type, {}});
            case kGameBattlePlayerDisconnect:
                return NotificationHelper::Instance().notice(
                    NotificationDef::kEventBattlePlayerBecomeDisconnect);
            case kGameBattleFinishResponse:
                return End(ReadMessage<S2CBattleResultResponse>(body));
            default:
                return;
        }
    }

    void Begin(const NetBattleInitData& battle) {
        BattleSceneData scene;
        scene.battleData = battle.enermyData;
        scene.battleDataSeed = battle.seed;
        scene.battleGameMode = Def::GameBattleMode::PVPRealTime;
        scene.enemyAllianceSkill = battle.allianceSkills;
        scene.aiSetting = battle.aiSetting;
        const BattleSetup setup = PrepareBattle(scene, Me(), rivalUuid);
        Service<RivalMonitor>().Reset();
        mgr = &MainGameMgr::Instance();
        mgr->Init(setup, {stage, displayUI, *this});
    }

    void End(const S2CBattleResultResponse& response) {
        constexpr const char* ends[] = {"?", "loses", "wins", "draws"};
        Print(ends[static_cast<std::size_t>(mgr->GetBattle().Result())]);
        BattleReward reward;
        reward.fixedItems = response.rewards;
        mgr->OnGameEnd(reward);
    }

    /// Taps about two balls per second, like a player.
    void Tap() {
        const auto& board = mgr->GetBattle().ballPoolManager;
        const auto& balls = board.GetCurrentBallsList();
        if (chance() % 10 > 0 || balls.empty()) return;
        const BattleBallData* const fever = board.GetFeverBall();
        mgr->OnReceiveBallInput(
            fever && chance() % 2 ? fever->uid : balls[chance() % balls.size()].uid, {});
    }

    bool Send(const BattleRequest& request) override {
        if (std::holds_alternative<C2SBattleRoundNext>(request)) PrintRound();
        std::visit(
            [&]<class Request>(const Request& value) {
                if constexpr (!std::is_same_v<Request, std::monostate>) Ask(value);
            },
            request);
        return true;
    }

    void PrintRound() {
        const Battle& battle = mgr->GetBattle();
        std::string state = "Round " + std::to_string(battle.currentRound - 1) + ":";
        for (const auto* team : battle.Teams()) {
            state += team == battle.Teams()[0] ? "" : "  against";
            for (const ZeqCharacter* character : team->AllCharacters()) {
                state += "  " + battle.data.GetRuvoData()[character->PetID()].src + ' ' +
                         std::to_string(static_cast<int32_t>(character->HP()));
            }
        }
        Print(state + "  (" + std::to_string(battle.random.GeneratedCount()) + " random numbers)");
    }
    void Print(const std::string& line) {
        const std::string text = line + '\n';
        if (write(report, text.data(), text.size()) < 0) _exit(1);
    }

    int report;
    std::mt19937 chance;
    std::mutex lock;
    std::vector<MessageBody> arrived;
    std::shared_ptr<SimpleSocket> socket;
    std::string rivalUuid;
    bool isOver = false;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    UI displayUI{ticks, isOver};
    MainGameMgr* mgr = nullptr;
};

/// A client in a separate process. It starts when it receives the server's port.
class ClientProcess {
public:
    ClientProcess(const std::string& account, uint32_t seed)
        : process([&](int report) { Live(port.ends[0], report, account, seed); }) {}

    void Start(uint16_t value) const {
        if (write(port.ends[1], &value, sizeof(value)) != sizeof(value)) {
            throw std::runtime_error("The client has exited");
        }
    }
    void Kill() const { process.Kill(); }
    /// Waits until the client ends on its own. Returns false if it has crashed.
    bool Finish() { return process.Finish(); }
    /// Returns the next line that the client reports, or an empty string if it has ended.
    std::string Line() const { return process.ReadLine().value_or(""); }

private:
    struct Pipe {
        Pipe() {
            if (pipe(ends) != 0) throw std::runtime_error("Can't create a pipe");
        }
        ~Pipe() {
            for (const int end : ends) close(end);
        }
        int ends[2];
    };

    static void Live(int port, int report, const std::string& account, uint32_t seed) {
        uint16_t value = 0;
        if (read(port, &value, sizeof(value)) != sizeof(value)) return;
        // Kills the client if it hangs.
        alarm(120);
        const host::Application application;
        LoadStaticData();
        DuelClient(value, account, seed, report).Run();
        // Skips the destructors, because the server is still sending messages.
        _exit(0);
    }

    Pipe port;
    Process process;
};

/// Creates an account whose alliance has battle skills, and returns the account's ID.
std::string CreateAccount(const std::filesystem::path& folder, const std::string& name,
                          int32_t donated) {
    const host::Application application;
    LoadStaticData();
    const std::string player = practice::Accounts(folder).Create(device, name).Id();
    practice::Alliance alliance;
    alliance.id = alliance.name = name;
    alliance.people[player].role = static_cast<int32_t>(AllianceRole::kALeader);
    for (const auto skill : {Def::AllianceSkillType::HP, Def::AllianceSkillType::AD,
                             Def::AllianceSkillType::PR, Def::AllianceSkillType::AP}) {
        alliance.skills.push_back({static_cast<int32_t>(skill), donated});
    }
    practice::Alliances(folder / "alliances").Save(alliance);
    return player;
}

int Run(uint32_t seed, int32_t killedAfter) {
    const auto folder = std::filesystem::temp_directory_path() / ("duel-" + practice::RandomId(8));
    // Forks the processes before the server's thread starts.
    ClientProcess ada(CreateAccount(folder, "Ada", 14'000), seed * 2);
    ClientProcess bob(CreateAccount(folder, "Bob", 70'000), seed * 2 + 1);
    const host::Application application;
    LoadStaticData();
    int result = 0;
    {
        const practice::PracticeServer server({.folder = folder});
        for (const ClientProcess* fighter : {&ada, &bob}) fighter->Start(server.Port());
        bool isAlone = false;
        for (int32_t round = 1;; ++round) {
            const std::string line = ada.Line();
            const std::string other = isAlone ? line : bob.Line();
            if (!line.starts_with("Round")) {
                // A client can still crash after it has reported the result.
                const bool isEnd =
                    !line.empty() && !other.empty() && ada.Finish() && (isAlone || bob.Finish());
                std::cout << "Ada " << (isEnd ? line : "didn't finish") << ".\n";
                result = isEnd ? 0 : 1;
                break;
            }
            std::cout << line << (isAlone ? "" : line == other ? "  equal" : "  DIFFERENT") << "\n";
            if (line != other) {
                std::cout << other << '\n';
                result = 1;
                break;
            }
            if (round == killedAfter) {
                bob.Kill();
                isAlone = true;
                std::cout << "Bob's client has been killed.\n";
            }
        }
    }
    std::filesystem::remove_all(folder);
    return result;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    uint32_t seed = 1;
    int32_t killedAfter = 0;
    ruvo::CommandLine line(
        "battle_duel",
        "Lets two clients with random taps fight a duel, and checks that they have the same state "
        "in\nevery round. Both players have alliance skills. Run it from the project's root.");
    line.add_option("SEED", seed, "Seed of the battle (default: 1)");
    line.add_option("ROUND", killedAfter,
                    "Kill one of the clients after this round. The other one\ncontinues.")
        ->check(CLI::NonNegativeNumber.description(""));
    line.footer(
        "Exit status: 0 for success, 1 if the states differ or a client doesn't finish, 2 for "
        "other\nerrors.");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] { return ruvo::Run(seed, killedAfter); });
}
