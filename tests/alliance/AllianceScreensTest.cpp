#include <gmock/gmock.h>

#include <map>

#include "alliance/AllianceMainLayer.h"
#include "alliance/AlliancePopups.h"
#include "alliance/coat/AllianceCoatingHUD.h"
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
    /// Lets the leader accept this player's application, and waits until the screen has changed.
    void LetLeaderAcceptMe(Peer& leader,
                           std::source_location location = std::source_location::current()) {
        leader.Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
        RunUntil([] { return MyAlliance().IsMember() && MyAlliance().GetFullInfo(); }, location);
        app.RunFor(2);
    }
    /// Lets the leader remove this player, and waits until the screen has changed.
    void LetLeaderRemoveMe(Peer& leader,
                           std::source_location location = std::source_location::current()) {
        leader.Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
        RunUntil([] { return MyAlliance().AllianceRole() == kAUnknown; }, location);
        app.RunFor(2);
    }
    static void LetLeaderDisband(Peer& leader) {
        leader.Send(C2SAllianceDismissRequest::Build());
        leader.Await(kAllianceMemberUpdate);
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
    void ReopenAllianceScreen() {
        Back();
        Open<AllianceMainLayer>(Def::AllianceMainLayer);
        app.RunFor(1);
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
    /// Makes the search list alliances that review applications, instead of those that anybody can
    /// join. If it finds none, the game shows a message.
    void ListAlliancesWithReview() { TapOnSubPage("RepeatSelector/btnR"); }
    /// Fills in a field of the form for founding an alliance.
    static void EnterText(std::string_view field, const std::string& text) {
        SubPage()
            .Find(Format("DetailInput/{0}/InputField", field))
            ->Get<host::InputField>()
            ->SetText(text);
    }
    /// Opens the editor for the coat of arms, chooses its background, and saves it.
    void ChooseCoat(int32_t image, int32_t color) {
        TapOnSubPage("DetailInput/AllianceIcon/btnCoatEdit");
        TapOnSubPage("Content/Options/SelectionStyle");
        HUDController::Instance().findHUD<AllianceCoatingHUD>()->OnCoatingSelect(image, color);
        CloseAllPopups();
        TapOnSubPage("Content/btnSave");
    }
    /// Fills in the form for founding an alliance, and waits until the player is its leader.
    void FoundAlliance(const std::string& name, int32_t coatImage, int32_t coatColor) {
        OpenPage("btnCreate");
        EnterText("AllianceName", name);
        EnterText("AllianceIntro", "We sleep by day.");
        ChooseCoat(coatImage, coatColor);
        TapOnSubPage("DetailInput/BtnApply");
        TapPopupButton(Def::AllianceCreateConfirmHUD, "BtnYes");
        RunUntil([] { return MyAlliance().AllianceRole() == kALeader; });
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
    ListAlliancesWithReview();
    OpenFirstSearchResult();
    EXPECT_FALSE(ObjectExists("AllianceInfoEditHUD/Bg/Buttons/BtnEdit"));
    const std::string applyButton = "AllianceInfoEditHUD/Bg/Buttons/BtnConfirm";
    EXPECT_EQ(GetText(applyButton), LanguageMgr::getText("alliance/create/apply"));
    finger.Tap(applyButton);
    RunUntil([] { return MyAlliance().AllianceRole() == kAInReivew; });
    app.RunFor(1);
    ExpectMessage(AlliancePopupText("joinRequestSent", alliance.name));
    CloseMessage();
    EXPECT_EQ(SubPage().Name(), Def::AllianceDetailSubLayer);
}

TEST_F(AllianceScreens, RemovedMemberReturnsToTown) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    OpenAllianceScreen();
    // Two kinds of popups for members are open when the player is removed.
    OpenPopup<AllianceSkillDonationHUD>();
    ShowAllianceConfirmation(AlliancePopupText("confirmExile", "anybody"), [] {});
    LetLeaderRemoveMe(*LogIn("Bob"));
    ExpectMessage(AlliancePopupText("hasBeenKicked"));
    CloseMessage();
    EXPECT_FALSE(IsAnyPopupOpen()) << "the popups for members should be closed, too";
    EXPECT_EQ(Page(), "");
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(AllianceScreens, DissolvedAllianceIsRemovedFromSearchResults) {
    CreateAccount("Bob", kALeader);
    EnterHome();
    OpenAllianceScreen();
    const GridView& results = *SubPage().GetInChildren<GridView>();
    OpenFirstSearchResult();
    LetLeaderDisband(*LogIn("Bob"));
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
    LetLeaderAcceptMe(*LogIn("Bob"));
    game.RestartServerAndReturnHome();

    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    RunUntil([] { return ObjectExists("TroviHUD"); });
    ExpectMessage(AlliancePopupText("enrolledPopup", alliance.name));
    CloseMessage();
    ReopenAllianceScreen();
    EXPECT_FALSE(ObjectExists("TroviHUD"));
}

TEST_F(AllianceScreens, RemovalMessageAppearsOnceWhenScreenOpens) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    // The screen exists, but it is hidden when the player is removed.
    OpenAllianceScreen();
    Back();
    LetLeaderRemoveMe(*LogIn("Bob"));
    game.RestartServerAndReturnHome();

    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    ExpectMessage(AlliancePopupText("hasBeenKicked"));
    CloseMessage();
    ReopenAllianceScreen();
    EXPECT_FALSE(ObjectExists("TroviHUD"));
}

TEST_F(AllianceScreens, ApplicantCanReturnToSearchWithoutWithdrawing) {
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

    // The application is still pending, so the leader can accept it.
    LetLeaderAcceptMe(*LogIn("Bob"));
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
}

TEST_F(AllianceScreens, JoiningFromRankingReplacesPagesOfNonMembers) {
    CreateAccount("Bob", kALeader);
    EnterHome();
    OpenAllianceScreen();
    OpenPage("btnRank");
    ASSERT_EQ(Page(), Def::AllianceRankingLayer);
    MyAlliance().JoinAlliance(alliance.id);
    RunUntil([] { return Page() == Def::AllianceHomeLayer; });
    CloseAllPopups();
    Back();
    EXPECT_EQ(Current(), Def::HomeDefaultLayer) << "the search pages should be gone";
}

TEST_F(AllianceScreens, RankOfAllianceIsKnownOnceRankingOpens) {
    EnterHome(kALeader);
    OpenAllianceScreen();
    EXPECT_EQ(MyAlliance().CurrentAlliance()->rank, 0);
    OpenPage("BtnRanking");
    RunUntil([] { return MyAlliance().CurrentAlliance()->rank == 1; });
    Back();
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
}

TEST_F(AllianceScreens, HomeShowsBadgeForMessagesOfOwnAlliance) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    const auto bob = LogIn("Bob");
    const std::string badge = menuPath + "Buttons/BtnGuild/Mark";
    EXPECT_FALSE(ObjectExists(badge));
    bob->Send(C2SAllianceCommentRequest::Build("A free nest!"));
    RunUntil([&] { return ObjectExists(badge); });
    LetLeaderRemoveMe(*bob);
    EXPECT_FALSE(ObjectExists(badge)) << "former members should see no badge";
}

TEST_F(AllianceScreens, LeaveButtonIgnoresTapsLongerThanOtherButtons) {
    CreateAccount("Bob", kALeader);
    EnterHome(kAMember);
    OpenAllianceScreen();
    finger.Tap(*PageNode().Find("Content/AllianceLogoLocator"));
    const std::string leaveButtonPath = "AllianceInfoEditHUD/Bg/Buttons/BtnConfirm";
    ASSERT_TRUE(ObjectExists(leaveButtonPath));

    // The button ignores taps longer than others, because they may be meant for the buttons that it
    // covers, and players can leave without confirmation.
    constexpr double usualDelay = 0.4, leaveButtonDelay = 0.6;
    app.RunFor(usualDelay + 0.02);
    const Vector2 buttonPosition = host::Finger::GetCenter(leaveButtonPath);
    finger.TapImmediately(buttonPosition);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());

    app.RunFor(leaveButtonDelay - usualDelay + 0.2);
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

TEST_F(AllianceScreens, PlayerCanFoundAlliance) {
    constexpr int image = 2, blue = 8;
    EnterHome();
    OpenAllianceScreen();
    FoundAlliance("Night Owls", image, blue);
    EXPECT_EQ(Me().Money(), initialMoney - Def::GetAllianceFoundingCost());
    EXPECT_EQ(MyAlliance().GetFullInfo()->alias, "Night Owls");
    EXPECT_EQ(MyAlliance().GetFullInfo()->icon, (CoatOfArms{image, blue, 0, 0, 0, 0}));
    TapPopupButton(Def::AllianceCreateConfirmHUD, "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
}

/// A fixture for the page with the lists of members and applicants.
struct AllianceMemberPage : AllianceScreens {
    void OpenMembers() {
        EnterHome(kALeader);
        OpenAllianceScreen();
        OpenPage("BtnMember");
    }
    void OpenApplicants() {
        OpenMembers();
        TapOnPage("Buttons/btnInvitation");
    }
    static std::string GetName(const host::Node& row) { return GetText(*row.Find("Player/Text")); }
    /// Opens the popup for managing a member, and taps one of its buttons.
    void ManageMember(const std::string& name, std::string_view button) {
        const auto rows = PageNode().GetAllInChildren<AllianceMemberGridViewItem>();
        const auto row = std::ranges::find_if(rows, [&](const auto* item) {
            return item->GetNode().IsActiveInHierarchy() && GetName(item->GetNode()) == name;
        });
        if (row == rows.end()) throw std::runtime_error("Can't find the member " + name);
        Tap((*row)->GetNode());
        TapPopupButton(Def::AllianceManageHUD, button);
    }
    void Confirm() { TapPopupButton(Def::AllianceCommonHUD, "BtnYes"); }
    AllianceRole GetMemberRole(const std::string& name) const {
        const auto* const member = MyAlliance().GetFullInfo()->member.Find(accountIds.at(name));
        return member ? (*member)->Role() : kAUnknown;
    }
    static const host::Node& FindInFirstApplicant(std::string_view path) {
        return *PageList().GetCell(0)->GetNode().Find(path);
    }
    static std::size_t CountApplicants() { return MyAlliance().GetFullInfo()->invitations.Count(); }
};

TEST_F(AllianceMemberPage, LeaderCanPromoteMember) {
    CreateAccount("Cleo", kAMember);
    OpenMembers();
    ManageMember("Cleo", "BtnUpgrade");
    RunUntil([&] { return GetMemberRole("Cleo") == kACoLeader; });
}

TEST_F(AllianceMemberPage, LeaderCanRemoveMember) {
    CreateAccount("Bob", kAMember);
    OpenMembers();
    ManageMember("Bob", "BtnCustomExile");
    Confirm();
    RunUntil([&] { return GetMemberRole("Bob") == kAUnknown; });
}

TEST_F(AllianceMemberPage, LeaderCanHandOverToCoLeader) {
    CreateAccount("Cleo", kACoLeader);
    OpenMembers();
    ManageMember("Cleo", "BtnPass");
    Confirm();
    RunUntil([] { return MyAlliance().AllianceRole() == kACoLeader; });
    EXPECT_EQ(GetMemberRole("Cleo"), kALeader);
}

TEST_F(AllianceMemberPage, LeaderCanAcceptApplicant) {
    CreateAccount("Cleo", kAInReivew);
    OpenApplicants();
    Tap(FindInFirstApplicant("Layout/Buttons/btnAccept"));
    Confirm();
    RunUntil([&] { return GetMemberRole("Cleo") == kAMember; });
    EXPECT_EQ(CountApplicants(), 0u);
    EXPECT_TRUE(PageNode().Find("Content/Nobody")->IsActive()) << "the list should be empty";
}

TEST_F(AllianceMemberPage, DoubleTapRejectsOnlyOneApplicant) {
    CreateAccount("Dora", kAInReivew);
    CreateAccount("Emil", kAInReivew);
    OpenApplicants();
    const Vector2 firstRejectButton =
        host::Finger::GetCenter(FindInFirstApplicant("Layout/Buttons/btnReject"));
    finger.Tap(firstRejectButton);
    RunUntil([] { return CountApplicants() == 1; });
    // The second applicant has moved into the same position.
    finger.TapImmediately(firstRejectButton);
    app.RunFor(1);
    EXPECT_EQ(CountApplicants(), 1u);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());

    finger.Tap(firstRejectButton);
    RunUntil([] { return CountApplicants() == 0; });
}

/// A fixture with the hatchery, which has two nests. One contains an egg of the player, who has
/// another egg at home.
struct AllianceHatchery : AllianceScreens {
    static constexpr int occupiedNest = 0, freeNest = 1;

    AllianceHatchery() {
        CreateAccount("Bob", kALeader);
        alliance.exp = 60'000;
        EnterHome(kAMember, [](practice::Account& account) {
            constexpr int32_t species = 2, otherSpecies = 3;
            constexpr int64_t hatchingTime = 600;
            auto& ruvos = *account.profile.ruvos;
            ruvos.push_back(practice::MakeRuvo(species, account.Id(), RuvoStatus::kLocateEgg));
            ruvos.push_back(
                practice::MakeRuvo(otherSpecies, account.Id(), RuvoStatus::kLocateGuild));
            ruvos.back()->hatchTime = practice::Now() + hatchingTime;
        });
        OpenAllianceScreen();
        OpenPage("BtnHatch");
    }
    void TapNest(int index) {
        Tap(*PageList().GetCell(0)->GetNode().Find(Format("Locator{0}", index)));
    }
    /// Chooses an egg in the popup that a free nest opens.
    void ChooseFirstEgg() {
        const host::Node& picker =
            Service<host::Scenes>().FindComponent<RuvoSelectHUD>()->GetNode();
        const auto& eggs = *picker.Find("Bg/Content/Container")->GetInChildren<GridView>();
        Tap(eggs.GetCell(0)->GetNode());
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnConfirm");
    }
    static const RuvoList& GetEggs() { return MyAlliance().GetFullInfo()->eggs; }
};

TEST_F(AllianceHatchery, EggCanBePlacedInFreeNest) {
    ASSERT_EQ(GetEggs().size(), 1u);
    TapNest(freeNest);
    ChooseFirstEgg();
    RunUntil([] { return GetEggs().size() == 2; });
}

TEST_F(AllianceHatchery, EggCanBeCollectedOnceItsTimeIsOver) {
    const std::shared_ptr<Ruvo> egg = GetEggs().at(0);
    SkipSeconds(static_cast<double>(egg->HatchTimeStamp() - Service<ServerTime>().NowTicks()));
    TapNest(occupiedNest);
    RunUntil([] { return GetEggs().empty(); });
    RunUntil(
        [&] { return Me().Ruvos().getRuvo(egg->UID())->Status() == RuvoStatus::kLocateUnknown; });
}

struct AllianceSize {
    const char* label;
    int memberCount;
    LanguageMgr::LanguageType language;
    /// The name of the alliance and of its members.
    const char* longName;
};

/// A fixture with the largest alliances, and with a single member.
struct AllianceSizes : AllianceScreens, testing::WithParamInterface<AllianceSize> {
    /// Checks that a button on the home page opens the given page, and returns to the home page.
    void ExpectPage(const std::string& button, std::string_view page) {
        OpenPage(button);
        EXPECT_EQ(Page(), page);
        SaveScreenshot(Format("{0}-{1}", page, GetParam().label));
        Back();
    }
    static int CountRows() {
        return dynamic_cast<IGridViewDataSourceDelegate&>(*PageHolder().Current())
            .numberOfItems(PageList());
    }
};

TEST_P(AllianceSizes, PagesOpenWithLongNamesAndManyMembers) {
    const auto& [label, memberCount, language, longName] = GetParam();
    Service<LanguageMgr>().setLanguage(language);
    alliance.name = longName;
    alliance.exp = std::numeric_limits<int32_t>::max();
    for (int i = 1; i < memberCount; ++i) CreateAccount(longName, i == 1 ? kACoLeader : kAMember);
    EnterHome(kALeader);
    OpenAllianceScreen();
    ASSERT_LE(memberCount, MyAlliance().GetMaxMember());

    ExpectPage("BtnSkill", Def::AllianceSkillLayer);
    ExpectPage("BtnHatch", Def::AllianceHatchLayer);
    ExpectPage("BtnAnnounce", Def::AllianceNoticeLayer);
    ExpectPage("BtnRanking", Def::AllianceRankingLayer);
    ExpectPage("BtnMember", Def::AllianceMemberLayer);
    OpenPage("BtnMember");
    EXPECT_EQ(CountRows(), memberCount);
}
using enum LanguageMgr::LanguageType;
INSTANTIATE_TEST_SUITE_P(
    Alliances, AllianceSizes,
    testing::Values(
        AllianceSize{"Vietnamese1", 1, LANG_Vietnamese, "Công chúa Nguyễn Thị Phương Thảo"},
        AllianceSize{"English30", 30, LANG_EN, "Princess Wilhelmina of Thunderhill"},
        AllianceSize{"Japanese30", 30, LANG_JP, "かみなりやまのウィルヘルミナひめさまとなかまたち"},
        AllianceSize{"TraditionalChinese49", 49, LANG_TC,
                     "雷鳴山丘的威廉明娜小公主殿下與她的朋友們"},
        AllianceSize{"SimplifiedChinese49", 49, LANG_SC,
                     "雷鸣山丘的威廉明娜小公主殿下与她的朋友们"}),
    [](const auto& info) { return info.param.label; });

}  // namespace
}  // namespace ruvo
