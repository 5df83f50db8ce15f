#include <algorithm>
#include <array>
#include <iomanip>
#include <iostream>
#include <random>
#include <string_view>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "tests/StaticData.h"
#include "tools/play/battle/BattleSample.h"

/// Simulates battles between computer-controlled teams with the game's own data. Fails if a battle
/// doesn't end, or if a species is much stronger or weaker than the others.
namespace ruvo {
namespace {

constexpr std::array levels = {5, 30, 60};
/// The number of rounds after which a battle is considered endless. Ordinary battles are much
/// shorter.
constexpr int32_t maxRounds = 100;
constexpr int32_t minWinRate = 44, maxWinRate = 58;

struct BattleStats {
    int32_t battles = 0, wins = 0, draws = 0;

    /// Returns the percentage of victories. A draw counts as half a victory.
    int32_t WinRate() const {
        return (200 * wins + 100 * draws + battles) / std::max(2 * battles, 1);
    }
};

using Team = std::array<std::shared_ptr<Ruvo>, 3>;

class BalanceTest {
public:
    explicit BalanceTest(int32_t randomBattles) : randomBattles(randomBattles) {
        LoadStaticData();
        speciesStats.resize(static_cast<std::size_t>(data.GetRuvoData().Count()));
        inUse = Def::GetSpeciesIds();
    }

    void Play() {
        for (std::size_t i = 0; i < levels.size(); ++i) {
            level = levels[i];
            PlayRandomTeams(i);
            PlayMirrorMatches();
            PlayHealers();
        }
    }

    /// Prints the results. Returns whether the species are balanced and all battles have ended.
    bool Report() {
        bool isBalanced = true;
        std::cout << std::left << std::setw(12) << "Species" << std::right;
        for (const int32_t levelNumber : levels)
            std::cout << "  Level " << std::setw(2) << levelNumber;
        std::cout << "  Longest battle\n";
        for (const int32_t id : inUse) {
            const SpeciesStats& stats = speciesStats[static_cast<std::size_t>(id)];
            std::cout << std::left << std::setw(12) << data.GetRuvoData()[id].modelName
                      << std::right;
            for (const BattleStats& record : stats.records) {
                const int32_t winRate = record.WinRate();
                isBalanced = isBalanced && winRate >= minWinRate && winRate <= maxWinRate;
                std::cout << std::setw(8) << winRate << " %";
            }
            std::cout << std::setw(9) << stats.longestBattle << " rounds\n";
        }
        std::ranges::sort(roundCounts);
        const auto getPercentile = [&](std::size_t tenths) {
            return roundCounts[roundCounts.size() * tenths / 10];
        };
        std::cout << "\n80 % of the battles between random teams take " << getPercentile(1)
                  << " to " << getPercentile(9) << " rounds. The median is " << getPercentile(5)
                  << ".\n"
                  << battles << " battles in total, of which " << endlessBattles
                  << " didn't end within " << maxRounds << " rounds.\n";
        if (!isBalanced) {
            std::cout << "Some species win less than " << minWinRate << " % or more than "
                      << maxWinRate << " %.\n";
        }
        return isBalanced && endlessBattles == 0;
    }

private:
    struct SpeciesStats {
        std::array<BattleStats, levels.size()> records;
        int32_t longestBattle = 0;
    };

    void PlayRandomTeams(std::size_t levelIndex) {
        const auto makeRandomRuvo = [&] { return MakeRuvo(PickSpeciesId()); };
        const auto addResult = [&](const Team& team, bool isWon, bool isDraw) {
            for (const auto& ruvo : team) {
                BattleStats& record = GetStats(*ruvo).records[levelIndex];
                ++record.battles;
                record.wins += isWon;
                record.draws += isDraw;
            }
        };
        for (int32_t i = 0; i < randomBattles; ++i) {
            const Team own = {makeRandomRuvo(), makeRandomRuvo(), makeRandomRuvo()},
                       rival = {makeRandomRuvo(), makeRandomRuvo(), makeRandomRuvo()};
            const BattleOutcome outcome = SimulateBattle(own, rival);
            const bool isDraw = outcome.result == Battle::ResultState::Draw;
            addResult(own, outcome.result == Battle::ResultState::Victory, isDraw);
            addResult(rival, outcome.result == Battle::ResultState::Defeat, isDraw);
            roundCounts.push_back(outcome.completedRounds);
        }
    }

    /// Lets each species fight against itself, alone and as a team.
    void PlayMirrorMatches() {
        for (const int32_t id : inUse) {
            for (int i = 0; i < 20; ++i) {
                SimulateBattle({MakeRuvo(id)}, {MakeRuvo(id)});
                SimulateBattle({MakeRuvo(id), MakeRuvo(id), MakeRuvo(id)},
                               {MakeRuvo(id), MakeRuvo(id), MakeRuvo(id)});
            }
        }
    }

    /// Simulates battles between random teams of healers. Creatures without a healing skill get one
    /// in place of their last skill.
    void PlayHealers() {
        const auto isHeal = [&](int32_t id) {
            return data.SkillData()[id].SkillType().group == Def::SkillTypeGroup::Heal;
        };
        const auto healingSkill = std::ranges::find_if(
            data.SkillData(), isHeal, [](const RuvoSkillData& skill) { return skill.id; });
        if (healingSkill == data.SkillData().end()) return;
        const auto makeRandomRuvo = [&] {
            const int32_t id = PickSpeciesId();
            std::vector<int32_t> skills = data.GetRuvoData()[id].skillList;
            if (std::ranges::none_of(skills, isHeal)) skills.back() = healingSkill->id;
            return MakeRuvo(id, std::move(skills));
        };
        for (int i = 0; i < 1000; ++i)
            SimulateBattle({makeRandomRuvo(), makeRandomRuvo(), makeRandomRuvo()},
                           {makeRandomRuvo(), makeRandomRuvo(), makeRandomRuvo()});
    }

    int32_t Draw(int32_t count) {
        return static_cast<int32_t>(randomEngine() % static_cast<uint32_t>(count));
    }
    int32_t PickSpeciesId() {
        return inUse[static_cast<std::size_t>(Draw(static_cast<int32_t>(inUse.size())))];
    }

    std::shared_ptr<Ruvo> MakeRuvo(int32_t id) {
        return MakeRuvo(id, data.GetRuvoData()[id].skillList);
    }
    std::shared_ptr<Ruvo> MakeRuvo(int32_t id, std::vector<int32_t> skills) {
        const RuvoData& row = data.GetRuvoData()[id];
        RuvoValues values;
        values.id = id;
        values.exp = row.GetRequiredExp(level);
        values.skillIds = std::move(skills);
        values.attributeShifts = {Draw(row.rankHp + 1), Draw(row.rankAd + 1), Draw(row.rankPr + 1),
                                  Draw(row.rankAp + 1), Draw(row.rankMr + 1)};
        values.lifePoint = values.maxLifePoint = 1;
        return std::make_shared<Ruvo>("", std::move(values));
    }

    SpeciesStats& GetStats(const Ruvo& ruvo) {
        return speciesStats[static_cast<std::size_t>(ruvo.SpeciesId())];
    }

    BattleOutcome SimulateBattle(const Team& own, const Team& rival) {
        const auto makeTeamData = [](const Team& team) {
            std::vector<NetBattleData> entries;
            for (const auto& ruvo : team) {
                if (!ruvo) continue;
                const auto order = static_cast<int32_t>(entries.size());
                entries.push_back({order, Def::MainGameTeamLocator{order}, 1, false,
                                   Def::RuvoToCharacter(*ruvo)});
            }
            return entries;
        };
        BattleSample sample;
        sample.maxRounds = maxRounds;
        sample.setup.gameMode = Def::GameBattleMode::PVPAggression;
        sample.setup.seed = static_cast<int32_t>(randomEngine() >> 1);
        sample.setup.playerData = makeTeamData(own);
        sample.setup.enemyData = makeTeamData(rival);
        sample.setup.enemyAi = data.GetStaticPlayerAI();
        const BattleOutcome outcome = [&] {
            const Log::Capture log;
            BattleOutcome played = PlayBattle(sample, nullptr, CallbackTiming::Immediate);
            for (const Log::Entry& entry : log.Entries()) {
                if (entry.level != Log::Level::Info) std::cerr << entry.text << "\n";
            }
            return played;
        }();

        ++battles;
        endlessBattles += outcome.result == Battle::ResultState::NotYet;
        for (const Team* team : {&own, &rival}) {
            for (const auto& ruvo : *team) {
                if (!ruvo) continue;
                int32_t& longest = GetStats(*ruvo).longestBattle;
                longest = std::max(longest, outcome.completedRounds);
            }
        }
        return outcome;
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
    const int32_t randomBattles;
    /// Uses the default seed, so that all runs simulate the same battles.
    std::mt19937 randomEngine;
    int32_t level = 0;

    std::vector<int32_t> inUse;
    /// The results of each species, indexed by species ID.
    std::vector<SpeciesStats> speciesStats;
    /// The number of rounds in each battle between random teams.
    std::vector<int32_t> roundCounts;
    int32_t battles = 0, endlessBattles = 0;
};

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int32_t battles = 4000;
    ruvo::CommandLine line(
        "balance",
        "Shows how often each species wins. Simulates battles between random teams, between "
        "equal\nteams and between teams of healers. Run it from the project's root.");
    line.add_option("BATTLES", battles, "Number of random battles at each level (default: 4000)")
        ->check(ruvo::CommandLine::Count());
    line.footer(
        "Exit status: 0 if the species are balanced, 1 if they aren't or a battle doesn't end, 2 "
        "for\nother errors.");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        ruvo::BalanceTest balance(battles);
        balance.Play();
        return balance.Report() ? 0 : 1;
    });
}
