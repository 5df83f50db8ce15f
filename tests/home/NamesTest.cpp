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

/// A fixture with very long player names, and an alliance with a very long name and introduction.
struct LongNames : GameWithServer {
    void SetUp() override {
        const auto accountFolder = folder / "accounts";
        practice::UpdateNpcAccounts(accountFolder);
        practice::Accounts others(accountFolder);
        for (const practice::Account& resident : others.All()) {
            practice::Account& other = others.Change(resident.Id());
            other.profile.alias = other.profile.trophies < 1000 ? wideName : longWord;
            others.Save(other);
        }
        StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddFriendsAndAlliance(account, accountFolder);
            account.profile.alias = wideName;
            // Enough for a title, which appears beside the name.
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
    /// Waits until the visible texts have been checked.
    void CheckTexts(std::string_view pictureName) {
        app.RunFor(2);
        SaveScreenshot("names-" + std::string(pictureName));
    }

    const std::string wideName = std::string(20, 'W');
    const std::string longWord = "Maximilianafeatherst";
    const std::string chineseName = "永遠守護櫻花森林的小狐狸與飛龍騎士大人們";
    const std::string invitation = "歡迎你來！我們每天晚上一起孵蛋、培育和戰鬥，也常互相幫忙。";
};

TEST_F(LongNames, AreReadableOnEveryScreen) {
    TextChecker textChecker(app);
    textChecker.AllowLineBreaksIn(wideName);
    textChecker.AllowLineBreaksIn(longWord);

    auto& chat = Service<ChatController>();
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return !chat.GetChannel(ChatController::kChatRoomBoardcast).list.empty(); });
    finger.Tap("UIHolder/HomeDefaultLayer/BtnChating");
    CheckTexts("chat");
    finger.Tap("Home/TopUIHolder/ChatingCanvas/Bg/BtnHide");

    // The list of invasion targets, and the popup with a target's details.
    const auto& scenes = Service<host::Scenes>();
    game.Open(Def::GameAggressionLayer);
    RunUntil([&] { return scenes.FindComponent<GameAggressionRivalView>() != nullptr; });
    CheckTexts("invasion");
    finger.Tap(scenes.FindComponent<GameAggressionRivalView>()->GetNode());
    RunUntil([&] { return scenes.FindComponent<HUD>() != nullptr; });
    CheckTexts("rival");
    scenes.FindComponent<HUD>()->Dismiss();

    // Friends can only be invited to duels while they are online.
    for (const auto& friendProfile :
         Me().Friends().GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        friendProfile->SetIsOnline(true, 0);
    }
    for (const std::string_view screen :
         {"HomeDefaultLayer", "GameFriendLayer", "GameMailListLayer", "PlayerRankingLayer",
          "SPRankingLayer", "GameInvitationLayer", "AllianceMainLayer"}) {
        game.Open(screen);
        CheckTexts(screen);
    }
    UIHolder& alliancePages = *SceneManager::Instance().getScene()->GetUIHolder().Child();
    for (const std::string_view page : {Def::AllianceNoticeLayer, Def::AllianceMemberLayer,
                                        Def::AllianceHatchLayer, Def::AllianceRankingLayer}) {
        alliancePages.Push(page);
        CheckTexts(page);
    }

    const auto& alliance = Me().Alliance().CurrentAlliance();
    const std::string decoration(50, '~');
    textChecker.AllowLineBreaksIn(decoration);
    for (const std::string& introduction : {alliance->intro, decoration + "\nWelcome!"}) {
        alliance->intro = introduction;
        auto& popup =
            *OpenPopup<AllianceInfoEditHUD>({{AllianceInfoEditHUD::kAllianceData, alliance}});
        CheckTexts("alliance");
        popup.Dismiss();
    }

    for (const std::string& problem : textChecker.Problems()) ADD_FAILURE() << problem;
}

}  // namespace
}  // namespace ruvo
