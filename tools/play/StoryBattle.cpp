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
    StoryBattle(const BattleSetup& setup, const Habit& habit, std::mt19937& chance)
        : habit(habit),
          teamSize(static_cast<int32_t>(setup.playerData.size())),
          chance(chance),
          battle(Begin(setup)) {}
    ~StoryBattle() { mgr.GetNode().DestroyImmediate(); }
    StoryBattle(const StoryBattle&) = delete;
    StoryBattle& operator=(const StoryBattle&) = delete;

    StoryOutcome Play() {
        // In a fever nobody dawdles.
        constexpr double secondsPerTapInFever = 0.3;
        while (!isReported) {
            if (habit.hand != Hand::Auto && mgr.input.IsCountDownStart()) Tap();
            ticks.Run();
            const bool isFever = battle.feverMgr.State() == BattleFeverMgr::FeverState::Active;
            host::Application::Current().Frame(
                isFever ? std::min(habit.secondsPerTap, secondsPerTapInFever)
                        : habit.secondsPerTap);
        }
        const auto living = static_cast<int32_t>(battle.selfTeam.GetNotDeadCharacters().size());
        return {battle.Result() == Battle::ResultState::Victory, battle.currentRound,
                teamSize - living};
    }

private:
    struct Outside : HeadlessOutside {
        Outside(bool& isReported, bool isAuto) : isReported(isReported), isAuto(isAuto) {}
        bool BattleAuto() const override { return isAuto; }
        bool Send(const BattleRequest&) override { return isReported = true; }
        float DrawStartOffset() override { return Service<host::Random>().Range(0.1f, 1.0f); }
        bool& isReported;
        const bool isAuto;
    };

    Battle& Begin(const BattleSetup& setup) {
        mgr.Init(setup, {stage, displayUI, outside});
        return mgr.GetBattle();
    }

    const BattleBalls& Board() const { return battle.ballPoolManager.GetCurrentBallsList(); }

    void Tap() {
        if (Board().empty()) return;
        auto ball = Board().begin() + Draw(Board().size());
        if (habit.hand == Hand::Commands || habit.hand == Hand::Careful) {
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

    /// What a fever doesn't use of a round is lost, while its ball waits for the next.
    bool IsTimeForFever() const {
        return habit.hand != Hand::Careful ||
               mgr.gameTimer.TimeLeft() >= battle.data.GetGMSetting("FeverActiveDuration");
    }

    void BeginRound() {
        plannedRound = battle.currentRound;
        command.clear();
        if (habit.hand != Hand::Careful) return;
        // Who is next to fall.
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

    Command ChooseCommand() { return habit.hand == Hand::Careful ? StrongestFour() : AnyCommand(); }

    Command AnyCommand() {
        std::vector<Command> possible;
        for (const ZeqCharacter* own : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* skill : own->GetSkills()) {
                if (IsOnBoard(skill->Command())) possible.push_back(skill->Command());
            }
        }
        return possible.empty() ? Command() : *(possible.begin() + Draw(possible.size()));
    }

    /// What takes effect is always a row of four balls, so commands that run into each other pay.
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

    /// On the target, or on all whom it hits.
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

    const Habit& habit;
    const int32_t teamSize;
    std::mt19937& chance;
    int32_t plannedRound = 0;
    /// What is left of it to tap.
    Command command;
    bool isReported = false;
    Ticks ticks{false};
    HeadlessStage stage{ticks};
    HeadlessInterface displayUI{ticks};
    Outside outside{isReported, habit.hand == Hand::Auto};
    MainGameMgr& mgr = host::CreateNode("Battle").Add<MainGameMgr>();
    Battle& battle;
};

}  // namespace

StoryOutcome PlayStoryBattle(const DungeonLevelData& level, const RuvoList& team,
                             const Habit& habit, std::mt19937& chance) {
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
    setup.ai = NetBSONParser::ParseAIStageSetting(practice::ComputerPlayer());
    // The battle tells its every step.
    const Log::Capture log;
    return StoryBattle(setup, habit, chance).Play();
}

}  // namespace ruvo
