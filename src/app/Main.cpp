#include <charconv>
#include <cstdio>
#include <iostream>
#include <map>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "connection/answers/MainGameControl.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/ui/Interface.h"
#include "host/window/Window.h"
#include "player/model/TransferPets.h"

/// The game.
namespace ruvo {
namespace {

constexpr std::string_view usage = R"(usage: ruvo [option value]... [link]
  --data FOLDER     where this device keeps its login, settings and downloads (player); with
                    another folder, another player can play on the same computer
  --files ADDRESS   where the game's files are downloaded, with a slash at the end
  --server HOST:N   the game server and its port
  --size 540x960    the window's size
  --picture FILE    save a picture as PNG after some seconds and end
  --after SECONDS   how many (8)
  --debug on        show the developers' tools in the main menu and in battles, if they have
                    been built

The earlier game hands over a creature as a link, which has "id=" and the creature in it. The creature
comes after the login, once.
)";

using Options = std::map<std::string, std::string>;

void Apply(const Options& options) {
    auto& settings = Service<Settings>();
    if (const auto files = options.find("--files"); files != options.end()) {
        settings.versionPath = files->second + "quellar/v2.0/Android/version.json";
    }
    const auto server = options.find("--server");
    if (server == options.end()) return;
    const std::string& text = server->second;
    const std::size_t colon = text.rfind(':');
    const char* const end = text.data() + text.size();
    if (colon == text.npos ||
        std::from_chars(text.data() + colon + 1, end, settings.serverPort).ptr != end) {
        throw std::invalid_argument("--server needs a host and a port, such as 127.0.0.1:3340.");
    }
    settings.serverDomain = text.substr(0, colon);
}

void Run(const Options& options) {
    const auto valueOf = [&](const char* name, const char* missing) {
        const auto found = options.find(name);
        return found == options.end() ? std::string(missing) : found->second;
    };
    host::Window::Options shape;
    std::sscanf(valueOf("--size", "").c_str(), "%dx%d", &shape.width, &shape.height);

    host::Application application({.dataFolder = valueOf("--data", "player")});
    host::StartInterface();
    RegisterComponents();
    Apply(options);
    host::Window window(shape);
    auto& game = MainApplication::Instance();
    game.GetNode().Add<MainGameControl>();
    game.EnableDebugMode = valueOf("--debug", "off") == "on";
    game.StartGame();
    if (const auto creature = options.find("link"); creature != options.end()) {
        game.GetNode().Send("receivedContent", creature->second);
    }

    const std::string picture = valueOf("--picture", "");
    const double end = std::stod(valueOf("--after", "8"));
    Subscription watching;
    if (!picture.empty()) {
        window.KeepPictures(true);
        watching = application.During(host::FramePhase::Input, [&] {
            if (Service<host::Clock>().RealTime() > end) application.Quit();
        });
    }
    window.Run();
    if (!picture.empty()) host::SavePicture(window.Picture(), picture);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Options options;
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i];
        if (const std::string creature = ruvo::TransferPets::FindText(name); !creature.empty()) {
            options["link"] = creature;
            --i;
            continue;
        }
        const bool isKnown = ruvo::usage.find("  " + name + " ") != std::string_view::npos;
        if (!isKnown || i + 1 == count) {
            const bool isQuestion = name == "-h" || name == "--help";
            (isQuestion ? std::cout : std::cerr) << ruvo::usage;
            return isQuestion ? 0 : 2;
        }
        options[name] = arguments[i + 1];
    }
    try {
        ruvo::Run(options);
        return 0;
    } catch (const std::exception& problem) {
        std::cerr << "ruvo: " << problem.what() << '\n';
        return 1;
    }
}
