#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <deque>
#include <random>

#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/RivalMonitor.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/Team.h"
#include "host/Random.h"
#include "tests/battle/Arena.h"
#include "tools/play/battle/HeadlessPartners.h"

// Each of the two devices runs in its own process. The test simulates the network between them: it
// delays messages and decides which device runs next, so that failures can be reproduced.
namespace ruvo {
namespace {

using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

/// A message between a device and the test.
struct Message {
    int32_t type = 0;
    int32_t values[2] = {};
    float time = 0;
    int32_t skillCount = 0;
    int32_t skills[16] = {};
    /// At the end of a round: a hash of the state that must match on both devices.
    uint64_t state = 0;
    bool isDecided = false;
};
using Messages = std::vector<Message>;

/// Tells a device to start the next battle.
constexpr int32_t nextBattle = -1;

void Write(int file, const Messages& messages) {
    const Message head{static_cast<int32_t>(messages.size())};
    Messages all = {head};
    all.insert(all.end(), messages.begin(), messages.end());
    const std::size_t size = all.size() * sizeof(Message);
    if (write(file, all.data(), size) != static_cast<ssize_t>(size))
        throw std::runtime_error("The other process has exited");
}

Messages Read(int file) {
    static std::array<Message, 100> all;
    const ssize_t size = read(file, all.data(), all.size() * sizeof(Message));
    if (size <= 0) throw std::runtime_error("The other process has exited");
    return {all.begin() + 1, all.begin() + 1 + all[0].type};
}

// The device

BattlePacket PacketOf(const Message& message) {
    const auto type = InnerGamePacketType{message.type};
    switch (type) {
        case InnerGamePacketType::kGameBattleStart:
            return {type, message.values[0] == 0
                              ? MPBattleStart()
                              : MPBattleStart{{{message.values[0], message.values[1]}}}};
        case InnerGamePacketType::kPvpInputSkillReceivePush:
            return {type, MPPvpInputSkill{
                              std::vector(message.skills, message.skills + message.skillCount),
                              message.time}};
        case InnerGamePacketType::kPvpInputEndReceive:
            return {type, MPPvpInputEnd{message.values[0], message.values[1]}};
        case InnerGamePacketType::kGamePvpQTEInputEndResponse:
            return {type, MPPvpQTEInputEnd{message.values[0]}};
        default:
            return {type, {}};
    }
}

/// A device that plays one battle, with random taps.
class Device : HeadlessServices {
public:
    Device(const std::string& own, const std::string& rival, uint32_t seed)
        : arena(Skills()), chance(seed * 2 + (own < rival ? 1 : 0)) {
        Service<host::Random>().Seed(chance());
        arena.tables["battleQTEData"] = ParseJson(R"([{"id": 0},
            {"id": 1, "duration": 3, "condition": [{"key": -1, "amount": 5}]},
            {"id": 2, "type": 3, "category": 1, "duration": 4, "condition": [{"key": -1}]}])",
                                                  "");
        arena.tables["battleQTEResultData"] = ParseJson(R"([{"id": 0}, {"id": 1, "skillid": [5, 6]},
                          {"id": 2, "skillid": [6, 7], "condition": 1}])",
                                                        "");
        for (Json& setting : arena.tables["gmSettings"]) {
            if (setting["key"] == "Fever_group1") setting["value"] = 20;
        }
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        arena.setup.playerUuid = own;
        arena.setup.rivalUuid = rival;
        arena.setup.seed = static_cast<int32_t>(seed);
        for (int32_t i = 0; i < 3; ++i) {
            AddCreature(Player, own, i);
            AddCreature(Enemy, rival, i);
        }
        Service<RivalMonitor>().Reset();
        mgr.Init(arena.setup, {stage, displayUI, *this});
    }

    void Play(const Messages& received) {
        for (const Message& message : received) {
            if (message.type ==
                static_cast<int32_t>(InnerGamePacketType::kGameBattlePlayerDisconnect)) {
                NotificationHelper::Instance().notice(
                    NotificationDef::kEventBattlePlayerBecomeDisconnect);
            } else {
                mgr.OnReceivePacket(PacketOf(message));
            }
        }
        for (int i = 0; i < 8 && sent.empty(); ++i) PlayFrame();
    }

    Messages sent;

private:
    void PlayFrame() {
        ticks.Run();
        for (uint32_t taps = chance() % 6; taps > 0; --taps) Tap();
        if (chance() % 4 == 0) {
            const auto& enemies = mgr.GetBattle().enemyTeam.AllCharacters();
            mgr.OnSelectTargetChange(*enemies[static_cast<int32_t>(chance() % 3)], chance() % 2);
        }
        host::Application::Current().AdvanceFrame(0.25 * (1 + chance() % 4));
    }

    static std::vector<Arena::Skill> Skills() {
        return {{AOE, {0.3f}, {{"targetCount", 1}}, {2, 3}},
                {PoisonATK, {0.2f, 0.5f, 0.1f}, {{"duration", 2}, {"executeTime", 3}}, {3, 4}},
                {ConfusionATK, {0.2f, 0.4f}, {{"duration", 2}, {"decreaseTime", 3}}, {5, 6}},
                {ForceDamage, {0.4f}, {{"triggerTime", 2}}, {1, 1, 1}},
                {Resurrect, {0.5f}, {{"triggerTime", 1}, {"targetSide", 0}}, {1, 1, 1}},
                {Heal, {0.3f}, {{"triggerTime", 1}, {"targetSide", 2}}, {6, 6}},
                {ClearBall, {}, {{"type", 4}, {"triggerTime", 0}}, {4, 4}},
                {CommandRecordLimit,
                 {3},
                 {{"type", 5}, {"triggerTime", 0}, {"duration", 2}, {"decreaseTime", 3}},
                 {5, 5}},
                {DeathATK, {0.2f, 0.1f}, {{"duration", 1}, {"executeTime", 3}}, {1, 4}}};
    }
    void AddCreature(Def::TeamSide side, const std::string& owner, int32_t place) {
        Character& creature = arena.Add(side, {1, 2, 3, 4, 7, 8, 9, 10});
        creature.uid = owner + std::to_string(place);
        creature.hp = 200 + 150 * place;
    }
    void Tap() {
        const auto& balls = mgr.GetBattle().ballPoolManager;
        const BattleBallData* fever = balls.GetFeverBall();
        const auto& all = balls.GetCurrentBallsList();
        if (!all.empty())
            mgr.OnReceiveBallInput((fever ? *fever : all[chance() % all.size()]).uid, {});
        if (fever) mgr.OnReceiveBallInput(all[chance() % all.size()].uid, {});
    }
    uint64_t State() const {
        const Battle& battle = mgr.GetBattle();
        std::string state = std::to_string(battle.random.GeneratedCount());
        for (const auto* team : battle.Teams()) {
            for (const ZeqCharacter* character : team->AllCharacters()) {
                state += ' ' + character->UID() + ':' + std::to_string(character->HP());
                for (const auto& buff : character->buffContainer.GetAllBuff()) {
                    state += ',' + std::to_string(buff->Data().id) + '*' +
                             std::to_string(buff->CurrentDuration());
                }
            }
        }
        return std::hash<std::string>()(state);
    }

    bool Send(const BattleRequest& request) override {
        Message message;
        std::visit(
            [&]<class Request>(const Request& value) {
                if constexpr (!std::is_same_v<Request, std::monostate>) {
                    message.type = static_cast<int32_t>(Request::TYPE);
                }
                if constexpr (std::is_same_v<Request, C2SPvpInputSkill>) {
                    message.time = value.time;
                    for (const int32_t id : *value.skillID)
                        message.skills[message.skillCount++] = id;
                } else if constexpr (std::is_same_v<Request, C2SPvpInputEnd>) {
                    message.values[0] = value.feverValue;
                    message.values[1] = value.target;
                } else if constexpr (std::is_same_v<Request, C2SPvpQTEInputEnd>) {
                    message.values[0] = value.score;
                } else if constexpr (std::is_same_v<Request, C2SBattleRoundNext>) {
                    message.state = State();
                    message.isDecided = mgr.GetBattle().IsGameEnd();
                }
            },
            request);
        sent.push_back(message);
        return true;
    }

    Arena arena;
    std::mt19937 chance;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI displayUI{ticks};
    MainGameMgr& mgr = MainGameMgr::Instance();
};

/// Plays one battle after another until the test ends.
[[noreturn]] void RunDevice(int file, const std::string& own, const std::string& rival) {
    try {
        for (uint32_t seed = 0;; ++seed) {
            const host::Application app;
            Device device(own, rival, seed);
            for (;;) {
                const Messages received = Read(file);
                if (!received.empty() && received[0].type == nextBattle) break;
                device.Play(received);
                Write(file, std::exchange(device.sent, {}));
            }
        }
    } catch (const std::exception&) {
        _exit(0);
    }
}

// The network

/// A connection to a device, with a queue of undelivered messages.
class DeviceConnection {
public:
    DeviceConnection(const std::string& own, const std::string& rival) {
        int files[2];
        if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, files) != 0)
            throw std::runtime_error("Can't create a socket pair");
        process = fork();
        if (process == 0) {
            close(files[0]);
            RunDevice(files[1], own, rival);
        }
        close(files[1]);
        file = files[0];
    }
    ~DeviceConnection() {
        close(file);
        waitpid(process, nullptr, 0);
    }

    /// Delivers up to `count` messages, and returns those that the device sent in response.
    Messages Play(std::size_t count) {
        const auto end = queue.begin() + static_cast<std::ptrdiff_t>(std::min(count, queue.size()));
        Write(file, {queue.begin(), end});
        queue.erase(queue.begin(), end);
        return Read(file);
    }
    void End() {
        Write(file, {{nextBattle}});
        queue.clear();
        rounds.clear();
        isReady = isOver = hasLeft = false;
    }

    std::deque<Message> queue;
    std::vector<uint64_t> rounds;
    bool isReady = false, isOver = false, hasLeft = false;

private:
    pid_t process;
    int file;
};

/// Defaults to 100, which takes a few seconds. Set RUVO_BATTLES=1000 for a more thorough test.
uint32_t BattleCount() {
    const char* const wanted = std::getenv("RUVO_BATTLES");
    return wanted ? static_cast<uint32_t>(std::atoi(wanted)) : 100;
}

TEST(RealTimeBattle, StaysInSyncOnBothDevices) {
    DeviceConnection connections[] = {{"ada", "bob"}, {"bob", "ada"}};
    int32_t decidedEarly = 0, qtes = 0, feverAttacks = 0;
    for (uint32_t seed = 0; seed < BattleCount(); ++seed) {
        std::mt19937 chance(seed);
        const bool somebodyLeaves = seed % 10 == 9;
        int32_t turns = 0;
        const auto isOver = [](const DeviceConnection& connection) {
            return connection.isOver || connection.hasLeft;
        };
        for (; turns < 2000 && !std::ranges::all_of(connections, isOver); ++turns) {
            const std::size_t who = chance() % 2;
            DeviceConnection &own = connections[who], &rival = connections[1 - who];
            if (own.hasLeft) continue;
            if (somebodyLeaves && !rival.hasLeft && chance() % 30 == 0) {
                own.hasLeft = true;
                rival.queue.push_back({599});
                continue;
            }
            for (Message& message : own.Play(chance() % 3)) {
                if (message.type == 502) {
                    own.isReady = true;
                    if (!rival.isReady) continue;
                    own.isReady = rival.isReady = false;
                    const auto qte = static_cast<int32_t>(chance() % 3);
                    qtes += qte > 0 ? 1 : 0;
                    own.queue.push_back({552, {qte, qte}});
                    rival.queue.push_back({552, {qte, qte}});
                } else if (message.type == 504) {
                    own.rounds.push_back(message.state);
                    own.isOver = message.isDecided;
                } else {
                    feverAttacks += message.type == 507 && message.values[0] > 0 ? 1 : 0;
                    // Adds a skill that no creature has. It must have no effect.
                    if (message.type == 505) message.skills[message.skillCount++] = 5;
                    constexpr int32_t pushes[] = {556, 0, 557, 558, 559};
                    message.type = pushes[message.type - 505];
                    rival.queue.push_back(message);
                }
            }
        }
        ASSERT_LT(turns, 2000) << "a client is waiting forever, seed " << seed;
        const std::size_t common =
            std::min(connections[0].rounds.size(), connections[1].rounds.size());
        for (std::size_t round = 0; round < common && !somebodyLeaves; ++round) {
            ASSERT_EQ(connections[0].rounds[round], connections[1].rounds[round])
                << "seed " << seed << ", round " << round + 1;
        }
        if (!somebodyLeaves) ASSERT_EQ(connections[0].rounds.size(), connections[1].rounds.size());
        decidedEarly += common < 4 ? 1 : 0;
        for (DeviceConnection& connection : connections) connection.End();
    }
    EXPECT_GT(decidedEarly, 0);
    EXPECT_GT(qtes, 0);
    EXPECT_GT(feverAttacks, 0);
}

}  // namespace
}  // namespace ruvo
