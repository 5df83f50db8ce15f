#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <cstdio>
#include <iomanip>
#include <iostream>
#include <optional>
#include <sstream>

#include "base/CommandLine.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "tools/play/battle/BattleSample.h"
#include "tools/play/battle/HeadlessPartners.h"

/// Lets the user play a sample battle in the terminal.
namespace ruvo {
namespace {

/// Reads single keys from the terminal, without waiting for Enter.
class Keyboard {
public:
    Keyboard() : isTerminal(tcgetattr(STDIN_FILENO, &originalSettings) == 0) {
        if (!isTerminal) return;
        termios raw = originalSettings;
        raw.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO);
        tcsetattr(STDIN_FILENO, TCSANOW, &raw);
    }
    ~Keyboard() {
        if (isTerminal) tcsetattr(STDIN_FILENO, TCSANOW, &originalSettings);
    }
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    /// Waits briefly for a key. Returns `std::nullopt` if none was pressed.
    std::optional<char> ReadKey() {
        pollfd input{STDIN_FILENO, POLLIN, 0};
        char key = 0;
        if (poll(&input, 1, 20) < 1) return std::nullopt;
        if (read(STDIN_FILENO, &key, 1) != 1)
            throw std::runtime_error("Unexpected end of the input");
        return key;
    }

private:
    termios originalSettings{};
    bool isTerminal;
};

std::string GetBallText(int32_t ballId) {
    constexpr const char* balls[] = {"\x1b[31m1", "\x1b[32m2", "\x1b[33m3",
                                     "\x1b[34m4", "\x1b[37m5", "\x1b[35m6"};
    const bool isKnownBall = ballId >= 1 && ballId <= std::ssize(balls);
    return (isKnownBall ? balls[ballId - 1] : "\x1b[7m0") + std::string("\x1b[0m");
}

class TerminalBattle {
public:
    TerminalBattle(const BattleSample& sample, std::optional<std::string> keys)
        : scriptKeys(std::move(keys)), stage(*this), battleUi(*this) {
        if (scriptKeys) Service<host::Random>().Seed(static_cast<uint32_t>(sample.setup.seed));
        game.Init(sample.setup, {stage, battleUi, services});
        subscriptions.push_back(game.SkillMgr().OnActiveSkill.Subscribe(
            [this](Def::TeamSide, const RuvoSkillData& skill) {
                PrintLine("You fire skill " + std::to_string(skill.id) + ".");
            }));
    }

    Battle::ResultState Run() {
        std::optional<Keyboard> keyboard;
        if (!scriptKeys) {
            keyboard.emplace();
            Service<host::Clock>().FollowSystemClock();
        }
        while (!hasEnded) {
            tickQueue.RunDue();
            if (onReady && Service<host::Clock>().Time() >= readyTime) {
                std::exchange(onReady, nullptr)();
            }
            if (keyboard) {
                if (const auto key = keyboard->ReadKey()) HandleKey(*key);
                host::Application::Current().RunFrame();
                Draw();
            } else {
                PressNextKey();
                host::Application::Current().AdvanceFrame(0.25);
            }
        }
        constexpr const char* ends[] = {"is not decided", "is lost", "is won", "ends in a draw"};
        const auto result = game.GetBattle().Result();
        PrintLine(std::string("The battle ") + ends[static_cast<std::size_t>(result)] + ".");
        if (!scriptKeys) Draw();
        return result;
    }

private:
    struct Stage : HeadlessStage {
        explicit Stage(TerminalBattle& match) : HeadlessStage(match.tickQueue), match(match) {}
        void Play(BattleDisplayDetailData record, Callback onEnd) override {
            for (const auto& attacker : record.attacks) {
                for (const auto& use : attacker.attacks) {
                    for (const auto& target : use.targets) {
                        match.PrintChange(attacker.from, use.skill, target);
                    }
                }
            }
            for (const auto& caster : record.buffs) {
                for (const auto& use : caster.record)
                    match.PrintChange(caster.from, use.skill, use.target);
            }
            for (const auto& target : record.changes) match.PrintChange(nullptr, nullptr, target);
            HeadlessStage::Play({}, std::move(onEnd));
        }
        TerminalBattle& match;
    };
    struct UI : HeadlessUI {
        explicit UI(TerminalBattle& match) : HeadlessUI(match.tickQueue), match(match) {}
        void UpdateRound(int32_t round, int32_t) override {
            match.PrintLine("Round " + std::to_string(round));
        }
        void StartReadyCounter(Callback onEnd) override {
            match.PrintLine("Ready?");
            match.onReady = std::move(onEnd);
            match.readyTime = Service<host::Clock>().Time() + 2;
        }
        void QTEGroup_ShowResult(QTEResult result, int32_t, int32_t skill,
                                 Callback onEnd) override {
            constexpr const char* ends[] = {"You win", "You lose", "Nobody wins"};
            match.PrintLine(std::string(ends[static_cast<std::size_t>(result)]) +
                            " the QTE for skill " + std::to_string(skill) + ".");
            HeadlessUI::QTEGroup_ShowResult(result, 0, skill, std::move(onEnd));
        }
        TerminalBattle& match;
    };
    struct Services : HeadlessServices {
        explicit Services(bool& hasEnded) : hasEnded(hasEnded) {}
        bool BattleAuto() const override { return false; }
        bool Send(const BattleRequest&) override { return hasEnded = true; }
        bool& hasEnded;
    };

    bool IsCountdownRunning() const {
        return game.input.IsCountDownRunning() || game.qte.IsCountDownRunning();
    }

    void HandleKey(char key) {
        const auto& balls = game.GetBattle().ballPoolMgr.GetCurrentBallsList();
        if (key >= 'X' && key <= 'Z') {
            const auto slot = static_cast<Def::MainGameTeamLocator>(key - 'X');
            ZeqCharacter* const enemy = game.GetBattle().enemyTeam.GetCharacterByPos(slot);
            if (enemy) game.OnSelectTargetChange(*enemy, true);
            return;
        }
        const bool isBallKey = key >= '0' && key <= '6';
        const int32_t colour = key == '0' ? static_cast<int32_t>(Def::Command::Fever) : key - '0';
        const auto ball = isBallKey ? std::ranges::find(balls, colour, &BattleBallData::ballId)
                                    : balls.begin() + std::clamp<std::ptrdiff_t>(
                                                          key < 'a' ? std::ssize(balls) : key - 'a',
                                                          0, std::ssize(balls));
        if (ball != balls.end()) game.OnReceiveBallInput(ball->uid, {});
    }

    /// Presses the script's next key in each frame of a countdown. Each line of the script is used
    /// for one countdown.
    void PressNextKey() {
        if (!IsCountdownRunning()) {
            if (std::exchange(hasStartedLine, false)) {
                next = std::min(scriptKeys->find('\n', next), scriptKeys->size() - 1) + 1;
            }
            return;
        }
        hasStartedLine = true;
        if (next < scriptKeys->size() && (*scriptKeys)[next] != '\n')
            HandleKey((*scriptKeys)[next++]);
    }

    void PrintLine(const std::string& line) {
        if (scriptKeys) {
            std::cout << line << '\n';
        } else {
            log.push_back(line);
            if (log.size() > 12) log.erase(log.begin());
        }
    }
    void PrintChange(const ZeqCharacter* from, const RuvoSkillData* skill,
                     const BattleDisplayATKChar& to) {
        if (to.change.oldHP == to.change.newHP && to.change.damage.empty()) return;
        std::ostringstream line;
        if (from) line << GetCharacterName(*from) << ' ';
        if (skill) line << "uses skill " << skill->id << ": ";
        line << GetCharacterName(*to.ruvo) << ' ' << to.change.oldHP << " -> " << to.change.newHP
             << " HP";
        PrintLine(line.str());
    }
    static std::string GetCharacterName(const ZeqCharacter& character) {
        const bool isOwn = character.TeamSide() == Def::TeamSide::Player;
        return (isOwn ? "own " : "enemy ") + std::to_string(character.BattleUID());
    }

    void Draw() const {
        const Battle& battle = game.GetBattle();
        std::ostringstream out;
        out << std::fixed << std::setprecision(1) << "\x1b[H\x1b[J";
        for (const auto* team : {&battle.enemyTeam, &battle.selfTeam}) {
            for (const ZeqCharacter* character : team->AllCharacters()) {
                const bool isTarget = character == battle.selfTeam.GetTarget();
                out << (isTarget ? " >" : "  ") << GetCharacterName(*character) << ": "
                    << static_cast<int32_t>(character->HP()) << '/'
                    << static_cast<int32_t>(character->MaxHP()) << "   ";
            }
            out << '\n';
        }
        out << "\nTime " << (IsCountdownRunning() ? game.gameTimer.TimeLeft() : 0) << "   Fever "
            << static_cast<int32_t>(battle.feverMgr.FeverValue()) << " %   Command";
        for (const int32_t ball : battle.ballRecordMgr.GetRecord()) out << ' ' << GetBallText(ball);
        if (game.qte.IsCountDownRunning()) {
            const auto* qte = game.BattleQTEManager().GetCurrentHandler();
            out << "   QTE " << qte->CalculateScore() << " of " << qte->MeetRequirementScore();
            for (const int32_t ball : qte->GetNextRequirementBall())
                out << ' ' << GetBallText(ball);
        }
        out << "\n\n";
        char letter = 'a';
        for (const auto& ball : battle.ballPoolMgr.GetCurrentBallsList()) {
            out << letter++ << GetBallText(ball.ballId) << "  ";
        }
        out << "\n\nSkills:";
        for (const ZeqCharacter* character : battle.selfTeam.GetNotDeadCharacters()) {
            for (const RuvoSkillData* skill : character->GetSkills()) {
                out << "  " << skill->id << " =";
                for (const int32_t ball : skill->Command()) out << ' ' << GetBallText(ball);
            }
        }
        out << "\n\n";
        for (const std::string& line : log) out << line << '\n';
        std::cout << out.str() << std::flush;
    }

    std::optional<std::string> scriptKeys;
    std::size_t next = 0;
    bool hasStartedLine = false;
    std::vector<std::string> log;
    bool hasEnded = false;
    Callback onReady;
    double readyTime = 0;
    TickQueue tickQueue{false};
    Stage stage;
    UI battleUi;
    Services services{hasEnded};
    MainGameMgr& game = MainGameMgr::Instance();
    std::vector<Subscription> subscriptions;
};

int Run(const std::string& sampleFile, const std::string& scriptFile) {
    const BattleSample sample = LoadBattleSample(sampleFile);
    std::optional<std::string> scriptKeys;
    if (!scriptFile.empty()) {
        scriptKeys = host::ReadFile(scriptFile);
        if (!scriptKeys || scriptKeys->empty())
            throw std::invalid_argument("Can't read the script");
    }
    return TerminalBattle(sample, std::move(scriptKeys)).Run() == Battle::ResultState::Victory ? 0
                                                                                               : 1;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    std::string sample, script;
    ruvo::CommandLine line(
        "battle_play",
        "Lets you play a battle in the terminal. While the countdown is running, press these "
        "keys:\n  a b c ...  Tap the ball with this letter\n  1 to 6     Tap the first ball of "
        "this colour\n  0          Tap the fever ball\n  X Y Z      Aim at the enemy in the "
        "middle, on the left or on the right");
    line.add_option("SAMPLE", sample, "File with the battle, for example tests/battle/raid.json")
        ->required();
    line.add_option("SCRIPT", script,
                    "File with keys to press, one every quarter of a second. Each\nline is for one "
                    "countdown, and '.' waits. The balls are then\nthe same every time.");
    line.footer("Exit status: 0 for a victory, 1 for any other result, 2 for errors.");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        return ruvo::Run(sample, script);
    });
}
