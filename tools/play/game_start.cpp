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

/// Starts the game as a player would, either to measure the startup time or to test whether the
/// game survives being killed.
namespace ruvo {
namespace {

using Time = std::chrono::steady_clock;

// The game. It runs in a separate process and reports its progress.

void Print(std::string_view step) {
    std::cout << step << std::endl;
}

/// A simulated player, who reports each step once.
class SimulatedPlayer {
public:
    explicit SimulatedPlayer(bool shouldEnterGame) : shouldEnterGame(shouldEnterGame) {}

    void Update() {
        auto& scenes = SceneManager::Instance();
        const auto* const title = dynamic_cast<GameStartScene*>(scenes.getScene());
        // The title first appears in this frame, so the player continues in a later one.
        if (title && ReportStep("title")) return;
        if (title && title->CurrentStatus() == GameStartScene::Status::Finish &&
            ReportStep("ready")) {
            if (!shouldEnterGame) return host::Application::Current().Quit();
            ReportStep("tap");
            Click(title->GetUIHolder().Current()->GetNode(), "Content/BtnStartGame");
        }
        auto* const nameHud = HUDController::Instance().findHUD<CreateProfileHUD>();
        if (nameHud && ReportStep("name")) {
            nameHud->GetNode().GetInChildren<host::InputField>()->SetText("Mochi");
            Click(nameHud->GetNode(), "Bg/BtnConfirm");
        }
        if (scenes.getCurrentSceneName() == "Home" && !scenes.IsLoading() && ReportStep("home")) {
            host::Application::Current().Quit();
        }
    }

private:
    static void Click(const host::Node& root, std::string_view path) {
        root.Find(path)->Get<UIButton>()->Clicked();
    }
    bool ReportStep(const std::string& step) {
        const bool isNew = reportedSteps.insert(step).second;
        if (isNew) Print(step);
        return isNew;
    }

    bool shouldEnterGame;
    std::set<std::string> reportedSteps;
};

/// Runs the game until it quits. Without a window, game time runs faster than real time.
void RunGame(const std::string& folder, const std::string& files, int32_t port, bool hasWindow) {
    host::Application application({.dataFolder = folder});
    host::StartUi();
    RegisterComponents();
    auto& settings = Service<Settings>();
    settings.versionUrl = files + practice::versionFilePath;
    settings.serverDomain = "127.0.0.1";
    settings.serverPort = port;
    const auto window =
        hasWindow ? std::make_unique<host::Window>(host::Window::Options{}) : nullptr;
    MainApplication::Instance().GetNode().Add<MainGameControl>();
    MainApplication::Instance().StartGame();
    SimulatedPlayer player(hasWindow);
    const auto frameSubscription =
        application.Subscribe(host::FramePhase::Input, [&] { player.Update(); });
    if (window) return window->Run();
    while (!application.IsQuitting()) {
        application.AdvanceFrame(0.02);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// The process that starts the game

class GameProcess {
public:
    GameProcess(const std::filesystem::path& folder, const std::string& files,
                const std::string& port, bool hasWindow)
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
        servedFiles = practice::PackAssets("assets/bundles", files.GetBaseUrl());
        files.SetFiles(servedFiles);
        server.emplace(practice::PracticeServer::Options{.folder = folder / "accounts", .port = 0});
    }
    ~Servers() { std::filesystem::remove_all(folder); }

    GameProcess Start(const std::string& device, bool hasWindow) const {
        return GameProcess(folder / device, files.GetBaseUrl(), std::to_string(server->Port()),
                           hasWindow);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("game-start-" + std::to_string(getpid()));
    host::Application application;
    practice::FileServer files;
    practice::WebFiles servedFiles;
    std::optional<practice::PracticeServer> server;
};

/// Measures the first and the second start of the game. Excludes the loading scene, which is shown
/// for a fixed time at each scene change.
void MeasureStart(const Servers& servers) {
    constexpr double loadingScreenDuration = 1;
    for (const char* const start : {"first", "second"}) {
        const auto begin = Time::now();
        GameProcess game = servers.Start("player", true);
        const auto title = game.WaitFor("title"), ready = game.WaitFor("ready"),
                   tap = game.WaitFor("tap"), home = game.WaitFor("home");
        const auto seconds = [](Time::duration time) {
            return std::chrono::duration<double>(time).count();
        };
        std::printf(
            "The %s start: title screen after %.2f s, its buttons %.2f s later, town %.2f s after "
            "the tap\n",
            start, seconds(title - begin) - 2 * loadingScreenDuration, seconds(ready - title),
            seconds(home - tap) - loadingScreenDuration);
    }
}

/// Returns the number of files that the game has stored. Throws if one is incomplete.
int CountStoredFiles(const Servers& servers, const std::filesystem::path& folder) {
    std::error_code none;
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder, none)) {
        // A file that was being written when the game was killed is never read.
        if (file.path().extension() == ".new") continue;
        const auto bytes = host::ReadFile(file);
        const auto hasSameContent = [&](const auto& offered) { return offered.second == bytes; };
        if (std::ranges::none_of(servers.servedFiles, hasSameContent)) {
            throw std::runtime_error("A stored file is incomplete");
        }
        ++count;
    }
    return count;
}

/// Kills the game at various times during its downloads, and starts it again.
void KillAndRestart(const Servers& servers, int kills) {
    Time::duration downloadDuration;
    {
        GameProcess game = servers.Start("unharmed", false);
        const auto title = game.WaitFor("title");
        downloadDuration = game.WaitFor("ready") - title;
    }
    std::mt19937 randomEngine(1);
    int killsAfterDownload = 0;
    for (int i = 0; i < kills; ++i) {
        const std::string device = "killed" + std::to_string(i);
        {
            GameProcess game = servers.Start(device, false);
            game.WaitFor("title");
            std::this_thread::sleep_for(downloadDuration *
                                        std::uniform_real_distribution(0.0, 1.0)(randomEngine));
        }
        const auto folder = servers.folder / device / "downloads";
        killsAfterDownload += CountStoredFiles(servers, folder) > 0 ? 1 : 0;
        servers.Start(device, false).WaitFor("ready");
        if (CountStoredFiles(servers, folder) == 0)
            throw std::runtime_error("The game hasn't stored any files");
        std::filesystem::remove_all(servers.folder / device);
    }
    std::printf(
        "Killed the game in %d first starts, in %d of them after it had stored files. All second "
        "starts succeeded.\n",
        kills, killsAfterDownload);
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
        // With four arguments, this process runs the game for another instance of the program.
        if (count == 5) {
            ruvo::RunGame(arguments[2], arguments[3], std::stoi(arguments[4]),
                          arguments[1] == std::string_view("--window"));
            return 0;
        }
        if (const auto end = line.ParseArguments(count, arguments)) return *end;
        const ruvo::Servers servers;
        kills == 0 ? MeasureStart(servers) : KillAndRestart(servers, kills);
        return 0;
    } catch (const std::exception& exception) {
        std::cerr << "game_start: " << exception.what() << '\n';
        return 1;
    }
}
