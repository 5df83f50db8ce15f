#include "alliance/joining/AllianceInfoEditHUD.h"
#include "alliance/model/AllianceManager.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Alliances.h"
#include "practice-server/Residents.h"
#include "practice-server/requests/Requests.h"
#include "social/invasion/GameAggressionRivalView.h"
#include "social/model/ChatController.h"
#include "social/model/FriendsManager.h"
#include "tests/screens/AtHome.h"
#include "tests/screens/TextChecker.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// A fixture with players and alliances whose names and introductions have the maximum length.
struct LongNames : AtHome {
    const std::string wide = std::string(20, 'W'),
                      chinese = "永遠守護櫻花森林的小狐狸與飛龍騎士大人們",
                      invitation = "歡迎你來！我們每天晚上一起孵蛋、培育和戰鬥，也常互相幫忙。";

    void SetUp() override {
        const auto accounts = folder / "accounts";
        practice::UpdateResidents(accounts);
        practice::Accounts others(accounts);
        for (const practice::Account& known : others.All()) {
            practice::Account& other = others.Change(known.Id());
            other.profile.alias = other.profile.trophies < 1000 ? wide : "Maximilianafeatherst";
            others.Save(other);
        }
        Enter([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddFriendsAndAlliance(account, accounts);
            account.profile.alias = wide;
            account.profile.exp = 2000;
            account.profile.mails->push_back(practice::MakeMail("invaded/", {}, {"-7", wide}));
            account.profile.ruvos->push_back(practice::MakeRuvo(3, wide, RuvoStatus::kLocateGuild));
            account.profile.ruvos->back()->hatchTimeStamp = practice::Now() + 5000;

            practice::Alliances alliances(accounts / "alliances");
            practice::Alliance& alliance =
                alliances.Change(alliances.FindByPlayer(account.Id())->id);
            alliance.name = chinese;
            alliance.intro = invitation + invitation + invitation + invitation;
            for (const auto& [id, person] : alliance.people) {
                alliance.comments.push_back({"Hello!", id, static_cast<int32_t>(practice::Now())});
            }
            alliances.Save(alliance);
        });
    }
};

TEST_F(LongNames, CanBeReadEverywhere) {
    TextChecker texts(app);
    texts.AllowLineBreaksIn(wide);
    texts.AllowLineBreaksIn("Maximilianafeatherst");
    auto& chat = Service<ChatController>();
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return !chat.GetChannel(ChatController::kChatRoomBoardcast).list.empty(); });
    finger.Tap("UIHolder/HomeDefaultLayer/BtnChating");
    app.RunFor(1);
    SaveScreenshot("names-chat");
    finger.Tap("Home/TopUIHolder/ChatingCanvas/Bg/BtnHide");
    game.Open(Def::GameAggressionLayer);
    const auto& scenes = Service<host::Scenes>();
    RunUntil([&] { return scenes.FindComponent<GameAggressionRivalView>() != nullptr; });
    app.RunFor(2);
    SaveScreenshot("names-invasion");
    finger.Tap(scenes.FindComponent<GameAggressionRivalView>()->GetNode());
    RunUntil([&] { return scenes.FindComponent<HUD>() != nullptr; });
    app.RunFor(1);
    SaveScreenshot("names-rival");
    scenes.FindComponent<HUD>()->Dismiss();
    for (const auto& friendly :
         Me().Friends().GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        friendly->SetIsOnline(true, 0);
    }
    for (const std::string_view screen :
         {"HomeDefaultLayer", "GameFriendLayer", "GameMailListLayer", "PlayerRankingLayer",
          "SPRankingLayer", "GameInvitationLayer", "AllianceMainLayer"}) {
        game.Open(screen);
        app.RunFor(2);
        SaveScreenshot("names-" + std::string(screen));
    }
    UIHolder& pages = *SceneManager::Instance().getScene()->GetUIHolder().Child();
    for (const std::string_view page : {Def::AllianceNoticeLayer, Def::AllianceMemberLayer,
                                        Def::AllianceHatchLayer, Def::AllianceRankingLayer}) {
        pages.Push(page);
        app.RunFor(2);
        SaveScreenshot("names-" + std::string(page));
    }
    const auto& alliance = Me().Alliance().CurrentAlliance();
    const std::string ornament(50, '~');
    texts.AllowLineBreaksIn(ornament);
    for (const std::string& introduction : {alliance->intro, ornament + "\nWelcome!"}) {
        alliance->intro = introduction;
        auto& popup =
            *OpenPopup<AllianceInfoEditHUD>({{AllianceInfoEditHUD::kAllianceData, alliance}});
        app.RunFor(1);
        SaveScreenshot("names-alliance");
        popup.Dismiss();
    }
    for (const std::string& problem : texts.Problems()) ADD_FAILURE() << problem;
}

}  // namespace
}  // namespace ruvo
