#include <algorithm>
#include <iomanip>
#include <iostream>
#include <map>
#include <numeric>
#include <random>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "connection/model/answers/NetBSONParser.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "host/Random.h"
#include "practice-server/Account.h"
#include "practice-server/Fighters.h"
#include "tests/StaticData.h"
#include "tools/play/battle/HeadlessPartners.h"

/// Plays the story as newcomers do, with the game's own data and the practice server's enemies.
namespace ruvo {
namespace {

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

/// `talent` is the share of the largest shifts.
std::shared_ptr<Ruvo> Make(int32_t species, int32_t exp, float talent) {
    const RuvoData& row = Service<StaticDataContainer>().GetRuvoData()[species];
    const auto shift = [&](int32_t largest) {
        return static_cast<int32_t>(talent * static_cast<float>(largest));
    };
    RuvoValues values;
    values.attrShift = {shift(row.rankHp), shift(row.rankAd), shift(row.rankPr), shift(row.rankAp),
                        shift(row.rankMr)};
    values.id = species;
    values.exp = exp;
    values.skillIDs = row.skillList;
    values.lifePoint = values.maxLifePoint = 10;
    return std::make_shared<Ruvo>("", std::move(values));
}

struct Outcome {
    bool isWon = false;
    int32_t rounds = 0;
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
        return {battle.Result() == Battle::ResultState::Victory, battle.currentRound};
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

/// Somebody who plays the story.
struct Newcomer {
    Skill skill{};
    Team team;
    int32_t coins = 0, battles = 0;
    float talent = 0;
};

struct Record {
    int32_t players = 0, firstWins = 0, wins = 0, battles = 0, mostBattles = 0, rounds = 0,
            level = 0;
};

class Story {
public:
    explicit Story(const std::filesystem::path& folder) : accounts(folder) {
        LoadStaticData();
        constexpr int32_t lastChapter = 1000;
        for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
            if (id > lastChapter) continue;
            for (const DungeonLevelData& level : chapter->levels) levels.push_back(&level);
        }
    }

    void Play(Skill skill) {
        const practice::Account& account = accounts.Create("", "");
        Newcomer player;
        player.skill = skill;
        player.coins = static_cast<int32_t>(spent * static_cast<float>(account.profile.money));
        for (const auto& ruvo : *account.profile.ruvos) {
            if (player.team.size() < 3) player.team.push_back(Make(ruvo->id, ruvo->exp, 0));
        }
        for (std::size_t i = 0; i < levels.size(); ++i) {
            // Their eggs get better until the end, though never perfect.
            constexpr float best = 0.7f;
            player.talent = best * static_cast<float>(i) / static_cast<float>(levels.size());
            // Who never wins a level sees no other.
            if (!Win(i, player)) return;
        }
        battles[skill].push_back(player.battles);
    }

    /// Whether everybody has reached the end.
    bool Report(int32_t players) const {
        bool isWon = true;
        for (const Skill skill : {Skill::AnyBalls, Skill::Commands}) {
            std::cout << (skill == Skill::AnyBalls ? "Any balls" : "\nCommands")
                      << "\nLevel  Creatures  Enemies  Won at once  Battles  At most  Rounds\n";
            for (const DungeonLevelData* const level : levels) {
                const auto found = records.find({level->id, skill});
                if (found != records.end()) Tell(*level, found->second);
            }
            const auto end = battles.find(skill);
            const auto count = end == battles.end() ? 0 : static_cast<int32_t>(end->second.size());
            isWon = isWon && count == players;
            std::cout << count << " of " << players << " have won the last level";
            if (count > 0) {
                std::cout << ", after "
                          << std::accumulate(end->second.begin(), end->second.end(), 0) / count
                          << " battles";
            }
            std::cout << ".\n";
        }
        return isWon;
    }

private:
    /// What players spend on levels, of all their coins. The rest goes into eggs and potions.
    static constexpr float spent = 0.5f;

    static void Tell(const DungeonLevelData& level, const Record& record) {
        const auto share = [](int32_t part, int32_t of) {
            return static_cast<double>(part) / std::max(of, 1);
        };
        const auto enemies = practice::Enemies(level);
        std::cout << std::fixed << std::setprecision(1) << level.id << std::setw(12)
                  << share(record.level, record.players) << std::setw(5) << enemies.size() << " x "
                  << std::setw(2) << enemies.front().enermy.lv << std::setw(11)
                  << 100 * share(record.firstWins, record.players) << " %" << std::setw(9)
                  << share(record.battles, record.players) << std::setw(9) << record.mostBattles
                  << std::setw(8) << share(record.rounds, record.battles) << '\n';
    }

    /// Who loses raises the team with what is left of the coins, wins more of them in a level
    /// before, and comes back. False when that takes too long.
    bool Win(std::size_t place, Newcomer& player) {
        constexpr int32_t mostBattles = 100;
        const DungeonLevelData& level = *levels[place];
        Record& record = records[{level.id, player.skill}];
        ++record.players;
        record.level += player.team.front()->Level();
        const int32_t before = player.battles;
        const auto fight = [&](const DungeonLevelData& where) {
            const Outcome outcome = Enter(where, player);
            record.rounds += outcome.rounds;
            return outcome.isWon;
        };
        bool isWon = fight(level);
        record.firstWins += isWon;
        std::size_t easier = place > 0 ? place - 1 : 0;
        while (!isWon && player.battles - before < mostBattles) {
            Raise(player);
            // Where that is too hard as well, an easier one.
            if (!fight(*levels[easier]) && easier > 0) --easier;
            isWon = fight(level);
        }
        record.wins += isWon;
        record.battles += player.battles - before;
        record.mostBattles = std::max(record.mostBattles, player.battles - before);
        return isWon;
    }

    /// Buys levels, always for the creature that is furthest behind.
    void Raise(Newcomer& player) const {
        while (true) {
            auto& weakest = *std::ranges::min_element(
                player.team, {}, [](const auto& ruvo) { return ruvo->Level(); });
            const auto cost = Def::FindLevelUpCost(weakest->RuvoData(), weakest->Exp());
            if (!cost || *cost < 1 || *cost > player.coins) return;
            player.coins -= *cost;
            weakest = Make(weakest->PID(), weakest->RuvoData().GetRequiredExp(weakest->Level() + 1),
                           player.talent);
        }
    }

    Outcome Enter(const DungeonLevelData& level, Newcomer& player) {
        BattleSetup setup;
        setup.gameMode = Def::GameBattleMode::PVE;
        setup.dungeonId = level.id;
        setup.seed = static_cast<int32_t>(chance() >> 1);
        setup.playerData = LineUp(player.team);
        for (const MPBattleData& enemy : practice::Enemies(level)) {
            setup.enemyData.push_back(NetBSONParser::ParseBattleData(enemy));
        }
        setup.ai = NetBSONParser::ParseAIStageSetting(practice::ComputerPlayer());
        const Outcome outcome = Fight(setup, player.skill, chance).Play();
        ++player.battles;
        if (outcome.isWon) {
            for (auto& ruvo : player.team) {
                ruvo = Make(ruvo->PID(), ruvo->Exp() + level.rewardExp, player.talent);
            }
            player.coins += static_cast<int32_t>(spent * static_cast<float>(level.rewardCoin));
        }
        return outcome;
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
    practice::Accounts accounts;
    std::vector<const DungeonLevelData*> levels;
    /// The same battles in every run, but for the balls.
    std::mt19937 chance;
    std::map<std::pair<int32_t, Skill>, Record> records;
    /// How many battles it took those who won the last level.
    std::map<Skill, std::vector<int32_t>> battles;
};

bool Run(int32_t players) {
    const host::Application application;
    Service<host::Random>().Seed(1);
    const auto folder = std::filesystem::temp_directory_path() / ("story-" + practice::RandomId(8));
    Story story(folder);
    for (int32_t i = 0; i < players; ++i) {
        for (const Skill skill : {Skill::AnyBalls, Skill::Commands}) story.Play(skill);
    }
    std::filesystem::remove_all(folder);
    return story.Report(players);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int32_t players = 20;
    ruvo::CommandLine line(
        "story",
        "Lets newcomers play the story's levels in their order. Some tap any balls, others the\n"
        "commands that their creatures know. Who loses raises the team with coins and experience,\n"
        "and comes back. Tells how often each level was won at once, and how many battles it "
        "took.\n"
        "Run it in the project's folder.");
    line.add_option("PLAYERS", players, "how many newcomers (20)")->check(CLI::PositiveNumber);
    line.footer("It answers 0 when everybody has won the last level, 1 when not, 2 for bad input.");
    line.failure = 2;
    return line.Run(count, arguments, [&] { return ruvo::Run(players) ? 0 : 1; });
}
