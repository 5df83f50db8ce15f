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
#include "player/model/TransferPets.h"
#include "wire/messages/AccountRequests.h"

/// The game's entry point.
namespace ruvo {
namespace {

struct Options {
    std::string data, files, server, size, picture, link;
    int32_t port = 0;
    double after = 8;
    std::string debug = "off";
};

void Apply(const Options& options) {
    auto& settings = Service<Settings>();
    if (options.port > 0) settings.serverPort = options.port;
    if (!options.server.empty()) settings.ChooseServer(options.server);
    if (!options.files.empty()) {
        const std::string slash = options.files.ends_with('/') ? "" : "/";
        settings.versionPath = options.files + slash + "quellar/v2.0/Android/version.json";
    }
}

/// Returns the data folder. Other servers use a separate folder, since the login for the default
/// server isn't valid there.
std::string GetDataFolder(const Options& options) {
    if (!options.data.empty()) return options.data;
    return options.server.empty() ? "player" : "visitor";
}

void Run(const Options& options) {
    host::Window::Options shape;
    if (!options.size.empty()) shape.SetSize(options.size);

    host::Application application({.dataFolder = GetDataFolder(options)});
    host::StartUi();
    RegisterComponents();
    Apply(options);
    host::Window window(shape);
    // Starts the clock early, because the game needs the current date before the first frame.
    Service<host::Clock>().FollowSystemClock();
    auto& game = MainApplication::Instance();
    game.GetNode().Add<MainGameControl>();
    game.EnableDebugMode = options.debug == "on";
    game.StartGame();
    if (!options.link.empty()) {
        game.GetNode().Send("receivedContent", TransferPets::ExtractTransferText(options.link));
    }

    Subscription watching;
    if (!options.picture.empty()) {
        window.SetKeepsFrames(true);
        watching = application.Subscribe(host::FramePhase::Input, [&] {
            if (Service<host::Clock>().RealTime() > options.after) application.Quit();
        });
    }
    window.Run();
    if (!options.picture.empty()) host::SaveImage(window.LastFrame(), options.picture);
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
    ruvo::CommandLine line("ruvo", "Starts the game.");
    line.add_option(
            "--data", options.data,
            "Folder for the player's login, settings and downloads\n(default: player, or visitor "
            "with --server). Use a different\nfolder for each player on this computer.")
        ->type_name("FOLDER");
    line.add_option("--server", options.server, "Server to play on (default port: 3340)")
        ->type_name("HOST[:PORT]");
    line.add_option("--files", options.files,
                    "Web server with the game's files (default: port 3380 of the\ngame server)")
        ->type_name("URL");
    line.add_option("--port", options.port,
                    "Port of the game server on this computer (default: 3340)")
        ->type_name("PORT");
    line.add_option("--size", options.size, "Size of the window, for example 540x960")
        ->type_name("WIDTHxHEIGHT");
    line.add_option("--picture", options.picture, "Save a screenshot as PNG and exit")
        ->type_name("FILE");
    line.add_option("--after", options.after, "Time before the screenshot (default: 8)")
        ->type_name("SECONDS");
    line.add_option(
            "--debug", options.debug,
            "Show the developer tools in the main menu and in battles, if\nthis build has them")
        ->type_name("on");
    line.add_option("LINK", options.link,
                    "Link that brings a creature over from the previous game. It\nworks once.")
        ->check([](const std::string& text) {
            return ruvo::TransferPets::ParseTransferText(
                       ruvo::TransferPets::ExtractTransferText(text))
                       ? ""
                       : "This isn't a complete link from the previous game. To join another "
                         "player, use --server ADDRESS.";
        });
    return line.Run(count, arguments, [&] {
        try {
            ruvo::Run(options);
        } catch (const std::exception& problem) {
            ruvo::host::ShowErrorBox(problem.what());
            throw;
        }
    });
}
