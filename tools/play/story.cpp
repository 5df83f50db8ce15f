#include <algorithm>
#include <filesystem>
#include <iomanip>
#include <iostream>
#include <ranges>
#include <span>

#include "base/CommandLine.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "host/Application.h"
#include "host/Random.h"
#include "practice-server/Account.h"
#include "practice-server/Fighters.h"
#include "tests/StaticData.h"
#include "tools/play/StoryBattle.h"

/// Measures the difficulty of the levels, and simulates beginners who play through the story.
namespace ruvo {
namespace {

/// Creates a creature. `talent` is the fraction of the maximum attribute bonuses.
std::shared_ptr<Ruvo> MakeCreature(int32_t species, int32_t exp, float talent) {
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

/// Creates a creature with typical bonuses.
std::shared_ptr<Ruvo> MakeCreature(int32_t species, int32_t level) {
    const RuvoData& row = Service<StaticDataContainer>().GetRuvoData()[species];
    return MakeCreature(species, row.GetRequiredExp(level), 0.35f);
}

struct Newcomer {
    const PlayStyle& style;
    RuvoList team;
    int32_t coins = 0;
    /// True if the player buys levels immediately, instead of only after a defeat.
    bool isEager = false;
    float talent = 0;
    int32_t battles = 0, deaths = 0;
};

/// A level's results for all players with the same play style.
struct LevelResults {
    int32_t players = 0, ownLevel = 0, firstWins = 0, lostThrice = 0, battles = 0, rounds = 0;
};

int32_t Percent(int32_t part, int32_t of) {
    return (200 * part + of) / std::max(2 * of, 1);
}

class Story {
public:
    Story(const std::filesystem::path& folder, int32_t players) : players(players) {
        LoadStaticData();
        beginner = practice::Accounts(folder).Create("", "").profile;
        for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
            for (const DungeonLevelData& level : chapter->levels) {
                (Def::IsEventChapter(id) ? events : levels).push_back(&level);
            }
        }
    }

    /// Prints the difficulty of each level. Returns whether careful players win most often.
    bool Compare() {
        std::cout << "Difficulty: how often each kind of player wins at the enemies' level (in %), "
                     "and the level at\nwhich careful players win three of four battles\n"
                  << "ID     Enemies";
        PrintPlayStyles();
        std::cout << "  Needed\n";
        std::array<int32_t, playStyles.size()> sums{};
        for (const auto* const list : {&events, &levels}) {
            for (const DungeonLevelData* const level : *list) {
                const int32_t enemies = practice::Enemies(*level).front().enermy.lv;
                std::cout << level->id << std::setw(11) << enemies;
                for (std::size_t i = 0; i < playStyles.size(); ++i) {
                    const int32_t wins = CountWins(*level, MakeTeam(enemies), playStyles[i]);
                    if (list == &levels) sums[i] += wins;
                    std::cout << std::setw(11) << Percent(wins, players);
                }
                const int32_t needed = FindNeeded(60, players, [&](int32_t own) {
                    return CountWins(*level, MakeTeam(own), careful);
                });
                std::cout << std::setw(8) << needed << '\n';
            }
        }
        std::cout << "The story     ";
        for (const int32_t sum : sums) {
            std::cout << std::setw(11)
                      << Percent(sum, players * static_cast<int32_t>(levels.size()));
        }
        std::cout << "\n\n";
        return std::ranges::max(sums) == sums[static_cast<std::size_t>(TapStrategy::Careful)];
    }

    /// Prints the recommended power for each level.
    void PrintPower() {
        std::cout << "\nPower: what careful players need to win three of four battles, and what "
                     "the game recommends\n"
                  << "ID     Needed  Recommended\n";
        constexpr int32_t step = 10, highest = 4000;
        for (const auto* const list : {&events, &levels}) {
            for (const DungeonLevelData* const level : *list) {
                const int32_t needed = FindNeeded(highest / step, players, [&](int32_t steps) {
                    const int32_t power = steps * step;
                    int32_t wins = 0;
                    for (int32_t i = 0; i < players; ++i) {
                        const RuvoList team = Grow(PickTeam(), power);
                        wins += PlayStoryBattle(*level, team, careful, chance).isWon;
                    }
                    return (wins + CountWins(*level, Grow(MakeTeam(1), power), careful)) / 2;
                });
                std::cout << level->id << std::setw(10) << needed * step << std::setw(13)
                          << level->recommendPower << '\n';
            }
        }
    }

    /// Simulates beginners who play all levels in order. Returns whether all of them reach the end.
    bool Play() {
        std::vector<std::array<LevelResults, playStyles.size()>> records(levels.size());
        std::vector<Newcomer> finished;
        for (std::size_t habit = 0; habit < playStyles.size(); ++habit) {
            for (int32_t i = 0; i < players; ++i) {
                Newcomer player = Begin(playStyles[habit], i % 2 == 1);
                std::size_t index = 0;
                while (index < levels.size() && Win(index, player, records[index][habit])) ++index;
                if (index == levels.size()) finished.push_back(std::move(player));
            }
        }
        Print(records);
        for (const PlayStyle& style : playStyles) Print(style, finished);
        PrintHatched(records);
        return std::ssize(finished) == players * std::ssize(playStyles);
    }

private:
    /// The fraction of coins that players spend on raising levels. The rest is for eggs and
    /// potions.
    static constexpr float spent = 0.5f;
    static constexpr const PlayStyle& careful =
        playStyles[static_cast<std::size_t>(TapStrategy::Careful)];

    static void PrintPlayStyles() {
        for (const PlayStyle& style : playStyles) std::cout << std::setw(11) << style.name;
    }

    void Print(const std::vector<std::array<LevelResults, playStyles.size()>>& records) const {
        std::cout
            << "Progress: how often each kind of new player wins at the first try (in %). "
               "For careful players,\nalso their level, the battles, the rounds in each, and how "
               "many lose three times in a row (in %)\n"
            << "ID          ";
        PrintPlayStyles();
        std::cout << "     Own  Battles  Rounds  Lost\n";
        for (std::size_t i = 0; i < levels.size(); ++i) {
            std::cout << levels[i]->id << "         ";
            for (const LevelResults& each : records[i]) {
                std::cout << std::setw(11) << Percent(each.firstWins, each.players);
            }
            const LevelResults& record = records[i][static_cast<std::size_t>(TapStrategy::Careful)];
            const auto mean = [](int32_t sum, int32_t count) {
                return static_cast<double>(sum) / std::max(count, 1);
            };
            std::cout << std::fixed << std::setprecision(1) << std::setw(8)
                      << mean(record.ownLevel, record.players) << std::setw(9)
                      << mean(record.battles, record.players) << std::setw(8)
                      << mean(record.rounds, record.battles) << std::setw(6)
                      << Percent(record.lostThrice, record.players) << '\n';
        }
    }

    void Print(const PlayStyle& style, const std::vector<Newcomer>& finished) const {
        int32_t count = 0, battles = 0, deaths = 0;
        for (const Newcomer& player : finished) {
            if (&player.style != &style) continue;
            ++count;
            battles += player.battles;
            deaths += player.deaths;
        }
        std::cout << style.name << ": " << count << " of " << players
                  << " players complete the story";
        if (count > 0) {
            std::cout << ", after " << battles / count << " battles and with a loss of "
                      << deaths / count << " life points";
        }
        std::cout << ".\n";
    }

    /// Prints how many victories a newly hatched creature needs until it can fight beside two
    /// members of the team. Assumes the species with the slowest growth, and that all coins are
    /// spent on its levels.
    void PrintHatched(const std::vector<std::array<LevelResults, playStyles.size()>>& records) {
        const RuvoData& slowest = *std::ranges::max_element(
            data.GetRuvoData(), {}, [](const RuvoData& row) { return row.GetRequiredExp(40); });
        const int32_t boosts = CountDailyBoosts();
        std::cout << "\nNew creatures: the level that a newly hatched creature needs in each "
                     "chapter, and the number of\nvictories until it has this level\n"
                  << "Chapter    Team  Needed  Victories\n";
        for (std::size_t first = 0, end = 0; first < levels.size(); first = end) {
            while (end < levels.size() && levels[end]->chapter == levels[first]->chapter) ++end;
            const auto chapter = std::span(levels).subspan(first, end - first);
            const DungeonLevelData& richest =
                **std::ranges::max_element(chapter, {}, &DungeonLevelData::rewardCoin);
            const LevelResults& last =
                records[end - 1][static_cast<std::size_t>(TapStrategy::Careful)];
            // Nobody has reached this chapter.
            if (last.players == 0) return;
            const int32_t own = last.ownLevel / last.players;
            const auto battles = players * static_cast<int32_t>(chapter.size());
            const int32_t needed = FindNeeded(own, battles, [&](int32_t level) {
                int32_t wins = 0;
                for (std::size_t i = 0; i < chapter.size(); ++i) {
                    RuvoList team = MakeTeam(own);
                    auto& young = team[i % team.size()];
                    young = MakeCreature(young->PID(), level);
                    wins += CountWins(*chapter[i], team, careful);
                }
                return wins;
            });
            Newcomer parent{careful, {MakeCreature(slowest.id, 1)}};
            int32_t victories = 0;
            for (; parent.team.front()->Level() < needed; ++victories) {
                const int32_t times = victories < boosts ? 2 : 1;
                Earn(times * richest.rewardCoin, parent);
                Raise(parent);
            }
            std::cout << richest.chapter << std::setw(14) << own << std::setw(8) << needed
                      << std::setw(11) << victories << '\n';
        }
    }

    /// Returns the number of battles per day in which quest rewards double the coins.
    int32_t CountDailyBoosts() const {
        int32_t count = 0;
        for (const QuestData& quest : data.Quests()) {
            if (quest.catagroy != 0 || quest.rewardId.empty()) continue;
            const ItemData& reward = data.Rewards()[quest.rewardId.front()].items;
            if (reward.category == Def::ItemCategory::DoubleExpMoney) count += reward.amount;
        }
        return count;
    }

    Newcomer Begin(const PlayStyle& style, bool isEager) const {
        Newcomer player{style, {}, 0, isEager};
        Earn(beginner.money, player);
        for (const auto& ruvo : *beginner.ruvos) {
            if (player.team.size() < 3) player.team.push_back(MakeCreature(ruvo->id, ruvo->exp, 0));
        }
        return player;
    }

    /// Repeats a level until the player wins. After each defeat, the player buys levels and earns
    /// more coins in an easier level. Returns false if that takes too long.
    bool Win(std::size_t index, Newcomer& player, LevelResults& record) {
        constexpr int32_t maxTries = 100;
        // The eggs that players hatch get better until the end, but are never perfect.
        constexpr float best = 0.7f;
        player.talent = best * static_cast<float>(index) / static_cast<float>(levels.size());
        if (player.isEager) Raise(player);
        ++record.players;
        record.ownLevel += player.team.front()->Level();
        const int32_t before = player.battles;
        const auto fight = [&](const DungeonLevelData& level) {
            const StoryOutcome outcome = Enter(level, player);
            record.rounds += outcome.rounds;
            return outcome.isWon;
        };
        std::size_t easier = index > 0 ? index - 1 : 0;
        int32_t defeats = 0;
        while (defeats < maxTries && !fight(*levels[index])) {
            ++defeats;
            Raise(player);
            // If that level is too difficult as well, tries an even easier one next.
            if (!fight(*levels[easier]) && easier > 0) --easier;
        }
        if (defeats < maxTries) TakeFirstCoins(*levels[index], player);
        record.firstWins += defeats == 0;
        record.lostThrice += defeats >= 3;
        record.battles += player.battles - before;
        return defeats < maxTries;
    }

    void TakeFirstCoins(const DungeonLevelData& level, Newcomer& player) const {
        for (const int32_t id : level.firstReward) {
            const ItemData& item = data.Rewards()[id].items;
            if (item.category == Def::ItemCategory::Coins) Earn(item.amount, player);
        }
    }

    static void Earn(int32_t coins, Newcomer& player) {
        player.coins += static_cast<int32_t>(spent * static_cast<float>(coins));
    }

    /// Spends the player's coins on levels, always for the creature with the lowest level.
    void Raise(Newcomer& player) const {
        while (true) {
            auto& weakest = *std::ranges::min_element(
                player.team, {}, [](const auto& ruvo) { return ruvo->Level(); });
            const auto cost = Def::FindLevelUpCost(weakest->RuvoData(), weakest->Exp());
            if (!cost || *cost < 1 || *cost > player.coins) return;
            player.coins -= *cost;
            weakest = MakeCreature(weakest->PID(),
                                   weakest->RuvoData().GetRequiredExp(weakest->Level() + 1),
                                   player.talent);
        }
    }

    StoryOutcome Enter(const DungeonLevelData& level, Newcomer& player) {
        const StoryOutcome outcome = PlayStoryBattle(level, player.team, player.style, chance);
        ++player.battles;
        player.deaths += outcome.deaths;
        if (outcome.isWon) {
            for (auto& ruvo : player.team) {
                ruvo = MakeCreature(ruvo->PID(), ruvo->Exp() + level.rewardExp, player.talent);
            }
            Earn(level.rewardCoin, player);
        }
        return outcome;
    }

    /// Returns the first team of a new account, with all members at `level`.
    RuvoList MakeTeam(int32_t level) const {
        RuvoList team = Begin(playStyles.front(), false).team;
        for (auto& ruvo : team) ruvo = MakeCreature(ruvo->PID(), level);
        return team;
    }

    /// Returns three random species at the first level.
    RuvoList PickTeam() {
        const std::vector<int32_t> species = Def::GetSpeciesIds();
        RuvoList team(3);
        for (auto& ruvo : team) ruvo = MakeCreature(species[chance() % species.size()], 1);
        return team;
    }

    /// Raises the members evenly until the team reaches `power`.
    static RuvoList Grow(RuvoList team, int32_t power) {
        for (int32_t level = 2; level <= 60; ++level) {
            for (auto& ruvo : team) {
                if (Def::GetBattleValue(team) < power) ruvo = MakeCreature(ruvo->PID(), level);
            }
        }
        return team;
    }

    int32_t CountWins(const DungeonLevelData& level, const RuvoList& team, const PlayStyle& style) {
        int32_t wins = 0;
        for (int32_t i = 0; i < players; ++i) {
            wins += PlayStoryBattle(level, team, style, chance).isWon;
        }
        return wins;
    }

    /// Returns the lowest level or power with which the team wins three of four battles. Returns
    /// `highest` + 1 if none suffices.
    template <class Wins>
    static int32_t FindNeeded(int32_t highest, int32_t battles, const Wins& countWins) {
        const auto candidates = std::views::iota(1, highest + 1);
        const auto isTooLow = [&](int32_t own) { return 4 * countWins(own) < 3 * battles; };
        return 1 + static_cast<int32_t>(std::ranges::partition_point(candidates, isTooLow) -
                                        candidates.begin());
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
    /// The data of a new account.
    MPProfile beginner;
    const int32_t players;
    std::vector<const DungeonLevelData*> events, levels;
    /// Uses the default seed, so that all runs simulate the same battles.
    std::mt19937 chance;
};

bool Run(int32_t players) {
    const host::Application application;
    Service<host::Random>().Seed(1);
    const auto folder = std::filesystem::temp_directory_path() / ("story-" + practice::RandomId(8));
    Story story(folder, players);
    const bool isSkillWorthIt = story.Compare();
    const bool isNobodyStuck = story.Play();
    story.PrintPower();
    std::filesystem::remove_all(folder);
    return isSkillWorthIt && isNobodyStuck;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int32_t players = 20;
    ruvo::CommandLine line("story",
                           "Shows how difficult the dungeons are. Simulates good and weak players "
                           "in each dungeon, and\nbeginners who play the whole story and raise "
                           "their team after each defeat. Run it from the\nproject's root.");
    line.add_option("PLAYERS", players, "Number of players of each kind (default: 20)")
        ->check(ruvo::CommandLine::Count());
    line.footer(
        "Exit status: 0 if careful players win most often and all players complete the story, 1 if "
        "not,\n2 for other errors.");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] { return ruvo::Run(players) ? 0 : 1; });
}
