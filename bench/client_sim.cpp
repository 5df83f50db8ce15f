#include <algorithm>
#include <charconv>
#include <future>
#include <iostream>
#include <mutex>
#include <span>

#include "base/Json.h"
#include "connection/SimpleSocket.h"
#include "connection/model/ProfileManager.h"
#include "connection/model/answers/ReadAnswer.h"
#include "definitions/Formulas.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/device/SecretStore.h"
#include "wire/messages/AccountRequests.h"

/// Logs in to a game server without a window, and tells who the player is.
namespace ruvo {
namespace {

constexpr std::string_view usage =
    "client_sim [--address HOST] [--port N] [--data FOLDER] [--name NAME] [--id ID --password P]\n"
    "  --data FOLDER    remembers the device and the login there (none)\n"
    "  --name NAME      what a new player is called (Player)\n"
    "  --id, --password log in with a one-time password\n"
    "It answers 0 after a login, 1 when the server refuses or is gone, and 2 for bad input.\n";

struct Options {
    std::string address = "127.0.0.1", port = "3340", data, name = "Player", id, password;
};

Options ReadOptions(std::span<char* const> arguments) {
    Options options;
    const std::pair<std::string_view, std::string*> known[] = {
        {"--address", &options.address}, {"--port", &options.port},
        {"--data", &options.data},       {"--name", &options.name},
        {"--id", &options.id},           {"--password", &options.password}};
    for (std::size_t i = 0; i < arguments.size(); i += 2) {
        const auto* const found =
            std::ranges::find(known, std::string_view(arguments[i]),
                              &std::pair<std::string_view, std::string*>::first);
        if (found == std::end(known) || i + 1 == arguments.size()) {
            throw std::invalid_argument("What is " + std::string(arguments[i]) + "?");
        }
        *found->second = arguments[i + 1];
    }
    return options;
}

Json ReadAsset(const std::string& name) {
    const auto file = host::Application::Current().GetOptions().assetsFolder / name;
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error("There is no " + file.string());
    return ParseJson(*text, name);
}

MessageBody LoginRequest(const Options& options) {
    const std::string device = host::DeviceId();
    const std::string stored = Service<ProfileManager>().UniqueIdentifier();
    if (!options.id.empty()) {
        return EncodeRequest(
            C2SLoginAccount::Build(Def::Platform, device, options.id, options.password));
    }
    if (!stored.empty()) {
        return EncodeRequest(C2SLoginAccount::Build(Def::Platform, device, stored, ""));
    }
    return EncodeRequest(C2SCreateAccount::Build(device, options.name, 1, Def::Platform, ""));
}

void Print(const Player& player, const NetProfile& profile) {
    std::cout << player.Alias() << " (" << player.UniqueIdentitifer() << "), level "
              << player.Level() << "\n"
              << player.Money() << " coins, " << player.Gems() << " gems, " << player.Trophies()
              << " trophies\n\nCreatures\n";
    for (const auto& ruvo : player.Ruvos().GetAllRuvo()) {
        std::cout << "  " << Def::GetRuvoName(ruvo->PID())
                  << (ruvo->Status() == RuvoStatus::kLocateEgg ? " (egg)" : "") << ", level "
                  << ruvo->Level() << ": HP " << ruvo->HP() << ", attack " << ruvo->Attack()
                  << ", defence " << ruvo->Defense() << ", magic " << ruvo->AbilityAttack()
                  << ", ward " << ruvo->AbilityDefense() << "\n";
    }
    std::cout << "\nTeams\n";
    for (const Team& team : player.Teams().GetAllTeam()) {
        if (team.GetMembersCount() == 0) continue;
        std::cout << "  " << team.Index() + 1 << ":";
        for (const std::string& uid : team.GetMembers()) {
            const auto ruvo = player.Ruvos().getRuvo(uid);
            std::cout << " " << (ruvo ? Def::GetRuvoName(ruvo->PID()) : "-");
        }
        std::cout << "\n";
    }
    std::cout << "\nQuests: " << profile.quests.size() << ", friends: " << profile.friends.size()
              << ", mails: " << profile.mails.size()
              << ", alliance: " << (profile.allianceInfo ? profile.allianceInfo->alias : "none")
              << "\n";
}

uint16_t ReadPort(const std::string& text) {
    uint16_t port = 0;
    const char* const end = text.data() + text.size();
    const auto [read, error] = std::from_chars(text.data(), end, port);
    if (error != std::errc() || read != end) {
        throw std::invalid_argument("--port needs a number from 0 to 65535.");
    }
    return port;
}

/// The server's answer to one request; empty when there is none.
MessageBody Ask(const host::NetworkAddress& address, const MessageBody& request) {
    using namespace std::chrono_literals;
    struct Waiting {
        std::promise<void> connected;
        std::promise<MessageBody> answer;
        std::once_flag answered;
        void Answer(MessageBody body) {
            std::call_once(answered, [&] { answer.set_value(std::move(body)); });
        }
    };
    // The network may still call when nobody waits any more.
    const auto waiting = std::make_shared<Waiting>();
    const auto socket = SimpleSocket::Create(
        address, {[waiting] { waiting->connected.set_value(); },
                  [waiting](MessageBody body) { waiting->Answer(std::move(body)); },
                  [waiting] { waiting->Answer({}); }});
    if (waiting->connected.get_future().wait_for(5s) != std::future_status::ready) return {};
    socket->Send({PacketType::kStreamPacket, request});
    auto answer = waiting->answer.get_future();
    return answer.wait_for(10s) == std::future_status::ready ? answer.get() : MessageBody();
}

void Run(const Options& options) {
    Service<StaticDataContainer>().Load(ReadAsset("bundles/staticdata/data.json~"));
    Service<LangaugePack>().AddLanguageData(
        LangaugePack(ReadAsset("bundles/staticdata/lang.json~"), "lang.json~"));
    const auto address = host::ResolveHost(options.address, ReadPort(options.port)).at(0);
    const MessageBody body = Ask(address, LoginRequest(options));
    if (body.empty()) throw std::runtime_error("The server does not answer.");
    if (Decode<MPSimpleIncomePacket>(body).type == InnerGamePacketType::kReceivedError) {
        const std::string code = Decode<MPError>(body).errorMsg.value_or("");
        throw std::runtime_error(LanguageMgr::getText("error/code/" + code));
    }
    const auto profile = ReadAnswer<NetProfile>(body);
    Service<ProfileManager>().createMe(profile);
    Print(Service<ProfileManager>().Me(), profile);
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
        const ruvo::host::Application application({.dataFolder = options.data});
        ruvo::Run(options);
        return 0;
    } catch (const std::invalid_argument& problem) {
        std::cerr << "client_sim: " << problem.what() << '\n';
        return 2;
    } catch (const std::exception& problem) {
        std::cerr << "client_sim: " << problem.what() << '\n';
        return 1;
    }
}
