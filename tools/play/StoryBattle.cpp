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
    StoryBattle(const BattleSetup& setup, const PlayStyle& style, std::mt19937& chance)
        : style(style),
          teamSize(static_cast<int32_t>(setup.playerData.size())),
          chance(chance),
          battle(Begin(setup)) {}
    ~StoryBattle() { mgr.GetNode().DestroyImmediate(); }
    StoryBattle(const StoryBattle&) = delete;
    StoryBattle& operator=(const StoryBattle&) = delete;

    StoryOutcome Play() {
        // During a fever, everybody taps fast.
        constexpr double secondsPerTapInFever = 0.3;
        while (!isReported) {
            if (style.hand != TapStrategy::Auto && mgr.input.IsCountDownStart()) Tap();
            ticks.Run();
            const bool isFever = battle.feverMgr.State() == BattleFeverMgr::FeverState::Active;
            host::Application::Current().AdvanceFrame(
                isFever ? std::min(style.secondsPerTap, secondsPerTapInFever)
                        : style.secondsPerTap);
        }
        const auto living = static_cast<int32_t>(battle.selfTeam.GetNotDeadCharacters().size());
        return {battle.Result() == Battle::ResultState::Victory, battle.currentRound,
                teamSize - living};
    }

private:
    struct Services : HeadlessServices {
        Services(bool& isReported, bool isAuto) : isReported(isReported), isAuto(isAuto) {}
        bool BattleAuto() const override { return isAuto; }
        bool Send(const BattleRequest&) override { return isReported = true; }
        float RandomStartOffset() override { return Service<host::Random>().Range(0.1f, 1.0f); }
        bool& isReported;
        const bool isAuto;
    };

    Battle& Begin(const BattleSetup& setup) {
        mgr.Init(setup, {stage, displayUI, services});
        return mgr.GetBattle();
    }

    const BattleBalls& Board() const { return battle.ballPoolManager.GetCurrentBallsList(); }

    void Tap() {
        if (Board().empty()) return;
        auto ball = Board().begin() + Draw(Board().size());
        if (style.hand == TapStrategy::Commands || style.hand == TapStrategy::Careful) {
            if (plannedRound != battle.currentRound) BeginRound();
            if (command.empty()) command = ChooseCommand();
            const auto fever = std::ranges::find_if(Board(), &BattleBallData::IsFever);
            if (fever != Board().end() && IsTimeForFever()) {
                ball = fever;
            } else if (!command.empty()) {
                const auto wanted =
                    std::ranges::find(Board(), command.front(), &BattleBallData::ballId);
                command.erase(command.begin());
                if (wanted != Board().end()) ball = wanted;
            }
        }
        mgr.OnReceiveBallInput(ball->uid, {});
    }

    /// Returns whether it is a good moment for a fever. A fever ends with the round, but its ball
    /// can be kept for the next one, so careful players wait if there isn't enough time.
    bool IsTimeForFever() const {
        return style.hand != TapStrategy::Careful ||
               mgr.gameTimer.TimeLeft() >= battle.data.GetGMSetting("FeverActiveDuration");
    }

    void BeginRound() {
        plannedRound = battle.currentRound;
        command.clear();
        if (style.hand != TapStrategy::Careful) return;
        // The damage that the team can do to an enemy, relative to the enemy's HP.
        const auto danger = [&](ZeqCharacter* enemy) {
            float damage = 0;
            for (const ZeqCharacter* own : battle.selfTeam.GetNotDeadCharacters()) {
                for (const RuvoSkillData* skill : own->GetSkills()) {
                    damage += Damage(*own, *skill, *enemy);
                }
            }
            return damage / enemy->HP();
        };
        const auto enemies = battle.enemyTeam.GetNotDeadCharacters();
        if (enemies.empty()) return;
        mgr.OnSelectTargetChange(**std::ranges::max_element(enemies, {}, danger), true);
    }

    Command ChooseCommand() {
        return style.hand == TapStrategy::Careful ? StrongestFour() : AnyCommand();
    }

    Command AnyCommand() {
        std::vector<Command> possible;
        for (const ZeqCharacter* own : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* skill : own->GetSkills()) {
                if (IsOnBoard(skill->Command())) possible.push_back(skill->Command());
            }
        }
        return possible.empty() ? Command() : *(possible.begin() + Draw(possible.size()));
    }

    /// Returns the strongest sequence of four balls. Commands in it may overlap.
    Command StrongestFour() {
        std::map<const RuvoSkillData*, float> damages;
        for (const ZeqCharacter* own : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* skill : own->GetSkills()) {
                damages[skill] += Damage(*own, *skill);
            }
        }
        constexpr int32_t colours = 6;
        Command best, four(4);
        float most = 0;
        for (int32_t code = 0; code < colours * colours * colours * colours; ++code) {
            int32_t rest = code;
            for (int32_t& ball : four) {
                ball = 1 + rest % colours;
                rest /= colours;
            }
            if (!IsOnBoard(four)) continue;
            float sum = 0;
            for (const RuvoSkillData* skill : mgr.SkillDetectMgr().DetectSkill(four)) {
                sum += damages[skill];
            }
            if (sum <= most) continue;
            most = sum;
            best = four;
        }
        return best;
    }

    bool IsOnBoard(const Command& balls) const {
        return std::ranges::all_of(balls, [&](int32_t id) {
            return std::ranges::count(Board(), id, &BattleBallData::ballId) >=
                   std::ranges::count(balls, id);
        });
    }

    /// Returns the damage that a skill does to the target, or its total damage if it hits all
    /// enemies.
    float Damage(const ZeqCharacter& own, const RuvoSkillData& skill) {
        if (skill.SkillType().targetCount != Def::SkillTargetCount::AOE) {
            return Damage(own, skill, *battle.selfTeam.GetTarget());
        }
        float sum = 0;
        for (const ZeqCharacter* enemy : battle.enemyTeam.GetNotDeadCharacters()) {
            sum += Damage(own, skill, *enemy);
        }
        return sum;
    }

    float Damage(const ZeqCharacter& own, const RuvoSkillData& skill, const ZeqCharacter& enemy) {
        return std::min(enemy.HP(), DamageManager::CalculateSingleTotalDamage(battle, skill, own,
                                                                              enemy, false, true));
    }

    std::ptrdiff_t Draw(std::size_t count) { return static_cast<std::ptrdiff_t>(chance() % count); }

    const PlayStyle& style;
    const int32_t teamSize;
    std::mt19937& chance;
    int32_t plannedRound = 0;
    /// The remaining balls of the current command.
    Command command;
    bool isReported = false;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI displayUI{ticks};
    Services services{isReported, style.hand == TapStrategy::Auto};
    MainGameMgr& mgr = host::CreateNode("Battle").Add<MainGameMgr>();
    Battle& battle;
};

}  // namespace

StoryOutcome PlayStoryBattle(const DungeonLevelData& level, const RuvoList& team,
                             const PlayStyle& style, std::mt19937& chance) {
    BattleSetup setup;
    setup.gameMode = Def::GameBattleMode::PVE;
    setup.dungeonId = level.id;
    setup.seed = static_cast<int32_t>(chance() >> 1);
    for (const auto& ruvo : team) {
        const auto order = static_cast<int32_t>(setup.playerData.size());
        setup.playerData.push_back(
            {order, Def::MainGameTeamLocator{order}, 1, false, Def::RuvoToCharacter(*ruvo)});
    }
    for (const MPBattleData& enemy : practice::Enemies(level)) {
        setup.enemyData.push_back(NetBSONParser::ParseBattleData(enemy));
    }
    setup.ai = NetBSONParser::ParseAIStageSetting(practice::GetAISettings());
    // Keeps the battle's many log entries out of the output.
    const Log::Capture log;
    return StoryBattle(setup, style, chance).Play();
}

}  // namespace ruvo
