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
        Start([&](practice::Account& account) {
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
            alliance.intro = longIntroduction;
            for (const auto& [id, person] : alliance.memberships) {
                alliance.comments.push_back({"Hello!", id, static_cast<int32_t>(practice::Now())});
            }
            alliances.Save(alliance);
        });
        textChecker.emplace(app);
        for (const std::string& name : {wideName, longWord, decoration}) {
            textChecker->AllowLineBreaksIn(name);
        }
    }
    virtual void Start(const PracticeGame::Prepare& prepareAccount) {
        StartGameWithoutTown(prepareAccount);
    }
    void TearDown() override {
        for (const std::string& problem : textChecker->Problems()) ADD_FAILURE() << problem;
    }
    /// Waits until this part of the user interface is visible.
    template <class T>
    T& WaitFor() {
        T* found = nullptr;
        RunUntil([&] { return (found = Service<host::Scenes>().FindComponent<T>()) != nullptr; });
        return *found;
    }
    /// Friends can only be invited to duels while they are online.
    static void SetFriendsOnline() {
        for (const auto& friendProfile :
             Me().Friends().GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
            friendProfile->SetIsOnline(true, 0);
        }
    }
    /// Waits until the visible texts have been checked. `TearDown` reports those that aren't fully
    /// readable.
    void CheckTexts(std::string_view pictureName) {
        app.RunFor(2);
        SaveScreenshot("names-" + std::string(pictureName));
    }
    void CheckAllianceIntroduction() {
        auto& popup = *OpenPopup<AllianceInfoEditHUD>(
            {{AllianceInfoEditHUD::kAllianceData, Me().Alliance().CurrentAlliance()}});
        CheckTexts("alliance");
        popup.Dismiss();
    }

    std::optional<TextChecker> textChecker;
    const std::string wideName = std::string(20, 'W'), decoration = std::string(50, '~');
    const std::string longWord = "Maximilianafeatherst";
    const std::string chineseName = "永遠守護櫻花森林的小狐狸與飛龍騎士大人們";
    const std::string invitation = "歡迎你來！我們每天晚上一起孵蛋、培育和戰鬥，也常互相幫忙。";
    const std::string longIntroduction = invitation + invitation + invitation + invitation;
};

/// The same with the town, which contains the chat.
struct LongNamesInTown : LongNames {
    void Start(const PracticeGame::Prepare& prepareAccount) override { StartGame(prepareAccount); }
};

TEST_F(LongNamesInTown, AreReadableInChat) {
    auto& chat = Service<ChatController>();
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return !chat.GetChannel(ChatController::kChatRoomBoardcast).list.empty(); });
    finger.Tap("UIHolder/HomeDefaultLayer/BtnChating");
    CheckTexts("chat");
}

TEST_F(LongNames, AreReadableOnInvasionTargets) {
    game.Open(Def::GameAggressionLayer);
    const auto& target = WaitFor<GameAggressionRivalView>();
    CheckTexts("invasion");
    finger.Tap(target.GetNode());
    WaitFor<HUD>();
    CheckTexts("rival");
}

TEST_F(LongNames, AreReadableOnScreensWithPlayers) {
    SetFriendsOnline();
    for (const std::string_view screen :
         {"HomeDefaultLayer", "GameFriendLayer", "GameMailListLayer", "PlayerRankingLayer",
          "SPRankingLayer", "GameInvitationLayer"}) {
        game.Open(screen);
        CheckTexts(screen);
    }
}

TEST_F(LongNames, AreReadableOnAlliancePages) {
    game.Open("AllianceMainLayer");
    CheckTexts("AllianceMainLayer");
    UIHolder& pages = *SceneManager::Instance().getScene()->GetUIHolder().Child();
    for (const std::string_view page : {Def::AllianceNoticeLayer, Def::AllianceMemberLayer,
                                        Def::AllianceHatchLayer, Def::AllianceRankingLayer}) {
        pages.Push(page);
        CheckTexts(page);
    }
}

TEST_F(LongNames, AllianceIntroductionIsReadable) {
    std::string& introduction = Me().Alliance().CurrentAlliance()->intro;
    ASSERT_EQ(introduction, longIntroduction);
    CheckAllianceIntroduction();
    introduction = decoration + "\nWelcome!";
    CheckAllianceIntroduction();
}

}  // namespace
}  // namespace ruvo
