#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <iostream>
#include <random>
#include <set>
#include <thread>

#include "alliance/model/AllianceManager.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/def/Screens.h"
#include "host/device/SecretStore.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Alliances.h"
#include "practice-server/GameObjects.h"
#include "tests/screens/Patience.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUD.h"
#include "ui/screens/SceneManager.h"
#include "ui/screens/UIButton.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/SocialRequests.h"

// A randomised test in which each alliance member plays in a separate process.
namespace ruvo {
namespace {

using enum AllianceRole;

constexpr std::size_t mostMembers = 20;
constexpr const char* device = "device";

struct Club {
    std::atomic<uint16_t> port = 0;
    std::atomic<std::size_t> ready = 0;
    std::array<char[32], mostMembers> accounts{};
};

/// Describes the state that must be identical on the server and on all clients.
template <class People, class Comments, class Skills>
std::string Describe(const std::string& id, const std::string& intro, int32_t exp,
                     const People& people, const Comments& comments, const Skills& skills,
                     const std::set<std::string>& eggs) {
    std::string text = Format("{0} \"{1}\" {2}\n", id, intro, exp);
    for (const auto& [uid, role, donated] : people) {
        text += Format("{0}: {1} {2}\n", uid, static_cast<int32_t>(role), donated);
    }
    constexpr std::size_t shown = 10;
    for (std::size_t i = comments.size() - std::min(shown, comments.size()); i < comments.size();
         ++i) {
        text += comments[i] + '\n';
    }
    for (const auto& [skill, sum] : skills) text += Format("skill {0}: {1}\n", skill, sum);
    for (const std::string& egg : eggs) text += "egg " + egg + '\n';
    return text;
}
using People = std::set<std::tuple<std::string, AllianceRole, int32_t>>;
using Skills = std::map<int32_t, int32_t>;

std::string Describe(const practice::Alliance* alliance, practice::Accounts& accounts) {
    if (!alliance) return "none";
    People people;
    std::set<std::string> eggs;
    for (const auto& [id, person] : alliance->people) {
        people.emplace(id, alliance->RoleOf(id), person.donated);
        for (const auto& ruvo : *accounts.Find(id)->profile.ruvos) {
            const bool isThere = ruvo->lastStatus == RuvoStatus::kLocateGuild;
            if (isThere) eggs.insert(*ruvo->uid);
        }
    }
    std::vector<std::string> comments;
    for (const auto& comment : alliance->comments) comments.push_back(*comment.content);
    Skills skills;
    for (const auto& skill : alliance->skills) skills[skill.id] = skill.exp;
    return Describe(alliance->id, alliance->intro, alliance->exp, people, comments, skills, eggs);
}

std::string Describe(const AllianceManager& mine) {
    const auto info = mine.FullInfo();
    if (!info) return mine.AllianceRole() == kAUnknown ? "none" : "asks";
    People people;
    for (const auto* const profiles : {&info->member, &info->invitations}) {
        for (const auto& [uid, profile] : *profiles) {
            people.emplace(uid, profile->Role(), profile->TotalDonate());
        }
    }
    std::vector<std::string> comments;
    for (const auto& comment : info->comments) comments.push_back(comment.content);
    Skills skills;
    for (const auto& [id, skill] : info->skills) {
        if (skill.exp > 0) skills[id] = skill.exp;
    }
    std::set<std::string> eggs;
    for (const auto& egg : info->eggs) eggs.insert(egg->UID());
    return Describe(info->uid, info->intro, info->axp, people, comments, skills, eggs);
}

class Member : GameWithData {
public:
    Member(Club& club, std::size_t place) : club(club), chance(static_cast<unsigned>(place) + 1) {
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        // `StartGame` also enables automatic reconnection.
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        RunUntil([] { return IsAt("MainGameStart"); });
        Service<host::SecretStore>().Set("device-id", device);
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", club.port);
        RunUntil([&] { return network.isConnected(); });
        network.send(C2SLoginAccount::Build(Def::Platform, device, club.accounts.at(place), ""));
        RunUntil([] { return IsAt("Home"); });
    }

    void Act(double minutes) {
        const double end = Now() + minutes * 60;
        while (Now() < end) {
            for (auto frames = chance() % 50; frames > 0; --frames) Play();
            if (!IsAtHome()) continue;
            if (chance() % 3 == 0) {
                Decide();
            } else {
                Touch();
            }
        }
    }

    /// Waits until all members are idle, then returns this player's view of the alliance.
    std::string Settle(std::size_t members) {
        SyncWithServer();
        ++club.ready;
        while (club.ready < members) Play();
        // The last messages may trigger further requests.
        for (int i = 0; i < 3; ++i) {
            SyncWithServer();
            for (int frame = 0; frame < 20; ++frame) Play();
        }
        while (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            app.RunFor(1);
        }
        CheckPage();
        return Describe(Mine());
    }

private:
    void TestBody() override {}

    static double Now() { return Service<host::Clock>().RealTime(); }
    static AllianceManager& Mine() { return Me().Alliance(); }
    static bool IsAt(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }

    static bool IsAtHome() { return IsAt("Home") && NetworkHelper::Instance().isConnected(); }

    void Play() {
        if (IsWaitingForServer()) return AwaitServer();
        app.AdvanceFrame(0.2);
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    /// Runs a frame in real time, so that requests don't time out before the server responds.
    void AwaitServer() {
        app.AdvanceFrame(0.005);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    /// Makes a round trip to the server. All earlier messages have then arrived.
    void SyncWithServer() {
        RunUntil(IsAtHome);
        bool isHeard = false;
        const Subscription answer = NotificationHelper::Instance().On(
            NotificationDef::kEventChatHistoryReceive, [&] { isHeard = true; });
        NetworkHelper::Instance().send(SimpleChatHistoryRequest::Build(0));
        while (!isHeard) AwaitServer();
    }
    template <class Condition>
    void RunUntil(const Condition& condition) {
        using Clock = std::chrono::steady_clock;
        const Clock::time_point end = Clock::now() + std::chrono::minutes(5);
        while (!condition()) {
            if (Clock::now() > end) throw std::runtime_error("Timed out");
            Play();
        }
    }

    /// Taps a random button on the front popup or, if none is open, on the alliance screen.
    void Touch() {
        auto& scenes = Service<host::Scenes>();
        const auto popups = scenes.FindComponents<HUD>();
        const UIBaseView* const screen =
            SceneManager::Instance().getScene()->GetUIHolder().Current();
        if (popups.empty() && (!screen || screen->GetNode().Name() != Def::AllianceMainLayer)) {
            return OpenScreen(Def::AllianceMainLayer);
        }
        const host::Node& front = popups.empty() ? screen->GetNode() : popups.back()->GetNode();
        std::vector<const host::Node*> buttons;
        for (const auto* const button : front.GetAllInChildren<UIButton>()) {
            const host::Node& node = button->GetNode();
            // Prevents leaders from disbanding the alliance.
            const bool ends = Mine().AllianceRole() == kALeader && node.Name() == "BtnYes";
            if (node.IsActiveInHierarchy() && !ends) buttons.push_back(&node);
        }
        if (!buttons.empty()) host::Finger().Tap(*buttons[chance() % buttons.size()]);
    }

    void Decide() {
        AllianceManager& mine = Mine();
        const auto info = mine.FullInfo();
        if (!info) {
            if (mine.AllianceRole() == kAUnknown) mine.JoinAlliance("club");
            return;
        }
        const auto pick = [&](const AllianceInfo::Profiles& profiles) {
            auto place = profiles.begin();
            std::advance(place, chance() % profiles.Count());
            return (*place).second;
        };
        const auto other = pick(info->member);
        const auto number = static_cast<int32_t>(chance() % 100);
        switch (chance() % 10) {
            case 0:
                mine.Comment("I say " + std::to_string(number));
                break;
            case 1:
                mine.Donate(1 + number % 3, 1 + number);
                break;
            case 2:
                mine.UpgradeMember(*other, kACoLeader);
                break;
            case 3:
                mine.DowngradeMember(*other, kAMember);
                break;
            case 4:
                mine.ExileMember(*other);
                break;
            case 5:
                if (mine.AllianceRole() == kALeader) mine.UpgradeMember(*other, kALeader);
                break;
            case 6:
                if (mine.AllianceRole() != kALeader && number < 20) mine.QuitAlliance();
                break;
            case 7:
                mine.ChangeAllianceInfoUpdate("Rule " + std::to_string(number), info->icon,
                                              number % 2 ? AllianceInviteMode::kInviteModeAuto
                                                         : AllianceInviteMode::kInviteModeReview);
                break;
            case 8:
                for (const auto& egg : Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
                         return ruvo.Status() == RuvoStatus::kLocateEgg;
                     })) {
                    mine.Hatch(egg->UID());
                }
                break;
            default:
                if (info->invitations.IsEmpty()) break;
                if (number % 4) {
                    mine.AcceptEnroll(pick(info->invitations)->UniqueIdentitifer());
                } else {
                    mine.RejectEnroll(pick(info->invitations)->UniqueIdentitifer());
                }
        }
    }

    /// Throws if a member is on a page for non-members, or vice versa.
    static void CheckPage() {
        const UIHolder& screens = SceneManager::Instance().getScene()->GetUIHolder();
        const UIBaseView* const screen = screens.Current();
        if (!screen || screen->GetNode().Name() != Def::AllianceMainLayer) return;
        const UIBaseView* const page = screens.Child()->Current();
        const std::string name = page ? page->GetNode().Name() : "";
        const std::set<std::string_view> forMembers = {
            Def::AllianceHomeLayer, Def::AllianceSkillLayer, Def::AllianceMemberLayer,
            Def::AllianceHatchLayer, Def::AllianceNoticeLayer};
        const std::set<std::string_view> forOthers = {Def::AllianceBrowserLayer,
                                                      Def::AllianceCreateGroupLayer, ""};
        const bool isMember = Mine().AllianceRole() >= kAMember;
        if ((isMember ? forOthers : forMembers).contains(name)) {
            throw std::runtime_error("The page \"" + name + "\" is still open");
        }
    }

    Club& club;
    std::mt19937 chance;
};

/// The environment variables MEMBERS and MINUTES set the number of members and the duration.
TEST(AllianceMembers, AllClientsSeeTheSameAlliance) {
    const auto setting = [](const char* name, int usual) {
        const char* const asked = std::getenv(name);
        return asked ? std::atoi(asked) : usual;
    };
    const auto members = std::min(mostMembers, static_cast<std::size_t>(setting("MEMBERS", 4)));
    const int minutes = setting("MINUTES", 10);
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("members-" + practice::RandomId(8));
    void* const memory =
        mmap(nullptr, sizeof(Club), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& club = *new (memory) Club;
    const auto fileOf = [&](std::size_t place) {
        return folder / ("seen" + std::to_string(place));
    };

    std::vector<pid_t> devices;
    for (std::size_t place = 0; place < members; ++place) {
        devices.push_back(fork());
        if (devices.back() != 0) continue;
        // Ends the process even if the test itself crashes.
        alarm(1800);
        while (club.port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        int status = 0;
        try {
            Member member(club, place);
            member.Act(minutes);
            host::WriteFile(fileOf(place), member.Settle(members));
        } catch (const std::exception& problem) {
            std::cerr << "Member " << place << ": " << problem.what() << std::endl;
            ++club.ready;
            status = 1;
        }
        _exit(status);
    }

    // Created after forking, since it starts threads.
    const host::Application app;
    LoadGameData();
    practice::Alliance alliance;
    alliance.id = "club";
    alliance.name = "Sunny Paws";
    alliance.badge = {1, 2, 7, 4, 0, 0};
    alliance.exp = 200'000;
    {
        practice::Accounts accounts(folder);
        for (std::size_t place = 0; place < members; ++place) {
            practice::Account& account = accounts.Create(device, "Member " + std::to_string(place));
            FinishTutorials(account);
            account.profile.ruvos->push_back(
                practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateEgg));
            accounts.Save(account);
            account.Id().copy(club.accounts.at(place), sizeof(club.accounts[0]) - 1);
            alliance.people[account.Id()] = {static_cast<int32_t>(place ? kAMember : kALeader), 0};
        }
        practice::Alliances alliances(folder / "alliances");
        alliances.Save(alliances.Add(alliance));
    }
    {
        const practice::PracticeServer server({.folder = folder});
        club.port = server.Port();
        for (const pid_t one : devices) {
            int status = 1;
            waitpid(one, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    practice::Accounts accounts(folder);
    practice::Alliances alliances(folder / "alliances");
    for (std::size_t place = 0; place < members; ++place) {
        const std::string id = club.accounts.at(place);
        const practice::Alliance* const joined = alliances.FindByPlayer(id);
        const bool isMember = joined && joined->RoleOf(id) >= kAMember;
        EXPECT_EQ(host::ReadFile(fileOf(place)),
                  isMember || !joined ? Describe(joined, accounts) : "asks")
            << "member " << place;
    }
    munmap(memory, sizeof(Club));
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace ruvo
