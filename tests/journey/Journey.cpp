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

void Journey::Arrive(const Look& look, const PracticeGame::Prepare& prepare) {
    constexpr int32_t width = 540;
    // For the window, which is there for pictures only.
    setenv("WIDTH", std::to_string(960 * 9 / look.height).c_str(), 1);
    unsetenv("LANGUAGE");
    Service<host::Screen>().Resize(Vector2(width, width * look.height / 9));
    Service<LanguageMgr>().setLanguage(look.language);

    const auto accounts = folder / "accounts";
    practice::MoveInResidents(accounts);
    {
        practice::Accounts known(accounts);
        const std::string longName(20, 'W');
        texts.AllowToBreak(longName);
        for (const char* const name : {"Bea", Table::device}) {
            practice::Account& account = known.Create(name, longName);
            HasFinishedTutorials(account);
            // Beginners, so that a duel doesn't take long.
            for (auto& ruvo : *account.profile.ruvos) ruvo->exp = 0;
            known.Save(account);
            if (name == Table::device) {
                account.Id().copy(table.reports[1].account, sizeof(Report::account) - 1);
            } else {
                friendId = account.Id();
            }
        }
    }
    Enter(prepare);
}

void Journey::PlayAll() {
    WinFirstLevel();
    BuyPartner();
    Breed();
    JoinAlliance();
    FindFriend();
    FightDuel();
    Invade();
}

bool Journey::IsAt(std::string_view scene) {
    const auto& scenes = SceneManager::Instance();
    return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
}

UIHolder& Journey::Screens() {
    return SceneManager::Instance().getScene()->GetUIHolder();
}

std::string Journey::Current() {
    return Screens().Current() ? Screens().Current()->GetNode().Name() : "";
}

void Journey::Await(std::string_view screen) {
    SCOPED_TRACE(screen);
    PlayUntil([&] { return !Screens().IsAnimating() && Current() == screen; });
    app.PlayFor(0.7);
    Shoot(std::string(screen));
}

void Journey::Tap(const std::string& path) {
    Shoot("before-" + path.substr(path.rfind('/') + 1));
    try {
        PlayUntil([&] { return IsThere(path); });
    } catch (const std::exception&) {
        throw std::runtime_error("Nobody can tap " + path + " in " + Current());
    }
    // It may still be on its way.
    app.PlayFor(0.5);
    finger.Tap(path);
    app.PlayFor(0.5);
}

void Journey::Tap(const std::string& name, const host::Node& top, std::string_view path) {
    const host::Node* const node = top.Find(path);
    if (!node) throw std::runtime_error("There is no " + name);
    finger.Tap(*node);
    app.PlayFor(0.5);
}

void Journey::Go(const std::string& group, const std::string& button, std::string_view screen) {
    Tap(menu + "Buttons/" + group);
    if (!button.empty()) Tap(menu + "SubBtnPanel/Locator/Buttons/" + button);
    Await(screen);
}

void Journey::GoHome() {
    PlayUntil([] { return IsAt("Home") && Current() != ""; });
    app.PlayFor(1);
    // A duel's captive leaves first.
    PlayUntil([] { return IsAt("Home") && !SceneManager::Instance().HasCutScene(); });
    for (int i = 0; i < 12; ++i) {
        Shoot("back-" + Current());
        if (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
        } else if (Current() != Def::HomeDefaultLayer ||
                   IsThere("Home/TopUIHolder/ChatingCanvas")) {
            MainApplication::Instance().OnBackPressed();
        } else {
            break;
        }
        app.PlayFor(1.5);
    }
    ASSERT_EQ(Current(), Def::HomeDefaultLayer);
}

void Journey::Fight() {
    LocalDataMgr::Instance().BattleAuto = true;
    PlayUntil([this] {
        constexpr const char* tired = "ZeroLpHUD/Bg/Buttons/BtnRight";
        if (IsThere(tired)) finger.Tap(tired);
        return IsAt("MainGame2");
    });
    const Vector2 size = Service<host::Screen>().Size();
    for (int i = 0; i < 600 && !IsAt("Home"); ++i) {
        app.PlayFor(1);
        finger.Tap(size * Vector2(0.5f, 0.72f));
    }
    ASSERT_TRUE(IsAt("Home"));
}

void Journey::WinFirstLevel() {
    Go("BtnBattle", "BtnMaze", "DungeonSelectLayer");
    auto& chapters = *Screen().GetBelow<VExpandGridView>();
    const std::string first = LanguageMgr::getText("dungeon/chapter/1");
    const host::Node* chapter = nullptr;
    constexpr int most = 20;
    for (int i = 0; !chapter && i < most; ++i) {
        // Those that are out of sight have no cell.
        if (!chapters.GetCell(i)) continue;
        const host::Node& cell = chapters.GetCell(i)->GetNode();
        if (cell.Find("Content/Title/Label")->Get<UIText>()->GetText() == first) chapter = &cell;
    }
    ASSERT_TRUE(chapter);
    Tap(first, *chapter, "Content");
    app.PlayFor(1.5);
    Tap(first, *chapter, "SubContent/Container/SubDungeonGridViewItem0");
    Await("TeamSelectLayer");
    TapIn("Container/btnFight");
    Fight();
    GoHome();
}

void Journey::BuyPartner() {
    Go("BtnTrade", "BtnMarket", "TradeLayer");
    PlayUntil([] { return Service<AuctionManager>().Count() > 0; });
    TapIn("BtnSearch");
    Tap("SearchHUD/bg/btnCancel");
    TapIn("Container/Browse/BtnSort");
    Tap("SortingHUD/bg/btnApply");
    const auto offers = Service<AuctionSortingManager>().Sorted();
    const auto cheapest =
        std::ranges::min_element(offers, {}, [](const auto& offer) { return offer->price; });
    auto& cells = *Screen().Find("Container/Browse/UI_GridView")->Get<GridView>();
    Shoot("market");
    Tap("offer", cells.GetCell(static_cast<int>(cheapest - offers.begin()))->GetNode(), "BtnBuy");
    Tap("TroviHUD/Bg/Buttons/BtnYes");
    PlayUntil([] { return Me().OnceRuvos().Count() == 1; });
    GoHome();
}

void Journey::PickFirst() {
    app.PlayFor(0.5);
    auto* const picker = HUDController::Instance().findHUD<RuvoSelectHUD>();
    ASSERT_TRUE(picker);
    auto& cells = *picker->GetNode().Find("Bg/Content/Container/UI_GridView")->Get<GridView>();
    ASSERT_TRUE(cells.GetCell(0));
    finger.Tap(cells.GetCell(0)->GetNode());
    app.PlayFor(0.3);
    Tap("RuvoSelectHUD/Bg/Content/BtnConfirm");
}

void Journey::Breed() {
    Go("BtnBreeding", "BtnHomeCouple", Def::GameCoupleLayer);
    TapIn("Container/ParentL/UIButton");
    PickFirst();
    TapIn("Container/ParentR/UIButton");
    // The partners are the second page.
    Tap("RuvoSelectHUD/Bg/TitleGroup/btnNext");
    PickFirst();
    Shoot("parents");
    TapIn("Container/CostGroup/btnConfirm");
    Tap("TroviHUD/Bg/Buttons/BtnYes");
    PlayUntil([] { return SceneManager::Instance().HasCutScene(); });
    PlayUntil([] { return !SceneManager::Instance().HasCutScene(); });
    Await(Def::GameRerollEggLayer);
    EXPECT_EQ(Me().OnceRuvos().Count(), 0);
    TapIn("Container/btnConfirm");
    Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    Await(Def::GameHatchLayer);

    const std::string nest = "Container/Locator0/EggSlotCell/UIButton";
    TapIn(nest);
    PickFirst();
    const auto hatching = [] {
        return Me().Ruvos().GetAllRuvo(
            [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateHatch; });
    };
    PlayUntil([&] { return !hatching().empty(); });
    const auto egg = hatching().front();
    app.PlayFor(0.5);
    TapIn(nest);
    Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    PlayUntil([&] { return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks(); });
    app.PlayFor(1);
    TapIn(nest);
    constexpr const char* greeted =
        "GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm";
    Tap(greeted);
    // Until the light has gone, nothing can be touched.
    for (int i = 0; i < 10 && IsThere(greeted); ++i) {
        finger.Tap(greeted);
        app.PlayFor(0.5);
    }
    EXPECT_EQ(egg->Status(), RuvoStatus::kLocateUnknown);
    GoHome();
}

void Journey::JoinAlliance() {
    Go("BtnGuild", "", Def::AllianceMainLayer);
    const auto pages = [] { return Screens().Child(); };
    PlayUntil(
        [&] { return pages()->Current() && pages()->Child() && pages()->Child()->Current(); });
    app.PlayFor(1);
    const host::Node& search = pages()->Child()->Current()->GetNode();
    const auto& found = *search.GetBelow<GridView>();
    PlayUntil([&] { return found.GetCell(0) != nullptr; });
    app.PlayFor(0.5);
    finger.Tap(found.GetCell(0)->GetNode());
    Tap("AllianceInfoEditHUD/Bg/Buttons/BtnConfirm");
    PlayUntil([] { return Me().Alliance().FullInfo() != nullptr; });
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.PlayFor(1);
    Shoot("alliance");
    EXPECT_EQ(pages()->Current()->GetNode().Name(), Def::AllianceHomeLayer);
    for (const char* const button :
         {"BtnAnnounce", "BtnSkill", "BtnMember", "BtnHatch", "BtnRanking"}) {
        SCOPED_TRACE(button);
        Tap(button, pages()->Current()->GetNode(), std::string("Content/Buttons/") + button);
        app.PlayFor(1);
        Shoot(std::string("alliance-") + button);
        Tap("UIHolder/AllianceMainLayer/BtnCustomClose");
        app.PlayFor(1);
    }
    GoHome();
}

void Journey::FindFriend() {
    bea.emplace(game.Port());
    bea->Send(C2SLoginAccount::Build(Def::Platform, "Bea", friendId, ""));
    bea->Await<MPProfile>(kAccountReceived);
    Tap("UIHolder/HomeDefaultLayer/Functions/BtnFriends");
    Await("GameFriendLayer");
    TapIn("CommonToggleGroup/TgInvite");
    const std::string search =
        "UIHolder/GameFriendLayer/Container/Container/FriendInvitLayer/"
        "SearchContainer/";
    Service<host::Scenes>()
        .FindPath(search + "Search/InputField")
        ->Get<host::InputField>()
        ->SetText(friendId);
    Tap(search + "Search/BtnSearch");
    Tap(search + "SearchContent/FriendGridViewItem/Buttons/BtnRequest");
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    PlayUntil([] { return Me().Friends().GetCount() == 1; });
    TapIn("CommonToggleGroup/TgAllFriends");
    app.PlayFor(1);
    Shoot("friends");
    GoHome();
}

void Journey::FightDuel() {
    table.port = game.Port();
    {
        Duelist player(app, table, 0, Manners::Polite);
        player.Fight(1, allRounds);
        table.reports[0].isOver = true;
    }
    int status = 1;
    waitpid(std::exchange(rival, 0), &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(table.reports[0].Last().own, table.reports[1].Last().rivals);
    EXPECT_EQ(table.reports[1].Last().own, table.reports[0].Last().rivals);
    GoHome();
}

void Journey::Invade() {
    const int32_t left = Me().AggressionCount();
    Go("BtnBattle", "BtnInvasion", "GameAggressionLayer");
    const auto rivals = [] {
        return Service<host::Scenes>().FindComponents<GameAggressionRivalView>();
    };
    PlayUntil([&] { return !rivals().empty(); });
    app.PlayFor(1.5);
    Shoot("invasion");
    finger.Tap(rivals().front()->GetNode());
    Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    Fight();
    EXPECT_EQ(Current(), "GameAggressionLayer") << "the next rival is one tap away";
    EXPECT_EQ(Me().AggressionCount(), left - 1);
    GoHome();
}

void Journey::LookAround() {
    const auto visit = [this](const std::string& button) {
        SCOPED_TRACE(button);
        Tap(button);
        app.PlayFor(2);
        const std::string name = button.substr(button.rfind('/') + 1);
        Shoot("visit-" + name);
        std::vector<host::Ref<host::Toggle>> tabs;
        if (!Service<host::Scenes>().FindComponent<HUD>()) {
            for (host::Toggle* const tab : Screen().GetAllBelow<host::Toggle>()) {
                tabs.emplace_back(tab);
            }
        }
        for (std::size_t i = 0; i < tabs.size(); ++i) {
            if (!tabs[i] || !tabs[i]->GetNode().IsActiveInHierarchy()) continue;
            finger.Tap(tabs[i]->GetNode());
            app.PlayFor(1);
            Shoot(Format("visit-{0}-{1}", name, i));
        }
        GoHome();
    };
    const std::string layer = "UIHolder/HomeDefaultLayer/";
    for (const char* const button :
         {"Functions/BtnMission", "Functions/BtnMails", "Functions/BtnFriends",
          "Functions/BtnSpRanking", "BtnSetting", "Shield", "BtnChating"}) {
        visit(layer + button);
    }
    for (const auto& [group, button] : MenuButtons()) {
        Tap(menu + "Buttons/" + group);
        visit(menu + "SubBtnPanel/Locator/Buttons/" + button);
    }
    Go("BtnTrade", "BtnShop", Def::ShopLayer);
    TapIn("Container/TabBar/ToggleItems");
    const auto& items = *Screen().Find("Container/ShopItemLayer")->GetBelow<GridView>();
    Tap("honey", items.GetCell(0)->GetNode(), "btnSeveral");
    Shoot("several");
    GoHome();
    for (const char* const tile : {"BtnGameSetting", "BtnAccountEdit", "BtnRequestOTP"}) {
        const std::string path = "UIHolder/GameMainMenu/ScrollView/Container/" + std::string(tile);
        Tap(layer + "BtnSetting");
        app.PlayFor(1.5);
        if (IsThere(path)) visit(path);
        GoHome();
    }
}

void Journey::ExpectServerAgrees() {
    app.PlayFor(1);
    const practice::Account server = game.OnServer();
    const MPProfile& profile = server.profile;
    EXPECT_EQ(Me().Money(), profile.money);
    EXPECT_EQ(Me().Gems(), profile.gems);
    EXPECT_EQ(Me().Trophies(), profile.trophies);
    EXPECT_EQ(Amounts(), Amounts(server));
    EXPECT_EQ(Things(), Things(server));
    EXPECT_FALSE(profile.completedDungeons->empty());
    for (const MPDungeonFormat& levels : *profile.completedDungeons) {
        int32_t id = levels.offset;
        for (const int32_t stars : *levels.dungeons) {
            EXPECT_EQ(Me().CompleteDungeon().Get(Def::DungeonType::kDungeonStory, id++), stars);
        }
    }
    EXPECT_EQ(server.RelationshipTo(friendId), practice::Account::isFriend);
    EXPECT_TRUE(Me().Friends().getFriendProfile(friendId));
    practice::Alliances alliances(folder / "accounts" / "alliances");
    const practice::Alliance* const alliance = alliances.FindOf(server.Id());
    ASSERT_TRUE(alliance && Me().Alliance().FullInfo());
    EXPECT_EQ(Me().Alliance().FullInfo()->alias, alliance->name);
    EXPECT_EQ(Me().Alliance().AllianceRole(), alliance->RoleOf(server.Id()));
}

void Journey::ExpectNoComplaints() const {
    for (const std::string& problem : texts.Problems()) ADD_FAILURE() << problem;
    for (const Log::Entry& entry : log.Entries()) {
        EXPECT_NE(entry.level, Log::Level::Error) << entry.text;
    }
}

}  // namespace ruvo
