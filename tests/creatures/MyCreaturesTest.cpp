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
    /// Starts recording requests instead of sending them.
    void CaptureRequests() {
        Service<ServerLink>().showLoadingIndicator = [] {};
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
    }

    host::Ref<UIBaseView> screen;
    std::vector<std::string> sentRequests;
};

constexpr const char* levelUpPath = "Middle/CharPreview/LevelUp/CommonButtonM";

TEST_F(CreatureScreens, LevelUpCostsCoinsAndFillsBar) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    const int32_t level = ruvo->Level(), money = Me().Money();
    const int32_t cost = *Def::FindLevelUpCost(ruvo->RuvoData(), ruvo->Exp());
    ShowRuvo(ruvo);
    SaveScreenshot("Info");
    Tap(levelUpPath);
    SaveScreenshot("InfoConfirm");
    TapPopup("Bg/Buttons/BtnYes");
    EXPECT_FALSE(FindNode(levelUpPath).Get<UIButton>()->IsInteractable());
    RunUntil([&] { return ruvo->Level() == level + 1; });
    EXPECT_EQ(GetTextAt("Middle/CharPreview/Level/txtLv"), std::to_string(level));
    app.RunFor(1.3);
    SaveScreenshot("InfoLevelUp");
    EXPECT_EQ(GetTextAt("Middle/CharPreview/Level/txtLv"), std::to_string(level + 1));
    EXPECT_THAT(GetTextAt("Middle/CharPreview/Exp/txtExp"), testing::StartsWith("EXP 0/"));
    EXPECT_TRUE(FindNode(levelUpPath).Get<UIButton>()->IsInteractable());
    EXPECT_EQ(Me().Money(), money - cost);
}

TEST_F(CreatureScreens, RejectedLevelUpCanBeRetried) {
    ShowRuvo(Me().Ruvos().GetAllRuvo().front());
    CaptureRequests();
    const auto& button = *FindNode(levelUpPath).Get<UIButton>();
    for (const bool isLineLost : {false, true}) {
        Tap(levelUpPath);
        TapPopup("Bg/Buttons/BtnYes");
        // Coins from another source don't count as a response.
        Me().updateMoney(5);
        app.RunFor(1);
        EXPECT_FALSE(button.IsInteractable());
        if (isLineLost) {
            game.RestartServer();
            RunUntil([&] { return button.IsInteractable(); });
        } else {
            Service<ServerLink>().pendingRequests.FailOldest({"1"});
        }
        EXPECT_TRUE(button.IsInteractable());
    }
    EXPECT_EQ(sentRequests.size(), 2u);
    Me().SetMoney(0);
    Tap(levelUpPath);
    TapPopup("Bg/Buttons/BtnYes");
    EXPECT_EQ(sentRequests.size(), 2u) << "the popup leads to the shop instead";
}

TEST_F(CreatureScreens, PartnersHaveNoLevelUpButton) {
    const auto own = Me().Ruvos().GetAllRuvo().front();
    const auto partner = std::make_shared<Ruvo>("partner", own->Values());
    const auto getBarStart = [&](const std::shared_ptr<Ruvo>& ruvo) {
        ShowRuvo(ruvo);
        const Rect bar = ScreenBounds(FindNode("Middle/CharPreview/Expbar"));
        EXPECT_EQ(FindNode(levelUpPath).IsActiveInHierarchy(), ruvo == own);
        EXPECT_EQ(Overlaps(bar, ScreenBounds(FindNode(levelUpPath))), ruvo != own);
        return bar.min.x;
    };
    const float start = getBarStart(own);
    for (const auto& ruvo : {partner, own, partner}) EXPECT_EQ(getBarStart(ruvo), start);
}

TEST_F(CreatureScreens, CreatureNamesDoNotCoverEyes) {
    auto& device = Service<host::Screen>();
    for (const auto& [size, notch] : {std::pair(Vector2(540, 960), EdgeInsets()),
                                      std::pair(Vector2(393, 852), EdgeInsets{0, 59, 0, 34})}) {
        device.SetSafeAreaInsets(notch);
        device.Resize(size);
        for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
            ShowRuvo(ruvo);
            const host::Node& window = FindNode("Middle/CharPreview/World/Stage");
            const CharStutasReplaceEnv& stage = *window.Get<RuvoWindow>()->GetStage();
            const auto& body = *stage.CurrentRuvo()->GetNode().Get<host::ModelRenderer>();
            const Vector3 eyes = body.TransformPoint(
                host::Joint::Eyes, body.GetModel().JointPivots()[host::Joint::Eyes]);
            const auto worldPosition = body.GetNode().transform.WorldMatrix() * glm::vec4(eyes, 1);
            const Vector2 viewportPosition(
                stage.ViewCamera().WorldToViewport(Vector3(worldPosition)));
            EXPECT_LT(ScreenBounds(window).PointAt(viewportPosition).y,
                      ScreenBounds(FindNode("Top/Name/txtName")).min.y)
                << ruvo->RuvoData().modelName << " " << size.x;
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

    Show("TeamEditLayer");
    Tap("Container/MemberGroup/CharacterSlot (2)/CharAttribute/Bg/RuvoDetail/SkillGroup/0");
    SaveScreenshot("SkillBubble");
    const auto bubbleIcons =
        getVisibleIcons(Popups().back()->GetNode().GetInChildren<SkillSigns>()->GetNode());
    EXPECT_EQ(bubbleIcons.size(), 2u);
    EXPECT_THAT(explainedIcons, testing::IsSupersetOf(bubbleIcons));
}

TEST_F(CreatureScreens, PreviewCanBeRotatedAndZoomed) {
    ShowRuvo(Me().Ruvos().GetAllRuvo().front(), true);
    const CharStutasReplaceEnv& stage =
        *FindNode("Middle/CharPreview/World/Stage").Get<RuvoWindow>()->GetStage();
    const auto yaw = [&] { return stage.CurrentRuvo()->GetNode().transform.EulerAngles().y; };
    const Vector2 middle = host::Finger::GetCenter(FindNode("Middle/CharPreview/World/Stage"));
    finger.Press(middle);
    finger.MoveBy({40, 0}, 0.4);
    finger.Release();
    EXPECT_NEAR(yaw(), 320, 0.1f);
    SaveScreenshot("Preview");
    EXPECT_FALSE(FindNode("Middle/LP").IsActive() ||
                 FindNode("Middle/CharPreview/Level").IsActive());

    const auto playsReadyAnimation = [&](double seconds) {
        finger.Press(middle);
        app.RunFor(seconds);
        finger.Release();
        app.RunFor(0.05);
        return stage.CurrentRuvo()->PlayingAnimation() == Def::AnimatType::Ready;
    };
    EXPECT_FALSE(playsReadyAnimation(0.3));
    EXPECT_TRUE(playsReadyAnimation(0.1));

    FindNode("Middle/CharPreview/World/Stage").Get<RuvoWindow>()->SetZoom(0.5f);
    for (const host::Node* const place : {&stage.CharLocator(), &stage.EnvLocator()}) {
        EXPECT_LT(glm::distance(place->transform.Position(), Vector3(-0.35f, 0.1f, 4.2f)), 1e-5f);
    }
    const auto& zoomIcon = *FindNode("BtnZoom/Image").Get<host::Image>();
    const auto initialSprite = zoomIcon.GetSprite();
    Tap(FindNode("BtnZoom"), 0.6);
    SaveScreenshot("PreviewNear");
    EXPECT_NE(zoomIcon.GetSprite(), initialSprite);
    EXPECT_EQ(stage.CharLocator().transform.Position(), Vector3(0, 0, 2.9f));
    Tap(FindNode("BtnZoom"), 0.6);
    EXPECT_EQ(zoomIcon.GetSprite(), initialSprite);
    EXPECT_EQ(stage.CharLocator().transform.Position(), Vector3(-0.7f, 0.2f, 5.5f));
}

TEST_F(CreatureScreens, ReleasingCreaturesRequiresConfirmationAndPaysCoins) {
    Me().Teams().SetTeam({});
    Show("GameInventoryLayer");
    SaveScreenshot("Inventory");
    Tap("Actions/Buttons/btnSell");
    auto& page = *FindNode("Container/RuvoPage").Get<InventoryRuvoPage>();
    auto& grid = *page.GetNode().GetInChildren<GridView>();
    const auto selectCell = [&](int idx) { Tap(grid.GetCell(idx)->GetNode()); };
    const auto mark = [&](int idx) {
        const host::Node& selectionLabel = *grid.GetCell(idx)->GetNode().Find("child/Selection");
        return selectionLabel.IsActive()
                   ? selectionLabel.Find("txtSelection")->Get<UIText>()->GetText()
                   : "";
    };
    for (int i = 0; i < 11; ++i) selectCell(i);
    EXPECT_EQ(mark(9) + "," + mark(10), "10,");
    selectCell(0);
    EXPECT_EQ(mark(0) + "," + mark(1) + "," + mark(9), ",1,9");
    SaveScreenshot("InventoryRelease");
    for (int i = 4; i < 10; ++i) selectCell(i);
    int32_t total = 0;
    for (const std::string& uid : page.GetExileRuvoUID()) {
        total += 100 * Me().Ruvos().getRuvo(uid)->Level();
    }
    const int32_t money = Me().Money(), count = Me().Ruvos().GetCount();
    Tap("Actions/Buttons/btnSell");
    app.RunFor(0.5);
    SaveScreenshot("ExileConfirm");
    EXPECT_EQ(
        Popups().back()->GetNode().Find("Bg/GameObject/MoneyGroup/Coin")->Get<UIText>()->GetText(),
        LanguageMgr::GetNumberString(total));
    std::size_t visibleCount = 0;
    for (const auto* const cell :
         Popups().back()->GetNode().GetAllInChildren<GameCharacterGridViewItemCell>()) {
        visibleCount += cell->GetNode().IsActiveInHierarchy();
    }
    EXPECT_EQ(visibleCount, 3u) << "all creatures are shown";
    CaptureRequests();
    TapPopup("Bg/Buttons/BtnYes");
    ASSERT_EQ(sentRequests.size(), 1u);
    EXPECT_EQ(ParseJson(sentRequests[0], "sent").at("ruvoids").size(), 3u);
    EXPECT_EQ(Me().Money(), money);
    EXPECT_EQ(Me().Ruvos().GetCount(), count);
    CloseAllPopups();
    Tap("Tabs/TgEgg");
    SaveScreenshot("InventoryEggs");
}

TEST_F(CreatureScreens, FirstTeamAlwaysKeepsLeader) {
    const RuvoList all = Me().Ruvos().GetAllRuvo();
    const std::string a = all[0]->UID(), b = all[1]->UID(), c = all[5]->UID();
    struct Case {
        int32_t team;
        Team::Members initialMembers;
        int32_t slot;
        std::shared_ptr<Ruvo> selectedRuvo;
        Team::Members expectedMembers;
        int expectedChanges;
    };
    const Case cases[] = {
        {0, {a, b, ""}, 0, all[1], {b, a, ""}, 3},   {0, {a, b, ""}, 1, all[0], {b, a, ""}, 3},
        {0, {a, b, ""}, 1, all[1], {a, b, ""}, 3},   {0, {a, b, ""}, 2, all[5], {a, b, c}, 0},
        {0, {a, b, ""}, 0, nullptr, {a, b, ""}, -1}, {0, {a, "", ""}, 2, all[0], {a, "", ""}, -1},
        {3, {a, b, c}, 1, nullptr, {a, "", c}, 0},   {3, {a, b, c}, 0, nullptr, {"", b, c}, 0},
    };
    Show("TeamEditLayer");
    SaveScreenshot("TeamEdit");
    CaptureRequests();
    auto& layer = dynamic_cast<TeamEditUILayer&>(*screen);
    for (const Case& testCase : cases) {
        std::vector<Team> teams;
        for (int i = 0; i < 5; ++i) teams.emplace_back(i);
        teams[0].UpdateMember(0, a);
        teams[static_cast<std::size_t>(testCase.team)].UpdateMember(
            std::vector(testCase.initialMembers.begin(), testCase.initialMembers.end()));
        Me().Teams().SetTeam(teams);
        int changeCount = 0;
        const Subscription subscription =
            Me().Teams().OnTeamsChanged.Subscribe([&](const Team&) { ++changeCount; });
        sentRequests.clear();
        layer.OnTeamIdxChanged(testCase.team);
        layer.select(testCase.slot);
        Popups().back()->Dismiss();
        layer.OnRuvoSelectChanged(testCase.selectedRuvo);
        const Team& team = *Me().Teams().GetTeam(testCase.team);
        EXPECT_EQ(team.GetMembers(), testCase.expectedMembers);
        EXPECT_EQ(changeCount, std::max(testCase.expectedChanges, 0));
        ASSERT_EQ(sentRequests.size(), testCase.expectedChanges < 0 ? 0u : 1u);
        if (testCase.expectedChanges < 0) continue;
        const Json record = ParseJson(sentRequests[0], "sent")
                                .at("teams")
                                .at(static_cast<std::size_t>(testCase.team));
        EXPECT_EQ(record.at("teamname"), team.TeamName());
        EXPECT_EQ(record.at("uid").get<std::vector<std::string>>(),
                  std::vector(testCase.expectedMembers.begin(), testCase.expectedMembers.end()));
    }
}

TEST_F(CreatureScreens, EmptyTeamHasNoBestCommand) {
    for (int32_t slot = 0; slot < 3; ++slot) Me().Teams().UpdateTeamMember(1, slot, "");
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
    ShowRuvo(ruvo);
    CaptureRequests();
    // Only one potion is left.
    Me().UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, 1}});
    const auto getItemButtonText = [] {
        const host::Node& popup = Popups().back()->GetNode();
        return popup.Find("Bg/Content/ItemList/Item/Btn/Label")->Get<UIText>()->GetText();
    };
    // A potion is used immediately, unless some of its life points would be wasted. In that case,
    // the player has to confirm.
    const std::pair<int32_t, std::size_t> cases[] = {
        {ruvo->MaxLP(), 0}, {ruvo->MaxLP() - 5, 1}, {ruvo->MaxLP() - 3, 0}};
    for (const auto& [lp, requests] : cases) {
        ruvo->ChangeLP(lp);
        sentRequests.clear();
        Service<ServerLink>().pendingRequests.FailAll();
        Tap("Middle/LP");
        app.RunFor(0.4);
        SaveScreenshot("UseLpPotion");
        EXPECT_EQ(getItemButtonText(), LanguageMgr::getText("common/useItem"));
        TapPopup("Bg/Content/ItemList/Item/Btn");
        EXPECT_EQ(sentRequests.size(), requests) << lp;
        // At full life points, a message appears instead of the question.
        const auto* const yes = Popups().back()->GetNode().Find("Bg/Buttons/BtnYes");
        EXPECT_EQ(yes && yes->IsActive(), lp == ruvo->MaxLP() - 3);
        if (lp == ruvo->MaxLP() - 3) {
            TapPopup("Bg/Buttons/BtnYes");
            EXPECT_EQ(sentRequests.size(), 1u);
        }
        CloseAllPopups();
    }
    Tap("Middle/LP");
    Me().UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, 0}});
    EXPECT_EQ(getItemButtonText(), LanguageMgr::getText("shop/buy"));
}

/// The account data that actions on these screens can change.
struct AccountState {
    int32_t money = 0, ruvos = 0, lifePoints = 0, potions = 0;
    std::vector<std::string> team;

    bool operator==(const AccountState&) const = default;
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
        AccountState state{Me().Money(),
                           Me().Ruvos().GetCount(),
                           0,
                           potion ? potion->quantity : 0,
                           {team.begin(), team.end()}};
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
        for (int i = 0;; ++i) {
            auto& cell = dynamic_cast<GameCharacterGridViewItemCell&>(*grid.GetCell(i));
            const Ruvo& ruvo = *cell.GetCachRuvo();
            if (Me().Ruvos().IsOnTeam(ruvo.UID())) continue;
            --expected.ruvos;
            expected.money += Def::GetReleaseValue(ruvo.Level());
            expected.lifePoints -= ruvo.LP();
            Tap(cell.GetNode());
            break;
        }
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
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::HP, false);
    for (const auto act :
         {&CreatureScreensWithDisconnects::ChangeTeam, &CreatureScreensWithDisconnects::Release,
          &CreatureScreensWithDisconnects::UsePotion}) {
        // Disconnects before the request is sent, or before the response arrives.
        for (const int frames : {0, 2, 30}) {
            const AccountState previous = GetCurrentState(), expected = (this->*act)();
            for (int i = 0; i < frames; ++i) app.AdvanceFrame();
            game.RestartServerAndReturnHome();
            EXPECT_TRUE(GetCurrentState() == previous || GetCurrentState() == expected);
        }
        const AccountState expected = (this->*act)();
        RunUntil([&] { return GetCurrentState() == expected; });
        CloseAllPopups();
    }
    EXPECT_EQ(Service<RuvoSortingManager>().LastOption(), Def::SortingOptions::HP);
    EXPECT_FALSE(Service<RuvoSortingManager>().LastIsDescending());
}

using NewPlayer = GameWithServer;

TEST_F(NewPlayer, HandbookOpensOnlyKnownSpecies) {
    StartGame();
    const UIHolder& holder = SceneManager::Instance().getScene()->GetUIHolder();
    auto& grid = *game.Open("GeneralCharacterHandBookLayer").GetNode().GetInChildren<GridView>();
    SaveScreenshot("HandBook");
    int knownCount = 0, unknownCount = 0;
    for (int i = 0; i < 9; ++i) {
        const auto& cell = dynamic_cast<GameCharacterGridViewItemCell&>(*grid.GetCell(i));
        EXPECT_EQ(cell.GetNode().Find("child/Status/Text")->Get<UIText>()->GetText(),
                  Format("<size=28>No. {0:000}</size>", i + 1));
        const bool isKnown = !Me().Ruvos().IsNew(cell.GetCachRuvo()->SpeciesId());
        EXPECT_EQ(cell.GetNode().Find("child/imgUnknown")->IsActive(), !isKnown);
        if ((isKnown ? knownCount : unknownCount)++ > 0) continue;
        finger.Tap(cell.GetNode());
        app.RunFor(2);
        EXPECT_EQ(holder.Current()->GetNode().Name(),
                  isKnown ? "GameCharacterInfoLayer" : "GeneralCharacterHandBookLayer");
        game.Open("GeneralCharacterHandBookLayer");
    }
    EXPECT_TRUE(knownCount > 0 && unknownCount > 0);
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

struct CreatureCounters : CreatureScreens {
    CreatureCounters()
        : CreatureScreens([](practice::Account& account) {
              AddWeeksOfProgress(account);
              account.profile.ruvos->push_back(practice::MakeRuvo(7, "", RuvoStatus::kLocateGuild));
              account.profile.ruvos->back()->hatchTime = practice::Now() + 3600;
              for (const int32_t species : {1, 2, 4}) {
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
        SaveScreenshot(name);
        EXPECT_TRUE(FindNode("Container").IsActiveInHierarchy());
    }
}

}  // namespace
}  // namespace ruvo
