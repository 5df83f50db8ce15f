#include "tests/journey/Journey.h"

#include <algorithm>

#include "alliance/model/AllianceManager.h"
#include "app/model/LocalDataMgr.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/ServerTime.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "economy/model/AuctionSortingManager.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Alliances.h"
#include "practice-server/Residents.h"
#include "social/invasion/GameAggressionLayer.h"
#include "social/model/FriendsManager.h"
#include "tests/screens/Possessions.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/popups/HUDController.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

using enum InnerGamePacketType;

void Journey::LogIn(const DisplaySettings& settings, const PracticeGame::Prepare& prepareAccount) {
    constexpr int32_t width = 540;
    // The size of the window, which is only opened for screenshots.
    setenv("WIDTH", std::to_string(960 * 9 / settings.height).c_str(), 1);
    unsetenv("LANGUAGE");
    Service<host::Screen>().Resize(Vector2(width, width * settings.height / 9));
    Service<LanguageMgr>().setLanguage(settings.language);

    const auto accountFolder = folder / "accounts";
    practice::UpdateNpcAccounts(accountFolder);
    {
        practice::Accounts storedAccounts(accountFolder);
        const std::string longName(20, 'W');
        textChecker.AllowLineBreaksIn(longName);
        for (const char* const name : {"Bea", SharedDuelState::deviceId}) {
            practice::Account& account = storedAccounts.Create(name, longName);
            FinishTutorials(account);
            // Their creatures have no experience, to keep the duel short.
            for (auto& ruvo : *account.profile.ruvos) ruvo->exp = 0;
            storedAccounts.Save(account);
            if (name == SharedDuelState::deviceId) {
                account.Id().copy(shared.reports[1].accountId, sizeof(DeviceReport::accountId) - 1);
            } else {
                friendId = account.Id();
            }
        }
    }
    StartGame(prepareAccount);
}

void Journey::PlayAllFeatures() {
    WinFirstLevel();
    BuyPartner();
    Breed();
    JoinAlliance();
    MakeFriend();
    FightDuel();
    Invade();
}

bool Journey::IsInScene(std::string_view scene) {
    const auto& scenes = SceneManager::Instance();
    return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
}

UIHolder& Journey::ScreenHolder() {
    return SceneManager::Instance().getScene()->GetUIHolder();
}

std::string Journey::Current() {
    return ScreenHolder().Current() ? ScreenHolder().Current()->GetNode().Name() : "";
}

void Journey::WaitForScreen(std::string_view screen) {
    SCOPED_TRACE(screen);
    RunUntil([&] { return !ScreenHolder().IsAnimating() && Current() == screen; });
    app.RunFor(0.7);
    SaveScreenshot(std::string(screen));
}

void Journey::Tap(const std::string& path) {
    SaveScreenshot("before-" + path.substr(path.rfind('/') + 1));
    try {
        RunUntil([&] { return ObjectExists(path); });
    } catch (const std::exception&) {
        throw std::runtime_error("Can't tap " + path + " in " + Current());
    }
    // The object may still be moving.
    app.RunFor(0.5);
    finger.Tap(path);
    app.RunFor(0.5);
}

void Journey::Tap(const std::string& name, const host::Node& root, std::string_view path) {
    const host::Node* const node = root.Find(path);
    if (!node) throw std::runtime_error("Can't find " + name);
    finger.Tap(*node);
    app.RunFor(0.5);
}

void Journey::OpenFromMenu(const std::string& group, const std::string& button,
                           std::string_view screen) {
    Tap(menuPath + "Buttons/" + group);
    if (!button.empty()) Tap(menuPath + "SubBtnPanel/Locator/Buttons/" + button);
    WaitForScreen(screen);
}

void Journey::GoHome() {
    RunUntil([] { return IsInScene("Home") && Current() != ""; });
    app.RunFor(1);
    // After a duel, a cutscene may show the captive being taken away.
    RunUntil([] { return IsInScene("Home") && !SceneManager::Instance().IsCutSceneOpen(); });
    for (int i = 0; i < 12; ++i) {
        SaveScreenshot("back-" + Current());
        if (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
        } else if (Current() != Def::HomeDefaultLayer ||
                   ObjectExists("Home/TopUIHolder/ChatingCanvas")) {
            MainApplication::Instance().OnBackPressed();
        } else {
            break;
        }
        app.RunFor(1.5);
    }
    ASSERT_EQ(Current(), Def::HomeDefaultLayer);
}

void Journey::FinishBattle() {
    LocalDataMgr::Instance().BattleAuto = true;
    RunUntil([this] {
        constexpr const char* continueButton = "ZeroLpHUD/Bg/Buttons/BtnRight";
        if (ObjectExists(continueButton)) finger.Tap(continueButton);
        return IsInScene("MainGame2");
    });
    const Vector2 size = Service<host::Screen>().Size();
    for (int i = 0; i < 600 && !IsInScene("Home"); ++i) {
        app.RunFor(1);
        finger.Tap(size * Vector2(0.5f, 0.72f));
    }
    ASSERT_TRUE(IsInScene("Home"));
}

void Journey::WinFirstLevel() {
    OpenFromMenu("BtnBattle", "BtnMaze", "DungeonSelectLayer");
    auto& chapters = *CurrentScreen().GetInChildren<VExpandGridView>();
    const std::string chapterName = LanguageMgr::getText("dungeon/chapter/1");
    const host::Node* chapter = nullptr;
    constexpr int maxRows = 20;
    for (int i = 0; !chapter && i < maxRows; ++i) {
        // Only visible items have a cell.
        if (!chapters.GetCell(i)) continue;
        const host::Node& cell = chapters.GetCell(i)->GetNode();
        if (cell.Find("Content/Title/Label")->Get<UIText>()->GetText() == chapterName)
            chapter = &cell;
    }
    ASSERT_TRUE(chapter);
    Tap(chapterName, *chapter, "Content");
    app.RunFor(1.5);
    Tap(chapterName, *chapter, "SubContent/Container/SubDungeonGridViewItem0");
    WaitForScreen("TeamSelectLayer");
    TapInCurrentScreen("Container/btnFight");
    FinishBattle();
    GoHome();
}

void Journey::BuyPartner() {
    OpenFromMenu("BtnTrade", "BtnMarket", "TradeLayer");
    RunUntil([] { return Service<AuctionManager>().Count() > 0; });
    TapInCurrentScreen("BtnSearch");
    Tap("SearchHUD/bg/btnCancel");
    TapInCurrentScreen("Container/Browse/BtnSort");
    Tap("SortingHUD/bg/btnApply");
    const auto offers = Service<AuctionSortingManager>().GetSortedOffers();
    const auto cheapest =
        std::ranges::min_element(offers, {}, [](const auto& offer) { return offer->price; });
    auto& cells = *CurrentScreen().Find("Container/Browse/UI_GridView")->Get<GridView>();
    SaveScreenshot("market");
    Tap("offer", cells.GetCell(static_cast<int>(cheapest - offers.begin()))->GetNode(), "BtnBuy");
    Tap("TroviHUD/Bg/Buttons/BtnYes");
    RunUntil([] { return Me().OnceRuvos().Count() == 1; });
    GoHome();
}

void Journey::SelectFirstCreature() {
    app.RunFor(0.5);
    auto* const picker = HUDController::Instance().findHUD<RuvoSelectHUD>();
    ASSERT_TRUE(picker);
    auto& cells = *picker->GetNode().Find("Bg/Content/Container/UI_GridView")->Get<GridView>();
    ASSERT_TRUE(cells.GetCell(0));
    finger.Tap(cells.GetCell(0)->GetNode());
    app.RunFor(0.3);
    Tap("RuvoSelectHUD/Bg/Content/BtnConfirm");
}

void Journey::Breed() {
    OpenFromMenu("BtnBreeding", "BtnHomeCouple", Def::GameCoupleLayer);
    TapInCurrentScreen("Container/ParentL/UIButton");
    SelectFirstCreature();
    TapInCurrentScreen("Container/ParentR/UIButton");
    // The partners are on the second page.
    Tap("RuvoSelectHUD/Bg/TitleGroup/btnNext");
    SelectFirstCreature();
    SaveScreenshot("parents");
    TapInCurrentScreen("Container/CostGroup/btnConfirm");
    Tap("TroviHUD/Bg/Buttons/BtnYes");
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
    RunUntil([] { return !SceneManager::Instance().IsCutSceneOpen(); });
    WaitForScreen(Def::GameRerollEggLayer);
    EXPECT_EQ(Me().OnceRuvos().Count(), 0);
    TapInCurrentScreen("Container/btnConfirm");
    Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    WaitForScreen(Def::GameHatchLayer);

    const std::string nest = "Container/Locator0/EggSlotCell/UIButton";
    TapInCurrentScreen(nest);
    SelectFirstCreature();
    const auto getHatchingEggs = [] {
        return Me().Ruvos().GetAllRuvo(
            [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateHatch; });
    };
    RunUntil([&] { return !getHatchingEggs().empty(); });
    const auto egg = getHatchingEggs().front();
    app.RunFor(0.5);
    TapInCurrentScreen(nest);
    Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    RunUntil([&] { return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks(); });
    app.RunFor(1);
    TapInCurrentScreen(nest);
    constexpr const char* confirmButton =
        "GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm";
    Tap(confirmButton);
    // Taps are ignored until the light effect has ended.
    for (int i = 0; i < 10 && ObjectExists(confirmButton); ++i) {
        finger.Tap(confirmButton);
        app.RunFor(0.5);
    }
    EXPECT_EQ(egg->Status(), RuvoStatus::kLocateUnknown);
    GoHome();
}

void Journey::JoinAlliance() {
    OpenFromMenu("BtnGuild", "", Def::AllianceMainLayer);
    const auto pages = [] { return ScreenHolder().Child(); };
    RunUntil([&] { return pages()->Current() && pages()->Child() && pages()->Child()->Current(); });
    app.RunFor(1);
    const host::Node& search = pages()->Child()->Current()->GetNode();
    const auto& resultGrid = *search.GetInChildren<GridView>();
    RunUntil([&] { return resultGrid.GetCell(0) != nullptr; });
    app.RunFor(0.5);
    finger.Tap(resultGrid.GetCell(0)->GetNode());
    Tap("AllianceInfoEditHUD/Bg/Buttons/BtnConfirm");
    RunUntil([] { return Me().Alliance().GetFullInfo() != nullptr; });
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(1);
    SaveScreenshot("alliance");
    EXPECT_EQ(pages()->Current()->GetNode().Name(), Def::AllianceHomeLayer);
    for (const char* const button :
         {"BtnAnnounce", "BtnSkill", "BtnMember", "BtnHatch", "BtnRanking"}) {
        SCOPED_TRACE(button);
        Tap(button, pages()->Current()->GetNode(), std::string("Content/Buttons/") + button);
        app.RunFor(1);
        SaveScreenshot(std::string("alliance-") + button);
        Tap("UIHolder/AllianceMainLayer/BtnCustomClose");
        app.RunFor(1);
    }
    GoHome();
}

void Journey::MakeFriend() {
    friendPeer.emplace(game.Port());
    friendPeer->Send(C2SLoginAccount::Build(Def::Platform, "Bea", friendId, ""));
    friendPeer->Await<MPProfile>(kAccountReceived);
    Tap("UIHolder/HomeDefaultLayer/Functions/BtnFriends");
    WaitForScreen("GameFriendLayer");
    TapInCurrentScreen("CommonToggleGroup/TgInvite");
    const std::string search =
        "UIHolder/GameFriendLayer/Container/Container/FriendInvitLayer/"
        "SearchContainer/";
    Service<host::Scenes>()
        .FindNodeByPath(search + "Search/InputField")
        ->Get<host::InputField>()
        ->SetText(friendId);
    Tap(search + "Search/BtnSearch");
    Tap(search + "SearchContent/FriendGridViewItem/Buttons/BtnRequest");
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    friendPeer->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    RunUntil([] { return Me().Friends().GetCount() == 1; });
    TapInCurrentScreen("CommonToggleGroup/TgAllFriends");
    app.RunFor(1);
    SaveScreenshot("friends");
    GoHome();
}

void Journey::FightDuel() {
    shared.port = game.Port();
    {
        Duelist player(app, shared, 0, Behaviour::Cooperative);
        player.FightDuels(1, unlimitedRounds);
        shared.reports[0].isOver = true;
    }
    int status = 1;
    waitpid(std::exchange(rival, 0), &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(shared.reports[0].LastResult().ownHp, shared.reports[1].LastResult().rivalHp);
    EXPECT_EQ(shared.reports[1].LastResult().ownHp, shared.reports[0].LastResult().rivalHp);
    GoHome();
}

void Journey::Invade() {
    const int32_t left = Me().AggressionCount();
    OpenFromMenu("BtnBattle", "BtnInvasion", "GameAggressionLayer");
    const auto getRivals = [] {
        return Service<host::Scenes>().FindComponents<GameAggressionRivalView>();
    };
    RunUntil([&] { return !getRivals().empty(); });
    app.RunFor(1.5);
    SaveScreenshot("invasion");
    finger.Tap(getRivals().front()->GetNode());
    Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    FinishBattle();
    EXPECT_EQ(Current(), "GameAggressionLayer") << "the map with the next rivals is open again";
    EXPECT_EQ(Me().AggressionCount(), left - 1);
    GoHome();
}

void Journey::OpenAllScreens() {
    const auto visit = [this](const std::string& button) {
        SCOPED_TRACE(button);
        Tap(button);
        app.RunFor(2);
        const std::string name = button.substr(button.rfind('/') + 1);
        SaveScreenshot("visit-" + name);
        std::vector<host::Ref<host::Toggle>> tabs;
        if (!Service<host::Scenes>().FindComponent<HUD>()) {
            for (host::Toggle* const tab : CurrentScreen().GetAllInChildren<host::Toggle>()) {
                tabs.emplace_back(tab);
            }
        }
        for (std::size_t i = 0; i < tabs.size(); ++i) {
            if (!tabs[i] || !tabs[i]->GetNode().IsActiveInHierarchy()) continue;
            finger.Tap(tabs[i]->GetNode());
            app.RunFor(1);
            SaveScreenshot(Format("visit-{0}-{1}", name, i));
        }
        GoHome();
    };
    const std::string layer = "UIHolder/HomeDefaultLayer/";
    for (const char* const button :
         {"Functions/BtnMission", "Functions/BtnMails", "Functions/BtnFriends",
          "Functions/BtnSpRanking", "BtnSetting", "Shield", "BtnChating"}) {
        visit(layer + button);
    }
    for (const auto& [group, button] : GetMenuButtons()) {
        Tap(menuPath + "Buttons/" + group);
        visit(menuPath + "SubBtnPanel/Locator/Buttons/" + button);
    }
    OpenFromMenu("BtnTrade", "BtnShop", Def::ShopLayer);
    TapInCurrentScreen("Container/TabBar/ToggleItems");
    const auto& items = *CurrentScreen().Find("Container/ShopItemLayer")->GetInChildren<GridView>();
    Tap("honey", items.GetCell(0)->GetNode(), "btnSeveral");
    SaveScreenshot("several");
    GoHome();
    for (const char* const tile : {"BtnGameSetting", "BtnAccountEdit", "BtnRequestOTP"}) {
        const std::string path = "UIHolder/GameMainMenu/ScrollView/Container/" + std::string(tile);
        Tap(layer + "BtnSetting");
        app.RunFor(1.5);
        if (ObjectExists(path)) visit(path);
        GoHome();
    }
}

void Journey::ExpectClientMatchesServer() {
    app.RunFor(1);
    const practice::Account account = game.ServerAccount();
    const MPProfile& profile = account.profile;
    EXPECT_EQ(Me().Money(), profile.money);
    EXPECT_EQ(Me().Gems(), profile.gems);
    EXPECT_EQ(Me().Trophies(), profile.trophies);
    EXPECT_EQ(GetItemQuantities(), GetItemQuantities(account));
    EXPECT_EQ(GetCreaturesAndOffers(), GetCreaturesAndOffers(account));
    EXPECT_FALSE(profile.completedDungeons->empty());
    for (const MPDungeonFormat& levels : *profile.completedDungeons) {
        int32_t id = levels.offset;
        for (const int32_t stars : *levels.dungeons) {
            EXPECT_EQ(Me().CompleteDungeon().GetResult(Def::DungeonType::kDungeonStory, id++),
                      stars);
        }
    }
    EXPECT_EQ(account.GetRelationshipTo(friendId), practice::Account::friends);
    EXPECT_TRUE(Me().Friends().getFriendProfile(friendId));
    practice::Alliances alliances(folder / "accounts" / "alliances");
    const practice::Alliance* const alliance = alliances.FindByPlayer(account.Id());
    ASSERT_TRUE(alliance && Me().Alliance().GetFullInfo());
    EXPECT_EQ(Me().Alliance().GetFullInfo()->alias, alliance->name);
    EXPECT_EQ(Me().Alliance().AllianceRole(), alliance->GetRole(account.Id()));
}

void Journey::ExpectNoProblems() const {
    for (const std::string& problem : textChecker.Problems()) ADD_FAILURE() << problem;
    for (const Log::Entry& entry : logCapture.Entries()) {
        EXPECT_NE(entry.level, Log::Level::Error) << entry.text;
    }
}

}  // namespace ruvo
