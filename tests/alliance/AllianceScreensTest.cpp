#include <gmock/gmock.h>

#include "alliance/AllianceMainLayer.h"
#include "alliance/AlliancePopups.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/hatchery/AllianceHatchGridViewItem.h"
#include "alliance/joining/AllianceInfoEditHUD.h"
#include "alliance/members/AllianceManageHUD.h"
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
#include "host/time/Clock.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Alliances.h"
#include "practice-server/GameObjects.h"
#include "tests/practice/Peer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/lists/GridView.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {
namespace {

using enum AllianceRole;
using enum InnerGamePacketType;

/// A fixture with a player on the home screen and an alliance on the practice server.
struct AllianceScreens : GameWithServer {
    AllianceScreens() {
        alliance.id = "club";
        alliance.name = "Sunny Paws";
        alliance.intro = "Everybody is welcome who likes eggs.";
        alliance.badge = {1, 2, 7, 4, 0, 0};
        alliance.exp = 30'000;
    }

    /// Creates an account with `name` as its device ID and, if `role` is given, adds it to the
    /// alliance.
    std::string CreateAccount(const std::string& name, AllianceRole role = kAUnknown) {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Create(name, name);
        FinishTutorials(account);
        account.profile.trophies = 400;
        accounts.Save(account);
        if (role != kAUnknown)
            alliance.memberships[account.Id()] = {static_cast<int32_t>(role), 250};
        return account.Id();
    }
    /// Logs the player in and, if `role` is given, adds them to the alliance.
    void EnterHome(AllianceRole role = kAUnknown) {
        StartGame([&](practice::Account& account) {
            account.profile.money = 50'000;
            if (role != kAUnknown)
                alliance.memberships[account.Id()] = {static_cast<int32_t>(role), 900};
            practice::Alliances alliances(folder / "accounts" / "alliances");
            alliances.Save(alliances.Add(alliance));
        });
    }
    std::unique_ptr<Peer> LogIn(const std::string& name, const std::string& id) const {
        auto peer = std::make_unique<Peer>(game.Port());
        peer->Send(C2SLoginAccount::Build(Def::Platform, name, id, ""));
        peer->Await<MPProfile>(kAccountReceived);
        return peer;
    }

    static AllianceManager& MyAlliance() { return Me().Alliance(); }
    /// Returns the `UIHolder` that contains the pages of the alliance screen.
    static UIHolder& PageHolder() {
        return *SceneManager::Instance().getScene()->GetUIHolder().Child();
    }
    static std::string Page() {
        const UIBaseView* const page = PageHolder().Current();
        return page ? page->GetNode().Name() : "";
    }
    void Tap(std::string_view path) {
        finger.Tap(*PageHolder().Current()->GetNode().Find(path));
        app.RunFor(1);
        // The loading popup blocks touches.
        RunUntil([] { return !Service<host::Scenes>().FindComponent<LoadingHUD>(); });
    }
    void Back() {
        finger.Tap("UIHolder/AllianceMainLayer/BtnCustomClose");
        app.RunFor(1);
    }
    void CloseAllPopups() {
        while (HUD* const hud = Service<host::Scenes>().FindComponent<HUD>()) {
            hud->Dismiss();
            app.RunFor(0.3);
        }
    }
    /// Whether the message popup shows `message`.
    static bool ShowsMessage(const AlliancePopupText& message) {
        const host::Node& popup = *Service<host::Scenes>().FindNodeByPath("TroviHUD/Bg");
        const auto hasText = [&](std::string_view part, const std::string& text) {
            return popup.Find(part)->Get<UIText>()->GetText() == text;
        };
        return hasText("Title", message.title) &&
               hasText("ContentContainer/Container/Text", message.text);
    }
    void TapPopupButton(std::string_view popup, std::string_view button) {
        finger.Tap(Format("{0}/Bg/Buttons/{1}", popup, button));
        app.RunFor(0.5);
    }

    practice::Alliance alliance;
};

TEST_F(AllianceScreens, PlayerCanApplyAndBeAccepted) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = CreateAccount("Bob", kALeader);
    EnterHome();
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    SaveScreenshot("browser");
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);
    UIHolder& search = *PageHolder().Child();
    finger.Tap(*search.Current()->GetNode().Find("RepeatSelector/btnR"));
    auto& results = *search.Current()->GetNode().GetInChildren<GridView>();
    RunUntil([&] { return results.GetCell(0) != nullptr; });
    app.RunFor(0.5);
    SaveScreenshot("browser-found");
    finger.Tap(results.GetCell(0)->GetNode());
    app.RunFor(0.5);
    SaveScreenshot("info");
    EXPECT_EQ(Service<host::Scenes>()
                  .FindNodeByPath("AllianceInfoEditHUD/Bg/Buttons/BtnConfirm")
                  ->GetInChildren<UIText>()
                  ->GetText(),
              LanguageMgr::getText("alliance/create/apply"));
    EXPECT_FALSE(ObjectExists("AllianceInfoEditHUD/Bg/Buttons/BtnEdit"));
    TapPopupButton(Def::AllianceInfoEditHUD, "BtnConfirm");
    RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
    app.RunFor(1);
    ASSERT_TRUE(ObjectExists("TroviHUD")) << "a message confirms the request";
    SaveScreenshot("asked");
    TapPopupButton("TroviHUD", "BtnConfirm");
    SaveScreenshot("apply");
    EXPECT_EQ(search.Current()->GetNode().Name(), Def::AllianceDetailSubLayer);

    // A rejection returns the player to the search page and closes the withdrawal prompt.
    MyAlliance().Quit();
    const auto& promptText =
        *Service<host::Scenes>().FindNodeByPath("AllianceCommonHUD/Bg/Content/Text");
    EXPECT_THAT(promptText.Get<UIText>()->GetText(), testing::HasSubstr(alliance.name));
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    RunUntil([] { return MyAlliance().AllianceRole() == kAUnknown; });
    app.RunFor(1);
    SaveScreenshot("refused");
    EXPECT_EQ(search.Current()->GetNode().Name(), Def::AllianceJoinGroupLayer);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    const auto& createButton =
        *PageHolder().Current()->GetNode().Find("Content/Buttons/btnCreate")->Get<UIButton>();
    EXPECT_TRUE(createButton.IsInteractable());
    MyAlliance().JoinAlliance(alliance.id);
    RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
    app.RunFor(1);

    MyAlliance().Quit();
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    RunUntil([] { return MyAlliance().GetFullInfo() != nullptr; });
    app.RunFor(2);
    SaveScreenshot("joined");
    TapPopupButton("TroviHUD", "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
    SaveScreenshot("home");
    // Receiving the same alliance again shows no message and doesn't change the page.
    Tap("Content/Buttons/BtnMember");
    MyAlliance().RequestAllianceInfo();
    const auto previousInfo = MyAlliance().GetFullInfo();
    RunUntil([&] { return MyAlliance().GetFullInfo() != previousInfo; });
    app.RunFor(1);
    SaveScreenshot("members");
    EXPECT_EQ(Page(), Def::AllianceMemberLayer);
    EXPECT_FALSE(PageHolder().Current()->GetNode().Find("Buttons/btnInvitation")->IsActive());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // The back button leads to the alliance's home page.
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);

    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kACoLeader));
    RunUntil([] { return MyAlliance().AllianceRole() == kACoLeader; });
    app.RunFor(0.5);
    EXPECT_TRUE(ShowsMessage(AlliancePopupText("upgrade", Def::GetAllianceRole(kACoLeader))));
    TapPopupButton("TroviHUD", "BtnConfirm");
    OpenPopup<AllianceSkillDonationHUD>();
    ShowAllianceConfirmation(AlliancePopupText("confirmExile", "Bob"), [] {});
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    RunUntil([] { return MyAlliance().AllianceRole() == kAUnknown; });
    app.RunFor(2);
    SaveScreenshot("kicked");
    EXPECT_TRUE(ShowsMessage(AlliancePopupText("hasBeenKicked")));
    TapPopupButton("TroviHUD", "BtnConfirm");
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "the alliance's popups are closed, too";
    EXPECT_EQ(Page(), "");
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, DissolvedAllianceIsRemovedFromSearchResults) {
    const std::string bobId = CreateAccount("Bob", kALeader);
    EnterHome();
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    const auto& results = *PageHolder().Child()->Current()->GetNode().GetInChildren<GridView>();
    RunUntil([&] { return results.GetCell(0) != nullptr; });
    app.RunFor(0.5);
    finger.Tap(results.GetCell(0)->GetNode());
    app.RunFor(0.5);
    bob->Send(C2SAllianceDismissRequest::Build());
    bob->Await(kAllianceMemberUpdate);
    TapPopupButton(Def::AllianceInfoEditHUD, "BtnConfirm");
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    app.RunFor(0.5);
    SaveScreenshot("gone");
    EXPECT_EQ(Service<host::Scenes>()
                  .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
                  ->Get<UIText>()
                  ->GetText(),
              LanguageMgr::getText("error/code/120"));
    TapPopupButton("TroviHUD", "BtnConfirm");
    EXPECT_EQ(results.GetCell(0), nullptr);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(AllianceScreens, AcceptedApplicantIsWelcomedOnlyOnce) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = CreateAccount("Bob", kALeader);
    EnterHome();
    auto bob = LogIn("Bob", bobId);
    MyAlliance().JoinAlliance(alliance.id);
    RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    RunUntil([] { return MyAlliance().AllianceRole() == kAMember; });
    game.RestartServerAndLogIn();
    const auto isWelcomed = [&] {
        CloseAllPopups();
        Open<AllianceMainLayer>(Def::AllianceMainLayer);
        app.RunFor(2);
        SaveScreenshot("welcome");
        return HUDController::Instance().findHUD<CommonHUD>() != nullptr;
    };
    EXPECT_TRUE(isWelcomed());
    TapPopupButton("TroviHUD", "BtnConfirm");
    Back();
    EXPECT_FALSE(isWelcomed());
}

TEST_F(AllianceScreens, RoleUpdateAloneShowsWelcomeMessage) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    // Makes the member an applicant again, but only on the client.
    const auto applicant = std::make_shared<SimpleAllianceInfo>(*MyAlliance().GetFullInfo());
    MyAlliance().SetSelfAllianceRole(kAInReivew);
    MyAlliance().SetAlliance(applicant);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);
    MyAlliance().UpdateSelfRole(kAMember);
    RunUntil([] { return Page() == Def::AllianceHomeLayer; });
    app.RunFor(0.5);
    EXPECT_TRUE(ShowsMessage(AlliancePopupText("enrolledPopup", alliance.name)));
}

TEST_F(AllianceScreens, RemovedMemberIsNotifiedOnce) {
    const std::string bobId = CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    RunUntil([] { return MyAlliance().GetFullInfo() != nullptr; });
    CloseAllPopups();
    Back();
    auto bob = LogIn("Bob", bobId);
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    RunUntil([] { return MyAlliance().AllianceRole() == kAUnknown; });
    game.RestartServerAndLogIn();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    app.RunFor(1);
    SaveScreenshot("sent-away");
    EXPECT_TRUE(ShowsMessage(AlliancePopupText("hasBeenKicked")));
    TapPopupButton("TroviHUD", "BtnConfirm");
    Back();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    app.RunFor(1);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(AllianceScreens, ApplicantCanReturnToSearchAfterLogin) {
    alliance.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = CreateAccount("Bob", kALeader);
    EnterHome();
    MyAlliance().JoinAlliance(alliance.id);
    RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
    game.RestartServerAndLogIn();
    CloseAllPopups();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    SaveScreenshot("waiting");
    const host::Node& browser = PageHolder().Current()->GetNode();
    Tap("BtnCustomClose");
    EXPECT_EQ(PageHolder().Child()->Current()->GetNode().Name(), Def::AllianceJoinGroupLayer);
    EXPECT_FALSE(browser.Find("BtnCustomClose")->IsActive());
    auto bob = LogIn("Bob", bobId);
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    RunUntil([] { return Page() == Def::AllianceHomeLayer; });
}

TEST_F(AllianceScreens, BackButtonSkipsSearchAfterJoiningFromRanking) {
    CreateAccount("Bob", kALeader);
    EnterHome();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    Tap("Content/Buttons/btnRank");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    const host::Node& button = *PageHolder().Current()->GetNode().Find("Buttons/btnTopRank");
    EXPECT_TRUE(button.Find("Text")->IsActive() && !button.Find("Layout")->IsActive());
    MyAlliance().JoinAlliance(alliance.id);
    RunUntil([] { return MyAlliance().GetFullInfo() != nullptr; });
    app.RunFor(2);
    CloseAllPopups();

    Tap("Content/Buttons/BtnRanking");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
    Back();
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, PlayerCanCreateAllianceWithCoatOfArms) {
    EnterHome();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    Tap("Content/Buttons/btnCreate");
    UIHolder& form = *PageHolder().Child();
    const auto tap = [&](std::string_view path) {
        finger.Tap(*form.Current()->GetNode().Find(path));
        app.RunFor(1);
    };
    const host::Node& input = *form.Current()->GetNode().Find("DetailInput");
    const auto& keys = Service<host::Input>();
    EXPECT_TRUE(keys.IsTextInputActive()) << "otherwise, typing \"q\" would go back";
    tap("DetailInput/AlliancesStatus/Selection");
    EXPECT_TRUE(keys.IsTextInputActive());
    input.Find("AllianceName/InputField")->Get<host::InputField>()->SetText("Night Owls");
    input.Find("AllianceIntro/InputField")->Get<host::InputField>()->SetText("We sleep by day.");
    SaveScreenshot("create");
    tap("DetailInput/AllianceIcon/btnCoatEdit");
    SaveScreenshot("coat");
    const std::string popup = "AllianceCoatingHUD/Bg/Container/SelectionPopup/";
    const auto selectColour = [&](int color) {
        finger.Tap(Service<host::Scenes>().FindNodeByPath(popup + "Bg/ColorGroup")->Child(color));
        app.RunFor(0.2);
    };
    tap("Content/Options/SelectionStyle");
    finger.Tap(popup + "UI_GridView/Content/0/Content/Button (2)");
    selectColour(8);
    SaveScreenshot("coating-style");
    TapPopupButton("AllianceCoatingHUD", "BtnConfirm");
    // Patterns are previewed on the chosen background.
    tap("Content/Options/SelectionPattern");
    SaveScreenshot("coating-pattern");
    const std::string firstCoat = popup + "UI_GridView/Content/0/Content/Button (0)/BG";
    EXPECT_TRUE(Service<host::Scenes>().FindNodeByPath(firstCoat));
    selectColour(8);
    EXPECT_FALSE(Service<host::Scenes>().FindNodeByPath(firstCoat))
        << "a blue pattern would be invisible on a blue background";
    finger.Tap("AllianceCoatingHUD/Bg/BtnCloseHUD");
    app.RunFor(0.5);
    tap("Content/Options/SelectionIcon");
    SaveScreenshot("coating");
    const auto& background = *Service<host::Scenes>().FindNodeByPath(firstCoat)->Get<host::Image>();
    EXPECT_EQ(background.GetSprite(), Def::GetCoatImage(Def::CoatType::BG, 2));
    EXPECT_TRUE(background.GetNode().IsActive());
    // Scrolls down until part of the second page is visible.
    host::Node& list = *Service<host::Scenes>().FindNodeByPath(popup + "UI_GridView");
    auto& grid = *list.Get<GridView>();
    grid.containner->SetAnchoredPosition({0, 300});
    app.RunFor(0.2);
    finger.Tap(*grid.GetCell(1)->GetNode().Find("Content/Button (1)"));
    app.RunFor(0.2);
    selectColour(5);
    SaveScreenshot("coating-chosen");
    TapPopupButton("AllianceCoatingHUD", "BtnConfirm");
    tap("Content/btnSave");
    SaveScreenshot("create-coat");
    tap("DetailInput/BtnApply");
    SaveScreenshot("create-confirm");
    TapPopupButton(Def::AllianceCreateConfirmHUD, "BtnYes");
    RunUntil([] { return MyAlliance().AllianceRole() == kALeader; });
    app.RunFor(1);
    SaveScreenshot("created");
    EXPECT_EQ(Me().Money(), 50'000 - Def::GetAllianceFoundingCost());
    EXPECT_EQ(MyAlliance().GetFullInfo()->alias, "Night Owls");
    EXPECT_EQ(MyAlliance().GetFullInfo()->icon, (AllianceBadge{2, 8, 0, 0, 10, 5}));
    TapPopupButton(Def::AllianceCreateConfirmHUD, "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);

    // The leader can later edit the coat of arms on the alliance's detail page.
    Tap("Content/AllianceLogoLocator");
    SaveScreenshot("info-leader");
    finger.Tap("AllianceInfoEditHUD/Bg/Container/btnEdit");
    app.RunFor(1);
    SaveScreenshot("edit");
    UIHolder& details = *PageHolder().Child();
    EXPECT_EQ(details.Current()->GetNode().Name(), Def::AllianceDetailInputSubLayer);
    const auto tapDetail = [&](std::string_view path) {
        finger.Tap(*details.Current()->GetNode().Find(path));
        app.RunFor(1);
    };
    // Closing the page discards the changes to the coat of arms.
    const AllianceBadge coat = MyAlliance().GetFullInfo()->icon;
    tapDetail("DetailInput/AllianceIcon/btnCoatEdit");
    tapDetail("Content/Options/SelectionStyle");
    finger.Tap(popup + "UI_GridView/Content/0/Content/Button (1)");
    TapPopupButton("AllianceCoatingHUD", "BtnConfirm");
    tapDetail("BtnCustomClose");
    details.Current()
        ->GetNode()
        .Find("DetailInput/AllianceIntro/InputField")
        ->Get<host::InputField>()
        ->SetText("Hoo!");
    // If the server rejects the changes, the form keeps them, even when an update arrives.
    auto& link = Service<ServerLink>();
    const auto deliver = std::exchange(link.sendMessage, [](auto, const MessageBody&) {});
    tapDetail("DetailInput/BtnApply");
    link.pendingRequests.FailOldest({"111"});
    link.sendMessage = deliver;
    HUDController::DismissLoadingHUD();
    S2CAllianceInfoUpdate remoteUpdate;
    remoteUpdate.intro = "Hoot!";
    MyAlliance().UpdateAllianceInfo(remoteUpdate);
    app.RunFor(1);
    ASSERT_EQ(details.Current()->GetNode().Name(), Def::AllianceDetailInputSubLayer);
    finger.Tap(*details.Current()->GetNode().Find("DetailInput/BtnApply"));
    RunUntil([] { return MyAlliance().GetFullInfo()->intro == "Hoo!"; });
    app.RunFor(1);
    SaveScreenshot("details");
    EXPECT_EQ(details.Current()->GetNode().Name(), Def::AllianceDetailSubLayer);
    EXPECT_EQ(MyAlliance().GetFullInfo()->icon, coat);
    // The server may send the full alliance between partial updates.
    const auto previousInfo = MyAlliance().GetFullInfo();
    MyAlliance().RequestAllianceInfo();
    RunUntil([&] { return MyAlliance().GetFullInfo() != previousInfo; });
    S2CAllianceInfoUpdate next;
    next.intro = "Hoo, hoo!";
    MyAlliance().UpdateAllianceInfo(next);
    const host::Node& intro = *details.Current()->GetNode().Find("Bg/AllianceIntro/InputField");
    EXPECT_EQ(intro.Get<host::InputField>()->GetText(), "Hoo, hoo!");
}

TEST_F(AllianceScreens, HomeShowsBadgeForNewAllianceMessages) {
    const std::string bobId = CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    auto bob = LogIn("Bob", bobId);
    const std::string mark = menuPath + "Buttons/BtnGuild/Mark";
    EXPECT_FALSE(ObjectExists(mark));
    bob->Send(C2SAllianceCommentRequest::Build("A free nest!"));
    RunUntil([&] { return ObjectExists(mark); });
    SaveScreenshot("news");
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    RunUntil([&] { return !ObjectExists(mark); });
}

TEST_F(AllianceScreens, LeaveButtonIgnoresImmediateTaps) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    finger.Tap(*PageHolder().Current()->GetNode().Find("Content/AllianceLogoLocator"));
    const std::string leaveButtonPath = "AllianceInfoEditHUD/Bg/Buttons/BtnConfirm";
    ASSERT_TRUE(ObjectExists(leaveButtonPath));
    // This button covers others. Immediate taps are ignored, since they may be meant for those.
    app.RunFor(0.42);
    const Vector2 buttonPosition = host::Finger::GetCenter(leaveButtonPath);
    finger.TapImmediately(buttonPosition);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());
    app.RunFor(0.4);
    finger.TapImmediately(buttonPosition);
    RunUntil([] { return MyAlliance().AllianceRole() == kAUnknown; });
}

TEST_F(AllianceScreens, LeaderCanPostDonateAndManageMembers) {
    const std::string bobId = CreateAccount("Bob", kAMember);
    for (int i = 0; i < 8; ++i)
        CreateAccount("Princess Wilhelmina " + std::to_string(i), kACoLeader);
    CreateAccount("Cleo", kAInReivew);
    EnterHome(kALeader);
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();

    Tap("Content/Buttons/BtnAnnounce");
    bob->Send(C2SAllianceCommentRequest::Build("A free nest! Who has an egg that needs one?"));
    RunUntil([] { return MyAlliance().GetFullInfo()->comments.size() == 1; });
    const host::Node& noticePage = PageHolder().Current()->GetNode();
    Tap("IconLocator");
    Service<host::Input>().Type("<b>Me!</b>");
    Tap("Content/Input/Button");
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive())
        << "the field keeps the focus for the next message";
    Tap("Content/Input/BtnSticker");
    SaveScreenshot("stickers");
    auto& stickerGrid = *noticePage.Find("StickerLayer/Locator/Bg/UI_GridView")->Get<GridView>();
    finger.Tap(stickerGrid.GetCell(2)->GetNode());
    RunUntil([] { return MyAlliance().GetFullInfo()->comments.size() == 3; });
    app.RunFor(1);
    SaveScreenshot("board");
    EXPECT_EQ(MyAlliance().GetFullInfo()->comments.back().content, Def::EmojiCode[2]);
    EXPECT_FALSE(MyAlliance().HasNewComment());
    EXPECT_FALSE(noticePage.Find("StickerLayer")->IsActive());
    SkipSeconds(600);
    const host::Node& firstComment = noticePage.GetInChildren<GridView>()->GetCell(0)->GetNode();
    EXPECT_EQ(firstComment.Find("Bubble/Time")->Get<UIText>()->GetText(), "10m ago");
    Back();

    Tap("Content/Buttons/BtnSkill");
    SaveScreenshot("skills");
    auto& skills = *PageHolder().Current()->GetNode().GetInChildren<GridView>();
    const auto enterExcessiveDonation = [&]() -> host::InputField& {
        finger.Tap(*skills.GetCell(2)->GetNode().Find("Btn"));
        app.RunFor(0.5);
        auto& field = *Service<host::Scenes>()
                           .FindNodeByPath("AllianceSkillDonationHUD/bg/Content/Input/InputField")
                           ->Get<host::InputField>();
        Service<host::Input>().Type("9000000000");
        app.AdvanceFrame();
        return field;
    };
    auto& coins = enterExcessiveDonation();
    EXPECT_EQ(coins.GetText(), "70000");
    coins.SetText("1700");
    SaveScreenshot("donate");
    finger.Tap("AllianceSkillDonationHUD/bg/Content/btnConfirm");
    RunUntil([] { return Me().Money() == 48'300; });
    app.RunFor(1);
    CloseAllPopups();
    SaveScreenshot("skills-after");
    EXPECT_EQ(MyAlliance().GetFullInfo()->skills[3].exp, 1700);
    EXPECT_EQ(skills.GetCell(2)->GetNode().Find("ExpLeft/UIText")->Get<UIText>()->GetText(),
              "2,700 more coins to level up: +2%");
    EXPECT_EQ(enterExcessiveDonation().GetText(), "68300")
        << "the donation is limited to what the skill still needs";
    const int32_t money = Me().Money();
    Me().SetMoney(0);
    finger.Tap("AllianceSkillDonationHUD/bg/Content/btnConfirm");
    app.RunFor(0.5);
    SaveScreenshot("donate-poor");
    const auto& messageText =
        *Service<host::Scenes>().FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text");
    EXPECT_EQ(messageText.Get<UIText>()->GetText(),
              "Not enough coins: you need 68,300 more. Earn some in battles and missions.");
    Me().SetMoney(money);
    CloseAllPopups();
    Tap("BtnOverview");
    SaveScreenshot("skills-overview");
    const auto getOverviewText = [](std::string_view part) {
        const std::string line = "AllianceSkillHUD/Container/Content/Cell (2)/";
        return Service<host::Scenes>()
            .FindNodeByPath(line + std::string(part))
            ->Get<UIText>()
            ->GetText();
    };
    EXPECT_EQ(getOverviewText("SkillName"), Def::GetAllianceSkillName(Def::AllianceSkillType::HP));
    EXPECT_EQ(getOverviewText("Level"), "Lv 1/10");
    EXPECT_EQ(getOverviewText("Precent"), "2.0%");
    finger.Tap("AllianceSkillHUD/Container/btnConfirm");
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    Back();

    Tap("Content/Buttons/BtnMember");
    SaveScreenshot("member-list");
    auto& members = *PageHolder().Current()->GetNode().GetInChildren<GridView>();
    Tap("btnSort");
    finger.Tap("AllianceMemberSortingHUD/bg/Options/1");
    SaveScreenshot("sorting");
    finger.Tap("AllianceMemberSortingHUD/bg/btnConfirm");
    app.RunFor(0.5);
    // Members are sorted by role, so Bob is first.
    finger.Tap(members.GetCell(0)->GetNode());
    app.RunFor(0.5);
    SaveScreenshot("manage");
    TapPopupButton(Def::AllianceManageHUD, "BtnUpgrade");
    const auto roleOfBob = [&] {
        const auto* const member = MyAlliance().GetFullInfo()->member.Find(bobId);
        return member ? (*member)->Role() : kAUnknown;
    };
    RunUntil([&] { return roleOfBob() == kACoLeader; });
    Tap("Buttons/btnInvitation");
    SaveScreenshot("requests");
    finger.Tap(*members.GetCell(0)->GetNode().Find("Layout/Buttons/btnAccept"));
    app.RunFor(0.5);
    SaveScreenshot("accept");
    TapPopupButton(Def::AllianceCommonHUD, "BtnYes");
    RunUntil([] { return MyAlliance().GetFullInfo()->invitations.IsEmpty(); });
    EXPECT_EQ(MyAlliance().GetFullInfo()->member.Count(), 11u);
    Back();
    Tap("Content/Buttons/BtnRanking");
    RunUntil([] { return MyAlliance().CurrentAlliance()->rank == 1; });
    app.RunFor(0.5);
    SaveScreenshot("ranking");
}

TEST_F(AllianceScreens, UnrelatedErrorResponseDoesNotCancelDonation) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    auto& link = Service<ServerLink>();
    link.send(C2SQuestClaimRewardRequest::Build(1, 0));
    EXPECT_TRUE(MyAlliance().Donate(1, 1700));
    RunUntil([&] { return !link.pendingRequests.IsPlayerWaiting(); });
    EXPECT_EQ(Me().Money(), game.ServerAccount().profile.money);
    EXPECT_EQ(Me().Money(), 50'000 - 1700);
}

TEST_F(AllianceScreens, LeaderCanRemoveMemberAndTransferLeadership) {
    const std::string bobId = CreateAccount("Bob", kAMember),
                      cleoId = CreateAccount("Cleo", kACoLeader), doraId = CreateAccount("Dora");
    EnterHome(kALeader);
    auto cleo = LogIn("Cleo", cleoId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    const auto& count = *PageHolder()
                             .Current()
                             ->GetNode()
                             .Find("Content/Buttons/BtnMember/txtValue")
                             ->Get<UIText>();
    EXPECT_THAT(count.GetText(), testing::StartsWith("3/"));
    auto dora = LogIn("Dora", doraId);
    dora->Send(C2SAllianceJoinRequest::Build(alliance.id));
    RunUntil([&] { return count.GetText().starts_with("4/"); });
    Tap("Content/Buttons/BtnMember");
    const auto manageMember = [&](std::string_view name, std::string_view button) {
        for (const auto* const row :
             PageHolder().Current()->GetNode().GetAllInChildren<AllianceMemberGridViewItem>()) {
            for (const auto* const text : row->GetNode().GetAllInChildren<UIText>()) {
                if (text->GetText() != name || !row->GetNode().IsActiveInHierarchy()) continue;
                finger.Tap(row->GetNode());
                app.RunFor(0.5);
                TapPopupButton(Def::AllianceManageHUD, button);
                return TapPopupButton(Def::AllianceCommonHUD, "BtnYes");
            }
        }
        FAIL() << "Can't find the member " << name;
    };
    manageMember("Bob", "BtnCustomExile");
    RunUntil([&] { return !MyAlliance().GetFullInfo()->member.Contains(bobId); });
    app.RunFor(0.5);
    CloseAllPopups();
    manageMember("Cleo", "BtnPass");
    RunUntil([] { return MyAlliance().AllianceRole() == kACoLeader; });
    app.RunFor(0.5);
    EXPECT_EQ(MyAlliance().GetFullInfo()->member[cleoId]->Role(), kALeader);
    SaveScreenshot("handed-over");
    CloseAllPopups();
    OpenPopup<AllianceManageHUD>(
        {{AllianceManageHUD::kAllianceMember, MyAlliance().GetFullInfo()->member[doraId]}});
    EXPECT_TRUE(ObjectExists("AllianceManageHUD/Bg/Buttons/BtnUpgrade"));
    EXPECT_FALSE(ObjectExists("AllianceManageHUD/Bg/Buttons/BtnCustomExile"))
        << "only leaders do that";
}

TEST_F(AllianceScreens, MemberPagesReflectOtherLeadersActions) {
    const std::string bobId = CreateAccount("Bob", kAMember),
                      cleoId = CreateAccount("Cleo", kACoLeader);
    CreateAccount("Dora", kAInReivew);
    CreateAccount("Emil", kAInReivew);
    EnterHome(kALeader);
    auto bob = LogIn("Bob", bobId), cleo = LogIn("Cleo", cleoId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    Tap("Content/Buttons/BtnMember");
    OpenPopup<AllianceManageHUD>(
        {{AllianceManageHUD::kAllianceMember, MyAlliance().GetFullInfo()->member[bobId]}});
    const auto& label = *Service<host::Scenes>()
                             .FindNodeByPath("AllianceManageHUD/Bg/Buttons/BtnUpgrade/Label")
                             ->Get<UIText>();
    EXPECT_EQ(label.GetText(), "Make co-leader");
    cleo->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, kACoLeader));
    RunUntil([&] { return label.GetText() == "Make member"; });
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, kAUnknown));
    RunUntil([] { return !HUDController::Instance().findHUD<AllianceManageHUD>(); });
    CloseAllPopups();

    Tap("Buttons/btnInvitation");
    const host::Node& page = PageHolder().Current()->GetNode();
    const auto countApplications = [] { return MyAlliance().GetFullInfo()->invitations.Count(); };
    const auto getFirstRejectButton = [&]() -> const host::Node& {
        return *page.GetInChildren<GridView>()->GetCell(0)->GetNode().Find(
            "Layout/Buttons/btnReject");
    };
    const Vector2 buttonPosition = host::Finger::GetCenter(getFirstRejectButton());
    finger.Tap(getFirstRejectButton());
    RunUntil([&] { return countApplications() == 1; });
    // An immediate second tap doesn't reject the next request, which has moved into the same
    // position.
    finger.TapImmediately(buttonPosition);
    app.RunFor(1);
    SaveScreenshot("one-request");
    EXPECT_EQ(countApplications(), 1u);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());
    finger.Tap(getFirstRejectButton());
    RunUntil([&] { return countApplications() == 0; });
    app.RunFor(0.5);
    SaveScreenshot("no-requests");
    EXPECT_TRUE(page.Find("Content/Nobody")->IsActive());
}

/// A fixture parameterised by member count and language.
struct AllianceSizes : AllianceScreens,
                       testing::WithParamInterface<std::pair<int, LanguageMgr::LanguageType>> {};

TEST_P(AllianceSizes, AlliancePagesOpenWithAnyMemberCount) {
    constexpr const char* names[] = {
        "Princess Wilhelmina of Thunderhill", "雷鳴山丘的威廉明娜小公主殿下與她的朋友們",
        "雷鸣山丘的威廉明娜小公主殿下与她的朋友们", "Công chúa Nguyễn Thị Phương Thảo",
        "かみなりやまのウィルヘルミナひめさまとなかまたち"};
    const auto& [count, language] = GetParam();
    Service<LanguageMgr>().setLanguage(language);
    const std::string name = names[static_cast<int32_t>(language)];
    for (int i = 1; i < count; ++i) CreateAccount(name, i == 1 ? kACoLeader : kAMember);
    alliance.name = name;
    alliance.exp = std::numeric_limits<int32_t>::max();
    const auto& levels = Service<StaticDataContainer>().GetAllianceData();
    ASSERT_LE(count, levels[levels.Count() - 1].member);
    EnterHome(kALeader);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    const auto saveScreenshot = [&](const std::string& page) {
        SaveScreenshot(Format("size{0}-{1}-{2}", static_cast<int32_t>(language), count, page));
    };
    saveScreenshot("home");
    const host::Node& home = PageHolder().Current()->GetNode();
    EXPECT_EQ(home.Find("Content/Info/AllianceExp/txtExp")->Get<UIText>()->GetText(),
              LanguageMgr::getText("alliance/skill/top"));
    for (const auto& [button, page] : {std::pair("BtnMember", Def::AllianceMemberLayer),
                                       {"BtnSkill", Def::AllianceSkillLayer},
                                       {"BtnHatch", Def::AllianceHatchLayer},
                                       {"BtnAnnounce", Def::AllianceNoticeLayer},
                                       {"BtnRanking", Def::AllianceRankingLayer}}) {
        Tap(std::string("Content/Buttons/") + button);
        app.RunFor(1);
        EXPECT_EQ(Page(), page);
        if (page == Def::AllianceMemberLayer) {
            auto& list = dynamic_cast<IGridViewDataSourceDelegate&>(*PageHolder().Current());
            EXPECT_EQ(
                list.numberOfItems(*PageHolder().Current()->GetNode().GetInChildren<GridView>()),
                count);
        }
        saveScreenshot(button);
        Back();
    }
}
INSTANTIATE_TEST_SUITE_P(Alliances, AllianceSizes,
                         testing::Values(std::pair(1, LanguageMgr::LanguageType::LANG_Vietnamese),
                                         std::pair(30, LanguageMgr::LanguageType::LANG_EN),
                                         std::pair(30, LanguageMgr::LanguageType::LANG_JP),
                                         std::pair(49, LanguageMgr::LanguageType::LANG_TC),
                                         std::pair(49, LanguageMgr::LanguageType::LANG_SC)));

TEST_F(AllianceScreens, OutOfRangeCoatOfArmsIndicesWrapAround) {
    auto& coat = AllianceCoatObject::Create(*host::RectTransform::Of(&canvas));
    const auto getLayers = [&](int32_t number) {
        AllianceBadge badge;
        badge.fill(number);
        coat.SetView(badge, "");
        std::vector<std::tuple<const void*, float, float>> layers;
        for (const auto* const image : coat.GetNode().GetAllInChildren<host::Image>()) {
            const host::Color color = image->GetColor();
            layers.emplace_back(image->GetSprite().get(), color.r, color.g);
        }
        return layers;
    };
    const auto& lists = Service<UIExtraData>().GetCoatData();
    const auto combinationCount = static_cast<int32_t>(lists.bg.size() * lists.pattern.size() *
                                                       lists.icon.size() * lists.colorHEX.size());
    EXPECT_EQ(getLayers(combinationCount + 1), getLayers(1));
    EXPECT_NE(getLayers(0), getLayers(1));
}

TEST_F(AllianceScreens, HatcheryFindsNestAtTouchPosition) {
    host::Node& page = host::CreateFromTemplate("Prefab/Cell/AllianceHatchGridViewItem", &canvas);
    auto& cell = *page.Get<AllianceHatchGridViewItem>();
    cell.rectTransform().SetSize({1080, 816});
    cell.SetData({}, 4);
    EXPECT_EQ(cell.FindNestAt({540, 408}), 3);
    EXPECT_EQ(cell.FindNestAt({539.9f, 408}), 2);
    EXPECT_EQ(cell.FindNestAt({540, 407.9f}), 1);
    cell.SetData({}, 2);
    EXPECT_EQ(cell.FindNestAt({540, 408}), std::nullopt);
    EXPECT_EQ(cell.FindNestAt({539.9f, 407.9f}), 0);
    // A row with a single nest is centred.
    cell.SetData({}, 3);
    EXPECT_EQ(cell.FindNestAt({800, 408}), 2);
    EXPECT_EQ(cell.FindNestAt({800, 407.9f}), 1);
}

TEST_F(AllianceScreens, HatcheryEggCanBePlacedAndCollected) {
    const std::string bobId = CreateAccount("Bob", kALeader);
    alliance.exp = 60'000;
    StartGame([&](practice::Account& account) {
        alliance.memberships[account.Id()] = {static_cast<int32_t>(kAMember), 0};
        account.profile.ruvos->push_back(
            practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateEgg));
        account.profile.ruvos->push_back(
            practice::MakeRuvo(3, account.Id(), RuvoStatus::kLocateGuild));
        account.profile.ruvos->back()->hatchTime = practice::Now() + 600;
        practice::Alliances alliances(folder / "accounts" / "alliances");
        alliances.Save(alliances.Add(alliance));
    });
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAllPopups();
    Tap("Content/Buttons/BtnHatch");
    SaveScreenshot("hatchery");
    auto& nestGrid = *PageHolder().Current()->GetNode().GetInChildren<GridView>();
    const auto tapFirst = [&] {
        finger.Tap(*nestGrid.GetCell(0)->GetNode().Find("Locator0"));
        app.RunFor(1);
    };
    finger.Tap(*nestGrid.GetCell(0)->GetNode().Find("Locator1"));
    app.RunFor(1);
    SaveScreenshot("hatchery-picker");
    auto& picker = *Service<host::Scenes>().FindComponent<RuvoSelectHUD>();
    finger.Tap(picker.GetNode()
                   .Find("Bg/Content/Container")
                   ->GetInChildren<GridView>()
                   ->GetCell(0)
                   ->GetNode());
    app.RunFor(0.5);
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnConfirm");
    RunUntil([] { return MyAlliance().GetFullInfo()->eggs.size() == 2; });
    app.RunFor(1);
    SaveScreenshot("hatchery-egg");

    // An egg can be collected in the exact second it becomes ready.
    const Ruvo& egg = *MyAlliance().GetFullInfo()->eggs.front();
    const std::string uid = egg.UID();
    SkipSeconds(static_cast<double>(egg.HatchTimeStamp() - Service<ServerTime>().NowTicks()));
    tapFirst();
    RunUntil([] { return MyAlliance().GetFullInfo()->eggs.size() == 1; });
    RunUntil([&] { return Me().Ruvos().getRuvo(uid)->Status() == RuvoStatus::kLocateUnknown; });
    app.RunFor(1);
    SaveScreenshot("hatched");
}

}  // namespace
}  // namespace ruvo
