#include "tests/screens/PracticeGame.h"

#include <set>
#include <stdexcept>

#include "alliance/joining/AllianceDetailSubLayer.h"
#include "alliance/model/AllianceManager.h"
#include "app/LoadingScene.h"
#include "app/MainApplication.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "creatures/info/GameCharacterInfoLayer.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "definitions/rows/Social.h"
#include "host/device/SecretStore.h"
#include "host/objects/Scenes.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Alliances.h"
#include "tests/screens/Patience.h"
#include "ui/popups/HUD.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

PracticeGame::PracticeGame(host::Application& app, std::filesystem::path folder)
    : app(app), folder(std::move(folder)) {}

void PracticeGame::StartGame(const Prepare& prepareAccount) {
    std::string id;
    {
        practice::Accounts accounts(folder);
        practice::Account& account = accounts.Create(host::DeviceId(), "Ada");
        FinishTutorials(account);
        if (prepareAccount) prepareAccount(account);
        accounts.Save(account);
        id = account.Id();
    }
    server.emplace(practice::PracticeServer::Options{.folder = folder});
    slowdown = SlowDownWhileWaiting(app);
    MainApplication::Instance().GetNode().Add<MainGameControl>();
    auto& network = NetworkHelper::Instance();
    network.ConnectSocket("127.0.0.1", server->Port());
    RunUntil([&] { return network.isConnected(); });
    network.send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(), id, ""));
    WaitForHome();
}

void PracticeGame::WaitForHome() {
    RunUntil([] {
        const auto& scenes = SceneManager::Instance();
        if (scenes.IsLoading()) return false;
        if (scenes.getCurrentSceneName() == "MainGameStart") {
            throw std::runtime_error("Can't enter the town");
        }
        return scenes.getCurrentSceneName() == "Home";
    });
    app.RunFor(0.5);
    while (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
        popup->Dismiss();
        app.RunFor(0.5);
    }
}

void PracticeGame::RestartServer() {
    const uint16_t port = server->Port();
    server.reset();
    server.emplace(practice::PracticeServer::Options{.folder = folder, .port = port});
}

void PracticeGame::RestartServerAndReturnHome() {
    RestartServerAndLogIn();
    WaitForHome();
}

void PracticeGame::RestartServerAndLogIn() {
    auto& scenes = SceneManager::Instance();
    RestartServer();
    RunUntil([&] { return !scenes.IsLoading() && !NetworkHelper::Instance().isConnected(); });
    scenes.replaceScene("Loading", {{LoadingScene::kAction, "reload"}});
    RunUntil([&] { return !scenes.IsLoading() && scenes.getCurrentSceneName() == "Home"; });
}

void PracticeGame::RunUntil(const std::function<bool()>& condition, std::source_location location) {
    if (ruvo::RunUntil(app, condition)) return;
    throw std::runtime_error("Timed out at " + std::string(location.file_name()) + ":" +
                             std::to_string(location.line()));
}

UIBaseView& PracticeGame::Open(std::string_view name, const Dictionary& data) {
    OpenScreen(name, data);
    app.RunFor(2);
    UIBaseView* const screen = SceneManager::Instance().getScene()->GetUIHolder().Current();
    if (!screen || screen->GetNode().Name() != name) {
        throw std::runtime_error("Can't open the screen " + std::string(name));
    }
    return *screen;
}

practice::Account PracticeGame::ServerAccount() const {
    return *practice::Accounts(folder).Find(Me().UniqueIdentitifer());
}

void FinishTutorials(practice::Account& account) {
    const auto& data = Service<StaticDataContainer>();
    account.profile.tutorialStep = data.GetTutorialData().Count();
    std::set<int32_t> tutorialIds;
    for (const TutorialData& step : data.PopupTutorialData()) tutorialIds.insert(step.chapter);
    account.profile.finishPopupTutorial = {{tutorialIds.begin(), tutorialIds.end()}};
}

void AddWeeksOfProgress(practice::Account& account) {
    MPProfile& profile = account.profile;
    const auto& data = Service<StaticDataContainer>();
    profile.money = 128'400;
    profile.gems = 640;
    profile.ruvoCapacity = 60;
    constexpr int32_t expLevels = 5;
    std::vector<std::string> uids;
    for (const auto& species : data.GetRuvoData()) {
        if (species.id < 1) continue;
        MPRuvoStruct ruvo =
            practice::MakeRuvo(species.id, account.Id(), RuvoStatus::kLocateUnknown);
        ruvo.exp = 9000 / (1 + species.id % expLevels);
        uids.push_back(*ruvo.uid);
        profile.ruvos->push_back(std::move(ruvo));
    }
    profile.teams->clear();
    for (std::size_t i = 0; i < 5; ++i) {
        profile.teams->push_back(
            {"Team " + std::to_string(i + 1),
             {{uids.at(3 * i % uids.size()), uids.at((3 * i + 1) % uids.size()),
               uids.at((3 * i + 2) % uids.size())}}});
    }
    for (const ItemData& item : data.GetItemData()) {
        using enum Def::ItemCategory;
        if (item.category == LpPotion || item.category == DoubleExpMoney) {
            account.AddItem(practice::MakeItem(item.id, 5, account.Id()));
        }
    }
}

void AddFriendsAndAlliance(practice::Account& account, const std::filesystem::path& folder) {
    using practice::Account;
    const practice::Accounts accounts(folder);
    practice::Alliances alliances(folder / "alliances");
    practice::Alliance& alliance = alliances.Change(alliances.All().front().id);
    alliance.memberships[account.Id()] = {static_cast<int32_t>(AllianceRole::kAMember), 0};
    alliances.Save(alliance);
    MPRuvoStruct& captive = *account.profile.ruvos->back();
    for (const Account& other : accounts.All()) {
        if (other.Id() == account.Id()) continue;
        if (account.captives.empty()) {
            captive.lastStatus = RuvoStatus::kKidnapped;
            account.captives[*captive.uid] = {other.Id(), practice::Now() + 7200};
            account.relationships[other.Id()] = Account::requestReceived;
        } else {
            account.relationships[other.Id()] = Account::friends;
        }
    }
}

Dictionary DefaultScreenData(std::string_view screen) {
    if (screen == Def::GameCharacterInfoLayer) {
        const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
        return {{GameCharacterInfoLayer::SetDataSelectRuvo, ruvos.front()},
                {GameCharacterInfoLayer::SetDataSortedList, ruvos},
                {GameCharacterInfoLayer::SetPreviewZoomable, false}};
    }
    if (screen == Def::AllianceDetailSubLayer) {
        return {{AllianceDetailSubLayer::kAllianceData, Me().Alliance().CurrentAlliance()}};
    }
    return {};
}

}  // namespace ruvo
