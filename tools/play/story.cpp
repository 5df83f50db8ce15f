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

/// Creates a creature. Its attribute bonuses are the given fraction of the maximum.
std::shared_ptr<Ruvo> MakeCreature(int32_t speciesId, int32_t exp, float talent) {
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[speciesId];
    const auto shift = [&](int32_t maxShift) {
        return static_cast<int32_t>(talent * static_cast<float>(maxShift));
    };
    RuvoValues values;
    values.attributeShifts = {shift(speciesData.rankHp), shift(speciesData.rankAd),
                              shift(speciesData.rankPr), shift(speciesData.rankAp),
                              shift(speciesData.rankMr)};
    values.id = speciesId;
    values.exp = exp;
    values.skillIds = speciesData.skillList;
    values.lifePoint = values.maxLifePoint = 10;
    return std::make_shared<Ruvo>("", std::move(values));
}

/// Creates a creature with typical bonuses.
std::shared_ptr<Ruvo> MakeCreature(int32_t speciesId, int32_t level) {
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[speciesId];
    return MakeCreature(speciesId, speciesData.GetRequiredExp(level), 0.35f);
}

struct Beginner {
    const PlayStyle& style;
    RuvoList team;
    int32_t coins = 0;
    /// True if the player buys levels immediately, instead of only after a defeat.
    bool isEager = false;
    float talent = 0;
    int32_t battles = 0, deaths = 0;
};

/// The results of a level for all players with the same play style.
struct LevelResults {
    int32_t players = 0, levelSum = 0, firstWins = 0, tripleDefeats = 0, battles = 0, rounds = 0;
};

int32_t GetPercentage(int32_t count, int32_t total) {
    return (200 * count + total) / std::max(2 * total, 1);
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
                    std::cout << std::setw(11) << GetPercentage(wins, players);
                }
                const int32_t requiredLevel = FindRequired(60, players, [&](int32_t teamLevel) {
                    return CountWins(*level, MakeTeam(teamLevel), careful);
                });
                std::cout << std::setw(8) << requiredLevel << '\n';
            }
        }
        std::cout << "The story     ";
        for (const int32_t total : sums) {
            std::cout << std::setw(11)
                      << GetPercentage(total, players * static_cast<int32_t>(levels.size()));
        }
        std::cout << "\n\n";
        return std::ranges::max(sums) == sums[static_cast<std::size_t>(TapStrategy::BestCommands)];
    }

    /// Prints the recommended power for each level.
    void PrintPower() {
        std::cout << "\nPower: what careful players need to win three of four battles, and what "
                     "the game recommends\n"
                  << "ID     Needed  Recommended\n";
        constexpr int32_t step = 10, maxValue = 4000;
        for (const auto* const list : {&events, &levels}) {
            for (const DungeonLevelData* const level : *list) {
                const int32_t requiredSteps =
                    FindRequired(maxValue / step, players, [&](int32_t steps) {
                        const int32_t power = steps * step;
                        int32_t wins = 0;
                        for (int32_t i = 0; i < players; ++i) {
                            const RuvoList team = RaiseToPower(PickTeam(), power);
                            wins += PlayStoryBattle(*level, team, careful, randomEngine).isWon;
                        }
                        return (wins +
                                CountWins(*level, RaiseToPower(MakeTeam(1), power), careful)) /
                               2;
                    });
                std::cout << level->id << std::setw(10) << requiredSteps * step << std::setw(13)
                          << level->recommendPower << '\n';
            }
        }
    }

    /// Simulates beginners who play all levels in order. Returns whether all of them reach the end.
    bool Play() {
        std::vector<std::array<LevelResults, playStyles.size()>> records(levels.size());
        std::vector<Beginner> finishedPlayers;
        for (std::size_t styleIndex = 0; styleIndex < playStyles.size(); ++styleIndex) {
            for (int32_t i = 0; i < players; ++i) {
                Beginner player = CreateBeginner(playStyles[styleIndex], i % 2 == 1);
                std::size_t index = 0;
                while (index < levels.size() &&
                       PlayUntilWon(index, player, records[index][styleIndex]))
                    ++index;
                if (index == levels.size()) finishedPlayers.push_back(std::move(player));
            }
        }
        Print(records);
        for (const PlayStyle& style : playStyles) Print(style, finishedPlayers);
        PrintHatched(records);
        return std::ssize(finishedPlayers) == players * std::ssize(playStyles);
    }

private:
    /// The fraction of coins that players spend on level-ups. The rest is for eggs and potions.
    static constexpr float levelUpFraction = 0.5f;
    static constexpr const PlayStyle& careful =
        playStyles[static_cast<std::size_t>(TapStrategy::BestCommands)];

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
            for (const LevelResults& results : records[i]) {
                std::cout << std::setw(11) << GetPercentage(results.firstWins, results.players);
            }
            const LevelResults& record =
                records[i][static_cast<std::size_t>(TapStrategy::BestCommands)];
            const auto mean = [](int32_t total, int32_t count) {
                return static_cast<double>(total) / std::max(count, 1);
            };
            std::cout << std::fixed << std::setprecision(1) << std::setw(8)
                      << mean(record.levelSum, record.players) << std::setw(9)
                      << mean(record.battles, record.players) << std::setw(8)
                      << mean(record.rounds, record.battles) << std::setw(6)
                      << GetPercentage(record.tripleDefeats, record.players) << '\n';
        }
    }

    void Print(const PlayStyle& style, const std::vector<Beginner>& finishedPlayers) const {
        int32_t count = 0, battles = 0, deaths = 0;
        for (const Beginner& player : finishedPlayers) {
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
    /// members of the team. Assumes the species with the slowest growth, and that all coins for
    /// level-ups are spent on it.
    void PrintHatched(const std::vector<std::array<LevelResults, playStyles.size()>>& records) {
        const RuvoData& slowestSpecies = *std::ranges::max_element(
            data.GetRuvoData(), {},
            [](const RuvoData& speciesData) { return speciesData.GetRequiredExp(40); });
        const int32_t boosts = CountDailyBoosts();
        std::cout << "\nNew creatures: the level that a newly hatched creature needs in each "
                     "chapter, and the number of\nvictories until it has this level\n"
                  << "Chapter    Team  Needed  Victories\n";
        for (std::size_t first = 0, end = 0; first < levels.size(); first = end) {
            while (end < levels.size() && levels[end]->chapter == levels[first]->chapter) ++end;
            const auto chapter = std::span(levels).subspan(first, end - first);
            const DungeonLevelData& mostProfitable =
                **std::ranges::max_element(chapter, {}, &DungeonLevelData::rewardCoin);
            const LevelResults& last =
                records[end - 1][static_cast<std::size_t>(TapStrategy::BestCommands)];
            // No careful player has reached the end of this chapter.
            if (last.players == 0) return;
            const int32_t teamLevel = last.levelSum / last.players;
            const auto battles = players * static_cast<int32_t>(chapter.size());
            const int32_t requiredLevel = FindRequired(teamLevel, battles, [&](int32_t level) {
                int32_t wins = 0;
                for (std::size_t i = 0; i < chapter.size(); ++i) {
                    RuvoList team = MakeTeam(teamLevel);
                    auto& newRuvo = team[i % team.size()];
                    newRuvo = MakeCreature(newRuvo->SpeciesId(), level);
                    wins += CountWins(*chapter[i], team, careful);
                }
                return wins;
            });
            Beginner parent{careful, {MakeCreature(slowestSpecies.id, 1)}};
            int32_t victories = 0;
            for (; parent.team.front()->Level() < requiredLevel; ++victories) {
                const int32_t times = victories < boosts ? 2 : 1;
                AddCoins(times * mostProfitable.rewardCoin, parent);
                BuyLevels(parent);
            }
            std::cout << mostProfitable.chapter << std::setw(14) << teamLevel << std::setw(8)
                      << requiredLevel << std::setw(11) << victories << '\n';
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

    Beginner CreateBeginner(const PlayStyle& style, bool isEager) const {
        Beginner player{style, {}, 0, isEager};
        AddCoins(beginner.money, player);
        for (const auto& ruvo : *beginner.ruvos) {
            if (player.team.size() < 3) player.team.push_back(MakeCreature(ruvo->id, ruvo->exp, 0));
        }
        return player;
    }

    /// Repeats a level until the player wins. After each defeat, the player buys levels and earns
    /// more coins in an easier level. Returns false if that takes too long.
    bool PlayUntilWon(std::size_t index, Beginner& player, LevelResults& record) {
        constexpr int32_t maxTries = 100;
        // Players hatch better eggs as they progress, but never perfect ones.
        constexpr float best = 0.7f;
        player.talent = best * static_cast<float>(index) / static_cast<float>(levels.size());
        if (player.isEager) BuyLevels(player);
        ++record.players;
        record.levelSum += player.team.front()->Level();
        const int32_t previousBattles = player.battles;
        const auto fight = [&](const DungeonLevelData& level) {
            const StoryOutcome outcome = PlayLevel(level, player);
            record.rounds += outcome.rounds;
            return outcome.isWon;
        };
        std::size_t easierIndex = index > 0 ? index - 1 : 0;
        int32_t defeats = 0;
        while (defeats < maxTries && !fight(*levels[index])) {
            ++defeats;
            BuyLevels(player);
            // If that level is too difficult as well, tries an even easier one next.
            if (!fight(*levels[easierIndex]) && easierIndex > 0) --easierIndex;
        }
        if (defeats < maxTries) AddFirstRewardCoins(*levels[index], player);
        record.firstWins += defeats == 0;
        record.tripleDefeats += defeats >= 3;
        record.battles += player.battles - previousBattles;
        return defeats < maxTries;
    }

    void AddFirstRewardCoins(const DungeonLevelData& level, Beginner& player) const {
        for (const int32_t id : level.firstReward) {
            const ItemData& item = data.Rewards()[id].items;
            if (item.category == Def::ItemCategory::Coins) AddCoins(item.amount, player);
        }
    }

    static void AddCoins(int32_t coins, Beginner& player) {
        player.coins += static_cast<int32_t>(levelUpFraction * static_cast<float>(coins));
    }

    /// Spends the player's coins on levels, always for the creature with the lowest level.
    void BuyLevels(Beginner& player) const {
        while (true) {
            auto& weakest = *std::ranges::min_element(
                player.team, {}, [](const auto& ruvo) { return ruvo->Level(); });
            const auto cost = Def::FindLevelUpCost(weakest->RuvoData(), weakest->Exp());
            if (!cost || *cost < 1 || *cost > player.coins) return;
            player.coins -= *cost;
            weakest = MakeCreature(weakest->SpeciesId(),
                                   weakest->RuvoData().GetRequiredExp(weakest->Level() + 1),
                                   player.talent);
        }
    }

    StoryOutcome PlayLevel(const DungeonLevelData& level, Beginner& player) {
        const StoryOutcome outcome =
            PlayStoryBattle(level, player.team, player.style, randomEngine);
        ++player.battles;
        player.deaths += outcome.deaths;
        if (outcome.isWon) {
            for (auto& ruvo : player.team) {
                ruvo =
                    MakeCreature(ruvo->SpeciesId(), ruvo->Exp() + level.rewardExp, player.talent);
            }
            AddCoins(level.rewardCoin, player);
        }
        return outcome;
    }

    /// Returns the first team of a new account, with all members at `level`.
    RuvoList MakeTeam(int32_t level) const {
        RuvoList team = CreateBeginner(playStyles.front(), false).team;
        for (auto& ruvo : team) ruvo = MakeCreature(ruvo->SpeciesId(), level);
        return team;
    }

    /// Returns three random species at the first level.
    RuvoList PickTeam() {
        const std::vector<int32_t> speciesIds = Def::GetSpeciesIds();
        RuvoList team(3);
        for (auto& ruvo : team)
            ruvo = MakeCreature(speciesIds[randomEngine() % speciesIds.size()], 1);
        return team;
    }

    /// Raises the members evenly until the team reaches `power`.
    static RuvoList RaiseToPower(RuvoList team, int32_t power) {
        for (int32_t level = 2; level <= 60; ++level) {
            for (auto& ruvo : team) {
                if (Def::GetBattleValue(team) < power)
                    ruvo = MakeCreature(ruvo->SpeciesId(), level);
            }
        }
        return team;
    }

    int32_t CountWins(const DungeonLevelData& level, const RuvoList& team, const PlayStyle& style) {
        int32_t wins = 0;
        for (int32_t i = 0; i < players; ++i) {
            wins += PlayStoryBattle(level, team, style, randomEngine).isWon;
        }
        return wins;
    }

    /// Returns the lowest level or power with which the team wins three of four battles. Returns
    /// `maxValue` + 1 if none suffices.
    template <class Wins>
    static int32_t FindRequired(int32_t maxValue, int32_t battles, const Wins& countWins) {
        const auto candidates = std::views::iota(1, maxValue + 1);
        const auto isTooLow = [&](int32_t value) { return 4 * countWins(value) < 3 * battles; };
        return 1 + static_cast<int32_t>(std::ranges::partition_point(candidates, isTooLow) -
                                        candidates.begin());
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
    /// The data of a new account.
    MPProfile beginner;
    const int32_t players;
    std::vector<const DungeonLevelData*> events, levels;
    /// Uses the default seed, so that all runs simulate the same battles.
    std::mt19937 randomEngine;
};

bool Run(int32_t players) {
    const host::Application application;
    Service<host::Random>().Seed(1);
    const auto folder =
        std::filesystem::temp_directory_path() / ("story-" + practice::GenerateSecureId(8));
    Story story(folder, players);
    const bool isSkillRewarded = story.Compare();
    const bool canAllFinish = story.Play();
    story.PrintPower();
    std::filesystem::remove_all(folder);
    return isSkillRewarded && canAllFinish;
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
