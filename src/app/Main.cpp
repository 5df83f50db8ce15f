#include <charconv>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "base/CommandLine.h"
#include "connection/answers/MainGameControl.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/ui/Interface.h"
#include "host/window/Window.h"
#include "player/model/TransferPets.h"

/// The game.
namespace ruvo {
namespace {

struct Options {
    std::string data = "player", files, server, size, picture, link;
    double after = 8;
    std::string debug = "off";
};

void Apply(const Options& options) {
    auto& settings = Service<Settings>();
    if (!options.files.empty()) {
        const std::string slash = options.files.ends_with('/') ? "" : "/";
        settings.versionPath = options.files + slash + "quellar/v2.0/Android/version.json";
    }
    const std::string& text = options.server;
    if (text.empty()) return;
    const std::size_t colon = text.rfind(':');
    const char* const end = text.data() + text.size();
    uint16_t port = 0;
    if (colon == text.npos || std::from_chars(text.data() + colon + 1, end, port).ptr != end ||
        port == 0) {
        throw std::invalid_argument("--server needs a host and a port, such as 127.0.0.1:3340.");
    }
    settings.serverPort = port;
    settings.serverDomain = text.substr(0, colon);
}

void Run(const Options& options) {
    host::Window::Options shape;
    if (!options.size.empty()) shape.SetSize(options.size);

    host::Application application({.dataFolder = options.data});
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
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Options options;
    ruvo::CommandLine line("ruvo", "The game.");
    line.add_option("--data", options.data,
                    "where this device keeps its login, settings and downloads\n(player); with "
                    "another folder, another player can play on the\nsame computer")
        ->type_name("FOLDER");
    line.add_option("--files", options.files, "where the game's files are downloaded")
        ->type_name("ADDRESS");
    line.add_option("--server", options.server, "the game server and its port")
        ->type_name("HOST:N");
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
            return ruvo::TransferPets::FindText(text).empty() ? "The link lacks a creature" : "";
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
