#include <gmock/gmock.h>

#include "alliance/AlliancePage.h"
#include "alliance/AlliancePopups.h"
#include "alliance/coat/AllianceCoatEditGridViewItem.h"
#include "alliance/coat/AllianceCoatEditLayer.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/coat/AllianceCoatingHUD.h"
#include "alliance/hatchery/AllianceHatchGridViewItem.h"
#include "alliance/joining/AllianceInfoLayer.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "social/chat/StickerLayer.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/UIHolder.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using enum AllianceRole;

/// A fixture with the leader of an alliance, without a server. Requests are only recorded, and
/// tests simulate the server's messages.
struct AlliancePages : GameWithData {
    /// The alliance's coat of arms, as in requests.
    static constexpr const char* originalCoat = "[1,2,7,4,0,0]";

    AlliancePages() {
        SignIn();
        auto& link = Service<ServerLink>();
        link.isConnected = [] { return true; };
        link.showLoadingIndicator = [] {};
        link.sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        MyAlliance().SetSelfAllianceRole(kALeader);
        MyAlliance().SetAlliance(MakeAlliance());
    }
    static std::shared_ptr<AllianceInfo> MakeAlliance(AllianceRole ownRole = kALeader) {
        const std::string& myId = Me().UniqueIdentitifer();
        const auto info = std::make_shared<AllianceInfo>();
        info->uid = "club";
        info->alias = "Sunny Paws";
        info->icon = ParseJsonAs<CoatOfArms>(originalCoat, "coat of arms");
        info->member.Add(myId, MakeProfile(myId, ownRole));
        return info;
    }
    static std::shared_ptr<AllianceProfile> MakeProfile(const std::string& name,
                                                        AllianceRole role) {
        ProfileValues card;
        card.uniqueId = card.alias = name;
        return std::make_shared<AllianceProfile>(card, role, 0);
    }
    /// Simulates a message about another player, whose ID is their name.
    void ReceiveRole(const std::string& name, AllianceRole role) {
        MyAlliance().UpdateMembers({MakeProfile(name, role)});
        app.RunFor(0.5);
    }
    void ReceiveOwnRole(AllianceRole role) { ReceiveRole(Me().UniqueIdentitifer(), role); }
    void Open(std::string_view page, const Dictionary& data = {}) {
        holder.Push(page, data);
        app.RunFor(1.5);
        sentRequests.clear();
    }
    const host::Node& Find(std::string_view path) const {
        return *holder.Current()->GetNode().Find(path);
    }
    /// Taps an object, and waits for the page or popup that it opens or closes.
    void Tap(const host::Node& node) {
        finger.Tap(node);
        app.RunFor(0.7);
    }
    void Type(const std::string& text) {
        Service<host::Input>().Type(text);
        app.AdvanceFrame();
    }
    static std::string GetText(const host::Node& node) {
        return node.GetInChildren<UIText>()->GetText();
    }

    host::Finger finger;
    std::vector<std::string> sentRequests;
    UIHolder& holder = *host::CreateNode<UIHolder>("Pages").Get<UIHolder>();
};

TEST_F(AlliancePages, HomePageCountsMembers) {
    Open(Def::AllianceHomeLayer);
    const host::Node& count = Find("Content/Buttons/BtnMember/txtValue");
    EXPECT_THAT(GetText(count), testing::StartsWith("1/"));
    ReceiveRole("Bob", kAMember);
    EXPECT_THAT(GetText(count), testing::StartsWith("2/"));
}

TEST_F(AlliancePages, HighestLevelNeedsNoMoreExperience) {
    MyAlliance().CurrentAlliance()->exp = std::numeric_limits<int32_t>::max();
    Open(Def::AllianceHomeLayer);
    EXPECT_EQ(GetText(Find("Content/Info/AllianceExp/txtExp")),
              LanguageMgr::getText("alliance/skill/top"));
}

TEST_F(AlliancePages, FoundingFormAlwaysHasKeyboardFocus) {
    // Otherwise, typing "q" would go back and discard the input.
    Open(Def::AllianceCreateGroupLayer);
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());
    const host::Node& form = holder.Child()->Current()->GetNode();
    Tap(*form.Find("DetailInput/AlliancesStatus/Selection"));
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());
}

TEST_F(AlliancePages, RankingShowsOwnRankOnlyToMembers) {
    Open(Def::AllianceRankingLayer);
    const host::Node& ownRank = Find("Buttons/btnTopRank/Layout");
    EXPECT_TRUE(ownRank.IsActive());
    MyAlliance().SetSelfAllianceRole(kAUnknown);
    Service<GlobalAllianceManager>().AddRange(false, {});
    EXPECT_FALSE(ownRank.IsActive());
}

/// A fixture with the main alliance screen, which contains the other pages.
struct AllianceMainScreen : AlliancePages {
    void Open() { AlliancePages::Open(Def::AllianceMainLayer); }
    /// Opens the screen for an applicant, and asks whether to withdraw the application.
    void OpenAsApplicant() {
        const auto club = std::make_shared<SimpleAllianceInfo>(*MakeAlliance());
        MyAlliance().SetSelfAllianceRole(kAInReivew);
        MyAlliance().SetAlliance(club);
        Open();
        MyAlliance().Quit();
        app.RunFor(0.5);
    }
    /// Returns the names of the open pages, from the outermost to the innermost one.
    std::vector<std::string> GetPages() const {
        std::vector<std::string> pages;
        for (const UIHolder* inner = holder.Child(); inner; inner = inner->Child())
            if (inner->Current()) pages.push_back(inner->Current()->GetNode().Name());
        return pages;
    }
    static std::string GetMessageTitle() {
        const auto* const message = HUDController::Instance().findHUD<CommonHUD>();
        return message ? GetText(*message->GetNode().Find("Bg/Title")) : "";
    }
    static bool IsQuestionOpen() { return HUDController::Instance().findHUD<AllianceCommonHUD>(); }
};

TEST_F(AllianceMainScreen, AcceptedApplicantIsWelcomedOnHomePage) {
    OpenAsApplicant();
    EXPECT_TRUE(IsQuestionOpen());
    ReceiveOwnRole(kAMember);
    // The game then requests the alliance's data.
    MyAlliance().SetAlliance(MakeAlliance(kAMember));
    app.RunFor(2);
    EXPECT_FALSE(IsQuestionOpen());
    EXPECT_EQ(GetMessageTitle(), AlliancePopupText("enrolledPopup").title);
    EXPECT_THAT(GetPages(), ElementsAre(Def::AllianceHomeLayer));
}

TEST_F(AllianceMainScreen, RejectedApplicantReturnsToSearch) {
    OpenAsApplicant();
    EXPECT_TRUE(IsQuestionOpen());
    EXPECT_THAT(GetPages(), ElementsAre(Def::AllianceBrowserLayer, Def::AllianceDetailSubLayer));
    ReceiveOwnRole(kAUnknown);
    app.RunFor(2);
    EXPECT_FALSE(IsQuestionOpen());
    EXPECT_THAT(GetPages(), ElementsAre(Def::AllianceBrowserLayer, Def::AllianceJoinGroupLayer));
}

TEST_F(AllianceMainScreen, PromotedMemberIsNotified) {
    ReceiveOwnRole(kAMember);
    Open();
    ReceiveOwnRole(kACoLeader);
    EXPECT_EQ(GetMessageTitle(), AlliancePopupText("upgrade").title);
}

TEST_F(AllianceMainScreen, ResentAllianceKeepsPageOpen) {
    Open();
    holder.Child()->Push(Def::AllianceMemberLayer);
    app.RunFor(1);
    MyAlliance().SetAlliance(MakeAlliance());
    app.RunFor(1);
    EXPECT_THAT(GetPages(), ElementsAre(Def::AllianceMemberLayer));
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

/// A fixture with the lists of members and applicants.
struct MemberLists : AlliancePages {
    void Open() { AlliancePages::Open(Def::AllianceMemberLayer); }
    /// Returns the names in the list, from top to bottom.
    std::vector<std::string> GetNames() const {
        const GridView& list = *holder.Current()->GetNode().GetInChildren<GridView>();
        std::vector<std::string> names;
        for (int i = 0; const GridViewItem* const row = list.GetCell(i); ++i)
            names.push_back(GetText(*row->GetNode().Find("Player/Text")));
        return names;
    }
    void SortByRole() {
        Tap(Find("btnSort"));
        finger.Tap("AllianceMemberSortingHUD/bg/Options/1");
        finger.Tap("AllianceMemberSortingHUD/bg/btnConfirm");
        app.RunFor(0.5);
    }
    /// Opens the popup for managing the only other member.
    void TapOtherMember() {
        Tap(holder.Current()->GetNode().GetInChildren<GridView>()->GetCell(1)->GetNode());
    }
    static const host::Node* FindButton(const std::string& name) {
        return Service<host::Scenes>().FindNodeByPath("AllianceManageHUD/Bg/Buttons/" + name);
    }
    /// Returns the label of a button in the popup, or an empty string if it isn't visible.
    static std::string GetButtonText(const std::string& name) {
        const host::Node* const label = FindButton(name + "/Label");
        return label ? GetText(*label) : "";
    }

    const std::string me = Me().Alias();
};

TEST_F(MemberLists, CanBeSortedByRole) {
    ReceiveRole("Cleo", kAMember);
    ReceiveRole("Bob", kACoLeader);
    Open();
    EXPECT_THAT(GetNames(), ElementsAre(me, "Cleo", "Bob"));
    SortByRole();
    EXPECT_THAT(GetNames(), ElementsAre("Cleo", "Bob", me)) << "the leader should come last";
}

TEST_F(MemberLists, OnlyLeaderCanRemoveMembers) {
    ReceiveRole("Bob", kAMember);
    Open();
    TapOtherMember();
    EXPECT_TRUE(FindButton("BtnCustomExile"));
    ReceiveOwnRole(kACoLeader);
    EXPECT_FALSE(FindButton("BtnCustomExile"));
    EXPECT_TRUE(FindButton("BtnUpgrade"));
}

TEST_F(MemberLists, OpenPopupFollowsMembersRole) {
    ReceiveRole("Bob", kAMember);
    Open();
    TapOtherMember();
    EXPECT_EQ(GetButtonText("BtnUpgrade"), "Make co-leader");
    ReceiveRole("Bob", kACoLeader);
    EXPECT_EQ(GetButtonText("BtnUpgrade"), "Make member");
    ReceiveRole("Bob", kAUnknown);
    EXPECT_FALSE(FindButton("BtnUpgrade")) << "the popup should close when the member leaves";
}

TEST_F(MemberLists, DemotedCoLeaderNoLongerSeesApplicants) {
    ReceiveOwnRole(kACoLeader);
    ReceiveRole("Dora", kAInReivew);
    Open();
    Tap(Find("Buttons/btnInvitation"));
    EXPECT_THAT(GetNames(), ElementsAre("Dora"));
    ReceiveOwnRole(kAMember);
    EXPECT_THAT(GetNames(), ElementsAre(me));
}

TEST_F(MemberLists, NumberOfMembersIsHiddenAmongApplicants) {
    Open();
    const host::Node& memberCount = Find("Count");
    Tap(Find("Buttons/btnInvitation"));
    EXPECT_FALSE(memberCount.IsActive());
    Tap(Find("Buttons/btnMember"));
    EXPECT_TRUE(memberCount.IsActive());
}

/// A fixture with the notice board.
struct NoticeBoard : AlliancePages {
    NoticeBoard() { Open(Def::AllianceNoticeLayer); }
    void ReceiveComment(const std::string& text) {
        const auto now = static_cast<int32_t>(Service<ServerTime>().NowTicks());
        MyAlliance().UpdateComment({now, text, "somebody"});
        app.RunFor(0.1);
    }
    const host::InputField& GetField() const {
        return *Find("Content/Input/InputField").Get<host::InputField>();
    }
};

TEST_F(NoticeBoard, CommentsAreReadImmediately) {
    ReceiveComment("A free nest! Who has an egg that needs one?");
    EXPECT_THAT(MyAlliance().GetFullInfo()->comments, SizeIs(1));
    EXPECT_FALSE(MyAlliance().HasNewComment());
}

TEST_F(NoticeBoard, CommentShowsItsAge) {
    constexpr int minute = 60;
    ReceiveComment("Hello!");
    app.AdvanceFrame(10 * minute);
    const GridView& comments = *Find("Content/UI_GridView").Get<GridView>();
    EXPECT_EQ(GetText(*comments.GetCell(0)->GetNode().Find("Bubble/Time")), "10m ago");
}

TEST_F(NoticeBoard, FieldKeepsFocusAfterSending) {
    Type("<b>Me!</b>");
    Tap(Find("Content/Input/Button"));
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("<b>Me!</b>")));
    EXPECT_EQ(GetField().GetText(), "");
    EXPECT_TRUE(GetField().IsFocused());
}

TEST_F(NoticeBoard, FieldKeepsFocusAfterTapElsewhere) {
    Tap(Find("IconLocator"));
    Type("Hello!");
    EXPECT_EQ(GetField().GetText(), "Hello!");
}

TEST_F(NoticeBoard, TappedStickerIsSent) {
    constexpr int sticker = 2;
    Tap(Find("Content/Input/BtnSticker"));
    const host::Node& picker = Find("StickerLayer");
    ASSERT_TRUE(picker.IsActive());
    Tap(picker.Find("Locator/Bg/UI_GridView")->Get<GridView>()->GetCell(sticker)->GetNode());
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(Def::EmojiCode[sticker])));
    EXPECT_FALSE(picker.IsActive());
}

/// A fixture with the page for donations. The HP skill needs 4,400 coins for level 2, and 70,000
/// for the highest level.
struct AllianceSkills : AlliancePages {
    static constexpr auto skill = Def::AllianceSkillType::HP;
    static constexpr int32_t skillId = static_cast<int32_t>(skill);

    AllianceSkills() { Open(Def::AllianceSkillLayer); }
    void ReceiveTotalDonations(int32_t coins) {
        MyAlliance().UpdateSkill({skillId, coins});
        app.RunFor(0.1);
    }
    const host::Node& GetRow() const {
        return holder.Current()
            ->GetNode()
            .GetInChildren<GridView>()
            ->GetCell(skillId - 1)
            ->GetNode();
    }
    void EnterDonation(const std::string& coins) {
        Tap(*GetRow().Find("Btn"));
        Type(coins);
    }
    static std::string GetEnteredDonation() {
        return FindInDonationPopup("Input/InputField").Get<host::InputField>()->GetText();
    }
    /// Returns the text of the open message, or an empty string if there is none.
    static std::string GetMessage() {
        const host::Node* const text =
            Service<host::Scenes>().FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text");
        return text ? GetText(*text) : "";
    }
    void ConfirmDonation() { Tap(FindInDonationPopup("btnConfirm")); }
    /// Returns a text from the skill's row in the overview.
    static std::string GetOverviewText(const std::string& name) {
        const std::string row =
            Format("AllianceSkillHUD/Container/Content/Cell ({0})/", skillId - 1);
        return GetText(*Service<host::Scenes>().FindNodeByPath(row + name));
    }
    static const host::Node& FindInDonationPopup(const std::string& path) {
        return *Service<host::Scenes>().FindNodeByPath("AllianceSkillDonationHUD/bg/Content/" +
                                                       path);
    }
};

TEST_F(AllianceSkills, RowShowsCoinsMissingForNextLevel) {
    ReceiveTotalDonations(1700);
    EXPECT_EQ(GetText(*GetRow().Find("ExpLeft/UIText")), "2,700 more coins to level up: +2%")
        << "4,400 - 1,700";
}

TEST_F(AllianceSkills, DonationIsLimitedToWhatSkillNeeds) {
    ReceiveTotalDonations(1700);
    EnterDonation("9000000000");
    EXPECT_EQ(GetEnteredDonation(), "68300") << "70,000 - 1,700";
}

TEST_F(AllianceSkills, ConfirmedDonationIsSent) {
    EnterDonation("1700");
    ConfirmDonation();
    EXPECT_THAT(sentRequests,
                ElementsAre(HasSubstr(Format(R"("skillid":{0},"money":1700)", skillId))));
}

TEST_F(AllianceSkills, MessageShowsHowManyCoinsPlayerLacks) {
    Me().SetMoney(0);
    EnterDonation("68300");
    ConfirmDonation();
    EXPECT_EQ(GetMessage(),
              "Not enough coins: you need 68,300 more. Earn some in battles and missions.");
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(AllianceSkills, OverviewShowsLevelAndEffect) {
    ReceiveTotalDonations(1700);
    Tap(Find("BtnOverview"));
    EXPECT_EQ(GetOverviewText("SkillName"), Def::GetAllianceSkillName(skill));
    EXPECT_EQ(GetOverviewText("Level"), "Lv 1/10");
    EXPECT_EQ(GetOverviewText("Precent"), "2.0%");
}

TEST_F(AllianceSkills, ConfirmButtonClosesOverview) {
    Tap(Find("BtnOverview"));
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
    finger.Tap("AllianceSkillHUD/Container/btnConfirm");
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

/// A fixture with the popup for choosing an image and a colour for a coat of arms.
struct CoatPopup : AlliancePages {
    static constexpr int green = 5, blue = 8;

    /// Opens the popup for a layer that lies on a blue background with the given image.
    void OpenFor(Def::CoatType layer, int32_t backgroundImage = 0) {
        auto& popup = *OpenPopup<AllianceCoatingHUD>(
            {{AllianceCoatingHUD::kLayer, layer},
             {AllianceCoatingHUD::kBackgroundIconIndex, backgroundImage},
             {AllianceCoatingHUD::kBackgroundColorIndex, blue}});
        popup.Listen(popup.OnCoatingSelect,
                     [this](int32_t image, int32_t color) { choices.emplace_back(image, color); });
        app.RunFor(0.5);
    }
    static const host::Node& FindInPopup(const std::string& path) {
        return *Service<host::Scenes>().FindNodeByPath("AllianceCoatingHUD/Bg/" + path);
    }
    static GridView& GetImages() {
        return *FindInPopup("Container/SelectionPopup/UI_GridView").Get<GridView>();
    }
    static const host::Node& GetImage(int index) {
        constexpr int pageSize = AllianceCoatEditGridViewItem::pageItemCount;
        const host::Node& page = GetImages().GetCell(index / pageSize)->GetNode();
        return *page.Find(Format("Content/Button ({0})", index % pageSize));
    }
    /// Returns the background on which the first image is previewed.
    static const host::Node& GetPreviewBackground() { return *GetImage(0).Find("BG"); }
    void TapColor(int index) {
        Tap(FindInPopup("Container/SelectionPopup/Bg/ColorGroup").Child(index));
    }

    /// The image and colour of each confirmed choice.
    std::vector<std::pair<int32_t, int32_t>> choices;
};

TEST_F(CoatPopup, ConfirmsImageAndColor) {
    constexpr int image = 2;
    OpenFor(Def::CoatType::BG);
    Tap(GetImage(image));
    TapColor(green);
    Tap(FindInPopup("Buttons/BtnConfirm"));
    EXPECT_THAT(choices, ElementsAre(std::pair(image, green)));
}

TEST_F(CoatPopup, ClosingItDiscardsChoice) {
    OpenFor(Def::CoatType::BG);
    TapColor(green);
    Tap(FindInPopup("BtnCloseHUD"));
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_THAT(choices, IsEmpty());
}

TEST_F(CoatPopup, ImageOnPartlyVisiblePageCanBeChosen) {
    constexpr int firstImageOfSecondPage = AllianceCoatEditGridViewItem::pageItemCount;
    OpenFor(Def::CoatType::Icon);
    GetImages().containner->SetAnchoredPosition({0, 300});
    app.RunFor(0.2);
    Tap(GetImage(firstImageOfSecondPage));
    Tap(FindInPopup("Buttons/BtnConfirm"));
    ASSERT_THAT(choices, SizeIs(1));
    EXPECT_EQ(choices[0].first, firstImageOfSecondPage);
}

TEST_F(CoatPopup, IconsArePreviewedOnChosenBackground) {
    constexpr int backgroundImage = 2;
    OpenFor(Def::CoatType::Icon, backgroundImage);
    EXPECT_TRUE(GetPreviewBackground().IsActive());
    EXPECT_EQ(GetPreviewBackground().Get<host::Image>()->GetSprite(),
              Def::GetCoatImage(Def::CoatType::BG, backgroundImage));
}

TEST_F(CoatPopup, PatternIsNotPreviewedOnBackgroundOfSameColor) {
    OpenFor(Def::CoatType::Pattern);
    EXPECT_TRUE(GetPreviewBackground().IsActive());
    TapColor(blue);
    EXPECT_FALSE(GetPreviewBackground().IsActive());
}

/// A fixture with a coat of arms.
struct CoatOfArmsImage : GameWithData {
    /// Returns the index that an entry of a list has if the list is repeated.
    template <class List>
    static int32_t RepeatIndex(int32_t index, const List& list) {
        return static_cast<int32_t>(list.size()) + index;
    }
    /// Returns the names and colours of the images that the coat of arms consists of.
    std::vector<std::string> Draw(const CoatOfArms& indices) {
        coat.SetView(indices, "");
        std::vector<std::string> images;
        for (const auto* const image : coat.GetNode().GetAllInChildren<host::Image>()) {
            if (!image->GetSprite()) continue;
            images.push_back(image->GetSprite()->Name() + " " +
                             WriteJson(image->GetColor()).dump());
        }
        return images;
    }

    AllianceCoatObject& coat = AllianceCoatObject::Create(*host::RectTransform::Of(&canvas));
};

TEST_F(CoatOfArmsImage, IndicesWrapAroundTheirLists) {
    const CoatData& lists = Service<UIExtraData>().GetCoatData();
    const int32_t color = RepeatIndex(1, lists.colorHEX);
    EXPECT_EQ(Draw({RepeatIndex(1, lists.bg), color, RepeatIndex(1, lists.pattern), color,
                    RepeatIndex(1, lists.icon), color}),
              Draw({1, 1, 1, 1, 1, 1}));
}

TEST_F(CoatOfArmsImage, DependsOnIndices) {
    EXPECT_NE(Draw({0, 0, 0, 0, 0, 0}), Draw({1, 1, 1, 1, 1, 1}));
}

/// A fixture with the form for editing an alliance.
struct AllianceForm : AlliancePages {
    AllianceForm() {
        Open(Def::AllianceInfoLayer,
             {{AllianceInfoLayer::kSubUI, std::string(Def::AllianceDetailInputSubLayer)}});
    }
    /// Returns the name of the page that is shown inside the alliance's page.
    std::string GetPage() const { return holder.Child()->Current()->GetNode().Name(); }
    const host::Node& FindOnPage(std::string_view path) const {
        return *holder.Child()->Current()->GetNode().Find(path);
    }
    host::InputField& GetIntro() const {
        return *FindOnPage("DetailInput/AllianceIntro/InputField").Get<host::InputField>();
    }
    void Save() { Tap(FindOnPage("DetailInput/BtnApply")); }
    void OpenCoatEditor() {
        Tap(FindOnPage("DetailInput/AllianceIcon/btnCoatEdit"));
        app.RunFor(1);
    }
    /// Closes the editor with the given button.
    void CloseCoatEditor(const std::string& button) {
        Tap(FindOnPage(button));
        app.RunFor(1);
    }
    void ChooseBackground(int32_t image, int32_t color) {
        Tap(FindOnPage("Content/Options/SelectionStyle"));
        auto& popup = *HUDController::Instance().findHUD<AllianceCoatingHUD>();
        popup.OnCoatingSelect(image, color);
        popup.Dismiss();
    }
    void ReceiveIntro(const std::string& intro) {
        S2CAllianceInfoUpdate update;
        update.intro = intro;
        MyAlliance().UpdateAllianceInfo(update);
        app.RunFor(1.5);
    }
};

TEST_F(AllianceForm, SavedCoatHasChosenBackground) {
    OpenCoatEditor();
    ChooseBackground(5, 6);
    CloseCoatEditor("Content/btnSave");
    Save();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("[5,6,7,4,0,0]")));
}

TEST_F(AllianceForm, ClosingCoatEditorDiscardsChanges) {
    OpenCoatEditor();
    ChooseBackground(5, 6);
    CloseCoatEditor("BtnCustomClose");
    Save();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(originalCoat)));
}

TEST_F(AllianceForm, KeepsInputIfSavingFails) {
    GetIntro().SetText("Hoo!");
    Save();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("Hoo!")));
    const std::string invalidState = "111";
    Service<ServerLink>().pendingRequests.FailOldest({invalidState});
    // Another leader changes the text.
    ReceiveIntro("Hoot!");
    ASSERT_EQ(GetPage(), Def::AllianceDetailInputSubLayer);
    EXPECT_EQ(GetIntro().GetText(), "Hoo!");
}

TEST_F(AllianceForm, ShowsDetailsOnceChangesAreSaved) {
    GetIntro().SetText("Hoo!");
    Save();
    ASSERT_EQ(GetPage(), Def::AllianceDetailInputSubLayer);
    ReceiveIntro("Hoo!");
    EXPECT_EQ(GetPage(), Def::AllianceDetailSubLayer);
    EXPECT_TRUE(FindOnPage("Bg/AllianceIntro").IsActiveInHierarchy());
}

TEST_F(AlliancePages, DetailsShowUpdatesAfterServerResentAlliance) {
    Open(Def::AllianceInfoLayer);
    MyAlliance().SetAlliance(MakeAlliance());
    S2CAllianceInfoUpdate update;
    update.intro = "Hoo, hoo!";
    MyAlliance().UpdateAllianceInfo(update);
    const host::Node& details = holder.Child()->Current()->GetNode();
    EXPECT_EQ(details.Find("Bg/AllianceIntro/InputField")->Get<host::InputField>()->GetText(),
              "Hoo, hoo!");
}

/// A fixture with a page of the hatchery. A page has up to four nests in two rows.
struct HatcheryPage : Game {
    static constexpr float width = 1000, height = 800;
    /// The positions closest to the centre, where the nests meet.
    static constexpr float left = width / 2 - 0.1f, right = width / 2, top = height / 2 - 0.1f,
                           bottom = height / 2;

    HatcheryPage() { page.rectTransform().SetSize({width, height}); }

    AllianceHatchGridViewItem& page = host::CreateFromTemplate<AllianceHatchGridViewItem>(
        "Prefab/Cell/AllianceHatchGridViewItem", &canvas);
};

TEST_F(HatcheryPage, TouchesHitClosestNest) {
    page.SetData({}, 4);
    EXPECT_EQ(page.FindNestAt({left, top}), 0);
    EXPECT_EQ(page.FindNestAt({right, top}), 1);
    EXPECT_EQ(page.FindNestAt({left, bottom}), 2);
    EXPECT_EQ(page.FindNestAt({right, bottom}), 3);
}

TEST_F(HatcheryPage, TouchesBelowLastRowHitNothing) {
    page.SetData({}, 2);
    EXPECT_EQ(page.FindNestAt({right, top}), 1);
    EXPECT_EQ(page.FindNestAt({right, bottom}), std::nullopt);
}

TEST_F(HatcheryPage, SingleNestFillsItsRow) {
    page.SetData({}, 3);
    EXPECT_EQ(page.FindNestAt({0, bottom}), 2);
    EXPECT_EQ(page.FindNestAt({width - 1, bottom}), 2);
}

}  // namespace
}  // namespace ruvo
