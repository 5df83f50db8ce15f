#include <unistd.h>

#include <iostream>
#include <mutex>
#include <random>
#include <thread>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/RivalWatch.h"
#include "connection/SimpleSocket.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/ReadAnswer.h"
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

/// Lets two clients fight each other in real time, through the practice server.
namespace ruvo {
namespace {

using enum InnerGamePacketType;

constexpr const char* device = "device";

// A client. Its clock is moved by hand, so that ten seconds don't take ten.

class Duellist : HeadlessOutside {
public:
    Duellist(uint16_t port, const std::string& account, uint32_t seed, int report)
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
            host::Application::Current().Frame(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

private:
    struct Interface : HeadlessInterface {
        Interface(Ticks& ticks, bool& isOver) : HeadlessInterface(ticks), isOver(isOver) {}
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
                Service<ProfileManager>().createMe(ReadAnswer<NetProfile>(body));
                return Ask(C2SLobbyEnter::Build(0, {}, false));
            case kOpenedRoomResponse:
                rivalUuid = Decode<MPLobbyRoomOpenStruct>(body).rival.uuid.value_or("");
                return Ask(C2SBattleReady::Build(0));
            case kGameBattleResourcesInit:
                return Begin(ReadAnswer<S2CBattleInit>(body).response);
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
                return End(ReadAnswer<S2CBattleResultResponse>(body));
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
        Service<RivalWatch>().Begin();
        mgr = &MainGameMgr::Instance();
        mgr->Init(setup, {stage, displayUI, *this});
    }

    void End(const S2CBattleResultResponse& answer) {
        constexpr const char* ends[] = {"?", "loses", "wins", "draws"};
        Tell(ends[static_cast<std::size_t>(mgr->GetBattle().Result())]);
        BattleReward reward;
        reward.fixedItems = answer.rewards;
        mgr->OnGameEnd(reward);
    }

    /// About two balls a second, as people do.
    void Tap() {
        const auto& board = mgr->GetBattle().ballPoolManager;
        const auto& balls = board.GetCurrentBallsList();
        if (chance() % 10 > 0 || balls.empty()) return;
        const BattleBallData* const fever = board.GetFeverBall();
        mgr->OnReceiveBallInput(
            fever && chance() % 2 ? fever->uid : balls[chance() % balls.size()].uid, {});
    }

    bool Send(const BattleRequest& request) override {
        if (std::holds_alternative<C2SBattleRoundNext>(request)) TellRound();
        std::visit(
            [&]<class Request>(const Request& value) {
                if constexpr (!std::is_same_v<Request, std::monostate>) Ask(value);
            },
            request);
        return true;
    }

    void TellRound() {
        const Battle& battle = mgr->GetBattle();
        std::string state = "Round " + std::to_string(battle.currentRound - 1) + ":";
        for (const auto* team : battle.Teams()) {
            state += team == battle.Teams()[0] ? "" : "  against";
            for (const ZeqCharacter* character : team->AllCharacters()) {
                state += "  " + battle.data.GetRuvoData()[character->PetID()].src + ' ' +
                         std::to_string(static_cast<int32_t>(character->HP()));
            }
        }
        Tell(state + "  (" + std::to_string(battle.random.DrawCount()) + " random numbers)");
    }
    void Tell(const std::string& line) {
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
    Ticks ticks{false};
    HeadlessStage stage{ticks};
    Interface displayUI{ticks, isOver};
    MainGameMgr* mgr = nullptr;
};

/// A client as a process of its own. It waits for the server's port.
class Fighter {
public:
    Fighter(const std::string& account, uint32_t seed)
        : process([&](int report) { Live(port.ends[0], report, account, seed); }) {}

    void Start(uint16_t value) const {
        if (write(port.ends[1], &value, sizeof(value)) != sizeof(value)) {
            throw std::runtime_error("Gone.");
        }
    }
    void Kill() const { process.Kill(); }
    /// Waits until the client has ended by itself. False when it has crashed.
    bool Finish() { return process.Finish(); }
    /// What the client tells next; empty when it has ended.
    std::string Line() const { return process.Line().value_or(""); }

private:
    struct Pipe {
        Pipe() {
            if (pipe(ends) != 0) throw std::runtime_error("No pipe.");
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
        Duellist(value, account, seed, report).Run();
        // The server still speaks to it, so nothing is taken apart.
        _exit(0);
    }

    Pipe port;
    Process process;
};

/// The account of a player whose alliance has skills for battles.
std::string Join(const std::filesystem::path& folder, const std::string& name, int32_t donated) {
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
    // The processes part before the server's thread begins.
    Fighter ada(Join(folder, "Ada", 14'000), seed * 2);
    Fighter bob(Join(folder, "Bob", 70'000), seed * 2 + 1);
    const host::Application application;
    LoadStaticData();
    int result = 0;
    {
        const practice::PracticeServer server({.folder = folder});
        for (const Fighter* fighter : {&ada, &bob}) fighter->Start(server.Port());
        bool isAlone = false;
        for (int32_t round = 1;; ++round) {
            const std::string line = ada.Line();
            const std::string other = isAlone ? line : bob.Line();
            if (!line.starts_with("Round")) {
                // What ends after the result may still crash.
                const bool isEnd =
                    !line.empty() && !other.empty() && ada.Finish() && (isAlone || bob.Finish());
                std::cout << "Ada " << (isEnd ? line : "has not finished") << ".\n";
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
                std::cout << "Bob is gone.\n";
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
    ruvo::CommandLine line("battle_duel",
                           "Two programs tap by chance and must reach the same state in every "
                           "round. The alliances of\n"
                           "both have skills. Run it in the project's folder.");
    line.add_option("SEED", seed, "which battle (1)");
    line.add_option("ROUND", killedAfter, "one of them is killed after it, and the other fights on")
        ->check(CLI::NonNegativeNumber);
    line.footer(
        "It answers 0 when all went well, 1 when the states differ or somebody doesn't finish, "
        "and\n2 for bad input.");
    line.failure = 2;
    return line.Run(count, arguments, [&] { return ruvo::Run(seed, killedAfter); });
}
