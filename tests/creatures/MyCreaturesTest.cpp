#include <gmock/gmock.h>

#include <algorithm>
#include <glm/geometric.hpp>
#include <set>

#include "app/waiting/Components.h"
#include "base/Text.h"
#include "battle/hud/BattleResultPopupCharHUD.h"
#include "connection/model/ServerLink.h"
#include "creatures/SkillSigns.h"
#include "creatures/info/GameCharacterInfoLayer.h"
#include "creatures/info/RuvoWindow.h"
#include "creatures/inventory/InventoryPages.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/model/Team.h"
#include "creatures/teams/TeamEditUILayer.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "host/render/ModelRenderer.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/Seen.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

/// A fixture for the screens that manage the player's creatures, such as the inventory and the
/// teams.
struct CreatureScreens : GameWithServer {
    explicit CreatureScreens(const PracticeGame::Prepare& prepare = AddWeeksOfProgress) {
        StartGame(prepare);
        Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true);
    }

    void Show(std::string_view name, const Dictionary& data = {}) {
        screen = &game.Open(name, data);
    }
    void ShowRuvo(const std::shared_ptr<Ruvo>& ruvo, bool isPreview = false) {
        Show("GameCharacterInfoLayer", {{GameCharacterInfoLayer::SetDataSelectRuvo, ruvo},
                                        {GameCharacterInfoLayer::SetDataSortedList, RuvoList{ruvo}},
                                        {GameCharacterInfoLayer::SetPreviewZoomable, isPreview}});
    }
    host::Node& FindNode(std::string_view path) const {
        host::Node* const found = screen->GetNode().Find(path);
        if (!found) throw std::runtime_error("Can't find " + std::string(path));
        return *found;
    }
    std::string GetTextAt(std::string_view path) const {
        return FindNode(path).Get<UIText>()->GetText();
    }
    void Tap(const host::Node& node, double seconds = 0.2) {
        finger.Tap(node);
        app.RunFor(seconds);
    }
    void Tap(std::string_view path) { Tap(FindNode(path)); }
    void TapPopup(std::string_view path) {
        Tap(*Service<host::Scenes>().FindComponents<HUD>().back()->GetNode().Find(path), 0.5);
    }
    static std::vector<HUD*> Popups() { return Service<host::Scenes>().FindComponents<HUD>(); }
    void CloseAllPopups() {
        for (HUD* const hud : Popups()) hud->Dismiss();
        app.RunFor(0.1);
    }
    /// Taps the button that levels up the displayed creature, and confirms the price.
    void LevelUp() {
        Tap(levelUpPath);
        TapPopup("Bg/Buttons/BtnYes");
    }
    /// Starts recording requests instead of sending them.
    void CaptureRequests() {
        Service<ServerLink>().showLoadingIndicator = [] {};
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
    }

    static constexpr const char* levelUpPath = "Middle/CharPreview/LevelUp/CommonButtonM";
    host::Ref<UIBaseView> screen;
    std::vector<std::string> sentRequests;
};

TEST_F(CreatureScreens, LevelUpCostsCoinsAndFillsBar) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    const int32_t previousLevel = ruvo->Level();
    const int32_t previousMoney = Me().Money();
    const int32_t cost = *Def::FindLevelUpCost(ruvo->RuvoData(), ruvo->Exp());
    ShowRuvo(ruvo);
    const auto& button = *FindNode(levelUpPath).Get<UIButton>();
    LevelUp();
    EXPECT_FALSE(button.IsInteractable());
    RunUntil([&] { return ruvo->Level() == previousLevel + 1; });

    // The new level appears once the bar is full.
    const std::string levelText = "Middle/CharPreview/Level/txtLv";
    constexpr double fillingTime = 1.3;
    EXPECT_EQ(GetTextAt(levelText), std::to_string(previousLevel));
    app.RunFor(fillingTime);
    EXPECT_EQ(GetTextAt(levelText), std::to_string(previousLevel + 1));
    EXPECT_THAT(GetTextAt("Middle/CharPreview/Exp/txtExp"), testing::StartsWith("EXP 0/"));
    EXPECT_TRUE(button.IsInteractable());
    EXPECT_EQ(Me().Money(), previousMoney - cost);
}

TEST_F(CreatureScreens, FailedLevelUpCanBeRetried) {
    ShowRuvo(Me().Ruvos().GetAllRuvo().front());
    CaptureRequests();
    const auto& button = *FindNode(levelUpPath).Get<UIButton>();
    const auto requestLevelUp = [&] {
        LevelUp();
        // Coins from another source don't count as a response.
        Me().updateMoney(5);
        app.RunFor(1);
        EXPECT_FALSE(button.IsInteractable());
    };
    requestLevelUp();
    Service<ServerLink>().pendingRequests.FailOldest({"1"});
    EXPECT_TRUE(button.IsInteractable()) << "the server has rejected the request";

    requestLevelUp();
    game.RestartServer();
    RunUntil([&] { return button.IsInteractable(); });
    EXPECT_THAT(sentRequests, testing::SizeIs(2));

    // Without coins, the popup leads to the shop instead.
    Me().SetMoney(0);
    LevelUp();
    EXPECT_THAT(sentRequests, testing::SizeIs(2));
}

TEST_F(CreatureScreens, PartnersHaveLongerBarInsteadOfLevelUpButton) {
    const auto own = Me().Ruvos().GetAllRuvo().front();
    const auto partner = std::make_shared<Ruvo>("partner", own->Values());
    ShowRuvo(own);
    const host::Node& button = FindNode(levelUpPath);
    const host::Node& bar = FindNode("Middle/CharPreview/Expbar");
    const float barStart = ScreenBounds(bar).min.x;
    EXPECT_TRUE(button.IsActiveInHierarchy());
    EXPECT_FALSE(Overlaps(ScreenBounds(bar), ScreenBounds(button)));

    ShowRuvo(partner);
    EXPECT_FALSE(button.IsActiveInHierarchy());
    EXPECT_TRUE(Overlaps(ScreenBounds(bar), ScreenBounds(button)));
    EXPECT_EQ(ScreenBounds(bar).min.x, barStart) << "the bar grows only to the right";

    ShowRuvo(own);
    EXPECT_TRUE(button.IsActiveInHierarchy());
    EXPECT_FALSE(Overlaps(ScreenBounds(bar), ScreenBounds(button)));
    EXPECT_EQ(ScreenBounds(bar).min.x, barStart);
}

TEST_F(CreatureScreens, CreatureNamesDoNotCoverEyes) {
    const auto getEyePosition = [&] {
        const host::Node& window = FindNode("Middle/CharPreview/World/Stage");
        const CharStutasReplaceEnv& stage = *window.Get<RuvoWindow>()->GetStage();
        const auto& body = *stage.CurrentRuvo()->GetNode().Get<host::ModelRenderer>();
        const Vector3 eyes = body.TransformPoint(host::Joint::Eyes,
                                                 body.GetModel().JointPivots()[host::Joint::Eyes]);
        const auto worldPosition = body.GetNode().transform.WorldMatrix() * glm::vec4(eyes, 1);
        return ScreenBounds(window).PointAt(
            Vector2(stage.ViewCamera().WorldToViewport(Vector3(worldPosition))));
    };
    const struct {
        const char* device;
        Vector2 size;
        EdgeInsets notch;
    } screens[] = {{"a phone", {540, 960}, {}},
                   {"a tall phone with a notch", {393, 852}, {.top = 59, .bottom = 34}}};
    for (const auto& [device, size, notch] : screens) {
        Service<host::Screen>().SetSafeAreaInsets(notch);
        Service<host::Screen>().Resize(size);
        for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
            ShowRuvo(ruvo);
            EXPECT_LT(getEyePosition().y, ScreenBounds(FindNode("Top/Name/txtName")).min.y)
                << ruvo->RuvoData().modelName << " on " << device;
        }
    }
}

TEST_F(CreatureScreens, HelpExplainsAllSkillIcons) {
    const auto getVisibleIcons = [](const host::Node& node) {
        std::set<std::string> names;
        for (const auto* image : node.GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActiveInHierarchy()) names.insert(image->GetSprite()->Name());
        }
        return names;
    };
    ShowRuvo(Me().Ruvos().GetAllRuvo().front());
    Tap("Middle/RuvoDetail/Basic/BtnInfo");
    const auto explainedIcons = getVisibleIcons(*Popups().back()->GetNode().Find("Bg/GameObject"));
    CloseAllPopups();
    std::set<std::string> skillIcons;
    for (const auto* skill : screen->GetNode().GetAllInChildren<SkillSigns>()) {
        skillIcons.merge(getVisibleIcons(skill->GetNode()));
    }
    EXPECT_GT(skillIcons.size(), 1u);
    EXPECT_THAT(explainedIcons, testing::IsSupersetOf(skillIcons));

    // The bubble that describes a team member's skill uses the same icons.
    Show("TeamEditLayer");
    Tap("Container/MemberGroup/CharacterSlot (2)/CharAttribute/Bg/RuvoDetail/SkillGroup/0");
    const auto bubbleIcons =
        getVisibleIcons(Popups().back()->GetNode().GetInChildren<SkillSigns>()->GetNode());
    EXPECT_EQ(bubbleIcons.size(), 2u);
    EXPECT_THAT(explainedIcons, testing::IsSupersetOf(bubbleIcons));
}

TEST_F(CreatureScreens, PreviewReactsToTouchesAndZooms) {
    constexpr bool isPreview = true;
    ShowRuvo(Me().Ruvos().GetAllRuvo().front(), isPreview);
    const host::Node& window = FindNode("Middle/CharPreview/World/Stage");
    const CharStutasReplaceEnv& stage = *window.Get<RuvoWindow>()->GetStage();
    const Vector2 middle = host::Finger::GetCenter(window);
    EXPECT_FALSE(FindNode("Middle/LP").IsActive());
    EXPECT_FALSE(FindNode("Middle/CharPreview/Level").IsActive());

    finger.Press(middle);
    finger.MoveBy({40, 0}, 0.4);
    finger.Release();
    EXPECT_NEAR(stage.CurrentRuvo()->GetNode().transform.EulerAngles().y, 360 - 40, 0.1f)
        << "one degree per pixel";

    // Only a short tap makes the creature get ready.
    const auto isReadyAfterTouch = [&](double seconds) {
        finger.Press(middle);
        app.RunFor(seconds);
        finger.Release();
        app.RunFor(0.05);
        return stage.CurrentRuvo()->PlayingAnimation() == Def::AnimatType::Ready;
    };
    EXPECT_FALSE(isReadyAfterTouch(0.3));
    EXPECT_TRUE(isReadyAfterTouch(0.1));

    // The creature and the scenery move together.
    const Vector3 farPosition(-0.7f, 0.2f, 5.5f), nearPosition(0, 0, 2.9f);
    const Vector3 halfway = (farPosition + nearPosition) / 2.0f;
    window.Get<RuvoWindow>()->SetZoom(0.5f);
    for (const host::Node* const place : {&stage.CharLocator(), &stage.EnvLocator()}) {
        EXPECT_LT(glm::distance(place->transform.Position(), halfway), 1e-5f) << place->Name();
    }

    const host::Node& zoomButton = FindNode("BtnZoom");
    const auto& zoomIcon = *zoomButton.Find("Image")->Get<host::Image>();
    const auto initialSprite = zoomIcon.GetSprite();
    constexpr double zoomTime = 0.6;
    Tap(zoomButton, zoomTime);
    EXPECT_NE(zoomIcon.GetSprite(), initialSprite);
    EXPECT_EQ(stage.CharLocator().transform.Position(), nearPosition);
    Tap(zoomButton, zoomTime);
    EXPECT_EQ(zoomIcon.GetSprite(), initialSprite);
    EXPECT_EQ(stage.CharLocator().transform.Position(), farPosition);
}

TEST_F(CreatureScreens, ReleaseRequiresSelectionAndConfirmation) {
    const std::string releaseButton = "Actions/Buttons/btnSell";
    Me().Teams().SetTeam({});
    Show("GameInventoryLayer");
    Tap(releaseButton);
    const auto& page = *FindNode("Container/RuvoPage").Get<InventoryRuvoPage>();
    const auto getCell = [&](int index) -> const host::Node& {
        return page.GetNode().GetInChildren<GridView>()->GetCell(index)->GetNode();
    };
    const auto getSelectionNumber = [&](int index) -> std::string {
        const host::Node& label = *getCell(index).Find("child/Selection");
        return label.IsActive() ? label.Find("txtSelection")->Get<UIText>()->GetText() : "none";
    };

    // Up to 10 creatures can be selected. If one is deselected, the numbers of the others change.
    for (int i = 0; i < 11; ++i) Tap(getCell(i));
    EXPECT_EQ(getSelectionNumber(9), "10");
    EXPECT_EQ(getSelectionNumber(10), "none");
    Tap(getCell(0));
    EXPECT_EQ(getSelectionNumber(0), "none");
    EXPECT_EQ(getSelectionNumber(1), "1");
    EXPECT_EQ(getSelectionNumber(9), "9");

    // The popup shows the three creatures that are still selected, and their value.
    for (int i = 4; i < 10; ++i) Tap(getCell(i));
    constexpr int32_t coinsPerLevel = 100;
    int32_t value = 0;
    for (const std::string& uid : page.GetExileRuvoUID()) {
        value += coinsPerLevel * Me().Ruvos().getRuvo(uid)->Level();
    }
    Tap(releaseButton);
    app.RunFor(0.5);
    const host::Node& popup = Popups().back()->GetNode();
    EXPECT_EQ(popup.Find("Bg/GameObject/MoneyGroup/Coin")->Get<UIText>()->GetText(),
              LanguageMgr::GetNumberString(value));
    const auto isVisible = [](const auto* cell) { return cell->GetNode().IsActiveInHierarchy(); };
    const auto cells = popup.GetAllInChildren<GameCharacterGridViewItemCell>();
    EXPECT_EQ(std::ranges::count_if(cells, isVisible), 3);

    // Nothing changes until the server responds.
    const int32_t initialMoney = Me().Money();
    const int32_t initialCount = Me().Ruvos().GetCount();
    CaptureRequests();
    TapPopup("Bg/Buttons/BtnYes");
    ASSERT_EQ(sentRequests.size(), 1u);
    EXPECT_EQ(ParseJson(sentRequests[0], "sent").at("ruvoids").size(), 3u);
    EXPECT_EQ(Me().Money(), initialMoney);
    EXPECT_EQ(Me().Ruvos().GetCount(), initialCount);
}

TEST_F(CreatureScreens, SelectionChangesTeamButKeepsFirstLeader) {
    constexpr int32_t firstTeam = 0, otherTeam = 3;
    const RuvoList all = Me().Ruvos().GetAllRuvo();
    const std::string a = all[0]->UID();
    const std::string b = all[1]->UID();
    const std::string c = all[5]->UID();
    const std::string none;
    struct Case {
        const char* description;
        int32_t team;
        Team::Members members;
        int32_t slot;
        std::string selectedUid;
        Team::Members expectedMembers;
        /// Moving a member within the team raises an event for each slot.
        int expectedEvents;
        std::size_t expectedRequests;
    };
    const Case cases[] = {
        {"a member becomes leader", firstTeam, {a, b, none}, 0, b, {b, a, none}, 3, 1},
        {"the leader swaps places", firstTeam, {a, b, none}, 1, a, {b, a, none}, 3, 1},
        {"a member is selected again", firstTeam, {a, b, none}, 1, b, {a, b, none}, 3, 1},
        {"a creature joins", firstTeam, {a, b, none}, 2, c, {a, b, c}, 0, 1},
        {"the leader is deselected", firstTeam, {a, b, none}, 0, none, {a, b, none}, 0, 0},
        {"the only member moves", firstTeam, {a, none, none}, 2, a, {a, none, none}, 0, 0},
        {"another team's member is deselected", otherTeam, {a, b, c}, 1, none, {a, none, c}, 0, 1},
        {"another team's leader is deselected", otherTeam, {a, b, c}, 0, none, {none, b, c}, 0, 1},
    };
    Show("TeamEditLayer");
    CaptureRequests();
    auto& layer = dynamic_cast<TeamEditUILayer&>(*screen);
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.description);
        Me().Teams().SetTeam({});
        Me().Teams().SetTeamMember(firstTeam, 0, a);
        for (int32_t slot = 0; slot < 3; ++slot) {
            Me().Teams().SetTeamMember(testCase.team, slot, testCase.members[slot]);
        }
        int eventCount = 0;
        const Subscription subscription =
            Me().Teams().OnTeamsChanged.Subscribe([&](const Team&) { ++eventCount; });
        sentRequests.clear();

        layer.OnTeamIdxChanged(testCase.team);
        layer.select(testCase.slot);
        Popups().back()->Dismiss();
        layer.OnRuvoSelectChanged(Me().Ruvos().getRuvo(testCase.selectedUid));

        const Team& team = *Me().Teams().GetTeam(testCase.team);
        EXPECT_EQ(team.GetMembers(), testCase.expectedMembers);
        EXPECT_EQ(eventCount, testCase.expectedEvents);
        EXPECT_EQ(sentRequests.size(), testCase.expectedRequests);
        for (const std::string& request : sentRequests) {
            const Json sentTeam = ParseJson(request, "sent").at("teams").at(testCase.team);
            EXPECT_EQ(sentTeam.at("teamname"), team.TeamName());
            EXPECT_THAT(sentTeam.at("uid").get<std::vector<std::string>>(),
                        testing::ElementsAreArray(testCase.expectedMembers));
        }
    }
}

TEST_F(CreatureScreens, EmptyTeamHasNoBestCommand) {
    constexpr int32_t secondTeam = 1;
    for (int32_t slot = 0; slot < 3; ++slot) Me().Teams().UpdateTeamMember(secondTeam, slot, "");
    Show("TeamEditLayer");
    const host::Node& best = *FindNode("Container/BestCommandLocator/Best/Text").Parent();
    EXPECT_TRUE(best.IsActiveInHierarchy());
    Tap("Container/TeamIdx/btnNext");
    EXPECT_FALSE(best.IsActiveInHierarchy());
    Tap("Container/TeamIdx/btnNext");
    EXPECT_TRUE(best.IsActiveInHierarchy());
}

TEST_F(CreatureScreens, PotionUseIsConfirmedIfLifePointsWouldBeWasted) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    const int32_t potionAmount = Service<StaticDataContainer>().GetItemData()[Def::LpPotion].amount;
    ShowRuvo(ruvo);
    CaptureRequests();
    const auto setPotionCount = [](int32_t count) {
        Me().UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, count}});
    };
    const auto openPopup = [&](int32_t missingLifePoints) {
        CloseAllPopups();
        sentRequests.clear();
        Service<ServerLink>().pendingRequests.FailAll();
        ruvo->ChangeLP(ruvo->MaxLP() - missingLifePoints);
        Tap("Middle/LP");
        app.RunFor(0.4);
    };
    const auto getButtonText = [] {
        const host::Node& popup = Popups().back()->GetNode();
        return popup.Find("Bg/Content/ItemList/Item/Btn/Label")->Get<UIText>()->GetText();
    };
    const auto usePotion = [&] { TapPopup("Bg/Content/ItemList/Item/Btn"); };
    const auto isConfirmationShown = [] {
        const auto* const yesButton = Popups().back()->GetNode().Find("Bg/Buttons/BtnYes");
        return yesButton && yesButton->IsActive();
    };

    setPotionCount(1);
    openPopup(potionAmount);
    EXPECT_EQ(getButtonText(), LanguageMgr::getText("common/useItem"));
    usePotion();
    EXPECT_THAT(sentRequests, testing::SizeIs(1));
    EXPECT_FALSE(isConfirmationShown());

    openPopup(potionAmount - 1);
    usePotion();
    EXPECT_THAT(sentRequests, testing::IsEmpty());
    EXPECT_TRUE(isConfirmationShown());
    TapPopup("Bg/Buttons/BtnYes");
    EXPECT_THAT(sentRequests, testing::SizeIs(1));

    // At full life points, a message appears instead of the question.
    openPopup(0);
    usePotion();
    EXPECT_THAT(sentRequests, testing::IsEmpty());
    EXPECT_FALSE(isConfirmationShown());

    // Without potions, the button leads to the shop.
    openPopup(potionAmount);
    setPotionCount(0);
    EXPECT_EQ(getButtonText(), LanguageMgr::getText("shop/buy"));
}

/// The account data that actions on these screens can change.
struct AccountState {
    int32_t money = 0, ruvos = 0, lifePoints = 0, potions = 0;
    std::vector<std::string> team;

    bool operator==(const AccountState&) const = default;
    friend void PrintTo(const AccountState& state, std::ostream* out) {
        *out << state.money << " coins, " << state.ruvos << " creatures, " << state.lifePoints
             << " life points, " << state.potions << " potions, team "
             << testing::PrintToString(state.team);
    }
};

struct CreatureScreensWithDisconnects : CreatureScreens {
    CreatureScreensWithDisconnects()
        : CreatureScreens([](practice::Account& account) {
              AddWeeksOfProgress(account);
              for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 1;
          }) {}

    /// Returns a creature that isn't on any team and needs a potion.
    static std::shared_ptr<Ruvo> FindFreeCreature() {
        return Me()
            .Ruvos()
            .GetAllRuvo([](const Ruvo& ruvo) {
                return IsHatched(ruvo) && !Me().Ruvos().IsOnTeam(ruvo.UID()) && ruvo.LP() == 1;
            })
            .front();
    }
    static AccountState GetCurrentState() {
        const auto& team = Me().Teams().GetTeam(0)->GetMembers();
        const auto potion = Me().Inventory().Get(std::to_string(Def::LpPotion));
        AccountState state{.money = Me().Money(),
                           .ruvos = Me().Ruvos().GetCount(),
                           .potions = potion ? potion->quantity : 0,
                           .team = {team.begin(), team.end()}};
        for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) state.lifePoints += ruvo->LP();
        return state;
    }

    /// Replaces a team member. Like the other actions below, returns the expected account state
    /// after the action.
    AccountState ChangeTeam() {
        AccountState expected = GetCurrentState();
        Show("TeamEditLayer");
        auto& layer = dynamic_cast<TeamEditUILayer&>(*screen);
        layer.select(1);
        Popups().back()->Dismiss();
        expected.team[1] = FindFreeCreature()->UID();
        layer.OnRuvoSelectChanged(FindFreeCreature());
        return expected;
    }
    AccountState Release() {
        AccountState expected = GetCurrentState();
        Show("GameInventoryLayer");
        Tap("Actions/Buttons/btnSell");
        auto& grid = *FindNode("Container/RuvoPage").GetInChildren<GridView>();
        const auto getRuvo = [&](int index) -> const Ruvo& {
            return *dynamic_cast<GameCharacterGridViewItemCell&>(*grid.GetCell(index))
                        .GetCachRuvo();
        };
        int index = 0;
        while (Me().Ruvos().IsOnTeam(getRuvo(index).UID())) ++index;
        --expected.ruvos;
        expected.money += Def::GetReleaseValue(getRuvo(index).Level());
        expected.lifePoints -= getRuvo(index).LP();
        Tap(grid.GetCell(index)->GetNode());
        Tap("Actions/Buttons/btnSell");
        app.RunFor(0.5);
        finger.Tap(*Popups().back()->GetNode().Find("Bg/Buttons/BtnYes"));
        return expected;
    }
    AccountState UsePotion() {
        AccountState expected = GetCurrentState();
        ShowRuvo(FindFreeCreature());
        Tap("Middle/LP");
        app.RunFor(0.4);
        --expected.potions;
        expected.lifePoints += Service<StaticDataContainer>().GetItemData()[Def::LpPotion].amount;
        finger.Tap(*Popups().back()->GetNode().Find("Bg/Content/ItemList/Item/Btn"));
        return expected;
    }
};

TEST_F(CreatureScreensWithDisconnects, RequestsAreAtomicDespiteDisconnects) {
    using Fixture = CreatureScreensWithDisconnects;
    const std::pair<const char*, AccountState (Fixture::*)()> actions[] = {
        {"changing the team", &Fixture::ChangeTeam},
        {"releasing a creature", &Fixture::Release},
        {"using a potion", &Fixture::UsePotion}};
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::HP, false);
    for (const auto& [description, act] : actions) {
        SCOPED_TRACE(description);
        // Disconnects before the request is sent, and before and after the response arrives.
        for (const int frames : {0, 2, 30}) {
            const AccountState previous = GetCurrentState();
            const AccountState expected = (this->*act)();
            for (int i = 0; i < frames; ++i) app.AdvanceFrame();
            game.RestartServerAndReturnHome();
            EXPECT_THAT(GetCurrentState(), testing::AnyOf(previous, expected))
                << "disconnected after " << frames << " frames";
        }
        const AccountState expected = (this->*act)();
        RunUntil([&] { return GetCurrentState() == expected; });
        CloseAllPopups();
    }
    // The sort order isn't reset, either.
    EXPECT_EQ(Service<RuvoSortingManager>().LastOption(), Def::SortingOptions::HP);
    EXPECT_FALSE(Service<RuvoSortingManager>().LastIsDescending());
}

using NewPlayer = GameWithServer;

TEST_F(NewPlayer, HandbookHidesUnknownSpecies) {
    const std::string handbook = "GeneralCharacterHandBookLayer";
    // New players have the first species, but not the second one.
    constexpr int known = 0, unknown = 1;
    StartGame();
    const auto& grid = *game.Open(handbook).GetNode().GetInChildren<GridView>();
    const auto getCell = [&](int index) -> const host::Node& {
        return grid.GetCell(index)->GetNode();
    };
    const auto getNumber = [&](int index) {
        return getCell(index).Find("child/Status/Text")->Get<UIText>()->GetText();
    };
    EXPECT_FALSE(getCell(known).Find("child/imgUnknown")->IsActive());
    EXPECT_EQ(getNumber(known), "<size=28>No. 001</size>");
    EXPECT_TRUE(getCell(unknown).Find("child/imgUnknown")->IsActive());
    EXPECT_EQ(getNumber(unknown), "<size=28>No. 002</size>");

    // Only known species can be opened.
    const auto tapCell = [&](int index) {
        finger.Tap(getCell(index));
        app.RunFor(2);
    };
    tapCell(unknown);
    EXPECT_EQ(Current(), handbook);
    tapCell(known);
    EXPECT_EQ(Current(), "GameCharacterInfoLayer");
}

TEST_F(CreatureScreens, ExhaustedCreatureStillShowsAttributeGains) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    const int32_t previousExp = ruvo->Exp();
    ruvo->LevelUp(ruvo->RuvoData().GetRequiredExp(ruvo->Level() + 1));
    ruvo->ChangeLP(0);
    auto& popup = *OpenPopup<BattleResultPopupCharHUD>();
    popup.SetDisplay(ruvo, ruvo->Exp() - previousExp, {});
    const host::Node& hpText =
        *popup.GetNode().Find("RuvoDetail/Basic/Attribute/0 (1)/BgR/txtValue");
    EXPECT_THAT(hpText.Get<host::Text>()->GetText(), testing::Not(testing::HasSubstr("+0")));
    const host::Node& chart = *popup.GetNode().Find("RuvoDetail/Basic/Value/OutStandValue");
    EXPECT_THAT(chart.Get<host::Polygon>()->CornerDistances(), testing::Each(testing::Gt(0.05f)));
}

/// A fixture for a player with an egg in the alliance's hatchery and three breeding partners, two
/// of which are fire creatures.
struct CreatureCounters : CreatureScreens {
    CreatureCounters()
        : CreatureScreens([](practice::Account& account) {
              AddWeeksOfProgress(account);
              constexpr int32_t eggSpecies = 7, partnerSpecies[] = {1, 2, 4};
              account.profile.ruvos->push_back(
                  practice::MakeRuvo(eggSpecies, "", RuvoStatus::kLocateGuild));
              account.profile.ruvos->back()->hatchTime = practice::Now() + 3600;
              for (const int32_t species : partnerSpecies) {
                  account.profile.onceRuvos->push_back(practice::MakeSnapshot(
                      practice::MakeRuvo(species, "", RuvoStatus::kLocateUnknown)));
              }
          }) {}
};

TEST_F(CreatureCounters, CountersIncludeEggsAndFilteredCreatures) {
    Show("GameInventoryLayer");
    const auto hatchedCount = Me().Ruvos().GetAllRuvo(IsHatched).size();
    EXPECT_THAT(GetTextAt("RuvoCounter/Text"),
                testing::HasSubstr(Format("(Ruvo {0} +", hatchedCount)));

    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true, {Def::Nature::Fire});
    Show("GameOnceRuvoLayer");
    EXPECT_THAT(GetTextAt("RuvoCounter/Text"), testing::StartsWith("3/"));
}

TEST_F(CreatureScreens, RemainingCreatureListsCanBeOpened) {
    RegisterWaitingComponents();
    for (const char* const name : {"GameInventoryLayer_Item", "GameOnceRuvoLayer",
                                   "GameCharacterListLayer", "GameCharacterSellLayer"}) {
        Show(name);
        EXPECT_TRUE(FindNode("Container").IsActiveInHierarchy());
    }
}

}  // namespace
}  // namespace ruvo
