#include <chrono>
#include <cstdlib>
#include <thread>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "base/CommandLine.h"
#include "base/Log.h"
#include "connection/answers/MainGameControl.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/ui/StartUi.h"
#include "host/window/Window.h"
#include "player/model/CreatureTransferManager.h"
#include "wire/messages/AccountRequests.h"

/// The game's entry point.
namespace ruvo {
namespace {

struct Options {
    std::string data, filesUrl, server, size, screenshotFile, link;
    int32_t port = 0;
    double screenshotDelay = 8;
    std::string debug = "off";
};

void Apply(const Options& options) {
    auto& settings = Service<Settings>();
    if (options.port > 0) settings.serverPort = options.port;
    if (!options.server.empty()) settings.SelectServer(options.server);
    if (!options.filesUrl.empty()) {
        const std::string separator = options.filesUrl.ends_with('/') ? "" : "/";
        settings.versionUrl = options.filesUrl + separator + "quellar/v2.0/Android/version.json";
    }
}

/// Returns the data folder. Other servers use a separate folder, since the login for the default
/// server isn't valid there.
std::string GetDataFolder(const Options& options) {
    if (!options.data.empty()) return options.data;
    return options.server.empty() ? "player" : "visitor";
}

void RunGame(const Options& options) {
    host::Window::Options windowOptions;
    if (!options.size.empty()) windowOptions.SetSize(options.size);

    host::Application application({.dataFolder = GetDataFolder(options)});
    host::StartUi();
    RegisterComponents();
    Apply(options);
    host::Window window(windowOptions);
    // Starts the clock early, because the game needs the current date before the first frame.
    Service<host::Clock>().FollowSystemClock();
    auto& game = MainApplication::Instance();
    game.GetNode().Add<MainGameControl>();
    game.EnableDebugMode = options.debug == "on";
    game.StartGame();
    if (!options.link.empty()) {
        game.GetNode().Send("receivedContent",
                            CreatureTransferManager::ExtractTransferCode(options.link));
    }

    Subscription quitSubscription;
    if (!options.screenshotFile.empty()) {
        window.SetFrameCaptureEnabled(true);
        quitSubscription = application.Subscribe(host::FramePhase::Input, [&] {
            if (Service<host::Clock>().RealTime() > options.screenshotDelay) application.Quit();
        });
    }
    window.Run();
    if (!options.screenshotFile.empty())
        host::SaveImage(window.LastFrame(), options.screenshotFile);
    // Forces the process to exit if the sound server hangs. Otherwise it would keep the data folder
    // locked.
    std::thread([] {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        std::_Exit(EXIT_SUCCESS);
    }).detach();
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Log::InstallCrashHandler();
    ruvo::Options options;
    ruvo::CommandLine commandLine("ruvo", "Starts the game.");
    commandLine
        .add_option(
            "--data", options.data,
            "Folder for the player's login, settings and downloads\n(default: player, or visitor "
            "with --server). Use a different\nfolder for each player on this computer.")
        ->type_name("FOLDER");
    commandLine.add_option("--server", options.server, "Server to play on (default port: 3340)")
        ->type_name("HOST[:PORT]");
    commandLine
        .add_option("--files", options.filesUrl,
                    "Web server with the game's files (default: port 3380 of the\ngame server)")
        ->type_name("URL");
    commandLine
        .add_option("--port", options.port,
                    "Port of the game server on this computer (default: 3340)")
        ->type_name("PORT");
    commandLine.add_option("--size", options.size, "Size of the window, for example 540x960")
        ->type_name("WIDTHxHEIGHT");
    commandLine
        .add_option("--picture", options.screenshotFile, "Save a screenshot as PNG and exit")
        ->type_name("FILE");
    commandLine
        .add_option("--after", options.screenshotDelay, "Time before the screenshot (default: 8)")
        ->type_name("SECONDS");
    commandLine
        .add_option(
            "--debug", options.debug,
            "Show the developer tools in the main menu and in battles, if\nthis build has them")
        ->type_name("on");
    commandLine
        .add_option("LINK", options.link,
                    "Link that brings a creature over from the previous game. It\nworks once.")
        ->check([](const std::string& text) {
            return ruvo::CreatureTransferManager::ParseTransferCode(
                       ruvo::CreatureTransferManager::ExtractTransferCode(text))
                       ? ""
                       : "This isn't a complete link from the previous game. To join another "
                         "player, use --server ADDRESS.";
        });
    return commandLine.Run(count, arguments, [&] {
        try {
            ruvo::RunGame(options);
        } catch (const std::exception& error) {
            ruvo::host::ShowErrorBox(error.what());
            throw;
        }
    });
}
