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

constexpr std::size_t maxMemberCount = 20;
constexpr const char* deviceId = "device";

struct SharedState {
    std::atomic<uint16_t> port = 0;
    std::atomic<std::size_t> readyCount = 0;
    std::array<char[32], maxMemberCount> accountIds{};
};

/// The ID, role and donated coins of each member and applicant.
using People = std::set<std::tuple<std::string, AllianceRole, int32_t>>;
/// The coins donated to each skill.
using Skills = std::map<int32_t, int32_t>;

/// Returns a text representation of the alliance state that must match on the server and all
/// clients.
std::string Describe(const std::string& id, const std::string& intro, int32_t exp,
                     const People& people, const std::vector<std::string>& comments,
                     const Skills& skills, const std::set<std::string>& eggs) {
    std::string text = Format("{0} \"{1}\" {2}\n", id, intro, exp);
    for (const auto& [uid, role, donated] : people) {
        text += Format("{0}: {1} {2}\n", uid, static_cast<int32_t>(role), donated);
    }
    constexpr std::size_t maxCommentCount = 10;
    for (std::size_t i = comments.size() - std::min(maxCommentCount, comments.size());
         i < comments.size(); ++i) {
        text += comments[i] + '\n';
    }
    for (const auto& [skill, sum] : skills) text += Format("skill {0}: {1}\n", skill, sum);
    for (const std::string& egg : eggs) text += "egg " + egg + '\n';
    return text;
}

std::string Describe(const practice::Alliance* alliance, practice::Accounts& accounts) {
    if (!alliance) return "none";
    People people;
    std::set<std::string> eggs;
    for (const auto& [id, person] : alliance->memberships) {
        people.emplace(id, alliance->GetRole(id), person.donatedCoins);
        for (const auto& ruvo : *accounts.Find(id)->profile.ruvos) {
            const bool isInHatchery = ruvo->lastStatus == RuvoStatus::kLocateGuild;
            if (isInHatchery) eggs.insert(*ruvo->uid);
        }
    }
    std::vector<std::string> comments;
    for (const auto& comment : alliance->comments) comments.push_back(*comment.content);
    Skills skills;
    for (const auto& skill : alliance->skills) skills[skill.id] = skill.exp;
    return Describe(alliance->id, alliance->intro, alliance->exp, people, comments, skills, eggs);
}

std::string Describe(const AllianceManager& manager) {
    const auto info = manager.GetFullInfo();
    if (!info) return manager.AllianceRole() == kAUnknown ? "none" : "asks";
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
    return Describe(info->uid, info->intro, info->exp, people, comments, skills, eggs);
}

class MemberClient : GameWithData {
public:
    MemberClient(SharedState& shared, std::size_t place)
        : shared(shared), randomEngine(static_cast<unsigned>(place) + 1) {
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        // `StartGame` also enables automatic reconnection.
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        RunUntil([] { return IsInScene("MainGameStart"); });
        Service<host::SecretStore>().Set("device-id", deviceId);
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", shared.port);
        RunUntil([&] { return network.isConnected(); });
        network.send(
            C2SLoginAccount::Build(Def::Platform, deviceId, shared.accountIds.at(place), ""));
        RunUntil([] { return IsInScene("Home"); });
    }

    void PlayRandomly(double minutes) {
        const double end = Now() + minutes * 60;
        while (Now() < end) {
            for (auto frames = randomEngine() % 50; frames > 0; --frames) Play();
            if (!IsAtHome()) continue;
            if (randomEngine() % 3 == 0) {
                PerformRandomAction();
            } else {
                TapRandomButton();
            }
        }
    }

    /// Waits until all members are idle, then returns this player's view of the alliance.
    std::string GetFinalState(std::size_t members) {
        SyncWithServer();
        ++shared.readyCount;
        while (shared.readyCount < members) Play();
        // The last messages may trigger further requests.
        for (int i = 0; i < 3; ++i) {
            SyncWithServer();
            for (int frame = 0; frame < 20; ++frame) Play();
        }
        while (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            app.RunFor(1);
        }
        ValidatePage();
        return Describe(MyAlliance());
    }

private:
    void TestBody() override {}

    static double Now() { return Service<host::Clock>().RealTime(); }
    static AllianceManager& MyAlliance() { return Me().Alliance(); }
    static bool IsInScene(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }

    static bool IsAtHome() { return IsInScene("Home") && NetworkHelper::Instance().isConnected(); }

    void Play() {
        if (IsWaitingForServer()) return AwaitServer();
        app.AdvanceFrame(0.2);
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    /// Advances a frame in real time, so that requests don't time out before the server responds.
    void AwaitServer() {
        app.AdvanceFrame(0.005);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    /// Performs a round trip to the server, which ensures that all earlier messages have arrived.
    void SyncWithServer() {
        RunUntil(IsAtHome);
        bool hasResponse = false;
        const Subscription subscription = NotificationHelper::Instance().On(
            NotificationDef::kEventChatHistoryReceive, [&] { hasResponse = true; });
        NetworkHelper::Instance().send(SimpleChatHistoryRequest::Build(0));
        while (!hasResponse) AwaitServer();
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

    /// Taps a random button on the topmost popup or the alliance screen, or opens that screen.
    void TapRandomButton() {
        auto& scenes = Service<host::Scenes>();
        const auto popups = scenes.FindComponents<HUD>();
        const UIBaseView* const screen =
            SceneManager::Instance().getScene()->GetUIHolder().Current();
        if (popups.empty() && (!screen || screen->GetNode().Name() != Def::AllianceMainLayer)) {
            return OpenScreen(Def::AllianceMainLayer);
        }
        const host::Node& topmost = popups.empty() ? screen->GetNode() : popups.back()->GetNode();
        std::vector<const host::Node*> buttons;
        for (const auto* const button : topmost.GetAllInChildren<UIButton>()) {
            const host::Node& node = button->GetNode();
            // Prevents leaders from disbanding the alliance.
            const bool disbandsAlliance =
                MyAlliance().AllianceRole() == kALeader && node.Name() == "BtnYes";
            if (node.IsActiveInHierarchy() && !disbandsAlliance) buttons.push_back(&node);
        }
        if (!buttons.empty()) host::Finger().Tap(*buttons[randomEngine() % buttons.size()]);
    }

    void PerformRandomAction() {
        AllianceManager& manager = MyAlliance();
        const auto info = manager.GetFullInfo();
        if (!info) {
            if (manager.AllianceRole() == kAUnknown) manager.JoinAlliance("club");
            return;
        }
        const auto pickRandomMember = [&](const AllianceInfo::ProfileMap& profiles) {
            auto place = profiles.begin();
            std::advance(place, randomEngine() % profiles.Count());
            return (*place).second;
        };
        const auto other = pickRandomMember(info->member);
        const auto number = static_cast<int32_t>(randomEngine() % 100);
        switch (randomEngine() % 10) {
            case 0:
                manager.Comment("I say " + std::to_string(number));
                break;
            case 1:
                manager.Donate(1 + number % 3, 1 + number);
                break;
            case 2:
                manager.UpgradeMember(*other, kACoLeader);
                break;
            case 3:
                manager.DowngradeMember(*other, kAMember);
                break;
            case 4:
                manager.ExileMember(*other);
                break;
            case 5:
                if (manager.AllianceRole() == kALeader) manager.UpgradeMember(*other, kALeader);
                break;
            case 6:
                if (manager.AllianceRole() != kALeader && number < 20) manager.QuitAlliance();
                break;
            case 7:
                manager.ChangeAllianceInfoUpdate("Rule " + std::to_string(number), info->icon,
                                                 number % 2
                                                     ? AllianceInviteMode::kInviteModeAuto
                                                     : AllianceInviteMode::kInviteModeReview);
                break;
            case 8:
                for (const auto& egg : Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
                         return ruvo.Status() == RuvoStatus::kLocateEgg;
                     })) {
                    manager.Hatch(egg->UID());
                }
                break;
            default:
                if (info->invitations.IsEmpty()) break;
                if (number % 4) {
                    manager.AcceptEnroll(pickRandomMember(info->invitations)->UniqueIdentitifer());
                } else {
                    manager.RejectEnroll(pickRandomMember(info->invitations)->UniqueIdentitifer());
                }
        }
    }

    /// Throws if a member is on a page for non-members, or vice versa.
    static void ValidatePage() {
        const UIHolder& screens = SceneManager::Instance().getScene()->GetUIHolder();
        const UIBaseView* const screen = screens.Current();
        if (!screen || screen->GetNode().Name() != Def::AllianceMainLayer) return;
        const UIBaseView* const page = screens.Child()->Current();
        const std::string name = page ? page->GetNode().Name() : "";
        const std::set<std::string_view> memberPages = {
            Def::AllianceHomeLayer, Def::AllianceSkillLayer, Def::AllianceMemberLayer,
            Def::AllianceHatchLayer, Def::AllianceNoticeLayer};
        const std::set<std::string_view> nonMemberPages = {Def::AllianceBrowserLayer,
                                                           Def::AllianceCreateGroupLayer, ""};
        const bool isMember = MyAlliance().AllianceRole() >= kAMember;
        if ((isMember ? nonMemberPages : memberPages).contains(name)) {
            throw std::runtime_error("The page \"" + name + "\" is still open");
        }
    }

    SharedState& shared;
    std::mt19937 randomEngine;
};

/// Forks a process that simulates a member's device. It calls `play` once `shared.port` is set.
pid_t ForkMember(SharedState& shared, std::size_t place,
                 const std::function<void(MemberClient&)>& play) {
    const pid_t process = fork();
    if (process != 0) return process;
    // Ends the process even if the test itself crashes.
    alarm(1800);
    while (shared.port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    int status = 0;
    try {
        MemberClient member(shared, place);
        play(member);
    } catch (const std::exception& error) {
        std::cerr << "Member " << place << ": " << error.what() << std::endl;
        ++shared.readyCount;
        status = 1;
    }
    _exit(status);
}

/// Creates an alliance of players who each have an egg. The first one is its leader.
void CreateAlliance(const std::filesystem::path& folder, SharedState& shared,
                    std::size_t memberCount) {
    practice::Alliance alliance;
    alliance.id = "club";
    alliance.name = "Sunny Paws";
    alliance.badge = {1, 2, 7, 4, 0, 0};
    alliance.exp = 200'000;
    practice::Accounts accounts(folder);
    for (std::size_t place = 0; place < memberCount; ++place) {
        practice::Account& account = accounts.Create(deviceId, "Member " + std::to_string(place));
        FinishTutorials(account);
        constexpr int32_t anySpecies = 2;
        account.profile.ruvos->push_back(
            practice::MakeRuvo(anySpecies, account.Id(), RuvoStatus::kLocateEgg));
        accounts.Save(account);
        account.Id().copy(shared.accountIds.at(place), sizeof(shared.accountIds[0]) - 1);
        alliance.memberships[account.Id()] = {static_cast<int32_t>(place ? kAMember : kALeader), 0};
    }
    practice::Alliances alliances(folder / "alliances");
    alliances.Save(alliances.Add(alliance));
}

/// A fixture in which each member of an alliance plays in a separate process. The environment
/// variables MEMBERS (at most 20) and MINUTES (of game time) configure the test.
struct AllianceMembers : testing::Test {
    ~AllianceMembers() override {
        munmap(&shared, sizeof(SharedState));
        std::filesystem::remove_all(folder);
    }

    static int GetSetting(const char* name, int defaultValue) {
        const char* const value = std::getenv(name);
        return value ? std::atoi(value) : defaultValue;
    }
    /// Returns the file in which a member saves their view of the alliance at the end.
    std::filesystem::path GetViewFile(std::size_t place) const {
        return folder / ("seen" + std::to_string(place));
    }
    /// Returns the processes in which the members play. They wait until `ServeMembers` starts.
    std::vector<pid_t> ForkMembers() {
        std::vector<pid_t> processes;
        for (std::size_t place = 0; place < memberCount; ++place) {
            processes.push_back(ForkMember(shared, place, [&](MemberClient& member) {
                member.PlayRandomly(minutes);
                host::WriteFile(GetViewFile(place), member.GetFinalState(memberCount));
            }));
        }
        return processes;
    }
    /// Creates the alliance, and runs the server until all members have finished.
    void ServeMembers(const std::vector<pid_t>& processes) {
        app.emplace();
        LoadGameData();
        CreateAlliance(folder, shared, memberCount);
        const practice::PracticeServer server({.folder = folder});
        shared.port = server.Port();
        for (const pid_t process : processes) {
            int status = 1;
            waitpid(process, &status, 0);
            EXPECT_EQ(status, 0) << "a member's process has failed";
        }
    }
    std::string ReadView(std::size_t place) const {
        return host::ReadFile(GetViewFile(place)).value_or("nothing");
    }
    /// Returns what a member should see according to the data on the server.
    std::string GetExpectedView(std::size_t place) const {
        const practice::Alliances alliances(folder / "alliances");
        practice::Accounts accounts(folder);
        const std::string playerId = shared.accountIds.at(place);
        const practice::Alliance* const alliance = alliances.FindByPlayer(playerId);
        const bool isApplicant = alliance && alliance->GetRole(playerId) < kAMember;
        return isApplicant ? "asks" : Describe(alliance, accounts);
    }

    const std::size_t memberCount =
        std::min(maxMemberCount, static_cast<std::size_t>(GetSetting("MEMBERS", 4)));
    const int minutes = GetSetting("MINUTES", 10);
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("members-" + practice::GenerateSecureId(8));
    SharedState& shared = *new (mmap(nullptr, sizeof(SharedState), PROT_READ | PROT_WRITE,
                                     MAP_SHARED | MAP_ANONYMOUS, -1, 0)) SharedState;
    std::optional<host::Application> app;
};

TEST_F(AllianceMembers, AllClientsSeeTheSameAlliance) {
    // The server starts threads, so the members are forked first.
    const std::vector<pid_t> members = ForkMembers();
    ServeMembers(members);
    for (std::size_t place = 0; place < memberCount; ++place)
        EXPECT_EQ(ReadView(place), GetExpectedView(place)) << "member " << place;
}

}  // namespace
}  // namespace ruvo
