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
#include "host/ui/Interface.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "social/model/MailsManager.h"
#include "tools/play/ClientTrace.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AllRequests.h"

/// Plays on a game server without a window: logs in, tells who the player is, sends what a script
/// says, and shows what the answers do.
namespace ruvo {

/// Scripts write null where a request keeps a place free.
template <>
struct JsonForm<FreeSlot> {
    static void Read(const Json&, FreeSlot&, const JsonPlace&) {}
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
    if (!text) throw std::runtime_error("There is no " + file.string());
    return ParseJson(*text, name);
}

void Print(Player& player) {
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
    const auto& alliance = player.Alliance().CurrentAlliance();
    std::cout << "\nFriends: " << player.Friends().GetCount()
              << ", mails: " << player.Mails().GetCount()
              << ", alliance: " << (alliance ? alliance->alias : "none") << "\n";
}

using Seconds = std::chrono::duration<double>;

/// Lets the game go on until the condition holds. False when the time is over.
template <class Condition>
bool PlayUntil(const Condition& condition, Seconds atMost = 10s) {
    const auto end = std::chrono::steady_clock::now() + atMost;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        host::Application::Current().Frame(0.01);
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

void PlayFor(Seconds time) {
    PlayUntil([] { return false; }, time);
}

// Requests

using Requests = std::map<std::string_view, void (*)(const Json&)>;

template <class Request>
void Send(const Json& members) {
    Request request;
    ReadJson(members, request, JsonPlace::HandWritten(wireName<Request>));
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

Requests AllKnownRequests() {
    Requests requests;
    std::apply([&](auto... themes) { (AddRequests(themes, requests), ...); }, AllRequests());
    return requests;
}

/// What a script calls "$creature0" and the like.
std::map<std::string, std::string> Names() {
    std::map<std::string, std::string> names;
    const auto add = [&](const std::string& kind, const auto& things, const auto& idOf) {
        int place = 0;
        for (const auto& thing : things) names["$" + kind + std::to_string(place++)] = idOf(*thing);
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
    // Those that were searched for come before the ranking.
    const auto& known = Service<GlobalAllianceManager>();
    auto alliances = known.SearchList();
    std::ranges::copy(known.GlobalList(), std::back_inserter(alliances));
    add("alliance", alliances, [](const SimpleAllianceInfo& alliance) { return alliance.uid; });
    return names;
}

std::string WithNames(std::string text) {
    // The longest ones first, so that $egg1 is not found in $egg12.
    const auto names = Names();
    for (auto name = names.rbegin(); name != names.rend(); ++name) {
        text = ReplaceAll(text, name->first, name->second);
    }
    if (const std::size_t unknown = text.find('$'); unknown != text.npos) {
        throw std::invalid_argument("There is no " +
                                    text.substr(unknown, text.find('"', unknown) - unknown));
    }
    return text;
}

// The course

void LogIn(const Options& options) {
    auto& network = NetworkHelper::Instance();
    const auto& profiles = Service<ProfileManager>();
    std::string refusal;
    const Subscription failing = NotificationHelper::Instance().On(
        NotificationDef::kEventSocketOnError,
        [&](const std::string& code) { refusal = LanguageMgr::getText("error/code/" + code); });
    network.ConnectSocket(options.address, options.port);
    if (!PlayUntil([&] { return network.isConnected(); })) {
        throw std::runtime_error("The server does not answer.");
    }
    const std::string device = host::DeviceId();
    const std::string stored = profiles.UniqueIdentifier();
    if (!options.id.empty()) {
        network.send(C2SLoginAccount::Build(Def::Platform, device, options.id, options.password));
    } else if (!stored.empty()) {
        network.send(C2SLoginAccount::Build(Def::Platform, device, stored, ""));
    } else {
        network.send(C2SCreateAccount::Build(device, options.name, 1, Def::Platform, ""));
    }
    PlayUntil([&] { return profiles.IsSignedIn() || !refusal.empty() || !network.isConnected(); });
    if (!refusal.empty()) throw std::runtime_error(refusal);
    if (!profiles.IsSignedIn()) throw std::runtime_error("The server does not answer.");
}

/// Until the answer has come, and what comes right behind it.
void AwaitAnswer() {
    const auto isAnswered = [] {
        return !Service<host::Scenes>().FindComponent<LoadingHUD>() &&
               !SceneManager::Instance().IsLoading();
    };
    if (!PlayUntil(isAnswered)) throw std::runtime_error("The server does not answer.");
    PlayFor(100ms);
    PlayUntil(isAnswered);
    if (!NetworkHelper::Instance().isConnected()) throw std::runtime_error("The server is gone.");
}

void CloseMessages() {
    for (HUD* const popup : Service<host::Scenes>().FindComponents<HUD>()) popup->Dismiss();
}

void PlayScript(const std::string& script) {
    std::ifstream file(script);
    if (!file) throw std::invalid_argument("There is no " + script);
    const Requests requests = AllKnownRequests();
    ClientTrace trace;
    AwaitAnswer();
    trace.Take();
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line.starts_with("#")) continue;
        std::cout << "\n> " << line << std::endl;
        const std::size_t space = std::min(line.find(' '), line.size());
        const std::string name = line.substr(0, space), rest = line.substr(space);
        const auto request = requests.find(name);
        if (name == "wait") {
            PlayFor(Seconds(std::stod(rest)));
        } else if (request != requests.end()) {
            request->second(ParseJson(rest.empty() ? "{}" : WithNames(rest), name));
        } else {
            throw std::invalid_argument("What is " + name + "?");
        }
        AwaitAnswer();
        for (const std::string& step : trace.Take()) std::cout << "  " << step << "\n";
        CloseMessages();
    }
}

void Run(const Options& options) {
    Service<StaticDataContainer>().Load(ReadAsset("bundles/staticdata/data.json~"));
    Service<LangaugePack>().AddLanguageData(
        LangaugePack(ReadAsset("bundles/staticdata/lang.json~"), "lang.json~"));
    LogIn(options);
    Print(Me());
    if (!options.script.empty()) PlayScript(options.script);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Options options;
    ruvo::CommandLine line(
        "client_sim",
        "Plays on a game server without a window: logs in and tells who the player is.");
    line.add_option("SCRIPT", options.script, "sends what it says, and shows what the answers do");
    line.add_option("--address", options.address, "the server (127.0.0.1)")->type_name("HOST");
    line.add_option("--port", options.port, "its port (3340)")->type_name("N");
    line.add_option("--data", options.data, "remembers the device and the login there (none)")
        ->type_name("FOLDER");
    line.add_option("--name", options.name, "what a new player is called (Player)")
        ->type_name("NAME");
    auto* const id =
        line.add_option("--id", options.id, "logs in with a one-time password")->type_name("ID");
    auto* const password =
        line.add_option("--password", options.password, "the password")->type_name("P");
    id->needs(password);
    line.footer(
        "Each line of the script is a request, such as\n"
        "  C2SRuvoLevelUp {\"money\": 100, \"ruvoid\": \"$creature0\"}\n"
        "or \"wait SECONDS\". $creature0 is the uid of the first creature; there are also $egg,\n"
        "$partner, $mail, $friend, $offer, $alliance, and $me.\n"
        "It answers 0 at the end, 1 when the server refuses the login or is gone, and 2 for bad "
        "input.");
    if (const auto end = line.Read(count, arguments)) return *end;
    try {
        const ruvo::host::Application application({.dataFolder = options.data});
        ruvo::host::StartInterface();
        ruvo::RegisterComponents();
        ruvo::MainApplication::Instance();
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
