#include "tools/play/StoryBattle.h"

#include <algorithm>
#include <map>

#include "base/Log.h"
#include "battle/rules/DamageManager.h"
#include "connection/model/answers/NetBSONParser.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "host/Random.h"
#include "practice-server/Fighters.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {

namespace {

using Command = std::vector<int32_t>;

class StoryBattle {
public:
    StoryBattle(const BattleSetup& setup, const PlayStyle& style, std::mt19937& randomEngine)
        : style(style),
          teamSize(static_cast<int32_t>(setup.playerData.size())),
          randomEngine(randomEngine),
          battle(StartBattle(setup)) {}
    ~StoryBattle() { game.GetNode().DestroyImmediate(); }
    StoryBattle(const StoryBattle&) = delete;
    StoryBattle& operator=(const StoryBattle&) = delete;

    StoryOutcome Play() {
        // During a fever, everybody taps fast.
        constexpr double secondsPerTapInFever = 0.3;
        while (!hasEnded) {
            if (style.hand != TapStrategy::AutoPlay && game.input.IsCountDownRunning()) TapBall();
            tickQueue.RunDue();
            const bool isFever = battle.feverMgr.State() == BattleFeverMgr::FeverState::Active;
            host::Application::Current().AdvanceFrame(
                isFever ? std::min(style.secondsPerTap, secondsPerTapInFever)
                        : style.secondsPerTap);
        }
        const auto survivorCount =
            static_cast<int32_t>(battle.selfTeam.GetNotDeadCharacters().size());
        return {battle.Result() == Battle::ResultState::Victory, battle.currentRound,
                teamSize - survivorCount};
    }

private:
    struct Services : HeadlessServices {
        Services(bool& hasEnded, bool isAuto) : hasEnded(hasEnded), isAuto(isAuto) {}
        bool BattleAuto() const override { return isAuto; }
        bool Send(const BattleRequest&) override { return hasEnded = true; }
        float GetRandomCommandDelay() override { return Service<host::Random>().Range(0.1f, 1.0f); }
        bool& hasEnded;
        const bool isAuto;
    };

    Battle& StartBattle(const BattleSetup& setup) {
        game.Init(setup, {stage, battleUi, services});
        return game.GetBattle();
    }

    const BattleBalls& GetBalls() const { return battle.ballPoolMgr.GetCurrentBallsList(); }

    void TapBall() {
        if (GetBalls().empty()) return;
        auto ball = GetBalls().begin() + Draw(GetBalls().size());
        if (style.hand == TapStrategy::RandomCommands || style.hand == TapStrategy::BestCommands) {
            if (plannedRound != battle.currentRound) PlanRound();
            if (command.empty()) command = PickCommand();
            const auto fever = std::ranges::find_if(GetBalls(), &BattleBallData::IsFever);
            if (fever != GetBalls().end() && ShouldStartFever()) {
                ball = fever;
            } else if (!command.empty()) {
                const auto nextBall =
                    std::ranges::find(GetBalls(), command.front(), &BattleBallData::ballId);
                command.erase(command.begin());
                if (nextBall != GetBalls().end()) ball = nextBall;
            }
        }
        game.OnReceiveBallInput(ball->uid, {});
    }

    /// Returns whether it is a good moment for a fever. A fever ends with the round, but its ball
    /// can be kept for the next one, so careful players wait if there isn't enough time.
    bool ShouldStartFever() const {
        return style.hand != TapStrategy::BestCommands ||
               game.gameTimer.TimeLeft() >= battle.data.GetGMSetting("FeverActiveDuration");
    }

    void PlanRound() {
        plannedRound = battle.currentRound;
        command.clear();
        if (style.hand != TapStrategy::BestCommands) return;
        // The damage that the team can do to an enemy, relative to the enemy's HP.
        const auto getVulnerability = [&](ZeqCharacter* enemy) {
            float damage = 0;
            for (const ZeqCharacter* character : battle.selfTeam.GetNotDeadCharacters()) {
                for (const RuvoSkillData* skill : character->GetSkills()) {
                    damage += Damage(*character, *skill, *enemy);
                }
            }
            return damage / enemy->HP();
        };
        const auto enemies = battle.enemyTeam.GetNotDeadCharacters();
        if (enemies.empty()) return;
        game.OnSelectTargetChange(**std::ranges::max_element(enemies, {}, getVulnerability), true);
    }

    Command PickCommand() {
        return style.hand == TapStrategy::BestCommands ? FindStrongestCommand()
                                                       : PickRandomCommand();
    }

    Command PickRandomCommand() {
        std::vector<Command> candidates;
        for (const ZeqCharacter* character : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* skill : character->GetSkills()) {
                if (AreBallsAvailable(skill->Command())) candidates.push_back(skill->Command());
            }
        }
        return candidates.empty() ? Command() : *(candidates.begin() + Draw(candidates.size()));
    }

    /// Returns the strongest sequence of four balls. Commands in it may overlap.
    Command FindStrongestCommand() {
        std::map<const RuvoSkillData*, float> damages;
        for (const ZeqCharacter* character : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* skill : character->GetSkills()) {
                damages[skill] += Damage(*character, *skill);
            }
        }
        constexpr int32_t colourCount = 6;
        Command best, candidate(4);
        float maxDamage = 0;
        for (int32_t code = 0; code < colourCount * colourCount * colourCount * colourCount;
             ++code) {
            int32_t rest = code;
            for (int32_t& ball : candidate) {
                ball = 1 + rest % colourCount;
                rest /= colourCount;
            }
            if (!AreBallsAvailable(candidate)) continue;
            float totalDamage = 0;
            for (const RuvoSkillData* skill : game.SkillDetectMgr().DetectSkill(candidate)) {
                totalDamage += damages[skill];
            }
            if (totalDamage <= maxDamage) continue;
            maxDamage = totalDamage;
            best = candidate;
        }
        return best;
    }

    bool AreBallsAvailable(const Command& balls) const {
        return std::ranges::all_of(balls, [&](int32_t id) {
            return std::ranges::count(GetBalls(), id, &BattleBallData::ballId) >=
                   std::ranges::count(balls, id);
        });
    }

    /// Returns the damage that a skill does to the target, or its total damage if it hits all
    /// enemies.
    float Damage(const ZeqCharacter& attacker, const RuvoSkillData& skill) {
        if (skill.SkillType().targetCount != Def::SkillTargetCount::AOE) {
            return Damage(attacker, skill, *battle.selfTeam.GetTarget());
        }
        float totalDamage = 0;
        for (const ZeqCharacter* enemy : battle.enemyTeam.GetNotDeadCharacters()) {
            totalDamage += Damage(attacker, skill, *enemy);
        }
        return totalDamage;
    }

    float Damage(const ZeqCharacter& attacker, const RuvoSkillData& skill,
                 const ZeqCharacter& enemy) {
        return std::min(enemy.HP(), DamageManager::CalculateSingleTotalDamage(
                                        battle, skill, attacker, enemy, false, true));
    }

    std::ptrdiff_t Draw(std::size_t count) {
        return static_cast<std::ptrdiff_t>(randomEngine() % count);
    }

    const PlayStyle& style;
    const int32_t teamSize;
    std::mt19937& randomEngine;
    int32_t plannedRound = 0;
    /// The remaining balls of the current command.
    Command command;
    bool hasEnded = false;
    TickQueue tickQueue{false};
    HeadlessStage stage{tickQueue};
    HeadlessUI battleUi{tickQueue};
    Services services{hasEnded, style.hand == TapStrategy::AutoPlay};
    MainGameMgr& game = host::CreateNode("Battle").Add<MainGameMgr>();
    Battle& battle;
};

}  // namespace

StoryOutcome PlayStoryBattle(const DungeonLevelData& level, const RuvoList& team,
                             const PlayStyle& style, std::mt19937& randomEngine) {
    BattleSetup setup;
    setup.gameMode = Def::GameBattleMode::PVE;
    setup.dungeonId = level.id;
    setup.seed = static_cast<int32_t>(randomEngine() >> 1);
    for (const auto& ruvo : team) {
        const auto order = static_cast<int32_t>(setup.playerData.size());
        setup.playerData.push_back(
            {order, Def::MainGameTeamLocator{order}, 1, false, Def::RuvoToCharacter(*ruvo)});
    }
    for (const MPBattleData& enemy : practice::Enemies(level)) {
        setup.enemyData.push_back(NetBSONParser::ParseBattleData(enemy));
    }
    setup.enemyAi = NetBSONParser::ParseAIStageSetting(practice::GetAISettings());
    // Keeps the battle's many log entries out of the output.
    const Log::Capture log;
    return StoryBattle(setup, style, randomEngine).Play();
}

}  // namespace ruvo
