#include <unistd.h>

#include <iostream>
#include <mutex>
#include <random>
#include <thread>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/OpponentMonitor.h"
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

constexpr const char* deviceId = "device";

// The client. It controls its own clock, so that the duel runs faster than real time.

class DuelClient : HeadlessServices {
public:
    DuelClient(uint16_t port, const std::string& account, uint32_t seed, int outputFd)
        : outputFd(outputFd), randomEngine(seed) {
        Service<host::Random>().Seed(seed);
        const host::NetworkAddress server{"127.0.0.1", port};
        socket = SimpleSocket::Create(server, {[] {},
                                               [this](MessageBody body) {
                                                   const std::lock_guard guard(mutex);
                                                   receivedMessages.push_back(std::move(body));
                                               },
                                               [] { _exit(1); }});
        while (!socket->isConnected()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        SendRequest(C2SLoginAccount::Build(Def::Platform, deviceId, account, ""));
    }

    void Run() {
        while (!isOver) {
            for (const MessageBody& body : TakeReceivedMessages()) HandleMessage(body);
            tickQueue.RunDue();
            if (game) TapBall();
            host::Application::Current().AdvanceFrame(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

private:
    struct UI : HeadlessUI {
        UI(TickQueue& tickQueue, bool& isOver) : HeadlessUI(tickQueue), isOver(isOver) {}
        void ShowResult(const BattleResultData&) override { isOver = true; }
        bool& isOver;
    };

    std::vector<MessageBody> TakeReceivedMessages() {
        const std::lock_guard guard(mutex);
        return std::exchange(receivedMessages, {});
    }
    template <class Request>
    void SendRequest(const Request& request) {
        socket->Send({PacketType::kStreamPacket, EncodeRequest(request)});
    }

    void HandleMessage(const MessageBody& body) {
        const auto type = Decode<MPSimpleIncomePacket>(body).type;
        switch (type) {
            case kAccountReceived:
                Service<ProfileManager>().createMe(ReadMessage<NetProfile>(body));
                return SendRequest(C2SLobbyEnter::Build(0, {}, false));
            case kOpenedRoomResponse:
                rivalUuid = Decode<MPLobbyRoomOpenStruct>(body).rival.uuid.value_or("");
                return SendRequest(C2SBattleReady::Build(0));
            case kGameBattleResourcesInit:
                return StartBattle(ReadMessage<S2CBattleInit>(body).response);
            case kGameBattleStart:
                return game->OnReceivePacket({type, Decode<MPBattleStart>(body)});
            case kPvpInputSkillReceivePush:
                return game->OnReceivePacket({type, Decode<MPPvpInputSkill>(body)});
            case kPvpInputEndReceive:
                return game->OnReceivePacket({type, Decode<MPPvpInputEnd>(body)});
            case kGamePvpQTEInputEndResponse:
                return game->OnReceivePacket({type, Decode<MPPvpQTEInputEnd>(body)});
            case kGamePvpQTEResultEndResponse:
                return game->OnReceivePacket({type, {}});
            case kGameBattlePlayerDisconnect:
                return NotificationHelper::Instance().notice(
                    NotificationDef::kEventBattlePlayerBecomeDisconnect);
            case kGameBattleFinishResponse:
                return FinishBattle(ReadMessage<S2CBattleResultResponse>(body));
            default:
                return;
        }
    }

    void StartBattle(const NetBattleInitData& battle) {
        BattleSceneData sceneData;
        sceneData.enemyData = battle.enermyData;
        sceneData.seed = battle.seed;
        sceneData.gameMode = Def::GameBattleMode::PVPRealTime;
        sceneData.enemyAllianceSkills = battle.allianceSkills;
        sceneData.aiSetting = battle.aiSetting;
        const BattleSetup setup = CreateBattleSetup(sceneData, Me(), rivalUuid);
        Service<OpponentMonitor>().Reset();
        game = &MainGameMgr::Instance();
        game->Init(setup, {stage, battleUi, *this});
    }

    void FinishBattle(const S2CBattleResultResponse& response) {
        constexpr const char* ends[] = {"?", "loses", "wins", "draws"};
        Print(ends[static_cast<std::size_t>(game->GetBattle().Result())]);
        BattleReward reward;
        reward.fixedItems = response.rewards;
        game->OnGameEnd(reward);
    }

    /// Taps about two balls per second, like a player.
    void TapBall() {
        const auto& board = game->GetBattle().ballPoolMgr;
        const auto& balls = board.GetCurrentBallsList();
        if (randomEngine() % 10 > 0 || balls.empty()) return;
        const BattleBallData* const fever = board.GetFeverBall();
        game->OnReceiveBallInput(
            fever && randomEngine() % 2 ? fever->uid : balls[randomEngine() % balls.size()].uid,
            {});
    }

    bool Send(const BattleRequest& request) override {
        if (std::holds_alternative<C2SBattleRoundNext>(request)) PrintRound();
        std::visit(
            [&]<class Request>(const Request& value) {
                if constexpr (!std::is_same_v<Request, std::monostate>) SendRequest(value);
            },
            request);
        return true;
    }

    void PrintRound() {
        const Battle& battle = game->GetBattle();
        std::string state = "Round " + std::to_string(battle.currentRound - 1) + ":";
        for (const auto* team : battle.Teams()) {
            state += team == battle.Teams()[0] ? "" : "  against";
            for (const ZeqCharacter* character : team->AllCharacters()) {
                state += "  " + battle.data.GetRuvoData()[character->PetID()].modelName + ' ' +
                         std::to_string(static_cast<int32_t>(character->HP()));
            }
        }
        Print(state + "  (" + std::to_string(battle.random.GeneratedCount()) + " random numbers)");
    }
    void Print(const std::string& line) {
        const std::string text = line + '\n';
        if (write(outputFd, text.data(), text.size()) < 0) _exit(1);
    }

    int outputFd;
    std::mt19937 randomEngine;
    std::mutex mutex;
    std::vector<MessageBody> receivedMessages;
    std::shared_ptr<SimpleSocket> socket;
    std::string rivalUuid;
    bool isOver = false;
    TickQueue tickQueue{false};
    HeadlessStage stage{tickQueue};
    UI battleUi{tickQueue, isOver};
    MainGameMgr* game = nullptr;
};

/// A client in a separate process. It starts when it receives the server's port.
class ClientProcess {
public:
    ClientProcess(const std::string& account, uint32_t seed)
        : process([&](int outputFd) { RunClient(port.fds[0], outputFd, account, seed); }) {}

    void Start(uint16_t value) const {
        if (write(port.fds[1], &value, sizeof(value)) != sizeof(value)) {
            throw std::runtime_error("The client has exited");
        }
    }
    void Kill() const { process.Kill(); }
    /// Waits until the client ends on its own. Returns false if it has crashed.
    bool Finish() { return process.Finish(); }
    /// Returns the next line that the client reports, or an empty string if it has ended.
    std::string ReadLine() const { return process.ReadLine().value_or(""); }

private:
    struct Pipe {
        Pipe() {
            if (pipe(fds) != 0) throw std::runtime_error("Can't create a pipe");
        }
        ~Pipe() {
            for (const int end : fds) close(end);
        }
        int fds[2];
    };

    static void RunClient(int port, int outputFd, const std::string& account, uint32_t seed) {
        uint16_t value = 0;
        if (read(port, &value, sizeof(value)) != sizeof(value)) return;
        // Kills the client if it hangs.
        alarm(120);
        const host::Application application;
        LoadStaticData();
        DuelClient(value, account, seed, outputFd).Run();
        // Skips the destructors, because the server is still sending messages.
        _exit(0);
    }

    Pipe port;
    Process process;
};

/// Creates an account whose alliance has battle skills, and returns the account's ID.
std::string CreateAccount(const std::filesystem::path& folder, const std::string& name,
                          int32_t donatedCoins) {
    const host::Application application;
    LoadStaticData();
    const std::string player = practice::Accounts(folder).Create(deviceId, name).Id();
    practice::Alliance alliance;
    alliance.id = alliance.name = name;
    alliance.memberships[player].role = static_cast<int32_t>(AllianceRole::kALeader);
    for (const auto skill : {Def::AllianceSkillType::HP, Def::AllianceSkillType::AD,
                             Def::AllianceSkillType::PR, Def::AllianceSkillType::AP}) {
        alliance.skills.push_back({static_cast<int32_t>(skill), donatedCoins});
    }
    practice::Alliances(folder / "alliances").Save(alliance);
    return player;
}

int Run(uint32_t seed, int32_t killRound) {
    const auto folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::GenerateSecureId(8));
    // Forks the processes before the server's thread starts.
    ClientProcess ada(CreateAccount(folder, "Ada", 14'000), seed * 2);
    ClientProcess bob(CreateAccount(folder, "Bob", 70'000), seed * 2 + 1);
    const host::Application application;
    LoadStaticData();
    int result = 0;
    {
        const practice::PracticeServer server({.folder = folder});
        for (const ClientProcess* fighter : {&ada, &bob}) fighter->Start(server.Port());
        bool hasKilledRival = false;
        for (int32_t round = 1;; ++round) {
            const std::string line = ada.ReadLine();
            const std::string other = hasKilledRival ? line : bob.ReadLine();
            if (!line.starts_with("Round")) {
                // A client can still crash after it has reported the result.
                const bool hasFinished = !line.empty() && !other.empty() && ada.Finish() &&
                                         (hasKilledRival || bob.Finish());
                std::cout << "Ada " << (hasFinished ? line : "didn't finish") << ".\n";
                result = hasFinished ? 0 : 1;
                break;
            }
            std::cout << line
                      << (hasKilledRival  ? ""
                          : line == other ? "  equal"
                                          : "  DIFFERENT")
                      << "\n";
            if (line != other) {
                std::cout << other << '\n';
                result = 1;
                break;
            }
            if (round == killRound) {
                bob.Kill();
                hasKilledRival = true;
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
    int32_t killRound = 0;
    ruvo::CommandLine line(
        "battle_duel",
        "Lets two clients with random taps fight a duel, and checks that they have the same state "
        "in\nevery round. Both players have alliance skills. Run it from the project's root.");
    line.add_option("SEED", seed, "Seed of the random taps (default: 1)");
    line.add_option("ROUND", killRound,
                    "Kill one of the clients after this round. The other one\ncontinues.")
        ->check(CLI::NonNegativeNumber.description(""));
    line.footer(
        "Exit status: 0 for success, 1 if the states differ or a client doesn't finish, 2 for "
        "other\nerrors.");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] { return ruvo::Run(seed, killRound); });
}
