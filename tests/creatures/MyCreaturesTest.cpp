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
#include "tests/screens/AtHome.h"
#include "tests/screens/Seen.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

/// A fixture for the screens that manage the player's creatures, such as the inventory and the
/// teams.
struct MyCreatures : AtHome {
    explicit MyCreatures(const PracticeGame::Prepare& prepare = AddWeeksOfProgress) {
        Enter(prepare);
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
    host::Node& At(std::string_view path) const {
        host::Node* const found = screen->GetNode().Find(path);
        if (!found) throw std::runtime_error("Can't find " + std::string(path));
        return *found;
    }
    std::string TextAt(std::string_view path) const { return At(path).Get<UIText>()->GetText(); }
    void Tap(const host::Node& node, double seconds = 0.2) {
        finger.Tap(node);
        app.RunFor(seconds);
    }
    void Tap(std::string_view path) { Tap(At(path)); }
    void TapPopup(std::string_view path) {
        Tap(*Service<host::Scenes>().FindComponents<HUD>().back()->GetNode().Find(path), 0.5);
    }
    static std::vector<HUD*> Popups() { return Service<host::Scenes>().FindComponents<HUD>(); }
    void CloseAll() {
        for (HUD* const hud : Popups()) hud->Dismiss();
        app.RunFor(0.1);
    }
    /// From now on, records requests instead of sending them.
    void KeepRequests() {
        Service<ServerLink>().showWaiting = [] {};
        Service<ServerLink>().deliver = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(FormatBodyText(body));
        };
    }

    host::Ref<UIBaseView> screen;
    std::vector<std::string> sent;
};

constexpr const char* levelUpPath = "Middle/CharPreview/LevelUp/CommonButtonM";

TEST_F(MyCreatures, LevelUpCostsCoinsAndFillsBar) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    const int32_t level = ruvo->Level(), money = Me().Money();
    const int32_t cost = *Def::FindLevelUpCost(ruvo->RuvoData(), ruvo->Exp());
    ShowRuvo(ruvo);
    SaveScreenshot("Info");
    Tap(levelUpPath);
    SaveScreenshot("InfoConfirm");
    TapPopup("Bg/Buttons/BtnYes");
    EXPECT_FALSE(At(levelUpPath).Get<UIButton>()->IsInteractable());
    RunUntil([&] { return ruvo->Level() == level + 1; });
    EXPECT_EQ(TextAt("Middle/CharPreview/Level/txtLv"), std::to_string(level));
    app.RunFor(1.3);
    SaveScreenshot("InfoLevelUp");
    EXPECT_EQ(TextAt("Middle/CharPreview/Level/txtLv"), std::to_string(level + 1));
    EXPECT_THAT(TextAt("Middle/CharPreview/Exp/txtExp"), testing::StartsWith("EXP 0/"));
    EXPECT_TRUE(At(levelUpPath).Get<UIButton>()->IsInteractable());
    EXPECT_EQ(Me().Money(), money - cost);
}

TEST_F(MyCreatures, RejectedLevelUpCanBeRetried) {
    ShowRuvo(Me().Ruvos().GetAllRuvo().front());
    KeepRequests();
    const auto& button = *At(levelUpPath).Get<UIButton>();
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
    EXPECT_EQ(sent.size(), 2u);
    Me().SetMoney(0);
    Tap(levelUpPath);
    TapPopup("Bg/Buttons/BtnYes");
    EXPECT_EQ(sent.size(), 2u) << "the popup leads to the shop instead";
}

TEST_F(MyCreatures, PartnersHaveNoLevelUpButton) {
    const auto own = Me().Ruvos().GetAllRuvo().front();
    const auto partner = std::make_shared<Ruvo>("partner", own->Values());
    const auto look = [&](const std::shared_ptr<Ruvo>& ruvo) {
        ShowRuvo(ruvo);
        const Rect bar = ScreenBounds(At("Middle/CharPreview/Expbar"));
        EXPECT_EQ(At(levelUpPath).IsActiveInHierarchy(), ruvo == own);
        EXPECT_EQ(Overlaps(bar, ScreenBounds(At(levelUpPath))), ruvo != own);
        return bar.min.x;
    };
    const float start = look(own);
    for (const auto& ruvo : {partner, own, partner}) EXPECT_EQ(look(ruvo), start);
}

TEST_F(MyCreatures, NamesDoNotCoverCreaturesEyes) {
    auto& device = Service<host::Screen>();
    for (const auto& [size, notch] : {std::pair(Vector2(540, 960), Edges()),
                                      std::pair(Vector2(393, 852), Edges{0, 59, 0, 34})}) {
        device.SetInsets(notch);
        device.Resize(size);
        for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
            ShowRuvo(ruvo);
            const host::Node& window = At("Middle/CharPreview/World/Stage");
            const CharStutasReplaceEnv& stage = *window.Get<RuvoWindow>()->Stage();
            const auto& body = *stage.CurrentRuvo()->GetNode().Get<host::ModelRenderer>();
            const Vector3 eyes =
                body.TransformPoint(host::Joint::Eyes, body.GetModel().Joints()[host::Joint::Eyes]);
            const auto place = body.GetNode().transform.WorldMatrix() * glm::vec4(eyes, 1);
            const Vector2 seen(stage.ViewCamera().ToViewport(Vector3(place)));
            EXPECT_LT(ScreenBounds(window).At(seen).y, ScreenBounds(At("Top/Name/txtName")).min.y)
                << ruvo->RuvoData().src << " " << size.x;
        }
    }
}

TEST_F(MyCreatures, HelpExplainsAllSkillIcons) {
    const auto shown = [](const host::Node& node) {
        std::set<std::string> names;
        for (const auto* image : node.GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActiveInHierarchy()) names.insert(image->GetSprite()->Name());
        }
        return names;
    };
    ShowRuvo(Me().Ruvos().GetAllRuvo().front());
    Tap("Middle/RuvoDetail/Basic/BtnInfo");
    const auto explained = shown(*Popups().back()->GetNode().Find("Bg/GameObject"));
    CloseAll();
    std::set<std::string> signs;
    for (const auto* skill : screen->GetNode().GetAllInChildren<SkillSigns>()) {
        signs.merge(shown(skill->GetNode()));
    }
    EXPECT_GT(signs.size(), 1u);
    EXPECT_THAT(explained, testing::IsSupersetOf(signs));

    Show("TeamEditLayer");
    Tap("Container/MemberGroup/CharacterSlot (2)/CharAttribute/Bg/RuvoDetail/SkillGroup/0");
    SaveScreenshot("SkillBubble");
    const auto inBubble = shown(Popups().back()->GetNode().GetInChildren<SkillSigns>()->GetNode());
    EXPECT_EQ(inBubble.size(), 2u);
    EXPECT_THAT(explained, testing::IsSupersetOf(inBubble));
}

TEST_F(MyCreatures, PreviewCanBeRotatedAndZoomed) {
    ShowRuvo(Me().Ruvos().GetAllRuvo().front(), true);
    const CharStutasReplaceEnv& stage =
        *At("Middle/CharPreview/World/Stage").Get<RuvoWindow>()->Stage();
    const auto yaw = [&] { return stage.CurrentRuvo()->GetNode().transform.EulerAngles().y; };
    const Vector2 middle = host::Finger::GetCenter(At("Middle/CharPreview/World/Stage"));
    finger.Press(middle);
    finger.MoveBy({40, 0}, 0.4);
    finger.Release();
    EXPECT_NEAR(yaw(), 320, 0.1f);
    SaveScreenshot("Preview");
    EXPECT_FALSE(At("Middle/LP").IsActive() || At("Middle/CharPreview/Level").IsActive());

    const auto getsReady = [&](double seconds) {
        finger.Press(middle);
        app.RunFor(seconds);
        finger.Release();
        app.RunFor(0.05);
        return stage.CurrentRuvo()->PlayingAnimation() == Def::AnimatType::Ready;
    };
    EXPECT_FALSE(getsReady(0.3));
    EXPECT_TRUE(getsReady(0.1));

    At("Middle/CharPreview/World/Stage").Get<RuvoWindow>()->SetZoom(0.5f);
    for (const host::Node* const place : {&stage.CharLocator(), &stage.EnvLocator()}) {
        EXPECT_LT(glm::distance(place->transform.Position(), Vector3(-0.35f, 0.1f, 4.2f)), 1e-5f);
    }
    const auto& sign = *At("BtnZoom/Image").Get<host::Image>();
    const auto nearer = sign.GetSprite();
    Tap(At("BtnZoom"), 0.6);
    SaveScreenshot("PreviewNear");
    EXPECT_NE(sign.GetSprite(), nearer);
    EXPECT_EQ(stage.CharLocator().transform.Position(), Vector3(0, 0, 2.9f));
    Tap(At("BtnZoom"), 0.6);
    EXPECT_EQ(sign.GetSprite(), nearer);
    EXPECT_EQ(stage.CharLocator().transform.Position(), Vector3(-0.7f, 0.2f, 5.5f));
}

TEST_F(MyCreatures, ReleaseNeedsConfirmationAndPaysCoins) {
    Me().Teams().SetTeam({});
    Show("GameInventoryLayer");
    SaveScreenshot("Inventory");
    Tap("Actions/Buttons/btnSell");
    auto& page = *At("Container/RuvoPage").Get<InventoryRuvoPage>();
    auto& grid = *page.GetNode().GetInChildren<GridView>();
    const auto pick = [&](int idx) { Tap(grid.GetCell(idx)->GetNode()); };
    const auto mark = [&](int idx) {
        const host::Node& word = *grid.GetCell(idx)->GetNode().Find("child/Selection");
        return word.IsActive() ? word.Find("txtSelection")->Get<UIText>()->GetText() : "";
    };
    for (int i = 0; i < 11; ++i) pick(i);
    EXPECT_EQ(mark(9) + "," + mark(10), "10,");
    pick(0);
    EXPECT_EQ(mark(0) + "," + mark(1) + "," + mark(9), ",1,9");
    SaveScreenshot("InventoryRelease");
    for (int i = 4; i < 10; ++i) pick(i);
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
    std::size_t shown = 0;
    for (const auto* const cell :
         Popups().back()->GetNode().GetAllInChildren<GameCharacterGridViewItemCell>()) {
        shown += cell->GetNode().IsActiveInHierarchy();
    }
    EXPECT_EQ(shown, 3u) << "all creatures are shown";
    KeepRequests();
    TapPopup("Bg/Buttons/BtnYes");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(ParseJson(sent[0], "sent").at("ruvoids").size(), 3u);
    EXPECT_EQ(Me().Money(), money);
    EXPECT_EQ(Me().Ruvos().GetCount(), count);
    CloseAll();
    Tap("Tabs/TgEgg");
    SaveScreenshot("InventoryEggs");
}

TEST_F(MyCreatures, TeamsKeepTheirLeader) {
    const RuvoList all = Me().Ruvos().GetAllRuvo();
    const std::string a = all[0]->UID(), b = all[1]->UID(), c = all[5]->UID();
    struct Case {
        int32_t team;
        Team::Members before;
        int32_t slot;
        std::shared_ptr<Ruvo> picked;
        Team::Members after;
        int told;
    };
    const Case cases[] = {
        {0, {a, b, ""}, 0, all[1], {b, a, ""}, 3},   {0, {a, b, ""}, 1, all[0], {b, a, ""}, 3},
        {0, {a, b, ""}, 1, all[1], {a, b, ""}, 3},   {0, {a, b, ""}, 2, all[5], {a, b, c}, 0},
        {0, {a, b, ""}, 0, nullptr, {a, b, ""}, -1}, {0, {a, "", ""}, 2, all[0], {a, "", ""}, -1},
        {3, {a, b, c}, 1, nullptr, {a, "", c}, 0},   {3, {a, b, c}, 0, nullptr, {"", b, c}, 0},
    };
    Show("TeamEditLayer");
    SaveScreenshot("TeamEdit");
    KeepRequests();
    auto& layer = dynamic_cast<TeamEditUILayer&>(*screen);
    for (const Case& one : cases) {
        std::vector<Team> teams;
        for (int i = 0; i < 5; ++i) teams.emplace_back(i);
        teams[0].UpdateMember(0, a);
        teams[static_cast<std::size_t>(one.team)].UpdateMember(
            std::vector(one.before.begin(), one.before.end()));
        Me().Teams().SetTeam(teams);
        int told = 0;
        const Subscription hearing =
            Me().Teams().OnTeamsChanged.Subscribe([&](const Team&) { ++told; });
        sent.clear();
        layer.OnTeamIdxChanged(one.team);
        layer.select(one.slot);
        Popups().back()->Dismiss();
        layer.OnRuvoSelectChanged(one.picked);
        const Team& team = *Me().Teams().GetTeam(one.team);
        EXPECT_EQ(team.GetMembers(), one.after);
        EXPECT_EQ(told, std::max(one.told, 0));
        ASSERT_EQ(sent.size(), one.told < 0 ? 0u : 1u);
        if (one.told < 0) continue;
        const Json record =
            ParseJson(sent[0], "sent").at("teams").at(static_cast<std::size_t>(one.team));
        EXPECT_EQ(record.at("teamname"), team.TeamName());
        EXPECT_EQ(record.at("uid").get<std::vector<std::string>>(),
                  std::vector(one.after.begin(), one.after.end()));
    }
}

TEST_F(MyCreatures, AnEmptyTeamHasNoBestCommand) {
    for (int32_t slot = 0; slot < 3; ++slot) Me().Teams().UpdateTeamMember(1, slot, "");
    Show("TeamEditLayer");
    const host::Node& best = *At("Container/BestCommandLocator/Best/Text").Parent();
    EXPECT_TRUE(best.IsActiveInHierarchy());
    Tap("Container/TeamIdx/btnNext");
    EXPECT_FALSE(best.IsActiveInHierarchy());
    Tap("Container/TeamIdx/btnNext");
    EXPECT_TRUE(best.IsActiveInHierarchy());
}

TEST_F(MyCreatures, PotionsAreNotWasted) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    ShowRuvo(ruvo);
    KeepRequests();
    // Only one potion is left.
    Me().UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, 1}});
    const auto offer = [] {
        const host::Node& popup = Popups().back()->GetNode();
        return popup.Find("Bg/Content/ItemList/Item/Btn/Label")->Get<UIText>()->GetText();
    };
    // A potion is used immediately, unless some of its life points would be wasted. In that case,
    // the player has to confirm.
    const std::pair<int32_t, std::size_t> cases[] = {
        {ruvo->MaxLP(), 0}, {ruvo->MaxLP() - 5, 1}, {ruvo->MaxLP() - 3, 0}};
    for (const auto& [lp, requests] : cases) {
        ruvo->ChangeLP(lp);
        sent.clear();
        Service<ServerLink>().pendingRequests.FailAll();
        Tap("Middle/LP");
        app.RunFor(0.4);
        SaveScreenshot("UseLpPotion");
        EXPECT_EQ(offer(), LanguageMgr::getText("common/useItem"));
        TapPopup("Bg/Content/ItemList/Item/Btn");
        EXPECT_EQ(sent.size(), requests) << lp;
        // At full life points, a message appears instead of the question.
        const auto* const yes = Popups().back()->GetNode().Find("Bg/Buttons/BtnYes");
        EXPECT_EQ(yes && yes->IsActive(), lp == ruvo->MaxLP() - 3);
        if (lp == ruvo->MaxLP() - 3) {
            TapPopup("Bg/Buttons/BtnYes");
            EXPECT_EQ(sent.size(), 1u);
        }
        CloseAll();
    }
    Tap("Middle/LP");
    Me().UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, 0}});
    EXPECT_EQ(offer(), LanguageMgr::getText("shop/buy"));
}

/// The player's possessions that these screens can change.
struct Belongings {
    int32_t money = 0, ruvos = 0, lifePoints = 0, potions = 0;
    std::vector<std::string> team;

    bool operator==(const Belongings&) const = default;
};

struct MyCreaturesWithDisconnects : MyCreatures {
    MyCreaturesWithDisconnects()
        : MyCreatures([](practice::Account& account) {
              AddWeeksOfProgress(account);
              for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 1;
          }) {}

    /// Returns a creature that isn't on any team and needs a potion.
    static std::shared_ptr<Ruvo> Free() {
        return Me()
            .Ruvos()
            .GetAllRuvo([](const Ruvo& ruvo) {
                return IsHatched(ruvo) && !Me().Ruvos().IsOnTeam(ruvo.UID()) && ruvo.LP() == 1;
            })
            .front();
    }
    static Belongings Now() {
        const auto& team = Me().Teams().GetTeam(0)->GetMembers();
        const auto potion = Me().Inventory().Get(std::to_string(Def::LpPotion));
        Belongings now{Me().Money(),
                       Me().Ruvos().GetCount(),
                       0,
                       potion ? potion->quantity : 0,
                       {team.begin(), team.end()}};
        for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) now.lifePoints += ruvo->LP();
        return now;
    }

    /// Each of these performs an action, and returns the possessions that the player should have
    /// afterwards.
    Belongings ChangeTeam() {
        Belongings after = Now();
        Show("TeamEditLayer");
        auto& layer = dynamic_cast<TeamEditUILayer&>(*screen);
        layer.select(1);
        Popups().back()->Dismiss();
        after.team[1] = Free()->UID();
        layer.OnRuvoSelectChanged(Free());
        return after;
    }
    Belongings Release() {
        Belongings after = Now();
        Show("GameInventoryLayer");
        Tap("Actions/Buttons/btnSell");
        auto& grid = *At("Container/RuvoPage").GetInChildren<GridView>();
        for (int i = 0;; ++i) {
            auto& cell = dynamic_cast<GameCharacterGridViewItemCell&>(*grid.GetCell(i));
            const Ruvo& ruvo = *cell.GetCachRuvo();
            if (Me().Ruvos().IsOnTeam(ruvo.UID())) continue;
            --after.ruvos;
            after.money += Def::GetReleaseValue(ruvo.Level());
            after.lifePoints -= ruvo.LP();
            Tap(cell.GetNode());
            break;
        }
        Tap("Actions/Buttons/btnSell");
        app.RunFor(0.5);
        finger.Tap(*Popups().back()->GetNode().Find("Bg/Buttons/BtnYes"));
        return after;
    }
    Belongings UsePotion() {
        Belongings after = Now();
        ShowRuvo(Free());
        Tap("Middle/LP");
        app.RunFor(0.4);
        --after.potions;
        after.lifePoints += Service<StaticDataContainer>().GetItemData()[Def::LpPotion].amount;
        finger.Tap(*Popups().back()->GetNode().Find("Bg/Content/ItemList/Item/Btn"));
        return after;
    }
};

TEST_F(MyCreaturesWithDisconnects, RequestsAreAtomicDespiteDisconnects) {
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::HP, false);
    for (const auto act :
         {&MyCreaturesWithDisconnects::ChangeTeam, &MyCreaturesWithDisconnects::Release,
          &MyCreaturesWithDisconnects::UsePotion}) {
        // Disconnects before the request is sent, or before the response arrives.
        for (const int frames : {0, 2, 30}) {
            const Belongings before = Now(), after = (this->*act)();
            for (int i = 0; i < frames; ++i) app.AdvanceFrame();
            game.RestartServerAndReturnHome();
            EXPECT_TRUE(Now() == before || Now() == after);
        }
        const Belongings after = (this->*act)();
        RunUntil([&] { return Now() == after; });
        CloseAll();
    }
    EXPECT_EQ(Service<RuvoSortingManager>().LastOption(), Def::SortingOptions::HP);
    EXPECT_FALSE(Service<RuvoSortingManager>().LastIsDescending());
}

using NewPlayer = AtHome;

TEST_F(NewPlayer, HandbookOpensOnlyKnownSpecies) {
    Enter();
    const UIHolder& holder = SceneManager::Instance().getScene()->GetUIHolder();
    auto& grid = *game.Open("GeneralCharacterHandBookLayer").GetNode().GetInChildren<GridView>();
    SaveScreenshot("HandBook");
    int met = 0, unmet = 0;
    for (int i = 0; i < 9; ++i) {
        const auto& cell = dynamic_cast<GameCharacterGridViewItemCell&>(*grid.GetCell(i));
        EXPECT_EQ(cell.GetNode().Find("child/Status/Text")->Get<UIText>()->GetText(),
                  Format("<size=28>No. {0:000}</size>", i + 1));
        const bool isMet = !Me().Ruvos().IsNew(cell.GetCachRuvo()->PID());
        EXPECT_EQ(cell.GetNode().Find("child/imgUnknown")->IsActive(), !isMet);
        if ((isMet ? met : unmet)++ > 0) continue;
        finger.Tap(cell.GetNode());
        app.RunFor(2);
        EXPECT_EQ(holder.Current()->GetNode().Name(),
                  isMet ? "GameCharacterInfoLayer" : "GeneralCharacterHandBookLayer");
        game.Open("GeneralCharacterHandBookLayer");
    }
    EXPECT_TRUE(met > 0 && unmet > 0);
}

TEST_F(MyCreatures, ExhaustedCreatureStillShowsAttributeGains) {
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    const int32_t before = ruvo->Exp();
    ruvo->LevelUp(ruvo->RuvoData().GetRequiredExp(ruvo->Level() + 1));
    ruvo->ChangeLP(0);
    auto& popup = *OpenPopup<BattleResultPopupCharHUD>();
    popup.SetDisplay(ruvo, ruvo->Exp() - before, {});
    const host::Node& life = *popup.GetNode().Find("RuvoDetail/Basic/Attribute/0 (1)/BgR/txtValue");
    EXPECT_THAT(life.Get<host::Text>()->GetText(), testing::Not(testing::HasSubstr("+0")));
    const host::Node& chart = *popup.GetNode().Find("RuvoDetail/Basic/Value/OutStandValue");
    EXPECT_THAT(chart.Get<host::Polygon>()->Corners(), testing::Each(testing::Gt(0.05f)));
}

struct CreatureCounters : MyCreatures {
    CreatureCounters()
        : MyCreatures([](practice::Account& account) {
              AddWeeksOfProgress(account);
              account.profile.ruvos->push_back(practice::MakeRuvo(7, "", RuvoStatus::kLocateGuild));
              account.profile.ruvos->back()->hatchTimeStamp = practice::Now() + 3600;
              for (const int32_t species : {1, 2, 4}) {
                  account.profile.onceRuvos->push_back(practice::MakeSnapshot(
                      practice::MakeRuvo(species, "", RuvoStatus::kLocateUnknown)));
              }
          }) {}
};

TEST_F(CreatureCounters, CountersIncludeEggsAndFilteredCreatures) {
    Show("GameInventoryLayer");
    const auto hatched = Me().Ruvos().GetAllRuvo(IsHatched).size();
    EXPECT_THAT(TextAt("RuvoCounter/Text"), testing::HasSubstr(Format("(Ruvo {0} +", hatched)));
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true, {Def::Nature::Fire});
    Show("GameOnceRuvoLayer");
    EXPECT_THAT(TextAt("RuvoCounter/Text"), testing::StartsWith("3/"));
}

TEST_F(MyCreatures, OtherListsOpen) {
    RegisterWaitingComponents();
    for (const char* const name : {"GameInventoryLayer_Item", "GameOnceRuvoLayer",
                                   "GameCharacterListLayer", "GameCharacterSellLayer"}) {
        Show(name);
        SaveScreenshot(name);
        EXPECT_TRUE(At("Container").IsActiveInHierarchy());
    }
}

}  // namespace
}  // namespace ruvo
