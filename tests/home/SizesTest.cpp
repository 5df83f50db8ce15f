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
#include "tests/screens/OfflineGame.h"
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

/// Returns the names of a folder's templates, filtered by the environment variable SCREENS.
std::set<std::string> GetTemplateNames(const std::filesystem::path& folder) {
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
std::set<std::string> GetPopups() {
    std::set<std::string> popups = GetTemplateNames("Prefab/HUD");
    // These show different parts depending on their data.
    for (const char* const name :
         {"AllianceManageHUD", "BattleResultPopup", "BattleResultPopupCharHUD",
          "GameStartAnimation", "UseItemHUD"}) {
        popups.erase(name);
    }
    return popups;
}
HUD& OpenWithQuestion(const std::string& popupName) {
    HUD& popup = *HUDController::createHUD(
        "A question", "Is there room for these words on every phone and tablet?", popupName,
        HUD::HUDType::kTrueFalseClose);
    popup.GetNode().SetName(popupName);
    host::Application::Current().RunFor(0.5);
    return popup;
}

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

    /// Returns the names of all screens that the home scene can open.
    static std::set<std::string> GetScreensOfHome() {
        std::set<std::string> screens = GetTemplateNames("UILayer");
        const char* const partsOfOtherScreens[] = {"AllianceDetailInputSubLayer",
                                                   "AllianceDetailSubLayer",
                                                   "AllianceJoinGroupLayer", "HomeDefaultOverlay"};
        const char* const screensOfOtherScenes[] = {"BattleHUD", "GameGetNewCharacterLayer",
                                                    "StickerLayer", "UiGameStartVideo"};
        for (const char* const name : partsOfOtherScreens) screens.erase(name);
        for (const char* const name : screensOfOtherScenes) screens.erase(name);
        return screens;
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
    void CheckOtherTabs(const host::Node& screen) {
        const Surroundings surroundings = GetSurroundings();
        for (const host::Toggle* const tab : screen.GetAllInChildren<host::Toggle>()) {
            if (!IsClosedTab(*tab)) continue;
            finger.Tap(tab->GetNode());
            app.RunFor(1);
            CheckLayout(screen, surroundings, "-" + tab->GetNode().Name());
        }
    }
    static bool IsClosedTab(const host::Toggle& toggle) {
        // All teams look the same.
        const bool isTeam = toggle.GetNode().Name().starts_with("idx");
        return !isTeam && !toggle.IsOn() && toggle.GetNode().IsActiveInHierarchy();
    }

    /// The devices on which each problem occurs.
    std::map<std::string, std::string> problems;
};

TEST_F(DeviceSizes, EveryScreenFits) {
    for (const std::string& name : GetScreensOfHome()) {
        SCOPED_TRACE(name);
        const host::Node& screen = OpenWithParent(name);
        EXPECT_EQ(screen.Name(), name);
        CheckLayout(screen, GetSurroundings());
        CheckOtherTabs(screen);
    }
}

/// A fixture for screens that look different once a creature is selected.
struct DeviceSizesWithCreature : DeviceSizes {
    const host::Node& OpenBreedingScreen() {
        auto& screen = Open<CoupleUILayer>(Def::GameCoupleLayer);
        const std::pair<std::string, std::shared_ptr<Ruvo>> parents[] = {
            {"ParentL", GetRuvo()}, {"ParentR", Me().Ruvos().GetAllRuvo().at(5)}};
        for (const auto& [slot, ruvo] : parents) {
            finger.Tap("UIHolder/GameCoupleLayer/Container/" + slot + "/UIButton");
            app.RunFor(0.5);
            HUDController::Instance().findHUD<RuvoSelectHUD>()->Dismiss();
            app.RunFor(0.5);
            screen.OnRuvoSelectChanged(ruvo);
        }
        app.RunFor(1);
        return screen.GetNode();
    }
    const host::Node& OpenSellPage() {
        auto& screen = Open<TradeLayer>("TradeLayer");
        screen.GotoPage(TradeLayer::Page::Sell);
        app.RunFor(0.5);
        screen.GetNode().Find("Container/Sell")->Get<TradeSell>()->OnRuvoSelectChanged(GetRuvo());
        app.RunFor(1);
        return screen.GetNode();
    }
    BattleResultPopupCharHUD& OpenLevelUpPopup() {
        auto& popup = *OpenPopup<BattleResultPopupCharHUD>();
        popup.SetDisplay(GetRuvo(), GetRuvo()->Exp(), {});
        app.RunFor(2);
        return popup;
    }
    const host::Node& OpenNewCreatureScreen() {
        SceneManager::Instance().pushCutScene(
            Def::GameGetNewCharacterCutScene,
            {{NewCreature::kRuvo, GetRuvo()}, {NewCreature::kIsNew, true}});
        app.RunFor(4);
        return *Service<host::Scenes>().FindNodeByPath(
            "GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer");
    }
    static std::shared_ptr<Ruvo> GetRuvo() { return Me().Ruvos().GetAllRuvo().at(0); }
};

TEST_F(DeviceSizesWithCreature, ScreensFit) {
    CheckLayout(OpenBreedingScreen(), Surroundings::Hidden, "-chosen");
    CheckLayout(OpenSellPage(), Surroundings::Hidden, "-chosen");
    BattleResultPopupCharHUD& levelUpPopup = OpenLevelUpPopup();
    CheckLayout(levelUpPopup.GetNode(), Surroundings::Visible);
    levelUpPopup.Dismiss();
    CheckLayout(OpenNewCreatureScreen(), Surroundings::Hidden);
}

struct DeviceSizesInDungeon : DeviceSizes {
    /// Opens the first chapter, which reveals its levels.
    void OpenFirstChapter() {
        chapterList = &Open<UIBaseView>(Def::DungeonSelectLayer).GetNode();
        finger.Tap(*GetFirstChapter().Find("Content"));
        app.RunFor(2);
    }
    void OpenFirstLevel() {
        finger.Tap(*GetFirstChapter().Find("SubContent/Container/SubDungeonGridViewItem0"));
        app.RunFor(2);
    }
    const host::Node& GetFirstChapter() const {
        // Events come first.
        return chapterList->GetInChildren<VExpandGridView>()
            ->GetCell(CountEventChapters())
            ->GetNode();
    }
    static const host::Node& GetScreen() {
        return SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
    }
    void StartBattle() {
        const auto fighter = Def::RuvoToCharacter(*Me().Ruvos().GetAllRuvo().front());
        BattleSceneData battle;
        battle.gameMode = Def::GameBattleMode::PVPRescue;
        battle.enemyData = {
            {.position = Def::MainGameTeamLocator::Mid, .cost = 1, .enermy = fighter}};
        LocalDataMgr::Instance().BattleAuto = false;
        SceneManager::Instance().replaceScene("MainGame2", ToDictionary(battle));
        RunUntil([] {
            return GetBattleUi() &&
                   GetBattleUi()->CurrentMode() == BattleUIDisplayMgr::UIMode::Input;
        });
    }
    static const BattleUIDisplayMgr* GetBattleUi() {
        return Service<host::Scenes>().FindComponent<BattleUIDisplayMgr>();
    }

    const host::Node* chapterList = nullptr;
};

TEST_F(DeviceSizesInDungeon, ChapterAndLevelFit) {
    OpenFirstChapter();
    CheckLayout(GetScreen(), Surroundings::Hidden, "-chapter");
    OpenFirstLevel();
    CheckLayout(GetScreen(), Surroundings::Hidden, "-level");
}

TEST_F(DeviceSizesInDungeon, BattleScreenFits) {
    StartBattle();
    constexpr double ballsSlideIn = 2;
    app.RunFor(ballsSlideIn);
    CheckLayout(GetBattleUi()->GetNode(), Surroundings::Visible);
}

TEST_F(DeviceSizes, EveryPopupFits) {
    for (const std::string& name : GetPopups()) {
        SCOPED_TRACE(name);
        HUD& popup = OpenWithQuestion(name);
        CheckLayout(popup.GetNode(), Surroundings::Visible);
        popup.Dismiss();
        app.RunFor(0.1);
    }
}

struct Popups : OfflineGame {
    static const host::Node* FindCloseButton(const HUD& popup) {
        for (const UIButton* const button : popup.GetNode().GetAllInChildren<UIButton>()) {
            const host::Node& node = button->GetNode();
            if (node.Name() == "BtnCloseHUD" && node.IsActiveInHierarchy()) return &node;
        }
        return nullptr;
    }
};

TEST_F(Popups, CanBeClosedWithCloseButton) {
    // Players close these popups with other buttons, or can't close them.
    const std::set<std::string> popupsWithoutCloseButton = {
        "AppUpdateHUD",      "BattleSettingHUD", "LoadingHUD",    "MailDetailHUD",
        "RealtimeInviteHUD", "RuvoSelectHUD",    "SkillDetailHUD"};
    for (const std::string& name : GetPopups()) {
        if (popupsWithoutCloseButton.contains(name)) continue;
        SCOPED_TRACE(name);
        const host::Ref popup = &OpenWithQuestion(name);
        const host::Node* const closeButton = FindCloseButton(*popup);
        ASSERT_TRUE(closeButton);
        finger.Tap(*closeButton);
        EXPECT_FALSE(popup);
    }
}

}  // namespace
}  // namespace ruvo
