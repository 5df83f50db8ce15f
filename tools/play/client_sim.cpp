#include <algorithm>
#include <fstream>
#include <iostream>
#include <thread>

#include "alliance/model/AllianceManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "app/Components.h"
#include "app/MainApplication.h"
#include "base/CommandLine.h"
#include "base/Json.h"
#include "base/Text.h"
#include "connection/NetworkHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "economy/model/AuctionManager.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/device/SecretStore.h"
#include "host/ui/StartUi.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "social/model/MailsManager.h"
#include "tools/play/ClientTrace.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AllRequests.h"

/// A headless client. Logs in to a game server, prints the player's state, sends the requests of a
/// script, and prints their effects.
namespace ruvo {

/// Unused request fields are null in scripts.
template <>
struct JsonSerializer<IgnoredSlot> {
    static void Read(const Json&, IgnoredSlot&, const JsonPath&) {}
};

namespace {

using namespace std::chrono_literals;

struct Options {
    std::string address = "127.0.0.1", data, name = "Player", id, password, script;
    uint16_t port = 3340;
};

Json ReadAsset(const std::string& name) {
    const auto file = host::Application::Current().GetOptions().assetsFolder / name;
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error(file.string() + " not found");
    return ParseJson(*text, name);
}

void Print(Player& player) {
    std::cout << player.Alias() << " (" << player.UniqueIdentitifer() << "), level "
              << player.Level() << "\n"
              << player.Money() << " coins, " << player.Gems() << " gems, " << player.Trophies()
              << " trophies\n\nCreatures\n";
    for (const auto& ruvo : player.Ruvos().GetAllRuvo()) {
        std::cout << "  " << Def::GetRuvoName(ruvo->SpeciesId())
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
            std::cout << " " << (ruvo ? Def::GetRuvoName(ruvo->SpeciesId()) : "-");
        }
        std::cout << "\n";
    }
    const auto& alliance = player.Alliance().CurrentAlliance();
    std::cout << "\nFriends: " << player.Friends().GetCount()
              << ", mails: " << player.Mails().GetCount()
              << ", alliance: " << (alliance ? alliance->alias : "none") << "\n";
}

using Seconds = std::chrono::duration<double>;

/// Runs the game until the condition is true. Returns false if that takes too long.
template <class Condition>
bool RunUntil(const Condition& condition, Seconds timeout = 10s) {
    const auto end = std::chrono::steady_clock::now() + timeout;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        host::Application::Current().AdvanceFrame(0.01);
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

void RunFor(Seconds time) {
    RunUntil([] { return false; }, time);
}

// Requests

using Requests = std::map<std::string_view, void (*)(const Json&)>;

template <class Request>
void Send(const Json& members) {
    Request request;
    ReadJson(members, request, JsonPath::HandWritten(wireName<Request>));
    request.type = Request::TYPE;
    NetworkHelper::Instance().send(request);
}

template <class... Types>
void AddRequests(WireTypes<Types...>, Requests& requests) {
    const auto add = [&]<class Type>(std::type_identity<Type>) {
        if constexpr (std::derived_from<Type, OutComeRequest>) {
            requests.emplace(wireName<Type>, Send<Type>);
        }
    };
    (add(std::type_identity<Types>()), ...);
}

Requests GetAllRequests() {
    Requests requests;
    std::apply([&](auto... themes) { (AddRequests(themes, requests), ...); }, AllRequests());
    return requests;
}

/// Returns the values of script variables such as "$creature0".
std::map<std::string, std::string> GetScriptVariables() {
    std::map<std::string, std::string> names;
    const auto add = [&](const std::string& kind, const auto& objects, const auto& getId) {
        int index = 0;
        for (const auto& object : objects)
            names["$" + kind + std::to_string(index++)] = getId(*object);
    };
    const auto uid = [](const Ruvo& ruvo) { return ruvo.UID(); };
    const auto isEgg = [](const Ruvo& ruvo) {
        using enum RuvoStatus;
        const RuvoStatus status = ruvo.Status();
        return status == kLocateEgg || status == kLocateHatch || status == kLocateGuild;
    };
    Player& me = Me();
    names["$me"] = me.UniqueIdentitifer();
    add("creature", me.Ruvos().GetAllRuvo([&](const Ruvo& ruvo) { return !isEgg(ruvo); }), uid);
    add("egg", me.Ruvos().GetAllRuvo(isEgg), uid);
    add("partner", me.OnceRuvos().GetAll(), uid);
    add("mail", me.Mails().getMails(), [](const Mail& mail) { return mail.id; });
    add("friend", me.Friends().GetFriends(Friend::FriendRelationShip::kRelationAcept),
        [](const Friend& known) { return known.UniqueIdentitifer(); });
    add("offer", Service<AuctionManager>().GetSellerList(),
        [](const AuctionSeller& offer) { return offer.snapshot->UID(); });
    // Search results come before the ranking.
    const auto& allianceManager = Service<GlobalAllianceManager>();
    auto alliances = allianceManager.GetSearchResults();
    std::ranges::copy(allianceManager.GlobalList(), std::back_inserter(alliances));
    add("alliance", alliances, [](const SimpleAllianceInfo& alliance) { return alliance.uid; });
    return names;
}

std::string ExpandVariables(std::string text) {
    // Replaces longer names first, because "$egg1" is also the start of "$egg12".
    const auto names = GetScriptVariables();
    for (auto name = names.rbegin(); name != names.rend(); ++name) {
        text = ReplaceAll(text, name->first, name->second);
    }
    if (const std::size_t unknownStart = text.find('$'); unknownStart != text.npos) {
        throw std::invalid_argument(
            "Unknown name: " +
            text.substr(unknownStart, text.find('"', unknownStart) - unknownStart));
    }
    return text;
}

// Running a script

void LogIn(const Options& options) {
    auto& network = NetworkHelper::Instance();
    const auto& profiles = Service<ProfileManager>();
    std::string errorMessage;
    const Subscription errorSubscription = NotificationHelper::Instance().On(
        NotificationDef::kEventSocketOnError, [&](const std::string& code) {
            errorMessage = LanguageMgr::getText("error/code/" + code);
        });
    network.ConnectSocket(options.address, options.port);
    if (!RunUntil([&] { return network.isConnected(); })) {
        throw std::runtime_error("The server isn't responding");
    }
    const std::string device = host::DeviceId();
    const std::string storedId = profiles.UniqueIdentifier();
    if (!options.id.empty()) {
        network.send(C2SLoginAccount::Build(Def::Platform, device, options.id, options.password));
    } else if (!storedId.empty()) {
        network.send(C2SLoginAccount::Build(Def::Platform, device, storedId, ""));
    } else {
        network.send(C2SCreateAccount::Build(device, options.name, 1, Def::Platform, ""));
    }
    RunUntil(
        [&] { return profiles.IsSignedIn() || !errorMessage.empty() || !network.isConnected(); });
    if (!errorMessage.empty()) throw std::runtime_error(errorMessage);
    if (!profiles.IsSignedIn()) throw std::runtime_error("The server isn't responding");
}

/// Waits for the response, and for the messages that follow it immediately.
void WaitForResponse() {
    const auto hasResponse = [] {
        return !Service<host::Scenes>().FindComponent<LoadingHUD>() &&
               !SceneManager::Instance().IsLoading();
    };
    if (!RunUntil(hasResponse)) throw std::runtime_error("The server isn't responding");
    RunFor(100ms);
    RunUntil(hasResponse);
    if (!NetworkHelper::Instance().isConnected())
        throw std::runtime_error("The server has closed the connection");
}

void ClosePopups() {
    for (HUD* const popup : Service<host::Scenes>().FindComponents<HUD>()) popup->Dismiss();
}

void RunScript(const std::string& script) {
    std::ifstream file(script);
    if (!file) throw std::invalid_argument("Can't read the script " + script);
    const Requests requests = GetAllRequests();
    ClientTrace trace;
    WaitForResponse();
    trace.TakeLines();
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line.starts_with("#")) continue;
        std::cout << "\n> " << line << std::endl;
        const std::size_t space = std::min(line.find(' '), line.size());
        const std::string name = line.substr(0, space), rest = line.substr(space);
        const auto request = requests.find(name);
        if (name == "wait") {
            RunFor(Seconds(std::stod(rest)));
        } else if (request != requests.end()) {
            request->second(ParseJson(rest.empty() ? "{}" : ExpandVariables(rest), name));
        } else {
            throw std::invalid_argument("Unknown request: " + name);
        }
        WaitForResponse();
        for (const std::string& step : trace.TakeLines()) std::cout << "  " << step << "\n";
        ClosePopups();
    }
}

void Run(const Options& options) {
    Service<StaticDataContainer>().Load(ReadAsset("bundles/staticdata/data.json~"));
    Service<LangaugePack>().AddLanguageData(
        LangaugePack(ReadAsset("bundles/staticdata/lang.json~"), "lang.json~"));
    LogIn(options);
    Print(Me());
    if (!options.script.empty()) RunScript(options.script);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Options options;
    ruvo::CommandLine line(
        "client_sim",
        "Logs in to a game server without opening a window, and prints the player's data.");
    line.add_option("SCRIPT", options.script, "File with requests to send. Prints their effects.");
    line.add_option("--address", options.address, "Address of the server (default: 127.0.0.1)")
        ->type_name("HOST");
    line.add_option("--port", options.port, "Port of the server (default: 3340)")->type_name("N");
    line.add_option("--data", options.data,
                    "Folder for the device ID and the login. By default, they aren't\nsaved.")
        ->type_name("FOLDER");
    line.add_option("--name", options.name, "Name for a new player (default: Player)")
        ->type_name("NAME");
    auto* const id =
        line.add_option("--id", options.id, "Log in to this account with a one-time password")
            ->type_name("ID");
    auto* const password = line.add_option("--password", options.password, "The one-time password")
                               ->type_name("PASSWORD");
    id->needs(password);
    line.footer(
        "Each line of the script is either \"wait SECONDS\" or a request, for example:\n  "
        "C2SRuvoLevelUp {\"money\": 100, \"ruvoid\": \"$creature0\"}\n$creature0 stands for the ID "
        "of the first creature. $egg0, $partner0, $mail0, $friend0, $offer0,\n$alliance0 and $me "
        "work in the same way.\n\nExit status: 0 for success, 1 if the server rejects the login or "
        "can't be reached, or if a request is\nmalformed, 2 for other invalid scripts or "
        "arguments.");
    if (const auto end = line.ParseArguments(count, arguments)) return *end;
    try {
        const ruvo::host::Application application({.dataFolder = options.data});
        ruvo::host::StartUi();
        ruvo::RegisterComponents();
        ruvo::MainApplication::Instance();
        ruvo::Run(options);
        return 0;
    } catch (const std::invalid_argument& exception) {
        std::cerr << "client_sim: " << exception.what() << '\n';
        return 2;
    } catch (const std::exception& exception) {
        std::cerr << "client_sim: " << exception.what() << '\n';
        return 1;
    }
}
