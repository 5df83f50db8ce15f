#include <filesystem>
#include <map>
#include <set>

#include "app/model/LocalDataMgr.h"
#include "battle/hud/BattleResultPopupCharHUD.h"
#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/rules/BattleSetup.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/def/Screens.h"
#include "economy/breeding/CoupleUILayer.h"
#include "economy/hatching/GameHatchScene.h"
#include "economy/market/TradeLayer.h"
#include "economy/market/TradeSell.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Residents.h"
#include "tests/screens/ControlWatch.h"
#include "tests/screens/GameWithServer.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// A device's screen, in pixels.
struct Device {
    std::string name;
    Vector2 size;
    EdgeInsets safeAreaInsets;
};
const std::vector<Device> devices = {
    {"usual", {540, 960}, {}},
    {"small", {360, 640}, {0, 24, 0, 12}},
    {"long", {1080, 2520}, {}},
    {"notch", {360, 800}, {0, 36, 0, 18}},
    {"island", {393, 852}, {0, 59, 0, 34}},
    {"tablet", {768, 1024}, {}},
    {"bar", {768, 1024}, {0, 24, 0, 20}},
    {"wide", {1920, 1080}, {}},
};

/// A fixture that checks whether screens and popups fit on all devices. `PICTURES=/tmp` saves
/// screenshots, and `SCREENS=Team` only checks screens with "Team" in their names.
struct DeviceSizes : GameWithServer {
    void SetUp() override {
        // Large enough for screenshots of all devices.
        setenv("WIDTH", "1920", 1);
        setenv("HEIGHT", "2520", 1);
        const auto accounts = folder / "accounts";
        practice::UpdateNpcAccounts(accounts);
        StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddFriendsAndAlliance(account, accounts);
            // The longest name and the largest numbers that the game should expect.
            account.profile.alias = "Bartholomew of Wales";
            account.profile.money = 123'456'789;
            account.profile.gems = 1'234'567;
        });
    }
    void TearDown() override {
        for (const auto& [problem, where] : problems) ADD_FAILURE() << problem << ":" << where;
    }

    /// Returns the names of a folder's templates, filtered by the environment variable SCREENS.
    static std::set<std::string> GetTemplateNames(const std::filesystem::path& folder) {
        const char* const nameFilter = std::getenv("SCREENS");
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator("assets/builtin" / folder)) {
            const std::string name = entry.path().stem().string();
            if (entry.is_regular_file() &&
                name.find(nameFilter ? nameFilter : "") != std::string::npos) {
                names.insert(name);
            }
        }
        return names;
    }

    /// Whether other objects may be visible around and behind a screen.
    enum class Surroundings { Hidden, Visible };

    /// Checks the layout of a screen or popup on all devices. If its surroundings must be hidden,
    /// also reports areas without graphics. `state` distinguishes the screenshots of one screen.
    void CheckLayout(const host::Node& root, Surroundings surroundings,
                     const std::string& state = "") {
        const std::string name = root.Name() + state;
        auto& screen = Service<host::Screen>();
        for (const Device& device : devices) {
            screen.SetSafeAreaInsets(device.safeAreaInsets);
            screen.Resize(device.size);
            app.RunFor(0.1);
            SaveScreenshot(name + "-" + device.name);
            std::set<std::string> newProblems = FindUnreachableControls(root);
            newProblems.merge(FindCoveredTexts(root));
            newProblems.merge(FindLowContrastTexts(root));
            if (surroundings == Surroundings::Hidden && !IsScreenCovered())
                newProblems.insert(name + " shows bars");
            for (const std::string& problem : newProblems) problems[problem] += " " + device.name;
        }
        screen.SetSafeAreaInsets({});
        screen.Resize(devices.front().size);
    }

    /// Opens a screen. If it is a page of another screen, opens that one first.
    const host::Node& OpenWithParent(const std::string& name) {
        const std::string parent = name.starts_with("Alliance") ? "AllianceMainLayer"
                                   : name.starts_with("Friend") ? "GameFriendLayer"
                                                                : name;
        const host::Node& screen = game.Open(parent, DefaultScreenData(parent)).GetNode();
        if (name == parent) return screen;
        UIHolder& pages = *screen.GetInChildren<UIHolder>();
        pages.Push(name, DefaultScreenData(name));
        app.RunFor(2);
        return pages.Current()->GetNode();
    }
    static Surroundings GetSurroundings() {
        const UIHolder& screens = SceneManager::Instance().getScene()->GetUIHolder();
        const std::string background = screens.BackgroundController().Current()->GetNode().Name();
        // Without a background, the town is visible behind the screen.
        return background == "EmptyBg" ? Surroundings::Visible : Surroundings::Hidden;
    }
    static bool IsClosedTab(const host::Toggle& toggle) {
        // All teams look the same.
        const bool isTeam = toggle.GetNode().Name().starts_with("idx");
        return !isTeam && !toggle.IsOn() && toggle.GetNode().IsActiveInHierarchy();
    }
    static const host::Node* FindCloseButton(const HUD& popup) {
        for (const UIButton* const button : popup.GetNode().GetAllInChildren<UIButton>()) {
            const host::Node& node = button->GetNode();
            if (node.Name() == "BtnCloseHUD" && node.IsActiveInHierarchy()) return &node;
        }
        return nullptr;
    }

    /// The devices on which each problem occurs.
    std::map<std::string, std::string> problems;
};

TEST_F(DeviceSizes, EveryScreenFits) {
    // These are parts of other screens, or belong to other scenes.
    const std::set<std::string> excludedScreens = {"AllianceDetailInputSubLayer",
                                                   "AllianceDetailSubLayer",
                                                   "AllianceJoinGroupLayer",
                                                   "BattleHUD",
                                                   "HomeDefaultOverlay",
                                                   "StickerLayer",
                                                   "UiGameStartVideo"};
    host::Node& homeMenus = *Service<host::Scenes>().FindNodeByPath("Home/TopUIHolder");
    for (const std::string& name : GetTemplateNames("UILayer")) {
        if (excludedScreens.contains(name)) continue;
        SCOPED_TRACE(name);
        homeMenus.SetActive(name == Def::HomeDefaultLayer);
        const host::Node& screen = OpenWithParent(name);
        ASSERT_EQ(screen.Name(), name);
        const Surroundings surroundings = GetSurroundings();
        CheckLayout(screen, surroundings);
        for (const host::Toggle* const tab : screen.GetAllInChildren<host::Toggle>()) {
            if (!IsClosedTab(*tab)) continue;
            finger.Tap(tab->GetNode());
            app.RunFor(1);
            CheckLayout(screen, surroundings, "-" + tab->GetNode().Name());
        }
    }
}

TEST_F(DeviceSizes, ScreensWithSelectedCreatureFit) {
    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    const std::pair<std::string, std::shared_ptr<Ruvo>> parents[] = {{"ParentL", ruvos.at(0)},
                                                                     {"ParentR", ruvos.at(5)}};
    for (const auto& [slot, ruvo] : parents) {
        finger.Tap("UIHolder/GameCoupleLayer/Container/" + slot + "/UIButton");
        app.RunFor(0.5);
        HUDController::Instance().findHUD<RuvoSelectHUD>()->Dismiss();
        app.RunFor(0.5);
        couple.OnRuvoSelectChanged(ruvo);
    }
    app.RunFor(1);
    CheckLayout(couple.GetNode(), Surroundings::Hidden, "-chosen");

    auto& market = Open<TradeLayer>("TradeLayer");
    market.GotoPage(TradeLayer::Page::Sell);
    app.RunFor(0.5);
    market.GetNode().Find("Container/Sell")->Get<TradeSell>()->OnRuvoSelectChanged(ruvos.at(0));
    app.RunFor(1);
    CheckLayout(market.GetNode(), Surroundings::Hidden, "-chosen");

    auto& levelUpPopup = *OpenPopup<BattleResultPopupCharHUD>();
    levelUpPopup.SetDisplay(ruvos.at(0), ruvos.at(0)->Exp(), {});
    app.RunFor(2);
    CheckLayout(levelUpPopup.GetNode(), Surroundings::Visible);
    levelUpPopup.Dismiss();

    SceneManager::Instance().pushCutScene(
        Def::GameGetNewCharacterCutScene,
        {{NewCreature::kRuvo, ruvos.at(0)}, {NewCreature::kIsNew, true}});
    app.RunFor(4);
    CheckLayout(*Service<host::Scenes>().FindNodeByPath(
                    "GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer"),
                Surroundings::Hidden);
}

TEST_F(DeviceSizes, DungeonScreensFit) {
    const int firstStoryChapter = CountEventChapters();
    const host::Node& chapters = Open<UIBaseView>(Def::DungeonSelectLayer).GetNode();
    const host::Node& chapter =
        chapters.GetInChildren<VExpandGridView>()->GetCell(firstStoryChapter)->GetNode();
    finger.Tap(*chapter.Find("Content"));
    app.RunFor(2);
    CheckLayout(chapters, Surroundings::Hidden, "-levels");

    finger.Tap(*chapter.Find("SubContent/Container/SubDungeonGridViewItem0"));
    app.RunFor(2);
    const UIHolder& screens = SceneManager::Instance().getScene()->GetUIHolder();
    CheckLayout(screens.Current()->GetNode(), Surroundings::Hidden, "-level");
}

TEST_F(DeviceSizes, BattleScreenFits) {
    const auto fighter = Def::RuvoToCharacter(*Me().Ruvos().GetAllRuvo().front());
    BattleSceneData battle;
    battle.gameMode = Def::GameBattleMode::PVPRescue;
    battle.enemyData = {{.position = Def::MainGameTeamLocator::Mid, .cost = 1, .enermy = fighter}};
    LocalDataMgr::Instance().BattleAuto = false;
    SceneManager::Instance().replaceScene("MainGame2", ToDictionary(battle));
    const auto getBattleUi = [] {
        return Service<host::Scenes>().FindComponent<BattleUIDisplayMgr>();
    };
    using Mode = BattleUIDisplayMgr::UIMode;
    RunUntil([&] { return getBattleUi() && getBattleUi()->CurrentMode() == Mode::Input; });
    // The balls are still sliding in.
    app.RunFor(2);
    CheckLayout(getBattleUi()->GetNode(), Surroundings::Visible);
}

TEST_F(DeviceSizes, EveryPopupFitsAndCanBeClosed) {
    // These popups show different parts depending on their data.
    const std::set<std::string> excludedPopups = {"AllianceManageHUD", "BattleResultPopup",
                                                  "BattleResultPopupCharHUD", "GameStartAnimation",
                                                  "UseItemHUD"};
    for (const std::string& name : GetTemplateNames("Prefab/HUD")) {
        if (excludedPopups.contains(name)) continue;
        SCOPED_TRACE(name);
        const host::Ref<HUD> popup = HUDController::createHUD(
            "A question", "Is there room for these words on every phone and tablet?", name,
            HUD::HUDType::kTrueFalseClose);
        popup->GetNode().SetName(name);
        app.RunFor(0.5);
        CheckLayout(popup->GetNode(), Surroundings::Visible);
        if (const host::Node* const cross = FindCloseButton(*popup)) {
            finger.Tap(*cross);
            EXPECT_FALSE(popup) << "the close button doesn't work";
        }
        if (popup) popup->Dismiss();
        app.RunFor(0.1);
    }
}

}  // namespace
}  // namespace ruvo
