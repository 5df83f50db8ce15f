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
#include "host/ui/Interface.h"
#include "host/window/Window.h"
#include "player/model/TransferPets.h"
#include "wire/messages/AccountRequests.h"

/// The game.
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

/// The login at home stays when its player visits another server, which doesn't know it.
std::string DataOf(const Options& options) {
    if (!options.data.empty()) return options.data;
    return options.server.empty() ? "player" : "visitor";
}

void Run(const Options& options) {
    host::Window::Options shape;
    if (!options.size.empty()) shape.SetSize(options.size);

    host::Application application({.dataFolder = DataOf(options)});
    host::StartInterface();
    RegisterComponents();
    Apply(options);
    host::Window window(shape);
    // The game needs the device's date before its first frame.
    Service<host::Clock>().RunByItself();
    auto& game = MainApplication::Instance();
    game.GetNode().Add<MainGameControl>();
    game.EnableDebugMode = options.debug == "on";
    game.StartGame();
    if (!options.link.empty()) {
        game.GetNode().Send("receivedContent", TransferPets::FindText(options.link));
    }

    Subscription watching;
    if (!options.picture.empty()) {
        window.KeepPictures(true);
        watching = application.During(host::FramePhase::Input, [&] {
            if (Service<host::Clock>().RealTime() > options.after) application.Quit();
        });
    }
    window.Run();
    if (!options.picture.empty()) host::SavePicture(window.Picture(), options.picture);
    // A sound server that hangs would keep the closed game, and the player's folder with it.
    std::thread([] {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        std::_Exit(EXIT_SUCCESS);
    }).detach();
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Log::WriteCrashes();
    ruvo::Options options;
    ruvo::CommandLine line("ruvo", "The game.");
    line.add_option("--data", options.data,
                    "where this device keeps its login, settings and downloads\n(player, or "
                    "visitor with --server); with another folder, another\nplayer can play on the "
                    "same computer")
        ->type_name("FOLDER");
    line.add_option("--server", options.server,
                    "the computer on which the game server runs, with its port if it\nisn't 3340")
        ->type_name("HOST[:N]");
    line.add_option("--files", options.files,
                    "where the game's files are downloaded, if it isn't port 3380 there")
        ->type_name("ADDRESS");
    line.add_option("--port", options.port,
                    "the port of the game server on this computer, if it isn't 3340")
        ->type_name("N");
    line.add_option("--size", options.size, "the window's size")->type_name("540x960");
    line.add_option("--picture", options.picture,
                    "save a picture as PNG after some seconds and end")
        ->type_name("FILE");
    line.add_option("--after", options.after, "how many (8)")->type_name("SECONDS");
    line.add_option(
            "--debug", options.debug,
            "show the developers' tools in the main menu and in battles,\nif they have been built")
        ->type_name("on");
    line.add_option("LINK", options.link,
                    "a creature of the earlier game, which comes after the login, once")
        ->check([](const std::string& text) {
            return ruvo::TransferPets::ReadTransfer(ruvo::TransferPets::FindText(text))
                       ? ""
                       : "This is no link with a whole creature (--server NUMBER joins somebody)";
        });
    return line.Run(count, arguments, [&] {
        try {
            ruvo::Run(options);
        } catch (const std::exception& problem) {
            ruvo::host::ShowProblem(problem.what());
            throw;
        }
    });
}
