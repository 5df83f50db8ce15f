#include <algorithm>
#include <charconv>
#include <iomanip>
#include <iostream>
#include <map>
#include <random>

#include "base/Json.h"
#include "battle/rules/flow/HeadlessPartners.h"
#include "connection/model/answers/NetBSONParser.h"
#include "creatures/model/BattleCharacters.h"
#include "host/Application.h"
#include "host/Random.h"
#include "practice-server/Account.h"
#include "practice-server/Fighters.h"
#include "tests/StaticData.h"

/// Plays the story as newcomers do, with the game's own data and the practice server's enemies.
namespace ruvo {
namespace {

constexpr std::string_view usage =
    "story [PLAYERS]\n"
    "Lets newcomers play the story's levels in their order, 100 or as many as you say, and again\n"
    "where they lose. Some tap any balls, others the commands that their creatures know. Tells "
    "how\n"
    "often each level was won at the first attempt, and how long it took. Run it in the project's\n"
    "folder.\n";

enum class Skill { AnyBalls, Commands };

using Team = std::vector<std::shared_ptr<Ruvo>>;

std::vector<NetBattleData> LineUp(const Team& team) {
    std::vector<NetBattleData> entries;
    for (const auto& ruvo : team) {
        const auto order = static_cast<int32_t>(entries.size());
        entries.push_back(
            {order, Def::MainGameTeamLocator{order % 3}, 1, false, Def::RuvoToCharacter(*ruvo)});
    }
    return entries;
}

std::shared_ptr<Ruvo> Make(int32_t species, int32_t exp) {
    RuvoValues values;
    values.id = species;
    values.exp = exp;
    values.skillIDs = Service<StaticDataContainer>().GetRuvoData()[species].skillList;
    values.lifePoint = values.maxLifePoint = 10;
    return std::make_shared<Ruvo>("", std::move(values));
}

struct Outcome {
    bool isWon = false;
    int32_t rounds = 0, standing = 0;
};

class Fight {
public:
    Fight(const BattleSetup& setup, Skill skill, std::mt19937& chance)
        : skill(skill), chance(chance) {
        mgr.Init(setup, {stage, displayUI, outside});
    }
    ~Fight() { mgr.GetNode().DestroyImmediate(); }
    Fight(const Fight&) = delete;
    Fight& operator=(const Fight&) = delete;

    Outcome Play() {
        constexpr double betweenTaps = 0.6;
        while (!isReported) {
            if (mgr.input.IsCountDownStart()) Tap();
            ticks.Run();
            host::Application::Current().Frame(betweenTaps);
        }
        const Battle& battle = mgr.GetBattle();
        return {battle.Result() == Battle::ResultState::Victory, battle.currentRound,
                static_cast<int32_t>(battle.selfTeam.GetNotDeadCharacters().size())};
    }

private:
    struct Outside : HeadlessOutside {
        explicit Outside(bool& isReported) : isReported(isReported) {}
        bool BattleAuto() const override { return false; }
        bool Send(const BattleRequest&) override { return isReported = true; }
        bool& isReported;
    };

    void Tap() {
        const Battle& battle = mgr.GetBattle();
        const BattleBalls& balls = battle.ballPoolManager.GetCurrentBallsList();
        if (balls.empty()) return;
        auto ball = balls.begin() + static_cast<std::ptrdiff_t>(chance() % balls.size());
        if (skill == Skill::Commands) {
            const auto find = [&](int32_t id) {
                return std::ranges::find(balls, id, &BattleBallData::ballId);
            };
            if (command.empty()) command = ChooseCommand(battle, balls);
            if (const auto fever = std::ranges::find_if(balls, &BattleBallData::IsFever);
                fever != balls.end()) {
                ball = fever;
            } else if (!command.empty()) {
                const auto wanted = find(command.front());
                command.erase(command.begin());
                if (wanted != balls.end()) ball = wanted;
            }
        }
        mgr.OnReceiveBallInput(ball->uid, {});
    }

    std::vector<int32_t> ChooseCommand(const Battle& battle, const BattleBalls& balls) {
        std::vector<std::vector<int32_t>> possible;
        for (const ZeqCharacter* const one : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* const known : one->GetSkills()) {
                const auto& wanted = known->Command();
                const bool isThere = std::ranges::all_of(wanted, [&](int32_t id) {
                    return std::ranges::count(balls, id, &BattleBallData::ballId) >=
                           std::ranges::count(wanted, id);
                });
                if (isThere) possible.emplace_back(wanted.begin(), wanted.end());
            }
        }
        return possible.empty() ? std::vector<int32_t>() : possible[chance() % possible.size()];
    }

    const Skill skill;
    std::mt19937& chance;
    std::vector<int32_t> command;
    bool isReported = false;
    Ticks ticks{false};
    HeadlessStage stage{ticks};
    HeadlessInterface displayUI{ticks};
    Outside outside{isReported};
    MainGameMgr& mgr = host::CreateNode("Battle").Add<MainGameMgr>();
};

struct Record {
    int32_t players = 0, firstWins = 0, attempts = 0, wins = 0, rounds = 0, standing = 0, level = 0;
};

class Story {
public:
    explicit Story(const std::filesystem::path& folder) : accounts(folder) { LoadStaticData(); }

    void Play(Skill skill) {
        constexpr int32_t lastChapter = 1000;
        Team team;
        for (const auto& ruvo : *accounts.Create("", "").profile.ruvos) {
            if (team.size() < 3) team.push_back(Make(ruvo->id, ruvo->exp));
        }
        for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
            if (id > lastChapter) continue;
            for (const DungeonLevelData& level : chapter->levels) {
                // Who never wins a level sees no other.
                if (!Win(level, team, skill)) return;
                for (auto& ruvo : team) ruvo = Make(ruvo->PID(), ruvo->Exp() + level.rewardExp);
            }
        }
    }

    void Report(int32_t players) const {
        for (const Skill skill : {Skill::AnyBalls, Skill::Commands}) {
            std::cout << (skill == Skill::AnyBalls ? "Any balls" : "\nCommands")
                      << "\nLevel  Creatures  Enemies  Won at once  In the end  Attempts  Rounds  "
                         "Standing\n";
            for (const auto& [id, both] : records) {
                const auto found = both.find(skill);
                if (found == both.end()) continue;
                const Record& record = found->second;
                const auto share = [](int32_t part, int32_t of) {
                    return static_cast<double>(part) / std::max(of, 1);
                };
                const auto enemies = practice::Enemies(*data.GetDungeonLevelDataByID(id));
                std::cout << std::fixed << std::setprecision(1) << id << std::setw(12)
                          << share(record.level, record.players) << std::setw(5) << enemies.size()
                          << " x " << enemies.front().enermy.lv << std::setw(11)
                          << 100 * share(record.firstWins, record.players) << " %" << std::setw(10)
                          << 100 * share(record.wins, players) << " %" << std::setw(8)
                          << share(record.attempts, record.players) << std::setw(9)
                          << share(record.rounds, record.attempts) << std::setw(9)
                          << share(record.standing, record.wins) << '\n';
            }
        }
    }

private:
    /// False when it took too many attempts.
    bool Win(const DungeonLevelData& level, const Team& team, Skill skill) {
        constexpr int32_t mostAttempts = 6;
        Record& record = records[level.id][skill];
        ++record.players;
        record.level += team.front()->Level();
        for (int32_t i = 0; i < mostAttempts; ++i) {
            const Outcome outcome = Enter(level, team, skill);
            ++record.attempts;
            record.rounds += outcome.rounds;
            if (!outcome.isWon) continue;
            ++record.wins;
            record.firstWins += i == 0;
            record.standing += outcome.standing;
            return true;
        }
        return false;
    }

    Outcome Enter(const DungeonLevelData& level, const Team& team, Skill skill) {
        BattleSetup setup;
        setup.gameMode = Def::GameBattleMode::PVE;
        setup.dungeonId = level.id;
        setup.seed = static_cast<int32_t>(chance() >> 1);
        setup.playerData = LineUp(team);
        for (const MPBattleData& enemy : practice::Enemies(level)) {
            setup.enemyData.push_back(NetBSONParser::ParseBattleData(enemy));
        }
        setup.ai = NetBSONParser::ParseAIStageSetting(practice::ComputerPlayer());
        return Fight(setup, skill, chance).Play();
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
    practice::Accounts accounts;
    /// The same battles in every run, but for the balls.
    std::mt19937 chance;
    std::map<int32_t, std::map<Skill, Record>> records;
};

void Run(int32_t players) {
    const host::Application application;
    Service<host::Random>().Seed(1);
    const auto folder = std::filesystem::temp_directory_path() / ("story-" + practice::RandomId(8));
    Story story(folder);
    for (int32_t i = 0; i < players; ++i) {
        for (const Skill skill : {Skill::AnyBalls, Skill::Commands}) story.Play(skill);
    }
    std::filesystem::remove_all(folder);
    story.Report(players);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    try {
        const std::string_view argument = count > 1 ? arguments[1] : "100";
        int32_t players = 0;
        const auto [end, error] =
            std::from_chars(argument.data(), argument.data() + argument.size(), players);
        if (count > 2 || error != std::errc() || end != argument.data() + argument.size() ||
            players < 1) {
            std::cerr << ruvo::usage;
            return 2;
        }
        ruvo::Run(players);
        return 0;
    } catch (const std::exception& problem) {
        std::cerr << "story: " << problem.what() << '\n';
        return 2;
    }
}
