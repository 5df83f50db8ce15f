#include <charconv>
#include <csignal>
#include <iostream>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "practice-server/EventTurns.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "practice-server/Residents.h"
#include "practice-server/Things.h"

/// Runs the practice server until it is told to end.
namespace ruvo {
namespace {

constexpr std::string_view usage =
    "practice_server [--port N] [--files-port N] [--folder PATH] [--address IP]\n"
    "  --port N        the port to listen on; 0 takes a free one (3340)\n"
    "  --files-port N  the port from which the game's files are downloaded (3380)\n"
    "  --folder PATH   where the accounts are kept (practice-accounts)\n"
    "  --address IP    who may connect: 127.0.0.1 only this computer, 0.0.0.0 the whole network\n";

uint16_t ReadPort(std::string_view text) {
    uint16_t port = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    if (error != std::errc() || end != text.data() + text.size()) {
        throw std::invalid_argument("--port needs a number from 0 to 65535.");
    }
    return port;
}

struct Options : practice::PracticeServer::Options {
    uint16_t filesPort = 3380;
};

Options ReadOptions(std::span<char* const> arguments) {
    Options options{{.folder = "practice-accounts", .port = 3340}};
    for (std::size_t i = 0; i + 1 < arguments.size(); i += 2) {
        const std::string_view name = arguments[i], value = arguments[i + 1];
        if (name == "--port") {
            options.port = ReadPort(value);
        } else if (name == "--files-port") {
            options.filesPort = ReadPort(value);
        } else if (name == "--folder") {
            options.folder = value;
        } else if (name == "--address") {
            options.address = value;
        } else {
            throw std::invalid_argument("Unknown argument " + std::string(name) + ".");
        }
    }
    if (arguments.size() % 2 != 0) {
        throw std::invalid_argument(std::string(arguments.back()) + " needs a value.");
    }
    return options;
}

std::filesystem::path Bundles() {
    return host::Application::Current().GetOptions().assetsFolder / "bundles";
}

Json ReadTables() {
    const auto file = Bundles() / "staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error("There is no " + file.string());
    return ParseJson(practice::WithEventTurns(*text, practice::Now()), file.string());
}

/// Each week the next event opens, for the server and for whoever starts the game from then on.
void OpenEventsUntil(const sigset_t& ends, practice::PracticeServer& server,
                     practice::FileServer& files) {
    constexpr timespec untilNextLook{600, 0};
    int64_t turn = practice::EventTurn(practice::Now());
    while (sigtimedwait(&ends, nullptr, &untilNextLook) < 0) {
        if (practice::EventTurn(practice::Now()) == turn) continue;
        try {
            server.Run([tables = ReadTables()] { Service<StaticDataContainer>().Replace(tables); });
            files.Offer(practice::PackAssets(Bundles(), files.Address()));
            turn = practice::EventTurn(practice::Now());
        } catch (const std::exception& problem) {
            Log::Exception("The next event cannot open", problem);
        }
    }
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    try {
        if (count == 2 && arguments[1] == std::string_view("--help")) {
            std::cout << ruvo::usage;
            return 0;
        }
        const auto options = ruvo::ReadOptions({arguments + 1, arguments + count});
        // Before the server's thread begins, so that only this one is woken.
        sigset_t ends;
        sigemptyset(&ends);
        sigaddset(&ends, SIGINT);
        sigaddset(&ends, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &ends, nullptr);

        const ruvo::host::Application application;
        ruvo::Service<ruvo::host::Clock>().RunByItself();
        ruvo::Service<ruvo::StaticDataContainer>().Load(ruvo::ReadTables());
        ruvo::practice::MoveInResidents(options.folder);
        ruvo::practice::PracticeServer server(options);
        ruvo::practice::FileServer files(options.filesPort);
        files.Offer(ruvo::practice::PackAssets(ruvo::Bundles(), files.Address()));
        std::cout << "Listening on " << options.address << " port " << server.Port()
                  << "; the files are at " << files.Address() << std::endl;
        ruvo::OpenEventsUntil(ends, server, files);
        return 0;
    } catch (const std::exception& problem) {
        std::cerr << "practice_server: " << problem.what() << '\n';
        return 2;
    }
}
