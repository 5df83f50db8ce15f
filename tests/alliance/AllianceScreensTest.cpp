#include <gmock/gmock.h>

#include <map>

#include "alliance/AllianceMainLayer.h"
#include "alliance/AlliancePopups.h"
#include "alliance/coat/AllianceCoatEditGridViewItem.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/hatchery/AllianceHatchGridViewItem.h"
#include "alliance/members/AllianceMemberGridViewItem.h"
#include "alliance/model/AllianceManager.h"
#include "alliance/skills/AllianceSkillDonationHUD.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Social.h"
#include "host/objects/Scenes.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Alliances.h"
#include "practice-server/GameObjects.h"
#include "tests/practice/Peer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {
namespace {

using enum AllianceRole;
using enum InnerGamePacketType;

/// A fixture with an alliance, which `EnterHome` adds to the practice server.
struct AllianceScreens : GameWithServer {
    static constexpr int32_t initialMoney = 50'000;

    AllianceScreens() {
        alliance.id = "club";
        alliance.name = "Sunny Paws";
        alliance.intro = "Everybody is welcome who likes eggs.";
        alliance.badge = {1, 2, 7, 4, 0, 0};
        alliance.exp = 30'000;
    }

    /// Creates another player's account and, if `role` is given, adds it to the alliance. Must be
    /// called before `EnterHome`.
    void CreateAccount(const std::string& name, AllianceRole role = kAUnknown) {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Create(name, name);
        FinishTutorials(account);
        account.profile.trophies = 400;
        accounts.Save(account);
        accountIds[name] = account.Id();
        if (role != kAUnknown)
            alliance.memberships[account.Id()] = {static_cast<int32_t>(role), 250};
    }
    /// Logs the player in and, if `role` is given, adds them to the alliance.
    void EnterHome(AllianceRole role = kAUnknown,
                   const PracticeGame::Prepare& prepareAccount = {}) {
        StartGame([&](practice::Account& account) {
            account.profile.money = initialMoney;
            if (prepareAccount) prepareAccount(account);
            if (role != kAUnknown)
                alliance.memberships[account.Id()] = {static_cast<int32_t>(role), 900};
            practice::Alliances alliances(folder / "accounts" / "alliances");
            alliances.Save(alliances.Add(alliance));
        });
    }
    /// Logs another player in on a separate client.
    std::unique_ptr<Peer> LogIn(const std::string& name) const {
        auto peer = std::make_unique<Peer>(game.Port());
        peer->Send(C2SLoginAccount::Build(Def::Platform, name, accountIds.at(name), ""));
        peer->Await<MPProfile>(kAccountReceived);
        return peer;
    }

    static AllianceManager& MyAlliance() { return Me().Alliance(); }
    void ApplyToJoin() {
        MyAlliance().JoinAlliance(alliance.id);
        RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
        app.RunFor(1);
    }
    /// Lets a leader accept, promote or remove this player, and waits until the screen has changed.
    void ReceiveRole(Peer& leader, AllianceRole role,
                     std::source_location location = std::source_location::current()) {
        leader.Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), role));
        RunUntil([&] { return MyAlliance().AllianceRole() == role; }, location);
        // New members also receive the alliance's data.
        if (role >= kAMember) RunUntil([] { return MyAlliance().GetFullInfo() != nullptr; });
        app.RunFor(2);
    }
    /// Requests the alliance's data again and waits for it.
    void ReloadAlliance() {
        const auto previousInfo = MyAlliance().GetFullInfo();
        MyAlliance().RequestAllianceInfo();
        RunUntil([&] { return MyAlliance().GetFullInfo() != previousInfo; });
    }

    /// Returns the `UIHolder` that contains the pages of the alliance screen.
    static UIHolder& PageHolder() {
        return *SceneManager::Instance().getScene()->GetUIHolder().Child();
    }
    static std::string Page() {
        const UIBaseView* const page = PageHolder().Current();
        return page ? page->GetNode().Name() : "";
    }
    static const host::Node& PageNode() { return PageHolder().Current()->GetNode(); }
    /// Returns the list of the current page.
    static GridView& PageList() { return *PageNode().GetInChildren<GridView>(); }
    /// Returns the page within the current page. For example, the browser page contains the search
    /// and details pages.
    static const host::Node& SubPage() { return PageHolder().Child()->Current()->GetNode(); }

    /// Opens the alliance screen and closes all popups.
    void OpenAllianceScreen() {
        Open<AllianceMainLayer>(Def::AllianceMainLayer);
        CloseAllPopups();
    }
    /// Taps a button of the home page or the browser page.
    void OpenPage(const std::string& button) { TapOnPage("Content/Buttons/" + button); }
    void TapOnPage(std::string_view path) {
        Tap(*PageNode().Find(path));
        // The loading popup blocks touches.
        RunUntil([] { return !Service<host::Scenes>().FindComponent<LoadingHUD>(); });
    }
    void TapOnSubPage(std::string_view path) { Tap(*SubPage().Find(path)); }
    void Back() {
        finger.Tap("UIHolder/AllianceMainLayer/BtnCustomClose");
        app.RunFor(1);
    }
    /// Taps an object, and waits for the page or popup that it opens or closes.
    void Tap(const host::Node& node) {
        finger.Tap(node);
        app.RunFor(1);
    }
    void OpenFirstSearchResult() {
        const GridView& results = *SubPage().GetInChildren<GridView>();
        RunUntil([&] { return results.GetCell(0) != nullptr; });
        Tap(results.GetCell(0)->GetNode());
    }

    static std::string GetText(const host::Node& node) {
        return node.GetInChildren<UIText>()->GetText();
    }
    static std::string GetText(std::string_view path) {
        const host::Node* const node = Service<host::Scenes>().FindNodeByPath(path);
        return node ? GetText(*node) : Format("{0} isn't visible", path);
    }
    static std::string GetMessageText() {
        return GetText("TroviHUD/Bg/ContentContainer/Container/Text");
    }
    static void ExpectMessage(const AlliancePopupText& message) {
        EXPECT_EQ(GetText("TroviHUD/Bg/Title"), message.title);
        EXPECT_EQ(GetMessageText(), message.text);
    }
    void CloseMessage() { TapPopupButton("TroviHUD", "BtnConfirm"); }
    void TapPopupButton(std::string_view popup, std::string_view button) {
        finger.Tap(Format("{0}/Bg/Buttons/{1}", popup, button));
        app.RunFor(0.5);
    }
    void CloseAllPopups() {
        while (HUD* const hud = Service<host::Scenes>().FindComponent<HUD>()) {
            hud->Dismiss();
            app.RunFor(0.3);
        }
    }
    static bool IsAnyPopupOpen() { return HUDController::Instance().AnyAlert(); }

    practice::Alliance alliance;
    std::map<std::string, std::string> accountIds;
};

TEST_F(AllianceScreens, PlayerCanApplyToJoin) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    CreateAccount("Bob", kALeader);
    EnterHome();
    OpenAllianceScreen();
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);
    // Alliances that review applications have a list of their own.
    TapOnSubPage("RepeatSelector/btnR");
    OpenFirstSearchResult();
    EXPECT_EQ(GetText("AllianceInfoEditHUD/Bg/Buttons/BtnConfirm"),
              LanguageMgr::getText("alliance/create/apply"));
    EXPECT_FALSE(ObjectExists("AllianceInfoEditHUD/Bg/Buttons/BtnEdit"));

    TapPopupButton(Def::AllianceInfoEditHUD, "BtnConfirm");
    RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
    app.RunFor(1);
    ExpectMessage(AlliancePopupText("joinRequestSent", alliance.name));
    CloseMessage();
    EXPECT_EQ(SubPage().Name(), Def::AllianceDetailSubLayer);
}

TEST_F(AllianceScreens, ApplicantSeesLeadersDecision) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    CreateAccount("Bob", kALeader);
    EnterHome();
    OpenAllianceScreen();
    // The list of alliances that review applications contains one, unlike the first list.
    TapOnSubPage("RepeatSelector/btnR");
    const auto bob = LogIn("Bob");

    // A rejection returns the player to the search. It also closes the message about the
    // application, and the question whether to withdraw it.
    ApplyToJoin();
    MyAlliance().Quit();
    EXPECT_THAT(GetText("AllianceCommonHUD/Bg/Content/Text"), testing::HasSubstr(alliance.name));
    ReceiveRole(*bob, kAUnknown);
    EXPECT_FALSE(IsAnyPopupOpen());
    EXPECT_EQ(SubPage().Name(), Def::AllianceJoinGroupLayer);
    EXPECT_TRUE(PageNode().Find("Content/Buttons/btnCreate")->Get<UIButton>()->IsInteractable());

    // An acceptance closes the popups, too, and welcomes the player on the home page.
    ApplyToJoin();
    MyAlliance().Quit();
    ReceiveRole(*bob, kAMember);
    ExpectMessage(AlliancePopupText("enrolledPopup", alliance.name));
    CloseMessage();
    EXPECT_FALSE(IsAnyPopupOpen());
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);

    // Receiving the same alliance again shows no message and doesn't change the page.
    OpenPage("BtnMember");
    EXPECT_FALSE(PageNode().Find("Buttons/btnInvitation")->IsActive())
        << "only leaders see applications";
    ReloadAlliance();
    app.RunFor(1);
    EXPECT_FALSE(IsAnyPopupOpen());
    EXPECT_EQ(Page(), Def::AllianceMemberLayer);
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer) << "the back button doesn't lead to the search";
}

TEST_F(AllianceScreens, MemberIsNotifiedOfPromotionAndRemoval) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    OpenAllianceScreen();
    const auto bob = LogIn("Bob");
    ReceiveRole(*bob, kACoLeader);
    ExpectMessage(AlliancePopupText("upgrade", Def::GetAllianceRole(kACoLeader)));
    CloseMessage();

    OpenPopup<AllianceSkillDonationHUD>();
    ShowAllianceConfirmation(AlliancePopupText("confirmExile", "Bob"), [] {});
    ReceiveRole(*bob, kAUnknown);
    ExpectMessage(AlliancePopupText("hasBeenKicked"));
    CloseMessage();
    EXPECT_FALSE(IsAnyPopupOpen()) << "the alliance's popups are closed, too";
    EXPECT_EQ(Page(), "");
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, DissolvedAllianceIsRemovedFromSearchResults) {
    CreateAccount("Bob", kALeader);
    EnterHome();
    OpenAllianceScreen();
    const GridView& results = *SubPage().GetInChildren<GridView>();
    OpenFirstSearchResult();
    // The leader disbands the alliance while the player reads its details.
    const auto bob = LogIn("Bob");
    bob->Send(C2SAllianceDismissRequest::Build());
    bob->Await(kAllianceMemberUpdate);

    TapPopupButton(Def::AllianceInfoEditHUD, "BtnConfirm");
    RunUntil([] { return ObjectExists("TroviHUD"); });
    const std::string allianceClosed = LanguageMgr::getText("error/code/120");
    EXPECT_EQ(GetMessageText(), allianceClosed);
    CloseMessage();
    EXPECT_EQ(results.GetCell(0), nullptr);
    EXPECT_FALSE(IsAnyPopupOpen());
}

TEST_F(AllianceScreens, WelcomeMessageAppearsOnceWhenScreenOpens) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    CreateAccount("Bob", kALeader);
    EnterHome();
    ApplyToJoin();
    ReceiveRole(*LogIn("Bob"), kAMember);
    game.RestartServerAndReturnHome();

    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    RunUntil([] { return ObjectExists("TroviHUD"); });
    ExpectMessage(AlliancePopupText("enrolledPopup", alliance.name));
    CloseMessage();
    Back();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    EXPECT_FALSE(ObjectExists("TroviHUD"));
}

TEST_F(AllianceScreens, RoleUpdateAloneShowsWelcomeMessage) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    // Makes the member an applicant again, but only on the client.
    const auto shortInfo = std::make_shared<SimpleAllianceInfo>(*MyAlliance().GetFullInfo());
    MyAlliance().SetSelfAllianceRole(kAInReivew);
    MyAlliance().SetAlliance(shortInfo);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);

    MyAlliance().UpdateSelfRole(kAMember);
    RunUntil([] { return Page() == Def::AllianceHomeLayer; });
    ExpectMessage(AlliancePopupText("enrolledPopup", alliance.name));
}

TEST_F(AllianceScreens, RemovalMessageAppearsOnceWhenScreenOpens) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    // The screen exists, but it is hidden when the player is removed.
    OpenAllianceScreen();
    Back();
    ReceiveRole(*LogIn("Bob"), kAUnknown);
    game.RestartServerAndReturnHome();

    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    ExpectMessage(AlliancePopupText("hasBeenKicked"));
    CloseMessage();
    Back();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    EXPECT_FALSE(ObjectExists("TroviHUD"));
}

TEST_F(AllianceScreens, ApplicantCanReturnToSearchAfterLogin) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    CreateAccount("Bob", kALeader);
    EnterHome();
    ApplyToJoin();
    game.RestartServerAndReturnHome();
    OpenAllianceScreen();
    const host::Node& closeDetailsButton = *PageNode().Find("BtnCustomClose");
    Tap(closeDetailsButton);
    EXPECT_EQ(SubPage().Name(), Def::AllianceJoinGroupLayer);
    EXPECT_FALSE(closeDetailsButton.IsActive());

    // The application is still pending.
    ReceiveRole(*LogIn("Bob"), kAMember);
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
}

TEST_F(AllianceScreens, PlayerCanJoinFromRanking) {
    CreateAccount("Bob", kALeader);
    EnterHome();
    OpenAllianceScreen();
    OpenPage("btnRank");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    const host::Node& ownRankButton = *PageNode().Find("Buttons/btnTopRank");
    EXPECT_TRUE(ownRankButton.Find("Text")->IsActive());
    EXPECT_FALSE(ownRankButton.Find("Layout")->IsActive()) << "there is no own rank to show";
    MyAlliance().JoinAlliance(alliance.id);
    RunUntil([] { return Page() == Def::AllianceHomeLayer; });
    CloseAllPopups();

    // The alliance's rank is unknown until the ranking arrives.
    OpenPage("BtnRanking");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    RunUntil([] { return MyAlliance().CurrentAlliance()->rank == 1; });

    // The back button skips the pages for players without an alliance.
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
    Back();
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, HomeShowsBadgeForNewAllianceMessages) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    const auto bob = LogIn("Bob");
    const std::string badge = menuPath + "Buttons/BtnGuild/Mark";
    EXPECT_FALSE(ObjectExists(badge));
    bob->Send(C2SAllianceCommentRequest::Build("A free nest!"));
    RunUntil([&] { return ObjectExists(badge); });
    ReceiveRole(*bob, kAUnknown);
    EXPECT_FALSE(ObjectExists(badge));
}

TEST_F(AllianceScreens, LeaveButtonIgnoresImmediateTaps) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    OpenAllianceScreen();
    finger.Tap(*PageNode().Find("Content/AllianceLogoLocator"));
    const std::string leaveButtonPath = "AllianceInfoEditHUD/Bg/Buttons/BtnConfirm";
    ASSERT_TRUE(ObjectExists(leaveButtonPath));

    // All popups ignore taps for 0.4 s. This button does so for 0.6 s, because taps may be meant
    // for the buttons that it covers, and players can leave without confirmation.
    app.RunFor(0.42);
    const Vector2 buttonPosition = host::Finger::GetCenter(leaveButtonPath);
    finger.TapImmediately(buttonPosition);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());

    app.RunFor(0.4);
    finger.TapImmediately(buttonPosition);
    RunUntil([] { return MyAlliance().AllianceRole() == kAUnknown; });
}

TEST_F(AllianceScreens, UnrelatedErrorResponseDoesNotCancelDonation) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    constexpr int32_t unfinishedQuest = 1, questGroup = 0;
    auto& link = Service<ServerLink>();
    link.send(C2SQuestClaimRewardRequest::Build(unfinishedQuest, questGroup));

    constexpr int32_t skill = 1, donation = 1700;
    EXPECT_TRUE(MyAlliance().Donate(skill, donation));
    RunUntil([&] { return !link.pendingRequests.IsPlayerWaiting(); });
    EXPECT_EQ(Me().Money(), initialMoney - donation);
    EXPECT_EQ(Me().Money(), game.ServerAccount().profile.money);
}

/// A fixture for the pages on which leaders create and edit their alliance.
struct AllianceForm : AllianceScreens {
    /// Returns the field "AllianceName" or "AllianceIntro".
    static host::InputField& GetField(std::string_view name) {
        return *SubPage().Find(Format("DetailInput/{0}/InputField", name))->Get<host::InputField>();
    }
    void TapSaveButton() { TapOnSubPage("DetailInput/BtnApply"); }
    static void ReceiveIntro(const std::string& intro) {
        S2CAllianceInfoUpdate update;
        update.intro = intro;
        MyAlliance().UpdateAllianceInfo(update);
    }

    // The editor for the coat of arms

    void OpenCoatEditor() { TapOnSubPage("DetailInput/AllianceIcon/btnCoatEdit"); }
    /// Opens the popup for choosing the background ("Style"), the pattern or the icon.
    void OpenCoatPopup(std::string_view layer) {
        TapOnSubPage(Format("Content/Options/Selection{0}", layer));
    }
    static const host::Node& FindInCoatPopup(std::string_view path) {
        const std::string popup = "AllianceCoatingHUD/Bg/Container/SelectionPopup/";
        return *Service<host::Scenes>().FindNodeByPath(popup + std::string(path));
    }
    static GridView& GetCoatImages() { return *FindInCoatPopup("UI_GridView").Get<GridView>(); }
    static const host::Node& GetCoatImage(int index) {
        constexpr int pageSize = AllianceCoatEditGridViewItem::pageItemCount;
        return *GetCoatImages()
                    .GetCell(index / pageSize)
                    ->GetNode()
                    .Find(Format("Content/Button ({0})", index % pageSize));
    }
    void TapCoatColor(int index) {
        finger.Tap(FindInCoatPopup("Bg/ColorGroup").Child(index));
        app.RunFor(0.2);
    }
    /// Chooses an image and its colour, and confirms.
    void ChooseCoatImage(int image, int color) {
        finger.Tap(GetCoatImage(image));
        app.RunFor(0.2);
        TapCoatColor(color);
        TapPopupButton("AllianceCoatingHUD", "BtnConfirm");
    }

    static constexpr int green = 5, blue = 8;
};

TEST_F(AllianceForm, CreatesAllianceWithCoatOfArms) {
    constexpr int background = 2, icon = 10;
    EnterHome();
    OpenAllianceScreen();
    OpenPage("btnCreate");
    // A text field always has the focus. Otherwise, typing "q" would go back.
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());
    TapOnSubPage("DetailInput/AlliancesStatus/Selection");
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());
    GetField("AllianceName").SetText("Night Owls");
    GetField("AllianceIntro").SetText("We sleep by day.");
    OpenCoatEditor();
    OpenCoatPopup("Style");
    ChooseCoatImage(background, blue);

    // Patterns are previewed on the chosen background, unless they would be invisible there.
    OpenCoatPopup("Pattern");
    EXPECT_TRUE(GetCoatImage(0).Find("BG")->IsActive());
    TapCoatColor(blue);
    EXPECT_FALSE(GetCoatImage(0).Find("BG")->IsActive());
    // Closing the popup discards the chosen colour.
    finger.Tap("AllianceCoatingHUD/Bg/BtnCloseHUD");
    app.RunFor(0.5);

    OpenCoatPopup("Icon");
    const host::Node& preview = *GetCoatImage(0).Find("BG");
    EXPECT_TRUE(preview.IsActive());
    EXPECT_EQ(preview.Get<host::Image>()->GetSprite(),
              Def::GetCoatImage(Def::CoatType::BG, background));
    // Scrolls down until part of the second page is visible, which contains the icon.
    GetCoatImages().containner->SetAnchoredPosition({0, 300});
    app.RunFor(0.2);
    ChooseCoatImage(icon, green);
    TapOnSubPage("Content/btnSave");

    TapSaveButton();
    TapPopupButton(Def::AllianceCreateConfirmHUD, "BtnYes");
    RunUntil([] { return MyAlliance().AllianceRole() == kALeader; });
    app.RunFor(1);
    EXPECT_EQ(Me().Money(), initialMoney - Def::GetAllianceFoundingCost());
    EXPECT_EQ(MyAlliance().GetFullInfo()->alias, "Night Owls");
    EXPECT_EQ(MyAlliance().GetFullInfo()->icon, (CoatOfArms{background, blue, 0, 0, icon, green}));
    TapPopupButton(Def::AllianceCreateConfirmHUD, "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
}

TEST_F(AllianceForm, EditsExistingAlliance) {
    EnterHome(kALeader);
    OpenAllianceScreen();
    TapOnPage("Content/AllianceLogoLocator");
    finger.Tap("AllianceInfoEditHUD/Bg/Container/btnEdit");
    app.RunFor(1);

    // Closing the editor for the coat of arms discards the changes.
    const CoatOfArms previousCoat = MyAlliance().GetFullInfo()->icon;
    const int otherBackground = previousCoat[0] + 1;
    OpenCoatEditor();
    OpenCoatPopup("Style");
    ChooseCoatImage(otherBackground, blue);
    TapOnSubPage("BtnCustomClose");

    // If the server rejects the changes, the form keeps them, even when an update arrives.
    GetField("AllianceIntro").SetText("Hoo!");
    auto& link = Service<ServerLink>();
    const auto deliver = std::exchange(link.sendMessage, [](auto, const MessageBody&) {});
    TapSaveButton();
    const std::string invalidState = "111";
    link.pendingRequests.FailOldest({invalidState});
    link.sendMessage = deliver;
    HUDController::DismissLoadingHUD();
    ReceiveIntro("Hoot!");
    app.RunFor(1);
    ASSERT_EQ(SubPage().Name(), Def::AllianceDetailInputSubLayer);
    EXPECT_EQ(GetField("AllianceIntro").GetText(), "Hoo!");

    // Once the changes are saved, the details page replaces the form.
    TapSaveButton();
    RunUntil([] { return SubPage().Name() == Def::AllianceDetailSubLayer; });
    app.RunFor(1);
    EXPECT_EQ(MyAlliance().GetFullInfo()->intro, "Hoo!");
    EXPECT_EQ(MyAlliance().GetFullInfo()->icon, previousCoat);

    // The page still shows updates after the server has sent the full alliance again.
    ReloadAlliance();
    ReceiveIntro("Hoo, hoo!");
    const host::Node& intro = *SubPage().Find("Bg/AllianceIntro/InputField");
    EXPECT_EQ(intro.Get<host::InputField>()->GetText(), "Hoo, hoo!");
}

TEST_F(AllianceScreens, NoticeBoardShowsCommentsAndStickers) {
    CreateAccount("Bob", kAMember);
    EnterHome(kALeader);
    OpenAllianceScreen();
    OpenPage("BtnAnnounce");
    // Waits until the board has `count` comments, and returns the newest one.
    const auto awaitComment = [&](std::size_t count) {
        RunUntil([&] { return MyAlliance().GetFullInfo()->comments.size() == count; });
        return MyAlliance().GetFullInfo()->comments.back().content;
    };
    const auto bob = LogIn("Bob");
    bob->Send(C2SAllianceCommentRequest::Build("A free nest! Who has an egg that needs one?"));
    awaitComment(1);
    EXPECT_FALSE(MyAlliance().HasNewComment()) << "the player can already see it";

    // The text field keeps the focus after a tap elsewhere, and for the next comment.
    TapOnPage("IconLocator");
    Service<host::Input>().Type("<b>Me!</b>");
    TapOnPage("Content/Input/Button");
    EXPECT_EQ(awaitComment(2), "<b>Me!</b>");
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());

    constexpr int sticker = 2;
    TapOnPage("Content/Input/BtnSticker");
    const host::Node& stickerPanel = *PageNode().Find("StickerLayer");
    const auto& stickers = *stickerPanel.Find("Locator/Bg/UI_GridView")->Get<GridView>();
    Tap(stickers.GetCell(sticker)->GetNode());
    EXPECT_EQ(awaitComment(3), Def::EmojiCode[sticker]);
    EXPECT_FALSE(stickerPanel.IsActive());

    constexpr int minute = 60;
    SkipSeconds(10 * minute);
    EXPECT_EQ(GetText(*PageList().GetCell(0)->GetNode().Find("Bubble/Time")), "10m ago");
}

TEST_F(AllianceScreens, DonationsImproveSkills) {
    constexpr auto skill = Def::AllianceSkillType::HP;
    constexpr int row = static_cast<int>(skill) - 1;
    EnterHome(kALeader);
    OpenAllianceScreen();
    OpenPage("BtnSkill");
    const auto getRow = []() -> const host::Node& { return PageList().GetCell(row)->GetNode(); };
    const auto enterExcessiveDonation = [&]() -> host::InputField& {
        Tap(*getRow().Find("Btn"));
        Service<host::Input>().Type("9000000000");
        app.AdvanceFrame();
        const std::string path = "AllianceSkillDonationHUD/bg/Content/Input/InputField";
        return *Service<host::Scenes>().FindNodeByPath(path)->Get<host::InputField>();
    };
    const auto confirmDonation = [&] {
        finger.Tap("AllianceSkillDonationHUD/bg/Content/btnConfirm");
        RunUntil([] { return !Service<ServerLink>().pendingRequests.IsPlayerWaiting(); });
        app.RunFor(0.5);
    };

    // A donation is limited to what the skill still needs.
    host::InputField& coins = enterExcessiveDonation();
    EXPECT_EQ(coins.GetText(), "70000") << "the highest level needs 70,000 coins";
    coins.SetText("1700");
    confirmDonation();
    CloseMessage();
    EXPECT_EQ(Me().Money(), initialMoney - 1700);
    EXPECT_EQ(MyAlliance().GetFullInfo()->skills[static_cast<int32_t>(skill)].exp, 1700);
    EXPECT_EQ(GetText(*getRow().Find("ExpLeft/UIText")), "2,700 more coins to level up: +2%")
        << "level 2 needs 4,400 coins";
    EXPECT_EQ(enterExcessiveDonation().GetText(), "68300") << "70,000 - 1,700";

    Me().SetMoney(0);
    confirmDonation();
    EXPECT_EQ(GetMessageText(),
              "Not enough coins: you need 68,300 more. Earn some in battles and missions.");
    CloseAllPopups();

    // The overview shows the skill's effect.
    TapOnPage("BtnOverview");
    const std::string cell = Format("AllianceSkillHUD/Container/Content/Cell ({0})/", row);
    EXPECT_EQ(GetText(cell + "SkillName"), Def::GetAllianceSkillName(skill));
    EXPECT_EQ(GetText(cell + "Level"), "Lv 1/10");
    EXPECT_EQ(GetText(cell + "Precent"), "2.0%");
    finger.Tap("AllianceSkillHUD/Container/btnConfirm");
    app.RunFor(0.5);
    EXPECT_FALSE(IsAnyPopupOpen());
}

/// A fixture for the page with the lists of members and applicants.
struct AllianceMemberPage : AllianceScreens {
    void OpenMembers(AllianceRole role = kALeader) {
        EnterHome(role);
        OpenAllianceScreen();
        OpenPage("BtnMember");
    }
    void OpenApplicants(AllianceRole role = kALeader) {
        OpenMembers(role);
        TapOnPage("Buttons/btnInvitation");
    }
    static std::string GetName(const host::Node& row) { return GetText(*row.Find("Player/Text")); }
    /// Taps a member in the list, which opens the popup for managing them.
    void TapMember(const std::string& name) {
        const auto rows = PageNode().GetAllInChildren<AllianceMemberGridViewItem>();
        const auto row = std::ranges::find_if(rows, [&](const auto* item) {
            return item->GetNode().IsActiveInHierarchy() && GetName(item->GetNode()) == name;
        });
        if (row == rows.end()) throw std::runtime_error("Can't find the member " + name);
        Tap((*row)->GetNode());
    }
    AllianceRole GetMemberRole(const std::string& name) const {
        const auto* const member = MyAlliance().GetFullInfo()->member.Find(accountIds.at(name));
        return member ? (*member)->Role() : kAUnknown;
    }
    static std::size_t CountApplicants() { return MyAlliance().GetFullInfo()->invitations.Count(); }
};

TEST_F(AllianceMemberPage, LeaderCanPromoteAndAcceptPlayers) {
    CreateAccount("Bob", kAMember);
    CreateAccount("Cleo", kACoLeader);
    CreateAccount("Dora", kAInReivew);
    OpenMembers();
    TapOnPage("btnSort");
    finger.Tap("AllianceMemberSortingHUD/bg/Options/1");
    finger.Tap("AllianceMemberSortingHUD/bg/btnConfirm");
    app.RunFor(0.5);
    std::vector<std::string> names;
    for (int i = 0; i < 3; ++i) names.push_back(GetName(PageList().GetCell(i)->GetNode()));
    EXPECT_THAT(names, testing::ElementsAre("Bob", "Cleo", "Ada")) << "sorted by role";

    TapMember("Bob");
    TapPopupButton(Def::AllianceManageHUD, "BtnUpgrade");
    RunUntil([&] { return GetMemberRole("Bob") == kACoLeader; });

    TapOnPage("Buttons/btnInvitation");
    Tap(*PageList().GetCell(0)->GetNode().Find("Layout/Buttons/btnAccept"));
    TapPopupButton(Def::AllianceCommonHUD, "BtnYes");
    RunUntil([&] { return GetMemberRole("Dora") == kAMember; });
    EXPECT_EQ(CountApplicants(), 0u);
}

TEST_F(AllianceMemberPage, LeaderCanRemoveMemberAndTransferLeadership) {
    CreateAccount("Bob", kAMember);
    CreateAccount("Cleo", kACoLeader);
    CreateAccount("Dora");
    EnterHome(kALeader);
    OpenAllianceScreen();
    // The home page counts players who join in the meantime.
    const host::Node& memberCount = *PageNode().Find("Content/Buttons/BtnMember/txtValue");
    EXPECT_THAT(GetText(memberCount), testing::StartsWith("3/"));
    const auto dora = LogIn("Dora");
    dora->Send(C2SAllianceJoinRequest::Build(alliance.id));
    RunUntil([&] { return GetText(memberCount).starts_with("4/"); });

    OpenPage("BtnMember");
    TapMember("Bob");
    TapPopupButton(Def::AllianceManageHUD, "BtnCustomExile");
    TapPopupButton(Def::AllianceCommonHUD, "BtnYes");
    RunUntil([&] { return GetMemberRole("Bob") == kAUnknown; });
    app.RunFor(0.5);
    CloseAllPopups();

    TapMember("Cleo");
    TapPopupButton(Def::AllianceManageHUD, "BtnPass");
    TapPopupButton(Def::AllianceCommonHUD, "BtnYes");
    RunUntil([] { return MyAlliance().AllianceRole() == kACoLeader; });
    EXPECT_EQ(GetMemberRole("Cleo"), kALeader);
    CloseAllPopups();

    TapMember("Dora");
    EXPECT_TRUE(ObjectExists("AllianceManageHUD/Bg/Buttons/BtnUpgrade"));
    EXPECT_FALSE(ObjectExists("AllianceManageHUD/Bg/Buttons/BtnCustomExile"))
        << "only leaders can remove members";
}

TEST_F(AllianceMemberPage, MemberPopupReflectsOtherPlayersActions) {
    CreateAccount("Bob", kAMember);
    CreateAccount("Cleo", kACoLeader);
    OpenMembers();
    const auto bob = LogIn("Bob");
    const auto cleo = LogIn("Cleo");
    TapMember("Bob");
    const std::string label = "AllianceManageHUD/Bg/Buttons/BtnUpgrade/Label";
    EXPECT_EQ(GetText(label), "Make co-leader");

    const std::string& bobId = accountIds["Bob"];
    cleo->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, kACoLeader));
    RunUntil([&] { return GetText(label) == "Make member"; });
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, kAUnknown));
    RunUntil([] { return !ObjectExists("AllianceManageHUD"); });
}

TEST_F(AllianceMemberPage, LeaderCanAcceptApplicant) {
    CreateAccount("Cleo", kAInReivew);
    OpenApplicants();
    Tap(*PageList().GetCell(0)->GetNode().Find("Layout/Buttons/btnAccept"));
    TapPopupButton(Def::AllianceCommonHUD, "BtnYes");
    RunUntil([&] { return GetMemberRole("Cleo") == kAMember; });
    EXPECT_EQ(CountApplicants(), 0u);
}

TEST_F(AllianceMemberPage, DoubleTapRejectsOnlyOneApplicant) {
    CreateAccount("Dora", kAInReivew);
    CreateAccount("Emil", kAInReivew);
    OpenApplicants();
    const Vector2 firstRejectButton =
        host::Finger::GetCenter(*PageList().GetCell(0)->GetNode().Find("Layout/Buttons/btnReject"));
    finger.Tap(firstRejectButton);
    RunUntil([] { return CountApplicants() == 1; });
    // The second applicant has moved into the same position.
    finger.TapImmediately(firstRejectButton);
    app.RunFor(1);
    EXPECT_EQ(CountApplicants(), 1u);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());

    finger.Tap(firstRejectButton);
    RunUntil([] { return CountApplicants() == 0; });
    EXPECT_TRUE(PageNode().Find("Content/Nobody")->IsActive());
}

TEST_F(AllianceMemberPage, DemotedCoLeaderNoLongerSeesApplicants) {
    CreateAccount("Bob", kALeader);
    CreateAccount("Dora", kAInReivew);
    OpenApplicants(kACoLeader);
    const host::Node& memberCount = *PageNode().Find("Count");
    EXPECT_FALSE(memberCount.IsActive()) << "only the list of members shows their number";
    ReceiveRole(*LogIn("Bob"), kAMember);
    EXPECT_TRUE(memberCount.IsActive());
}

TEST_F(AllianceScreens, HatcheryEggCanBePlacedAndCollected) {
    CreateAccount("Bob", kALeader);
    // The hatchery has two nests. One contains an egg of the player, who has another egg at home.
    alliance.exp = 60'000;
    EnterHome(kAMember, [](practice::Account& account) {
        constexpr int32_t species = 2, otherSpecies = 3;
        constexpr int64_t hatchingTime = 600;
        auto& ruvos = *account.profile.ruvos;
        ruvos.push_back(practice::MakeRuvo(species, account.Id(), RuvoStatus::kLocateEgg));
        ruvos.push_back(practice::MakeRuvo(otherSpecies, account.Id(), RuvoStatus::kLocateGuild));
        ruvos.back()->hatchTime = practice::Now() + hatchingTime;
    });
    OpenAllianceScreen();
    OpenPage("BtnHatch");
    const auto tapNest = [&](int index) {
        Tap(*PageList().GetCell(0)->GetNode().Find(Format("Locator{0}", index)));
    };
    const auto countEggs = [] { return MyAlliance().GetFullInfo()->eggs.size(); };

    constexpr int occupiedNest = 0, freeNest = 1;
    tapNest(freeNest);
    const host::Node& picker = Service<host::Scenes>().FindComponent<RuvoSelectHUD>()->GetNode();
    const auto& eggs = *picker.Find("Bg/Content/Container")->GetInChildren<GridView>();
    Tap(eggs.GetCell(0)->GetNode());
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnConfirm");
    RunUntil([&] { return countEggs() == 2; });
    app.RunFor(1);

    // An egg can be collected in the exact second it becomes ready.
    const std::shared_ptr<Ruvo> egg = MyAlliance().GetFullInfo()->eggs.front();
    SkipSeconds(static_cast<double>(egg->HatchTimeStamp() - Service<ServerTime>().NowTicks()));
    tapNest(occupiedNest);
    RunUntil([&] { return countEggs() == 1; });
    const auto& ruvos = Me().Ruvos();
    RunUntil([&] { return ruvos.getRuvo(egg->UID())->Status() == RuvoStatus::kLocateUnknown; });
}

TEST_F(AllianceScreens, HatcheryFindsNestAtTouchPosition) {
    host::Node& page = host::CreateFromTemplate("Prefab/Cell/AllianceHatchGridViewItem", &canvas);
    auto& cell = *page.Get<AllianceHatchGridViewItem>();
    cell.rectTransform().SetSize({1000, 800});
    // The positions closest to the centre, where the nests meet.
    constexpr float left = 499.9f, right = 500, top = 399.9f, bottom = 400;

    // Each row has two nests.
    cell.SetData({}, 4);
    EXPECT_EQ(cell.FindNestAt({right, top}), 1);
    EXPECT_EQ(cell.FindNestAt({left, bottom}), 2);
    EXPECT_EQ(cell.FindNestAt({right, bottom}), 3);
    cell.SetData({}, 2);
    EXPECT_EQ(cell.FindNestAt({left, top}), 0);
    EXPECT_EQ(cell.FindNestAt({right, bottom}), std::nullopt);

    // A single nest in a row is centred, so touches on the right also hit it.
    cell.SetData({}, 3);
    constexpr float farRight = 900;
    EXPECT_EQ(cell.FindNestAt({farRight, top}), 1);
    EXPECT_EQ(cell.FindNestAt({farRight, bottom}), 2);
}

TEST_F(AllianceScreens, OutOfRangeCoatOfArmsIndicesWrapAround) {
    auto& coat = AllianceCoatObject::Create(*host::RectTransform::Of(&canvas));
    const auto getLayers = [&](int32_t index) {
        CoatOfArms badge;
        badge.fill(index);
        coat.SetView(badge, "");
        std::vector<std::tuple<const void*, float, float>> layers;
        for (const auto* const image : coat.GetNode().GetAllInChildren<host::Image>()) {
            const host::Color color = image->GetColor();
            layers.emplace_back(image->GetSprite().get(), color.r, color.g);
        }
        return layers;
    };
    const auto& lists = Service<UIExtraData>().GetCoatData();
    const auto multipleOfAllSizes = static_cast<int32_t>(lists.bg.size() * lists.pattern.size() *
                                                         lists.icon.size() * lists.colorHEX.size());
    EXPECT_EQ(getLayers(multipleOfAllSizes + 1), getLayers(1));
    EXPECT_NE(getLayers(0), getLayers(1));
}

/// A fixture parameterised by member count and language.
struct AllianceSizes : AllianceScreens,
                       testing::WithParamInterface<std::pair<int, LanguageMgr::LanguageType>> {};

TEST_P(AllianceSizes, AlliancePagesOpenWithAnyMemberCount) {
    constexpr const char* longNames[] = {
        "Princess Wilhelmina of Thunderhill", "雷鳴山丘的威廉明娜小公主殿下與她的朋友們",
        "雷鸣山丘的威廉明娜小公主殿下与她的朋友们", "Công chúa Nguyễn Thị Phương Thảo",
        "かみなりやまのウィルヘルミナひめさまとなかまたち"};
    const auto& [count, language] = GetParam();
    Service<LanguageMgr>().setLanguage(language);
    alliance.name = longNames[static_cast<int32_t>(language)];
    alliance.exp = std::numeric_limits<int32_t>::max();
    for (int i = 1; i < count; ++i) CreateAccount(alliance.name, i == 1 ? kACoLeader : kAMember);
    const auto& levels = Service<StaticDataContainer>().GetAllianceData();
    ASSERT_LE(count, levels[levels.Count() - 1].member);
    EnterHome(kALeader);
    OpenAllianceScreen();
    EXPECT_EQ(GetText(*PageNode().Find("Content/Info/AllianceExp/txtExp")),
              LanguageMgr::getText("alliance/skill/top"));

    const auto checkPage = [&](const std::string& button, std::string_view page) {
        OpenPage(button);
        EXPECT_EQ(Page(), page);
        SaveScreenshot(Format("{0}-{1}-{2}", page, static_cast<int32_t>(language), count));
    };
    checkPage("BtnMember", Def::AllianceMemberLayer);
    auto& members = dynamic_cast<IGridViewDataSourceDelegate&>(*PageHolder().Current());
    EXPECT_EQ(members.numberOfItems(PageList()), count);
    Back();
    for (const auto& [button, page] : {std::pair("BtnSkill", Def::AllianceSkillLayer),
                                       {"BtnHatch", Def::AllianceHatchLayer},
                                       {"BtnAnnounce", Def::AllianceNoticeLayer},
                                       {"BtnRanking", Def::AllianceRankingLayer}}) {
        checkPage(button, page);
        Back();
    }
}
INSTANTIATE_TEST_SUITE_P(Alliances, AllianceSizes,
                         testing::Values(std::pair(1, LanguageMgr::LanguageType::LANG_Vietnamese),
                                         std::pair(30, LanguageMgr::LanguageType::LANG_EN),
                                         std::pair(30, LanguageMgr::LanguageType::LANG_JP),
                                         std::pair(49, LanguageMgr::LanguageType::LANG_TC),
                                         std::pair(49, LanguageMgr::LanguageType::LANG_SC)));

}  // namespace
}  // namespace ruvo
