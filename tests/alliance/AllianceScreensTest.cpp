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
#include "practice-server/Things.h"
#include "tests/practice/Peer.h"
#include "tests/screens/AtHome.h"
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

/// A player at home, and an alliance of others.
struct AllianceScreens : AtHome {
    AllianceScreens() {
        club.id = "club";
        club.name = "Sunny Paws";
        club.intro = "Everybody is welcome who likes eggs.";
        club.badge = {1, 2, 7, 4, 0, 0};
        club.exp = 30'000;
    }

    /// Somebody who can log in with the name as device.
    std::string Live(const std::string& name, AllianceRole role = kAUnknown) {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Create(name, name);
        HasFinishedTutorials(account);
        account.profile.trophies = 400;
        accounts.Save(account);
        if (role != kAUnknown) club.people[account.Id()] = {static_cast<int32_t>(role), 250};
        return account.Id();
    }
    /// The player comes home, in the alliance if there is a role.
    void Arrive(AllianceRole role = kAUnknown) {
        Enter([&](practice::Account& account) {
            account.profile.money = 50'000;
            if (role != kAUnknown) club.people[account.Id()] = {static_cast<int32_t>(role), 900};
            practice::Alliances alliances(folder / "accounts" / "alliances");
            alliances.Save(alliances.Add(club));
        });
    }
    std::unique_ptr<Peer> LogIn(const std::string& name, const std::string& id) const {
        auto peer = std::make_unique<Peer>(game.Port());
        peer->Send(C2SLoginAccount::Build(Def::Platform, name, id, ""));
        peer->Await<MPProfile>(kAccountReceived);
        return peer;
    }

    static AllianceManager& Mine() { return Me().Alliance(); }
    /// The page inside the alliance screen.
    static UIHolder& Pages() { return *SceneManager::Instance().getScene()->GetUIHolder().Child(); }
    static std::string Page() {
        const UIBaseView* const page = Pages().Current();
        return page ? page->GetNode().Name() : "";
    }
    void Tap(std::string_view path) {
        finger.Tap(*Pages().Current()->GetNode().Find(path));
        app.PlayFor(1);
        // No finger gets through it.
        PlayUntil([] { return !Service<host::Scenes>().FindComponent<LoadingHUD>(); });
    }
    void Back() {
        finger.Tap("UIHolder/AllianceMainLayer/BtnCustomClose");
        app.PlayFor(1);
    }
    void CloseAll() {
        while (HUD* const hud = Service<host::Scenes>().FindComponent<HUD>()) {
            hud->Dismiss();
            app.PlayFor(0.3);
        }
    }
    /// Whether the usual popup says this.
    static bool IsTold(const AllianceText& message) {
        const host::Node& popup = *Service<host::Scenes>().FindPath("TroviHUD/Bg");
        const auto says = [&](std::string_view part, const std::string& text) {
            return popup.Find(part)->Get<UIText>()->GetText() == text;
        };
        return says("Title", message.title) &&
               says("ContentContainer/Container/Text", message.text);
    }
    void Answer(std::string_view popup, std::string_view button) {
        finger.Tap(Format("{0}/Bg/Buttons/{1}", popup, button));
        app.PlayFor(0.5);
    }

    practice::Alliance club;
};

TEST_F(AllianceScreens, APlayerAsksToJoinAndIsAccepted) {
    club.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = Live("Bob", kALeader);
    Arrive();
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    Shoot("browser");
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);
    UIHolder& search = *Pages().Child();
    finger.Tap(*search.Current()->GetNode().Find("RepeatSelector/btnR"));
    auto& found = *search.Current()->GetNode().GetBelow<GridView>();
    PlayUntil([&] { return found.GetCell(0) != nullptr; });
    app.PlayFor(0.5);
    Shoot("browser-found");
    finger.Tap(found.GetCell(0)->GetNode());
    app.PlayFor(0.5);
    Shoot("info");
    EXPECT_EQ(Service<host::Scenes>()
                  .FindPath("AllianceInfoEditHUD/Bg/Buttons/BtnConfirm")
                  ->GetBelow<UIText>()
                  ->GetText(),
              LanguageMgr::getText("alliance/create/apply"));
    EXPECT_FALSE(IsThere("AllianceInfoEditHUD/Bg/Buttons/BtnEdit"));
    Answer(Def::AllianceInfoEditHUD, "BtnConfirm");
    PlayUntil([] { return Mine().AllianceRole() == kAInReivew; });
    app.PlayFor(1);
    ASSERT_TRUE(IsThere("TroviHUD")) << "it tells that the request is sent";
    Shoot("asked");
    Answer("TroviHUD", "BtnConfirm");
    Shoot("apply");
    EXPECT_EQ(search.Current()->GetNode().Name(), Def::AllianceDetailSubLayer);

    // Who is refused may look for another alliance, or start one, and has nothing to withdraw.
    Mine().Quit();
    const auto& question = *Service<host::Scenes>().FindPath("AllianceCommonHUD/Bg/Content/Text");
    EXPECT_THAT(question.Get<UIText>()->GetText(), testing::HasSubstr(club.name));
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    PlayUntil([] { return Mine().AllianceRole() == kAUnknown; });
    app.PlayFor(1);
    Shoot("refused");
    EXPECT_EQ(search.Current()->GetNode().Name(), Def::AllianceJoinGroupLayer);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    const auto& create =
        *Pages().Current()->GetNode().Find("Content/Buttons/btnCreate")->Get<UIButton>();
    EXPECT_TRUE(create.IsInteractable());
    Mine().JoinAlliance(club.id);
    PlayUntil([] { return Mine().AllianceRole() == kAInReivew; });
    app.PlayFor(1);

    Mine().Quit();
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    PlayUntil([] { return Mine().FullInfo() != nullptr; });
    app.PlayFor(2);
    Shoot("joined");
    Answer("TroviHUD", "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
    Shoot("home");
    // The same alliance told again is no news, and leaves the player where they are.
    Tap("Content/Buttons/BtnMember");
    Mine().RequestAllianceInfo();
    const auto before = Mine().FullInfo();
    PlayUntil([&] { return Mine().FullInfo() != before; });
    app.PlayFor(1);
    Shoot("members");
    EXPECT_EQ(Page(), Def::AllianceMemberLayer);
    EXPECT_FALSE(Pages().Current()->GetNode().Find("Buttons/btnInvitation")->IsActive());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // One step back at a time, and the last one leads home.
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);

    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kACoLeader));
    PlayUntil([] { return Mine().AllianceRole() == kACoLeader; });
    app.PlayFor(0.5);
    EXPECT_TRUE(IsTold(AllianceText("upgrade", Def::GetAllianceRole(kACoLeader))));
    Answer("TroviHUD", "BtnConfirm");
    OpenPopup<AllianceSkillDonationHUD>();
    AskAlliance(AllianceText("confirmExile", "Bob"), [] {});
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    PlayUntil([] { return Mine().AllianceRole() == kAUnknown; });
    app.PlayFor(2);
    Shoot("kicked");
    EXPECT_TRUE(IsTold(AllianceText("hasBeenKicked")));
    Answer("TroviHUD", "BtnConfirm");
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "what was open stays over the town";
    EXPECT_EQ(Page(), "");
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, AnAllianceThatIsGoneLeavesTheList) {
    const std::string bobId = Live("Bob", kALeader);
    Arrive();
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    const auto& found = *Pages().Child()->Current()->GetNode().GetBelow<GridView>();
    PlayUntil([&] { return found.GetCell(0) != nullptr; });
    app.PlayFor(0.5);
    finger.Tap(found.GetCell(0)->GetNode());
    app.PlayFor(0.5);
    bob->Send(C2SAllianceDismissRequest::Build());
    bob->Await(kAllianceMemberUpdate);
    Answer(Def::AllianceInfoEditHUD, "BtnConfirm");
    PlayUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    app.PlayFor(0.5);
    Shoot("gone");
    EXPECT_EQ(Service<host::Scenes>()
                  .FindPath("TroviHUD/Bg/ContentContainer/Container/Text")
                  ->Get<UIText>()
                  ->GetText(),
              LanguageMgr::getText("error/code/120"));
    Answer("TroviHUD", "BtnConfirm");
    EXPECT_EQ(found.GetCell(0), nullptr);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(AllianceScreens, WhoIsAcceptedWhileAwayIsWelcomedOnce) {
    club.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = Live("Bob", kALeader);
    Arrive();
    auto bob = LogIn("Bob", bobId);
    Mine().JoinAlliance(club.id);
    PlayUntil([] { return Mine().AllianceRole() == kAInReivew; });
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    PlayUntil([] { return Mine().AllianceRole() == kAMember; });
    game.LogInAgain();
    const auto isWelcomed = [&] {
        CloseAll();
        Open<AllianceMainLayer>(Def::AllianceMainLayer);
        app.PlayFor(2);
        Shoot("welcome");
        return HUDController::Instance().findHUD<CommonHUD>() != nullptr;
    };
    EXPECT_TRUE(isWelcomed());
    Answer("TroviHUD", "BtnConfirm");
    Back();
    EXPECT_FALSE(isWelcomed());
}

TEST_F(AllianceScreens, WhoHearsOnlyThatTheyAreMembersIsWelcomed) {
    Live("Bob", kALeader);
    Arrive(kAMember);
    // As for an applicant.
    const auto asked = std::make_shared<SimpleAllianceInfo>(*Mine().FullInfo());
    Mine().SetSelfAllianceRole(kAInReivew);
    Mine().SetAlliance(asked);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);
    Mine().UpdateSelfRole(kAMember);
    PlayUntil([] { return Page() == Def::AllianceHomeLayer; });
    app.PlayFor(0.5);
    EXPECT_TRUE(IsTold(AllianceText("enrolledPopup", club.name)));
}

TEST_F(AllianceScreens, WhoIsSentAwayMeanwhileReadsItOnce) {
    const std::string bobId = Live("Bob", kALeader);
    Arrive(kAMember);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    PlayUntil([] { return Mine().FullInfo() != nullptr; });
    CloseAll();
    Back();
    auto bob = LogIn("Bob", bobId);
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    PlayUntil([] { return Mine().AllianceRole() == kAUnknown; });
    game.LogInAgain();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    app.PlayFor(1);
    Shoot("sent-away");
    EXPECT_TRUE(IsTold(AllianceText("hasBeenKicked")));
    Answer("TroviHUD", "BtnConfirm");
    Back();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    app.PlayFor(1);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(AllianceScreens, WhoWaitsForAnAnswerMaySearchOnAfterALogin) {
    club.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = Live("Bob", kALeader);
    Arrive();
    Mine().JoinAlliance(club.id);
    PlayUntil([] { return Mine().AllianceRole() == kAInReivew; });
    game.LogInAgain();
    CloseAll();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    Shoot("waiting");
    const host::Node& browser = Pages().Current()->GetNode();
    Tap("BtnCustomClose");
    EXPECT_EQ(Pages().Child()->Current()->GetNode().Name(), Def::AllianceJoinGroupLayer);
    EXPECT_FALSE(browser.Find("BtnCustomClose")->IsActive());
    auto bob = LogIn("Bob", bobId);
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    PlayUntil([] { return Page() == Def::AllianceHomeLayer; });
}

TEST_F(AllianceScreens, WhoJoinsWhileTheRankingIsOpenNeverComesBackToTheSearch) {
    Live("Bob", kALeader);
    Arrive();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    Tap("Content/Buttons/btnRank");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    const host::Node& button = *Pages().Current()->GetNode().Find("Buttons/btnTopRank");
    EXPECT_TRUE(button.Find("Text")->IsActive() && !button.Find("Layout")->IsActive());
    Mine().JoinAlliance(club.id);
    PlayUntil([] { return Mine().FullInfo() != nullptr; });
    app.PlayFor(2);
    CloseAll();

    Tap("Content/Buttons/BtnRanking");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
    Back();
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, APlayerFoundsAnAllianceWithItsOwnCoat) {
    Arrive();
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    Tap("Content/Buttons/btnCreate");
    UIHolder& form = *Pages().Child();
    const auto tap = [&](std::string_view path) {
        finger.Tap(*form.Current()->GetNode().Find(path));
        app.PlayFor(1);
    };
    const host::Node& input = *form.Current()->GetNode().Find("DetailInput");
    const auto& keys = Service<host::Input>();
    EXPECT_TRUE(keys.WantsText()) << "a \"q\" would lead back";
    tap("DetailInput/AlliancesStatus/Selection");
    EXPECT_TRUE(keys.WantsText());
    input.Find("AllianceName/InputField")->Get<host::InputField>()->SetText("Night Owls");
    input.Find("AllianceIntro/InputField")->Get<host::InputField>()->SetText("We sleep by day.");
    Shoot("create");
    tap("DetailInput/AllianceIcon/btnCoatEdit");
    Shoot("coat");
    const std::string popup = "AllianceCoatingHUD/Bg/Container/SelectionPopup/";
    const auto paint = [&](int color) {
        finger.Tap(Service<host::Scenes>().FindPath(popup + "Bg/ColorGroup")->Child(color));
        app.PlayFor(0.2);
    };
    tap("Content/Options/SelectionStyle");
    finger.Tap(popup + "UI_GridView/Content/0/Content/Button (2)");
    paint(8);
    Shoot("coating-style");
    Answer("AllianceCoatingHUD", "BtnConfirm");
    // What comes on it is tried on it.
    tap("Content/Options/SelectionPattern");
    Shoot("coating-pattern");
    const std::string firstCoat = popup + "UI_GridView/Content/0/Content/Button (0)/BG";
    EXPECT_TRUE(Service<host::Scenes>().FindPath(firstCoat));
    paint(8);
    EXPECT_FALSE(Service<host::Scenes>().FindPath(firstCoat)) << "blue would vanish on blue";
    finger.Tap("AllianceCoatingHUD/Bg/BtnCloseHUD");
    app.PlayFor(0.5);
    tap("Content/Options/SelectionIcon");
    Shoot("coating");
    const auto& ground = *Service<host::Scenes>().FindPath(firstCoat)->Get<host::Image>();
    EXPECT_EQ(ground.GetSprite(), Def::GetCoatImage(Def::CoatType::BG, 2));
    EXPECT_TRUE(ground.GetNode().IsActive());
    // The second page shows from the middle of the first one on.
    host::Node& list = *Service<host::Scenes>().FindPath(popup + "UI_GridView");
    auto& grid = *list.Get<GridView>();
    grid.containner->SetAnchoredPosition({0, 300});
    app.PlayFor(0.2);
    finger.Tap(*grid.GetCell(1)->GetNode().Find("Content/Button (1)"));
    app.PlayFor(0.2);
    paint(5);
    Shoot("coating-chosen");
    Answer("AllianceCoatingHUD", "BtnConfirm");
    tap("Content/btnSave");
    Shoot("create-coat");
    tap("DetailInput/BtnApply");
    Shoot("create-confirm");
    Answer(Def::AllianceCreateConfirmHUD, "BtnYes");
    PlayUntil([] { return Mine().AllianceRole() == kALeader; });
    app.PlayFor(1);
    Shoot("created");
    EXPECT_EQ(Me().Money(), 50'000 - Def::GetAllianceCost());
    EXPECT_EQ(Mine().FullInfo()->alias, "Night Owls");
    EXPECT_EQ(Mine().FullInfo()->icon, (AllianceBadge{2, 8, 0, 0, 10, 5}));
    Answer(Def::AllianceCreateConfirmHUD, "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);

    // The leader changes the coat later: from the card to the details, and back over them.
    Tap("Content/AllianceLogoLocator");
    Shoot("info-leader");
    finger.Tap("AllianceInfoEditHUD/Bg/Container/btnEdit");
    app.PlayFor(1);
    Shoot("edit");
    UIHolder& details = *Pages().Child();
    EXPECT_EQ(details.Current()->GetNode().Name(), Def::AllianceDetailInputSubLayer);
    const auto tapDetail = [&](std::string_view path) {
        finger.Tap(*details.Current()->GetNode().Find(path));
        app.PlayFor(1);
    };
    // Who closes the coat's page keeps the old one.
    const AllianceBadge coat = Mine().FullInfo()->icon;
    tapDetail("DetailInput/AllianceIcon/btnCoatEdit");
    tapDetail("Content/Options/SelectionStyle");
    finger.Tap(popup + "UI_GridView/Content/0/Content/Button (1)");
    Answer("AllianceCoatingHUD", "BtnConfirm");
    tapDetail("BtnCustomClose");
    details.Current()
        ->GetNode()
        .Find("DetailInput/AllianceIntro/InputField")
        ->Get<host::InputField>()
        ->SetText("Hoo!");
    // What is refused stays in the form, whatever news come next.
    auto& link = Service<ServerLink>();
    const auto deliver = std::exchange(link.deliver, [](auto, const MessageBody&) {});
    tapDetail("DetailInput/BtnApply");
    link.underWay.Refuse({"111"});
    link.deliver = deliver;
    HUDController::DismissLoadingHUD();
    S2CAllianceInfoUpdate news;
    news.intro = "Hoot!";
    Mine().UpdateAllianceInfo(news);
    app.PlayFor(1);
    ASSERT_EQ(details.Current()->GetNode().Name(), Def::AllianceDetailInputSubLayer);
    finger.Tap(*details.Current()->GetNode().Find("DetailInput/BtnApply"));
    PlayUntil([] { return Mine().FullInfo()->intro == "Hoo!"; });
    app.PlayFor(1);
    Shoot("details");
    EXPECT_EQ(details.Current()->GetNode().Name(), Def::AllianceDetailSubLayer);
    EXPECT_EQ(Mine().FullInfo()->icon, coat);
    // A server may tell the changes one by one, and the alliance anew in between.
    const auto before = Mine().FullInfo();
    Mine().RequestAllianceInfo();
    PlayUntil([&] { return Mine().FullInfo() != before; });
    S2CAllianceInfoUpdate next;
    next.intro = "Hoo, hoo!";
    Mine().UpdateAllianceInfo(next);
    const host::Node& intro = *details.Current()->GetNode().Find("Bg/AllianceIntro/InputField");
    EXPECT_EQ(intro.Get<host::InputField>()->GetText(), "Hoo, hoo!");
}

TEST_F(AllianceScreens, TheTownTellsAtOnceWhatIsNew) {
    const std::string bobId = Live("Bob", kALeader);
    Arrive(kAMember);
    auto bob = LogIn("Bob", bobId);
    const std::string mark = menu + "Buttons/BtnGuild/Mark";
    EXPECT_FALSE(IsThere(mark));
    bob->Send(C2SAllianceCommentRequest::Build("A free nest!"));
    PlayUntil([&] { return IsThere(mark); });
    Shoot("news");
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    PlayUntil([&] { return !IsThere(mark); });
}

TEST_F(AllianceScreens, MembersSeeTheCardBeforeTheyLeave) {
    Live("Bob", kALeader);
    Arrive(kAMember);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    finger.Tap(*Pages().Current()->GetNode().Find("Content/AllianceLogoLocator"));
    const std::string leave = "AllianceInfoEditHUD/Bg/Buttons/BtnConfirm";
    ASSERT_TRUE(IsThere(leave));
    // It lies over other buttons, one of which may be meant.
    app.PlayFor(0.42);
    const Vector2 place = host::Finger::MiddleOf(leave);
    finger.TapAtOnce(place);
    EXPECT_FALSE(Service<ServerLink>().underWay.IsAwaited());
    app.PlayFor(0.4);
    finger.TapAtOnce(place);
    PlayUntil([] { return Mine().AllianceRole() == kAUnknown; });
}

TEST_F(AllianceScreens, ALeaderWritesDonatesAndLooksAfterTheMembers) {
    const std::string bobId = Live("Bob", kAMember);
    for (int i = 0; i < 8; ++i) Live("Princess Wilhelmina " + std::to_string(i), kACoLeader);
    Live("Cleo", kAInReivew);
    Arrive(kALeader);
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();

    Tap("Content/Buttons/BtnAnnounce");
    bob->Send(C2SAllianceCommentRequest::Build("A free nest! Who has an egg that needs one?"));
    PlayUntil([] { return Mine().FullInfo()->comments.size() == 1; });
    const host::Node& board = Pages().Current()->GetNode();
    Tap("IconLocator");
    Service<host::Input>().Type("<b>Me!</b>");
    Tap("Content/Input/Button");
    EXPECT_TRUE(Service<host::Input>().WantsText()) << "for the next line";
    Tap("Content/Input/BtnSticker");
    Shoot("stickers");
    auto& stickers = *board.Find("StickerLayer/Locator/Bg/UI_GridView")->Get<GridView>();
    finger.Tap(stickers.GetCell(2)->GetNode());
    PlayUntil([] { return Mine().FullInfo()->comments.size() == 3; });
    app.PlayFor(1);
    Shoot("board");
    EXPECT_EQ(Mine().FullInfo()->comments.back().content, Def::EmojiCode[2]);
    EXPECT_FALSE(Mine().HasNewComment());
    EXPECT_FALSE(board.Find("StickerLayer")->IsActive());
    LetTimePass(600);
    const host::Node& first = board.GetBelow<GridView>()->GetCell(0)->GetNode();
    EXPECT_EQ(first.Find("Bubble/Time")->Get<UIText>()->GetText(), "10m ago");
    Back();

    Tap("Content/Buttons/BtnSkill");
    Shoot("skills");
    auto& skills = *Pages().Current()->GetNode().GetBelow<GridView>();
    const auto giveAll = [&]() -> host::InputField& {
        finger.Tap(*skills.GetCell(2)->GetNode().Find("Btn"));
        app.PlayFor(0.5);
        auto& field = *Service<host::Scenes>()
                           .FindPath("AllianceSkillDonationHUD/bg/Content/Input/InputField")
                           ->Get<host::InputField>();
        Service<host::Input>().Type("9000000000");
        app.Frame();
        return field;
    };
    auto& coins = giveAll();
    EXPECT_EQ(coins.GetText(), "70000");
    coins.SetText("1700");
    Shoot("donate");
    finger.Tap("AllianceSkillDonationHUD/bg/Content/btnConfirm");
    PlayUntil([] { return Me().Money() == 48'300; });
    app.PlayFor(1);
    CloseAll();
    Shoot("skills-after");
    EXPECT_EQ(Mine().FullInfo()->skills[3].exp, 1700);
    EXPECT_EQ(skills.GetCell(2)->GetNode().Find("ExpLeft/UIText")->Get<UIText>()->GetText(),
              "2,700 more coins to level up: +2%");
    EXPECT_EQ(giveAll().GetText(), "68300") << "nobody gives more than it still takes";
    const int32_t money = Me().Money();
    Me().SetMoney(0);
    finger.Tap("AllianceSkillDonationHUD/bg/Content/btnConfirm");
    app.PlayFor(0.5);
    Shoot("donate-poor");
    const auto& told =
        *Service<host::Scenes>().FindPath("TroviHUD/Bg/ContentContainer/Container/Text");
    EXPECT_EQ(told.Get<UIText>()->GetText(),
              "Not enough coins: you need 68,300 more. Earn some in battles and missions.");
    Me().SetMoney(money);
    CloseAll();
    Tap("BtnOverview");
    Shoot("skills-overview");
    const auto overview = [](std::string_view part) {
        const std::string line = "AllianceSkillHUD/Container/Content/Cell (2)/";
        return Service<host::Scenes>().FindPath(line + std::string(part))->Get<UIText>()->GetText();
    };
    EXPECT_EQ(overview("SkillName"), Def::GetAllianceSkillName(Def::AllianceSkillType::HP));
    EXPECT_EQ(overview("Level"), "Lv 1/10");
    EXPECT_EQ(overview("Precent"), "2.0%");
    finger.Tap("AllianceSkillHUD/Container/btnConfirm");
    app.PlayFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    Back();

    Tap("Content/Buttons/BtnMember");
    Shoot("member-list");
    auto& members = *Pages().Current()->GetNode().GetBelow<GridView>();
    Tap("btnSort");
    finger.Tap("AllianceMemberSortingHUD/bg/Options/1");
    Shoot("sorting");
    finger.Tap("AllianceMemberSortingHUD/bg/btnConfirm");
    app.PlayFor(0.5);
    // By their roles, so that Bob is the first.
    finger.Tap(members.GetCell(0)->GetNode());
    app.PlayFor(0.5);
    Shoot("manage");
    Answer(Def::AllianceManageHUD, "BtnUpgrade");
    const auto roleOfBob = [&] {
        const auto* const found = Mine().FullInfo()->member.Find(bobId);
        return found ? (*found)->Role() : kAUnknown;
    };
    PlayUntil([&] { return roleOfBob() == kACoLeader; });
    Tap("Buttons/btnInvitation");
    Shoot("requests");
    finger.Tap(*members.GetCell(0)->GetNode().Find("Layout/Buttons/btnAccept"));
    app.PlayFor(0.5);
    Shoot("accept");
    Answer(Def::AllianceCommonHUD, "BtnYes");
    PlayUntil([] { return Mine().FullInfo()->invitations.IsEmpty(); });
    EXPECT_EQ(Mine().FullInfo()->member.Count(), 11u);
    Back();
    Tap("Content/Buttons/BtnRanking");
    PlayUntil([] { return Mine().CurrentAlliance()->rank == 1; });
    app.PlayFor(0.5);
    Shoot("ranking");
}

TEST_F(AllianceScreens, ADonationIsPaidWhateverElseIsRefused) {
    Live("Bob", kALeader);
    Arrive(kAMember);
    auto& link = Service<ServerLink>();
    link.send(C2SQuestClaimRewardRequest::Build(1, 0));
    EXPECT_TRUE(Mine().Donate(1, 1700));
    PlayUntil([&] { return !link.underWay.IsAwaited(); });
    EXPECT_EQ(Me().Money(), game.OnServer().profile.money);
    EXPECT_EQ(Me().Money(), 50'000 - 1700);
}

TEST_F(AllianceScreens, ALeaderSendsSomebodyAwayAndHandsOver) {
    const std::string bobId = Live("Bob", kAMember), cleoId = Live("Cleo", kACoLeader),
                      doraId = Live("Dora");
    Arrive(kALeader);
    auto cleo = LogIn("Cleo", cleoId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    const auto& count =
        *Pages().Current()->GetNode().Find("Content/Buttons/BtnMember/txtValue")->Get<UIText>();
    EXPECT_THAT(count.GetText(), testing::StartsWith("3/"));
    auto dora = LogIn("Dora", doraId);
    dora->Send(C2SAllianceJoinRequest::Build(club.id));
    PlayUntil([&] { return count.GetText().starts_with("4/"); });
    Tap("Content/Buttons/BtnMember");
    const auto manage = [&](std::string_view name, std::string_view button) {
        for (const auto* const row :
             Pages().Current()->GetNode().GetAllBelow<AllianceMemberGridViewItem>()) {
            for (const auto* const text : row->GetNode().GetAllBelow<UIText>()) {
                if (text->GetText() != name || !row->GetNode().IsActiveInHierarchy()) continue;
                finger.Tap(row->GetNode());
                app.PlayFor(0.5);
                Answer(Def::AllianceManageHUD, button);
                return Answer(Def::AllianceCommonHUD, "BtnYes");
            }
        }
        FAIL() << "There is no " << name;
    };
    manage("Bob", "BtnCustomExile");
    PlayUntil([&] { return !Mine().FullInfo()->member.Contains(bobId); });
    app.PlayFor(0.5);
    CloseAll();
    manage("Cleo", "BtnPass");
    PlayUntil([] { return Mine().AllianceRole() == kACoLeader; });
    app.PlayFor(0.5);
    EXPECT_EQ(Mine().FullInfo()->member[cleoId]->Role(), kALeader);
    Shoot("handed-over");
    CloseAll();
    OpenPopup<AllianceManageHUD>(
        {{AllianceManageHUD::kAllianceMember, Mine().FullInfo()->member[doraId]}});
    EXPECT_TRUE(IsThere("AllianceManageHUD/Bg/Buttons/BtnUpgrade"));
    EXPECT_FALSE(IsThere("AllianceManageHUD/Bg/Buttons/BtnCustomExile")) << "only leaders do that";
}

TEST_F(AllianceScreens, ALeaderFollowsWhatOthersDecide) {
    const std::string bobId = Live("Bob", kAMember), cleoId = Live("Cleo", kACoLeader);
    Live("Dora", kAInReivew);
    Live("Emil", kAInReivew);
    Arrive(kALeader);
    auto bob = LogIn("Bob", bobId), cleo = LogIn("Cleo", cleoId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    Tap("Content/Buttons/BtnMember");
    OpenPopup<AllianceManageHUD>(
        {{AllianceManageHUD::kAllianceMember, Mine().FullInfo()->member[bobId]}});
    const auto& label = *Service<host::Scenes>()
                             .FindPath("AllianceManageHUD/Bg/Buttons/BtnUpgrade/Label")
                             ->Get<UIText>();
    EXPECT_EQ(label.GetText(), "Make co-leader");
    cleo->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, kACoLeader));
    PlayUntil([&] { return label.GetText() == "Make member"; });
    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(bobId, kAUnknown));
    PlayUntil([] { return !HUDController::Instance().findHUD<AllianceManageHUD>(); });
    CloseAll();

    Tap("Buttons/btnInvitation");
    const host::Node& page = Pages().Current()->GetNode();
    const auto asking = [] { return Mine().FullInfo()->invitations.Count(); };
    const auto first = [&]() -> const host::Node& {
        return *page.GetBelow<GridView>()->GetCell(0)->GetNode().Find("Layout/Buttons/btnReject");
    };
    const Vector2 place = host::Finger::MiddleOf(first());
    finger.Tap(first());
    PlayUntil([&] { return asking() == 1; });
    // A double click means only the one who is gone.
    finger.TapAtOnce(place);
    app.PlayFor(1);
    Shoot("one-request");
    EXPECT_EQ(asking(), 1u);
    EXPECT_FALSE(Service<ServerLink>().underWay.IsAwaited());
    finger.Tap(first());
    PlayUntil([&] { return asking() == 0; });
    app.PlayFor(0.5);
    Shoot("no-requests");
    EXPECT_TRUE(page.Find("Content/Nobody")->IsActive());
}

/// How many members there are, and in which language.
struct Sizes : AllianceScreens,
               testing::WithParamInterface<std::pair<int, LanguageMgr::LanguageType>> {};

TEST_P(Sizes, AreNoProblemForThePages) {
    constexpr const char* names[] = {
        "Princess Wilhelmina of Thunderhill", "雷鳴山丘的威廉明娜小公主殿下與她的朋友們",
        "雷鸣山丘的威廉明娜小公主殿下与她的朋友们", "Công chúa Nguyễn Thị Phương Thảo",
        "かみなりやまのウィルヘルミナひめさまとなかまたち"};
    const auto& [count, language] = GetParam();
    Service<LanguageMgr>().setLanguage(language);
    const std::string name = names[static_cast<int32_t>(language)];
    for (int i = 1; i < count; ++i) Live(name, i == 1 ? kACoLeader : kAMember);
    club.name = name;
    club.exp = std::numeric_limits<int32_t>::max();
    const auto& levels = Service<StaticDataContainer>().GetAllianceData();
    ASSERT_LE(count, levels[levels.Count() - 1].member);
    Arrive(kALeader);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    const auto shoot = [&](const std::string& page) {
        Shoot(Format("size{0}-{1}-{2}", static_cast<int32_t>(language), count, page));
    };
    shoot("home");
    const host::Node& home = Pages().Current()->GetNode();
    EXPECT_EQ(home.Find("Content/Info/AllianceExp/txtExp")->Get<UIText>()->GetText(),
              LanguageMgr::getText("alliance/skill/top"));
    for (const auto& [button, page] : {std::pair("BtnMember", Def::AllianceMemberLayer),
                                       {"BtnSkill", Def::AllianceSkillLayer},
                                       {"BtnHatch", Def::AllianceHatchLayer},
                                       {"BtnAnnounce", Def::AllianceNoticeLayer},
                                       {"BtnRanking", Def::AllianceRankingLayer}}) {
        Tap(std::string("Content/Buttons/") + button);
        app.PlayFor(1);
        EXPECT_EQ(Page(), page);
        if (page == Def::AllianceMemberLayer) {
            auto& list = dynamic_cast<IGridViewDataSourceDelegate&>(*Pages().Current());
            EXPECT_EQ(list.numberOfItems(*Pages().Current()->GetNode().GetBelow<GridView>()),
                      count);
        }
        shoot(button);
        Back();
    }
}
INSTANTIATE_TEST_SUITE_P(Alliances, Sizes,
                         testing::Values(std::pair(1, LanguageMgr::LanguageType::LANG_Vietnamese),
                                         std::pair(30, LanguageMgr::LanguageType::LANG_EN),
                                         std::pair(30, LanguageMgr::LanguageType::LANG_JP),
                                         std::pair(49, LanguageMgr::LanguageType::LANG_TC),
                                         std::pair(49, LanguageMgr::LanguageType::LANG_SC)));

TEST_F(AllianceScreens, CoatsWithNumbersBeyondTheListsBeginAgain) {
    auto& coat = AllianceCoatObject::Create(*host::RectTransform::Of(&canvas));
    const auto look = [&](int32_t number) {
        AllianceBadge badge;
        badge.fill(number);
        coat.SetView(badge, "");
        std::vector<std::tuple<const void*, float, float>> layers;
        for (const auto* const image : coat.GetNode().GetAllBelow<host::Image>()) {
            const host::Color color = image->GetColor();
            layers.emplace_back(image->GetSprite().get(), color.r, color.g);
        }
        return layers;
    };
    const auto& lists = Service<UIExtraData>().GetCoatData();
    const auto turn = static_cast<int32_t>(lists.bg.size() * lists.pattern.size() *
                                           lists.icon.size() * lists.colorHEX.size());
    EXPECT_EQ(look(turn + 1), look(1));
    EXPECT_NE(look(0), look(1));
}

TEST_F(AllianceScreens, TheHatcheryFindsTheNestUnderAFinger) {
    host::Node& page = host::CreateFromTemplate("Prefab/Cell/AllianceHatchGridViewItem", &canvas);
    auto& cell = *page.Get<AllianceHatchGridViewItem>();
    cell.rectTransform().SetSize({1080, 816});
    cell.SetData({}, 4);
    EXPECT_EQ(cell.FindNest({540, 408}), 3);
    EXPECT_EQ(cell.FindNest({539.9f, 408}), 2);
    EXPECT_EQ(cell.FindNest({540, 407.9f}), 1);
    cell.SetData({}, 2);
    EXPECT_EQ(cell.FindNest({540, 408}), std::nullopt);
    EXPECT_EQ(cell.FindNest({539.9f, 407.9f}), 0);
    // One alone in its row stands in the middle.
    cell.SetData({}, 3);
    EXPECT_EQ(cell.FindNest({800, 408}), 2);
    EXPECT_EQ(cell.FindNest({800, 407.9f}), 1);
}

TEST_F(AllianceScreens, AnEggIsLaidAndFetched) {
    const std::string bobId = Live("Bob", kALeader);
    club.exp = 60'000;
    Enter([&](practice::Account& account) {
        club.people[account.Id()] = {static_cast<int32_t>(kAMember), 0};
        account.profile.ruvos->push_back(
            practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateEgg));
        account.profile.ruvos->push_back(
            practice::MakeRuvo(3, account.Id(), RuvoStatus::kLocateGuild));
        account.profile.ruvos->back()->hatchTimeStamp = practice::Now() + 600;
        practice::Alliances alliances(folder / "accounts" / "alliances");
        alliances.Save(alliances.Add(club));
    });
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    Tap("Content/Buttons/BtnHatch");
    Shoot("hatchery");
    auto& nests = *Pages().Current()->GetNode().GetBelow<GridView>();
    const auto tapFirst = [&] {
        finger.Tap(*nests.GetCell(0)->GetNode().Find("Locator0"));
        app.PlayFor(1);
    };
    finger.Tap(*nests.GetCell(0)->GetNode().Find("Locator1"));
    app.PlayFor(1);
    Shoot("hatchery-picker");
    auto& picker = *Service<host::Scenes>().FindComponent<RuvoSelectHUD>();
    finger.Tap(
        picker.GetNode().Find("Bg/Content/Container")->GetBelow<GridView>()->GetCell(0)->GetNode());
    app.PlayFor(0.5);
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnConfirm");
    PlayUntil([] { return Mine().FullInfo()->eggs.size() == 2; });
    app.PlayFor(1);
    Shoot("hatchery-egg");

    // This one can be fetched in the very second when it is ready.
    const Ruvo& egg = *Mine().FullInfo()->eggs.front();
    const std::string uid = egg.UID();
    LetTimePass(static_cast<double>(egg.HatchTimeStamp() - Service<ServerTime>().NowTicks()));
    tapFirst();
    PlayUntil([] { return Mine().FullInfo()->eggs.size() == 1; });
    PlayUntil([&] { return Me().Ruvos().getRuvo(uid)->Status() == RuvoStatus::kLocateUnknown; });
    app.PlayFor(1);
    Shoot("hatched");
}

}  // namespace
}  // namespace ruvo
