#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <deque>
#include <random>

#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/OpponentMonitor.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/Team.h"
#include "host/Random.h"
#include "tests/battle/Arena.h"
#include "tools/play/battle/HeadlessPartners.h"

// Simulates duels between two devices, each of which runs in its own process. The test controls the
// network: it delays messages and decides which device runs next, so that failures are
// reproducible.
namespace ruvo {
namespace {

using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

/// A message between a device and the test.
struct Message {
    InnerGamePacketType type{};
    int32_t values[2] = {};
    float time = 0;
    int32_t skillCount = 0;
    int32_t skills[16] = {};
    /// A hash of the battle state at the end of a round, which must match on both devices.
    uint64_t state = 0;
    bool isBattleOver = false;
};
using Messages = std::vector<Message>;

/// The type of the message that tells a device to start the next battle.
constexpr InnerGamePacketType nextBattleMessage{-1};

void SendMessages(int fd, const Messages& messages) {
    Message header;
    header.values[0] = static_cast<int32_t>(messages.size());
    Messages buffer = {header};
    buffer.insert(buffer.end(), messages.begin(), messages.end());
    const std::size_t size = buffer.size() * sizeof(Message);
    if (write(fd, buffer.data(), size) != static_cast<ssize_t>(size))
        throw std::runtime_error("The other process has exited");
}

Messages ReceiveMessages(int fd) {
    static std::array<Message, 100> buffer;
    const ssize_t size = read(fd, buffer.data(), buffer.size() * sizeof(Message));
    if (size <= 0) throw std::runtime_error("The other process has exited");
    const int32_t count = buffer[0].values[0];
    return {buffer.begin() + 1, buffer.begin() + 1 + count};
}

// The device

BattlePacket ToPacket(const Message& message) {
    using enum InnerGamePacketType;
    const auto type = message.type;
    switch (type) {
        case kGameBattleStart:
            return {type, message.values[0] == 0
                              ? MPBattleStart()
                              : MPBattleStart{{{message.values[0], message.values[1]}}}};
        case kPvpInputSkillReceivePush:
            return {type, MPPvpInputSkill{
                              std::vector(message.skills, message.skills + message.skillCount),
                              message.time}};
        case kPvpInputEndReceive:
            return {type, MPPvpInputEnd{message.values[0], message.values[1]}};
        case kGamePvpQTEInputEndResponse:
            return {type, MPPvpQTEInputEnd{message.values[0]}};
        default:
            return {type, {}};
    }
}

/// A simulated device that plays a single battle with random input.
class Device : HeadlessServices {
public:
    Device(const std::string& player, const std::string& rival, uint32_t seed)
        : arena(Skills()), randomEngine(seed * 2 + (player < rival ? 1 : 0)) {
        Service<host::Random>().Seed(randomEngine());
        arena.tables["battleQTEData"] = ParseJson(R"([{"id": 0},
            {"id": 1, "duration": 3, "condition": [{"key": -1, "amount": 5}]},
            {"id": 2, "type": 3, "category": 1, "duration": 4, "condition": [{"key": -1}]}])",
                                                  "");
        arena.tables["battleQTEResultData"] = ParseJson(R"([{"id": 0}, {"id": 1, "skillid": [5, 6]},
                          {"id": 2, "skillid": [6, 7], "condition": 1}])",
                                                        "");
        // Five balls fill the fever gauge.
        arena.ChangeSetting("Fever_group1", 20);
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        arena.setup.playerUuid = player;
        arena.setup.opponentUuid = rival;
        arena.setup.seed = static_cast<int32_t>(seed);
        for (int32_t i = 0; i < 3; ++i) {
            AddCreature(Player, player, i);
            AddCreature(Enemy, rival, i);
        }
        Service<OpponentMonitor>().Reset();
        game.Init(arena.setup, {stage, ui, *this});
    }

    void Play(const Messages& received) {
        for (const Message& message : received) {
            if (message.type == InnerGamePacketType::kGameBattlePlayerDisconnect) {
                NotificationHelper::Instance().notice(
                    NotificationDef::kEventBattlePlayerBecomeDisconnect);
            } else {
                game.OnReceivePacket(ToPacket(message));
            }
        }
        for (int i = 0; i < 8 && sentMessages.empty(); ++i) PlayFrame();
    }

    Messages sentMessages;

private:
    void PlayFrame() {
        ticks.RunDue();
        for (uint32_t remainingTaps = randomEngine() % 6; remainingTaps > 0; --remainingTaps)
            TapRandomBalls();
        if (randomEngine() % 4 == 0) {
            const auto& enemies = game.GetBattle().enemyTeam.AllCharacters();
            game.OnSelectTargetChange(*enemies[static_cast<int32_t>(randomEngine() % 3)],
                                      randomEngine() % 2);
        }
        host::Application::Current().AdvanceFrame(0.25 * (1 + randomEngine() % 4));
    }

    /// Returns skills of different kinds, whose IDs start at 2. The skills 5 and 6 are only
    /// triggered by QTEs.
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
    void AddCreature(Def::TeamSide side, const std::string& owner, int32_t slot) {
        Character& creature = arena.AddCreature(side, {1, 2, 3, 4, 7, 8, 9, 10});
        creature.uid = owner + std::to_string(slot);
        creature.hp = 200 + 150 * slot;
    }
    void TapRandomBalls() {
        const auto& balls = game.GetBattle().ballPoolMgr;
        const BattleBallData* feverBall = balls.GetFeverBall();
        const auto& visibleBalls = balls.GetCurrentBallsList();
        if (!visibleBalls.empty())
            game.OnReceiveBallInput(
                (feverBall ? *feverBall : visibleBalls[randomEngine() % visibleBalls.size()]).uid,
                {});
        if (feverBall)
            game.OnReceiveBallInput(visibleBalls[randomEngine() % visibleBalls.size()].uid, {});
    }
    uint64_t State() const {
        const Battle& battle = game.GetBattle();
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
                    message.type = Request::TYPE;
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
                    message.isBattleOver = game.GetBattle().IsGameEnd();
                }
            },
            request);
        sentMessages.push_back(message);
        return true;
    }

    Arena arena;
    std::mt19937 randomEngine;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI ui{ticks};
    MainGameMgr& game = MainGameMgr::Instance();
};

/// Plays one battle after another until the test ends.
[[noreturn]] void RunDevice(int fd, const std::string& player, const std::string& rival) {
    try {
        for (uint32_t seed = 0;; ++seed) {
            const host::Application app;
            Device device(player, rival, seed);
            for (;;) {
                const Messages received = ReceiveMessages(fd);
                if (!received.empty() && received[0].type == nextBattleMessage) break;
                device.Play(received);
                SendMessages(fd, std::exchange(device.sentMessages, {}));
            }
        }
    } catch (const std::exception&) {
        _exit(0);
    }
}

// The network

/// The test's connection to a simulated device, with a queue of undelivered messages.
class DeviceConnection {
public:
    DeviceConnection(const std::string& player, const std::string& rival) {
        int fds[2];
        if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, fds) != 0)
            throw std::runtime_error("Can't create a socket pair");
        processId = fork();
        if (processId == 0) {
            close(fds[0]);
            RunDevice(fds[1], player, rival);
        }
        close(fds[1]);
        socketFd = fds[0];
    }
    ~DeviceConnection() {
        close(socketFd);
        waitpid(processId, nullptr, 0);
    }

    /// Delivers up to `count` queued messages, and returns the device's responses.
    Messages Play(std::size_t count) {
        const auto end =
            undelivered.begin() + static_cast<std::ptrdiff_t>(std::min(count, undelivered.size()));
        SendMessages(socketFd, {undelivered.begin(), end});
        undelivered.erase(undelivered.begin(), end);
        return ReceiveMessages(socketFd);
    }
    void EndBattle() {
        SendMessages(socketFd, {{nextBattleMessage}});
        undelivered.clear();
        roundHashes.clear();
        isReady = isOver = hasLeft = false;
    }

    std::deque<Message> undelivered;
    std::vector<uint64_t> roundHashes;
    bool isReady = false, isOver = false, hasLeft = false;

private:
    pid_t processId;
    int socketFd;
};

/// Relays messages between two devices. Decides at random which device runs next, and how many
/// messages it receives.
class SimulatedServer {
public:
    /// Plays a battle. If `mayDisconnect` is true, one of the players leaves at a random time.
    /// Returns false if a device is still waiting after many steps.
    bool PlayBattle(uint32_t seed, bool mayDisconnect = false) {
        randomEngine.seed(seed);
        const auto isOver = [](const DeviceConnection& device) {
            return device.isOver || device.hasLeft;
        };
        constexpr int maxStepCount = 2000;
        for (int step = 0; step < maxStepCount; ++step) {
            if (std::ranges::all_of(devices, isOver)) return true;
            const std::size_t index = randomEngine() % 2;
            PlayStep(devices[index], devices[1 - index], mayDisconnect);
        }
        return false;
    }

    /// Prepares both devices for the next battle.
    void EndBattle() {
        // Battles without a winner last four rounds, unless a player leaves.
        decidedBattleCount += devices[0].roundHashes.size() < 4 ? 1 : 0;
        for (DeviceConnection& device : devices) device.EndBattle();
    }

    DeviceConnection devices[2] = {{"ada", "bob"}, {"bob", "ada"}};
    /// The number of QTEs, fever attacks, battles with a winner and players who have left so far.
    int32_t qteCount = 0, feverAttackCount = 0, decidedBattleCount = 0, disconnectCount = 0;

private:
    void PlayStep(DeviceConnection& player, DeviceConnection& rival, bool mayDisconnect) {
        if (player.hasLeft) return;
        if (mayDisconnect && !rival.hasLeft && randomEngine() % 30 == 0) {
            player.hasLeft = true;
            ++disconnectCount;
            rival.undelivered.push_back({InnerGamePacketType::kGameBattlePlayerDisconnect});
            return;
        }
        for (const Message& message : player.Play(randomEngine() % 3))
            Relay(message, player, rival);
    }
    void Relay(Message message, DeviceConnection& player, DeviceConnection& rival) {
        using enum InnerGamePacketType;
        switch (message.type) {
            case kGameBattleResourceReady:
                player.isReady = true;
                if (rival.isReady) StartRound();
                return;
            case kGameBattleNextRound:
                player.roundHashes.push_back(message.state);
                player.isOver = message.isBattleOver;
                return;
            case kPvpInputSkill: {
                // Adds a skill that no creature has. It must have no effect.
                constexpr int32_t qteSkill = 5;
                message.skills[message.skillCount++] = qteSkill;
                message.type = kPvpInputSkillReceivePush;
                break;
            }
            case kPvpInputEnd:
                feverAttackCount += message.values[0] > 0 ? 1 : 0;
                message.type = kPvpInputEndReceive;
                break;
            case kGamePvpQTEInputEnd:
                message.type = kGamePvpQTEInputEndResponse;
                break;
            case kGamePvpQTEResultEnd:
                message.type = kGamePvpQTEResultEndResponse;
                break;
            default:
                ADD_FAILURE() << "unexpected request " << static_cast<int32_t>(message.type);
                return;
        }
        rival.undelivered.push_back(message);
    }
    void StartRound() {
        // 0 means that the round has no QTE.
        const auto qteId = static_cast<int32_t>(randomEngine() % 3);
        qteCount += qteId > 0 ? 1 : 0;
        for (DeviceConnection& device : devices) {
            device.isReady = false;
            device.undelivered.push_back({InnerGamePacketType::kGameBattleStart, {qteId, qteId}});
        }
    }

    std::mt19937 randomEngine;
};

/// Returns the number of simulated battles. The default of 100 takes a few seconds. Set the
/// environment variable RUVO_BATTLES for a more thorough test.
uint32_t GetBattleCount() {
    const char* const requestedCount = std::getenv("RUVO_BATTLES");
    return requestedCount ? static_cast<uint32_t>(std::atoi(requestedCount)) : 100;
}

TEST(RealTimeBattle, StaysInSyncOnBothDevices) {
    SimulatedServer server;
    const auto& [ada, bob] = server.devices;
    for (uint32_t seed = 0; seed < GetBattleCount(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        ASSERT_TRUE(server.PlayBattle(seed)) << "both devices should finish the battle";
        ASSERT_THAT(ada.roundHashes, testing::ElementsAreArray(bob.roundHashes))
            << "both devices should be in the same state after each round";
        server.EndBattle();
    }
    // The battles must have covered these situations.
    EXPECT_GT(server.decidedBattleCount, 0);
    EXPECT_GT(server.qteCount, 0);
    EXPECT_GT(server.feverAttackCount, 0);
}

TEST(RealTimeBattle, PlayerCanFinishAfterRivalLeaves) {
    SimulatedServer server;
    constexpr bool mayDisconnect = true;
    for (uint32_t seed = 0; seed < GetBattleCount() / 10; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        ASSERT_TRUE(server.PlayBattle(seed, mayDisconnect)) << "the player should finish alone";
        server.EndBattle();
    }
    EXPECT_GT(server.disconnectCount, 0) << "a rival must have left in some of the battles";
}

}  // namespace
}  // namespace ruvo
