#include <unistd.h>

#include <chrono>
#include <csignal>
#include <iostream>
#include <optional>
#include <random>
#include <set>
#include <thread>

#include "app/Components.h"
#include "app/GameStartScene.h"
#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "base/CommandLine.h"
#include "base/Json.h"
#include "connection/answers/MainGameControl.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "host/ui/InputField.h"
#include "host/ui/StartUi.h"
#include "host/window/Window.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tools/play/Process.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

/// Starts the game like a player would, either to measure the startup time or to test whether the
/// game survives being killed.
namespace ruvo {
namespace {

using Time = std::chrono::steady_clock;

// The game. It runs in a separate process and reports its progress.

void Print(std::string_view step) {
    std::cout << step << std::endl;
}

/// A simulated player, who reports each step once.
class Newcomer {
public:
    explicit Newcomer(bool entersGame) : entersGame(entersGame) {}

    void Look() {
        auto& scenes = SceneManager::Instance();
        const auto* const title = dynamic_cast<GameStartScene*>(scenes.getScene());
        // The title first appears in this frame, so the player continues in a later one.
        if (title && Reach("title")) return;
        if (title && title->CurrentStatus() == GameStartScene::Status::Finish && Reach("ready")) {
            if (!entersGame) return host::Application::Current().Quit();
            Reach("tap");
            Click(title->GetUIHolder().Current()->GetNode(), "Content/BtnStartGame");
        }
        auto* const question = HUDController::Instance().findHUD<CreateProfileHUD>();
        if (question && Reach("name")) {
            question->GetNode().GetInChildren<host::InputField>()->SetText("Mochi");
            Click(question->GetNode(), "Bg/BtnConfirm");
        }
        if (scenes.getCurrentSceneName() == "Home" && !scenes.IsLoading() && Reach("home")) {
            host::Application::Current().Quit();
        }
    }

private:
    static void Click(const host::Node& top, std::string_view path) {
        top.Find(path)->Get<UIButton>()->Clicked();
    }
    bool Reach(const std::string& step) {
        const bool isNew = reached.insert(step).second;
        if (isNew) Print(step);
        return isNew;
    }

    bool entersGame;
    std::set<std::string> reached;
};

/// Runs the game until it quits. Without a window, game time runs faster than real time.
void RunGame(const std::string& folder, const std::string& files, int32_t port, bool hasWindow) {
    host::Application application({.dataFolder = folder});
    host::StartUi();
    RegisterComponents();
    auto& settings = Service<Settings>();
    settings.versionPath = files + practice::versionFile;
    settings.serverDomain = "127.0.0.1";
    settings.serverPort = port;
    const auto window =
        hasWindow ? std::make_unique<host::Window>(host::Window::Options{}) : nullptr;
    MainApplication::Instance().GetNode().Add<MainGameControl>();
    MainApplication::Instance().StartGame();
    Newcomer player(hasWindow);
    const auto watching = application.Subscribe(host::FramePhase::Input, [&] { player.Look(); });
    if (window) return window->Run();
    while (!application.IsQuitting()) {
        application.AdvanceFrame(0.02);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// The process that starts the game

class Game {
public:
    Game(const std::filesystem::path& folder, const std::string& files, const std::string& port,
         bool hasWindow)
        : process([&](int out) {
              dup2(out, STDOUT_FILENO);
              // Kills the game if it hangs.
              alarm(120);
              execl("/proc/self/exe", "game_start", hasWindow ? "--window" : "--headless",
                    folder.c_str(), files.c_str(), port.c_str(), nullptr);
          }) {}

    /// Returns the time when the game reached a step. Throws if the game ends before that.
    Time::time_point WaitFor(const std::string& step) const {
        while (const auto line = process.ReadLine()) {
            if (*line == step) return Time::now();
        }
        throw std::runtime_error("The game hasn't reached the step \"" + step + "\"");
    }

private:
    Process process;
};

struct Servers {
    Servers() {
        Service<host::Clock>().FollowSystemClock();
        LoadStaticData();
        packed = practice::PackAssets("assets/bundles", files.Address());
        files.SetFiles(packed);
        server.emplace(practice::PracticeServer::Options{.folder = folder / "accounts", .port = 0});
    }
    ~Servers() { std::filesystem::remove_all(folder); }

    Game Start(const std::string& device, bool hasWindow) const {
        return Game(folder / device, files.Address(), std::to_string(server->Port()), hasWindow);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("game-start-" + std::to_string(getpid()));
    host::Application application;
    practice::FileServer files;
    practice::WebFiles packed;
    std::optional<practice::PracticeServer> server;
};

/// Measures the first and the second start of the game. Excludes the loading scene, which is shown
/// for a fixed time at each scene change.
void MeasureStart(const Servers& servers) {
    constexpr double sceneChange = 1;
    for (const char* const start : {"first", "second"}) {
        const auto begin = Time::now();
        Game game = servers.Start("player", true);
        const auto title = game.WaitFor("title"), ready = game.WaitFor("ready"),
                   tap = game.WaitFor("tap"), home = game.WaitFor("home");
        const auto seconds = [](Time::duration time) {
            return std::chrono::duration<double>(time).count();
        };
        std::printf(
            "The %s start: title screen after %.2f s, its buttons %.2f s later, town %.2f s after "
            "the tap\n",
            start, seconds(title - begin) - 2 * sceneChange, seconds(ready - title),
            seconds(home - tap) - sceneChange);
    }
}

/// Returns how many files a game has stored. Throws if one is incomplete.
int CountStoredFiles(const Servers& servers, const std::filesystem::path& folder) {
    std::error_code none;
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder, none)) {
        // A file that was being written when the game was killed is never read.
        if (file.path().extension() == ".new") continue;
        const auto bytes = host::ReadFile(file);
        const auto isIt = [&](const auto& offered) { return offered.second == bytes; };
        if (std::ranges::none_of(servers.packed, isIt)) {
            throw std::runtime_error("A stored file is incomplete");
        }
        ++count;
    }
    return count;
}

/// Kills the game at various times during its downloads, and starts it again.
void KillAndRestart(const Servers& servers, int kills) {
    Time::duration downloads;
    {
        Game game = servers.Start("unharmed", false);
        const auto title = game.WaitFor("title");
        downloads = game.WaitFor("ready") - title;
    }
    std::mt19937 chance(1);
    int withData = 0;
    for (int i = 0; i < kills; ++i) {
        const std::string device = "killed" + std::to_string(i);
        {
            Game game = servers.Start(device, false);
            game.WaitFor("title");
            std::this_thread::sleep_for(downloads *
                                        std::uniform_real_distribution(0.0, 1.0)(chance));
        }
        const auto folder = servers.folder / device / "downloads";
        withData += CountStoredFiles(servers, folder) > 0 ? 1 : 0;
        servers.Start(device, false).WaitFor("ready");
        if (CountStoredFiles(servers, folder) == 0)
            throw std::runtime_error("The game hasn't stored any files");
        std::filesystem::remove_all(servers.folder / device);
    }
    std::printf(
        "Killed the game in %d first starts, in %d of them after it had stored files. All second "
        "starts succeeded.\n",
        kills, withData);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int kills = 0;
    ruvo::CommandLine line(
        "game_start",
        "Measures how long players wait when they start the game. Opens a window, "
        "unless\nSDL_VIDEODRIVER=offscreen is set. Run it from the project's root.");
    line.add_option("KILLS", kills,
                    "Instead of measuring, kill the game in this many first starts\nduring the "
                    "downloads, and check that the second starts succeed")
        ->check(ruvo::CommandLine::Count());
    line.footer("Exit status: 0 for success, 1 if the game doesn't start.");
    try {
        // With four arguments, this program is the game that another instance has started.
        if (count == 5) {
            ruvo::RunGame(arguments[2], arguments[3], std::stoi(arguments[4]),
                          arguments[1] == std::string_view("--window"));
            return 0;
        }
        if (const auto end = line.ParseArguments(count, arguments)) return *end;
        const ruvo::Servers servers;
        kills == 0 ? MeasureStart(servers) : KillAndRestart(servers, kills);
        return 0;
    } catch (const std::exception& problem) {
        std::cerr << "game_start: " << problem.what() << '\n';
        return 1;
    }
}
