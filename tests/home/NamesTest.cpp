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
#include "tests/screens/GameWithServer.h"
#include "tests/screens/TextChecker.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// A fixture with players and alliances whose names and introductions have the maximum length.
struct LongNames : GameWithServer {
    const std::string wideName = std::string(20, 'W'),
                      chineseName = "永遠守護櫻花森林的小狐狸與飛龍騎士大人們",
                      invitation = "歡迎你來！我們每天晚上一起孵蛋、培育和戰鬥，也常互相幫忙。";

    void SetUp() override {
        const auto accountFolder = folder / "accounts";
        practice::UpdateNpcAccounts(accountFolder);
        practice::Accounts others(accountFolder);
        for (const practice::Account& resident : others.All()) {
            practice::Account& other = others.Change(resident.Id());
            other.profile.alias = other.profile.trophies < 1000 ? wideName : "Maximilianafeatherst";
            others.Save(other);
        }
        StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddFriendsAndAlliance(account, accountFolder);
            account.profile.alias = wideName;
            account.profile.exp = 2000;
            account.profile.mails->push_back(practice::MakeMail("invaded/", {}, {"-7", wideName}));
            account.profile.ruvos->push_back(
                practice::MakeRuvo(3, wideName, RuvoStatus::kLocateGuild));
            account.profile.ruvos->back()->hatchTime = practice::Now() + 5000;

            practice::Alliances alliances(accountFolder / "alliances");
            practice::Alliance& alliance =
                alliances.Change(alliances.FindByPlayer(account.Id())->id);
            alliance.name = chineseName;
            alliance.intro = invitation + invitation + invitation + invitation;
            for (const auto& [id, person] : alliance.memberships) {
                alliance.comments.push_back({"Hello!", id, static_cast<int32_t>(practice::Now())});
            }
            alliances.Save(alliance);
        });
    }
};

TEST_F(LongNames, RemainReadableOnEveryScreen) {
    TextChecker textChecker(app);
    textChecker.AllowLineBreaksIn(wideName);
    textChecker.AllowLineBreaksIn("Maximilianafeatherst");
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
    for (const auto& friendProfile :
         Me().Friends().GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        friendProfile->SetIsOnline(true, 0);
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
    const std::string decoration(50, '~');
    textChecker.AllowLineBreaksIn(decoration);
    for (const std::string& introduction : {alliance->intro, decoration + "\nWelcome!"}) {
        alliance->intro = introduction;
        auto& popup =
            *OpenPopup<AllianceInfoEditHUD>({{AllianceInfoEditHUD::kAllianceData, alliance}});
        app.RunFor(1);
        SaveScreenshot("names-alliance");
        popup.Dismiss();
    }
    for (const std::string& error : textChecker.Problems()) ADD_FAILURE() << error;
}

}  // namespace
}  // namespace ruvo
