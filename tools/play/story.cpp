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

/// Shows how hard the levels are, and how newcomers get through the story.
namespace ruvo {
namespace {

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

/// With the talents that most have.
std::shared_ptr<Ruvo> Make(int32_t species, int32_t level) {
    const RuvoData& row = Service<StaticDataContainer>().GetRuvoData()[species];
    return Make(species, row.GetRequiredExp(level), 0.35f);
}

struct Newcomer {
    const Habit& habit;
    RuvoList team;
    int32_t coins = 0;
    /// Buys levels at once, and not only after a defeat.
    bool isEager = false;
    float talent = 0;
    int32_t battles = 0, fallen = 0;
};

/// How those who play alike fare in a level.
struct Record {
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

    /// How hard each level is by itself. Whether who plays with care wins most.
    bool Compare() {
        std::cout << "Victories in % at the enemies' level, and the level that wins three of four\n"
                  << "Level  Enemies";
        TellHabits();
        std::cout << "  Needed\n";
        std::array<int32_t, habits.size()> sums{};
        for (const auto* const list : {&events, &levels}) {
            for (const DungeonLevelData* const level : *list) {
                const int32_t enemies = practice::Enemies(*level).front().enermy.lv;
                std::cout << level->id << std::setw(11) << enemies;
                for (std::size_t i = 0; i < habits.size(); ++i) {
                    const int32_t wins = CountWins(*level, MakeTeam(enemies), habits[i]);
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
        return std::ranges::max(sums) == sums[static_cast<std::size_t>(Hand::Careful)];
    }

    /// What to recommend for each level.
    void TellPower() {
        std::cout << "\nThe power with which the first team and any others, played with care, win "
                     "three\nof four battles on average, and what is recommended\n"
                  << "Level  Needed  Recommended\n";
        constexpr int32_t step = 10, highest = 4000;
        for (const auto* const list : {&events, &levels}) {
            for (const DungeonLevelData* const level : *list) {
                const int32_t needed = FindNeeded(highest / step, players, [&](int32_t steps) {
                    const int32_t power = steps * step;
                    int32_t wins = 0;
                    for (int32_t i = 0; i < players; ++i) {
                        const RuvoList team = Grow(DrawTeam(), power);
                        wins += PlayStoryBattle(*level, team, careful, chance).isWon;
                    }
                    return (wins + CountWins(*level, Grow(MakeTeam(1), power), careful)) / 2;
                });
                std::cout << level->id << std::setw(10) << needed * step << std::setw(13)
                          << level->recommendPower << '\n';
            }
        }
    }

    /// Newcomers play all levels in their order. Whether everybody reaches the end.
    bool Play() {
        std::vector<std::array<Record, habits.size()>> records(levels.size());
        std::vector<Newcomer> finished;
        for (std::size_t habit = 0; habit < habits.size(); ++habit) {
            for (int32_t i = 0; i < players; ++i) {
                Newcomer player = Begin(habits[habit], i % 2 == 1);
                std::size_t place = 0;
                while (place < levels.size() && Win(place, player, records[place][habit])) ++place;
                if (place == levels.size()) finished.push_back(std::move(player));
            }
        }
        Tell(records);
        for (const Habit& habit : habits) Tell(habit, finished);
        TellHatched(records);
        return std::ssize(finished) == players * std::ssize(habits);
    }

private:
    /// What players spend on levels, of all their coins. The rest goes into eggs and potions.
    static constexpr float spent = 0.5f;
    static constexpr const Habit& careful = habits[static_cast<std::size_t>(Hand::Careful)];

    static void TellHabits() {
        for (const Habit& habit : habits) std::cout << std::setw(11) << habit.name;
    }

    void Tell(const std::vector<std::array<Record, habits.size()>>& records) const {
        std::cout << "Victories in % at the first try, and of those who play with care: their "
                     "level,\nthe battles it takes, and in % who loses three times in a row\n"
                  << "Level       ";
        TellHabits();
        std::cout << "     Own  Battles  Rounds  Lost\n";
        for (std::size_t i = 0; i < levels.size(); ++i) {
            std::cout << levels[i]->id << "         ";
            for (const Record& each : records[i]) {
                std::cout << std::setw(11) << Percent(each.firstWins, each.players);
            }
            const Record& record = records[i][static_cast<std::size_t>(Hand::Careful)];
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

    void Tell(const Habit& habit, const std::vector<Newcomer>& finished) const {
        int32_t count = 0, battles = 0, fallen = 0;
        for (const Newcomer& player : finished) {
            if (&player.habit != &habit) continue;
            ++count;
            battles += player.battles;
            fallen += player.fallen;
        }
        std::cout << habit.name << ": " << count << " of " << players << " win the last level";
        if (count > 0) {
            std::cout << ", after " << battles / count << " battles and with " << fallen / count
                      << " life points lost";
        }
        std::cout << ".\n";
    }

    /// How soon a creature that has just hatched can fight beside two of the team. Its species
    /// grows slowly, and it gets all that is spent on levels.
    void TellHatched(const std::vector<std::array<Record, habits.size()>>& records) {
        const RuvoData& slowest = *std::ranges::max_element(
            data.GetRuvoData(), {}, [](const RuvoData& row) { return row.GetRequiredExp(40); });
        const int32_t boosts = CountDailyBoosts();
        std::cout << "\nWhat hatches in a chapter: the level with which it can fight there, and "
                     "the victories\nthat raise it\n"
                  << "Chapter    Team  Needed  Victories\n";
        for (std::size_t first = 0, end = 0; first < levels.size(); first = end) {
            while (end < levels.size() && levels[end]->chapter == levels[first]->chapter) ++end;
            const auto chapter = std::span(levels).subspan(first, end - first);
            const DungeonLevelData& richest =
                **std::ranges::max_element(chapter, {}, &DungeonLevelData::rewardCoin);
            const Record& last = records[end - 1][static_cast<std::size_t>(Hand::Careful)];
            // Nobody has come so far.
            if (last.players == 0) return;
            const int32_t own = last.ownLevel / last.players;
            const auto battles = players * static_cast<int32_t>(chapter.size());
            const int32_t needed = FindNeeded(own, battles, [&](int32_t level) {
                int32_t wins = 0;
                for (std::size_t i = 0; i < chapter.size(); ++i) {
                    RuvoList team = MakeTeam(own);
                    auto& young = team[i % team.size()];
                    young = Make(young->PID(), level);
                    wins += CountWins(*chapter[i], team, careful);
                }
                return wins;
            });
            Newcomer parent{careful, {Make(slowest.id, 1)}};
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

    /// The battles of a day whose coins are doubled by what its missions bring.
    int32_t CountDailyBoosts() const {
        int32_t count = 0;
        for (const QuestData& quest : data.Quests()) {
            if (quest.catagroy != 0 || quest.rewardId.empty()) continue;
            const ItemData& reward = data.Rewards()[quest.rewardId.front()].items;
            if (reward.category == Def::ItemCategory::DoubleExpMoney) count += reward.amount;
        }
        return count;
    }

    Newcomer Begin(const Habit& habit, bool isEager) const {
        Newcomer player{habit, {}, 0, isEager};
        Earn(beginner.money, player);
        for (const auto& ruvo : *beginner.ruvos) {
            if (player.team.size() < 3) player.team.push_back(Make(ruvo->id, ruvo->exp, 0));
        }
        return player;
    }

    /// Who loses raises the team with what is left of the coins, wins more of them in a level
    /// before, and comes back. False when that takes too long.
    bool Win(std::size_t place, Newcomer& player, Record& record) {
        constexpr int32_t mostTries = 100;
        // Their eggs get better until the end, though never perfect.
        constexpr float best = 0.7f;
        player.talent = best * static_cast<float>(place) / static_cast<float>(levels.size());
        if (player.isEager) Raise(player);
        ++record.players;
        record.ownLevel += player.team.front()->Level();
        const int32_t before = player.battles;
        const auto fight = [&](const DungeonLevelData& level) {
            const StoryOutcome outcome = Enter(level, player);
            record.rounds += outcome.rounds;
            return outcome.isWon;
        };
        std::size_t easier = place > 0 ? place - 1 : 0;
        int32_t defeats = 0;
        while (defeats < mostTries && !fight(*levels[place])) {
            ++defeats;
            Raise(player);
            // Where that is too hard as well, an easier one.
            if (!fight(*levels[easier]) && easier > 0) --easier;
        }
        if (defeats < mostTries) TakeFirstCoins(*levels[place], player);
        record.firstWins += defeats == 0;
        record.lostThrice += defeats >= 3;
        record.battles += player.battles - before;
        return defeats < mostTries;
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

    StoryOutcome Enter(const DungeonLevelData& level, Newcomer& player) {
        const StoryOutcome outcome = PlayStoryBattle(level, player.team, player.habit, chance);
        ++player.battles;
        player.fallen += outcome.fallen;
        if (outcome.isWon) {
            for (auto& ruvo : player.team) {
                ruvo = Make(ruvo->PID(), ruvo->Exp() + level.rewardExp, player.talent);
            }
            Earn(level.rewardCoin, player);
        }
        return outcome;
    }

    /// The first team at a level.
    RuvoList MakeTeam(int32_t level) const {
        RuvoList team = Begin(habits.front(), false).team;
        for (auto& ruvo : team) ruvo = Make(ruvo->PID(), level);
        return team;
    }

    /// Any three species, at the first level.
    RuvoList DrawTeam() {
        const std::vector<int32_t> species = Def::AllSpecies();
        RuvoList team(3);
        for (auto& ruvo : team) ruvo = Make(species[chance() % species.size()], 1);
        return team;
    }

    /// Raises them evenly until they have that power together.
    static RuvoList Grow(RuvoList team, int32_t power) {
        for (int32_t level = 2; level <= 60; ++level) {
            for (auto& ruvo : team) {
                if (Def::GetBattleValue(team) < power) ruvo = Make(ruvo->PID(), level);
            }
        }
        return team;
    }

    int32_t CountWins(const DungeonLevelData& level, const RuvoList& team, const Habit& habit) {
        int32_t wins = 0;
        for (int32_t i = 0; i < players; ++i) {
            wins += PlayStoryBattle(level, team, habit, chance).isWon;
        }
        return wins;
    }

    /// The lowest level or power that wins three of four battles. One more than `highest` when none
    /// does.
    template <class Wins>
    static int32_t FindNeeded(int32_t highest, int32_t battles, const Wins& countWins) {
        const auto candidates = std::views::iota(1, highest + 1);
        const auto isTooLow = [&](int32_t own) { return 4 * countWins(own) < 3 * battles; };
        return 1 + static_cast<int32_t>(std::ranges::partition_point(candidates, isTooLow) -
                                        candidates.begin());
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
    /// A new account.
    MPProfile beginner;
    const int32_t players;
    std::vector<const DungeonLevelData*> events, levels;
    /// The same battles in every run, but for the balls.
    std::mt19937 chance;
};

bool Run(int32_t players) {
    const host::Application application;
    Service<host::Random>().Seed(1);
    const auto folder = std::filesystem::temp_directory_path() / ("story-" + practice::RandomId(8));
    Story story(folder, players);
    const bool isSkillWorthIt = story.Compare();
    const bool isNobodyStuck = story.Play();
    story.TellPower();
    std::filesystem::remove_all(folder);
    return isSkillWorthIt && isNobodyStuck;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int32_t players = 20;
    ruvo::CommandLine line(
        "story",
        "Lets people who play well or badly fight in each level, and newcomers play the story in\n"
        "its order. Who loses raises the team with coins and experience, and comes back. Run it\n"
        "in the project's folder.");
    line.add_option("PLAYERS", players, "how many of each kind (20)")
        ->check(ruvo::CommandLine::Count());
    line.footer(
        "It answers 0 when who plays with care wins most and everybody wins the last level, 1\n"
        "when not, 2 for bad input.");
    line.failure = 2;
    return line.Run(count, arguments, [&] { return ruvo::Run(players) ? 0 : 1; });
}
