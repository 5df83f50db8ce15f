#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "battle/hud/BattleResultPopup.h"
#include "battle/hud/waiting/BattleResultLayer.h"
#include "battle/hud/waiting/RuvoDetailBattleResult.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Creatures.h"
#include "host/device/AudioPlayer.h"
#include "host/objects/ComponentRegistry.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "tools/gallery/BattleShow.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

using enum Def::GameBattleMode;
using testing::ElementsAre;
using testing::StartsWith;

/// A scene that records which screen it should open.
class PushedScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { push = data.Get(kPushUI).value_or(""); }
    std::string push;
};

/// Counts the level-up sounds and the trophy fanfares.
struct SoundCounter : host::AudioOutput {
    void Play(const std::filesystem::path& file) override {
        levelUpCount += file.stem() == "UI_PlayerLvUp";
        fanfareCount += file.stem() == "PVP_Trophy";
    }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}
    int levelUpCount = 0, fanfareCount = 0;
};

/// A fixture for the popup that shows the result of a battle.
struct Result : Game {
    /// Creatures of the player. The levels of Cindle and Flarrot start at 0, 100, 300 and 600
    /// experience.
    static constexpr const char *cindle = "r1", *toastoise = "r2", *flarrot = "r3",
                                *willowump = "r5";
    static inline const ItemInstance coins{1, Def::ItemCategory::Coins, 340};
    /// The time from the start of a page until the player can continue, in seconds.
    static constexpr double cooldown = 0.5;
    /// The time in which the experience page slides in and waits, in seconds.
    static constexpr double pageChange = 0.3 + 0.3;

    Result() {
        // `LoadGameData` keeps tables that are already loaded.
        Service<StaticDataContainer>().Load(GetTables());
        LoadGameData();
        SignIn();
        Service<host::AudioPlayer>().SetOutput(&sounds);
        Service<host::ComponentRegistry>().Register<PushedScene>();
        // The result popup returns from the battle to the previous scene.
        for (const char* const scene : {"Hall", "Fight"}) {
            Write("Scenes/" + std::string(scene) + ".json", R"({"PushedScene": {}})");
            OpenScene(scene);
        }
        page = &host::CreateNode<host::Canvas>("Page");
    }
    /// Returns the game's static data with round levels. Reads the file only once, to save time.
    static const Json& GetTables() {
        static const Json tables = [] {
            Json newTables = ReadStaticData();
            newTables["exp1"] = {0, 100, 300, 600};
            return newTables;
        }();
        return tables;
    }
    void OpenScene(const char* name) {
        SceneManager::Instance().replaceScene(name);
        WaitForScene();
    }
    void WaitForScene() { app.RunFor(1.2); }

    Battle& StartBattle(Def::GameBattleMode mode) {
        if (const auto* const previousBattle = MainGameMgr::TryGetInstance())
            previousBattle->GetNode().DestroyImmediate();
        BattleSetup setup = MakeRandomBattle(1);
        setup.gameMode = mode;
        auto& game = host::CreateNode("Battle").Add<MainGameMgr>();
        game.Init(setup, {stage, display, services});
        return game.GetBattle();
    }
    /// Opens the popup with `result`, which is a defeat by default.
    void ShowResult() {
        const auto& ownedRuvos = Me().Ruvos();
        RuvoList team;
        for (const RuvoExp& expGain : result.ruvoExp) {
            if (auto ruvo = ownedRuvos.getRuvo(expGain.ruvoid)) team.push_back(std::move(ruvo));
        }
        popup = host::CreateFromTemplate("Prefab/HUD/BattleResultPopup").Get<BattleResultPopup>();
        popup->PreloadAssets(team);
        popup->GetNode().SetActive(false);
        popup->setData({{BattleResultPopup::kResultData, result}});
        popup->Show();
        popup->Init();
    }
    /// Opens the popup after a won battle in a dungeon.
    void ShowVictory(std::vector<RuvoExp> expGains = {}) {
        StartBattle(PVE);
        result.isWin = true;
        result.ruvoExp = std::move(expGains);
        ShowResult();
    }
    /// Sets a creature's experience, including that from the battle.
    static void SetExp(const char* uid, int32_t exp) {
        const auto ruvo = Me().Ruvos().getRuvo(uid);
        RuvoValues values = ruvo->Values();
        values.exp = exp;
        ruvo->UpdateRuvo(values);
    }

    host::Node& FindNode(const std::string& path) {
        return *popup->GetNode().Find("Content/" + path);
    }
    std::string GetTextAt(const std::string& path) {
        return FindNode(path).Get<host::Text>()->GetText();
    }
    std::string GetAdvice() { return GetTextAt("Lost/Advice"); }
    float GetPortraitX(const std::string& slot) {
        return host::Finger::GetCenter(FindNode("Title/Team/" + slot + "/Icon")).x;
    }
    static float GetScreenCenterX() { return Service<host::Screen>().Size().x / 2; }
    /// Returns the quantities of the rewards, in their order on the screen.
    std::vector<std::string> GetRewardCounts() {
        std::vector<std::string> counts;
        const host::Node& cells = FindNode("PageHandle/ItemGroup/ItemLayout");
        for (int i = 0; i < cells.ChildCount(); ++i) {
            counts.push_back(cells.Child(i).Find("Count/Text")->Get<host::Text>()->GetText());
        }
        return counts;
    }
    static BattleClearManager GetClearConditions(int32_t dungeonLevel) {
        const auto& data = Service<StaticDataContainer>();
        return BattleClearManager(data.GetDungeonLevelDataByID(dungeonLevel));
    }
    /// Returns the level that the experience page shows for the first creature.
    std::string GetShownLevel() {
        return GetTextAt("PageHandle/RuvoGroup/Ruvo (0)/CharPreviewLocator/CharPreview/LvBg/TxtLv");
    }
    std::string GetShownExp() {
        return GetTextAt("PageHandle/RuvoGroup/Ruvo (0)/ExpGroup/EXP/ExpPercent");
    }
    bool CanContinue() { return FindNode("Next").IsActive(); }
    /// Waits until the player can continue, and returns how many seconds that took.
    double WaitUntilContinuable() {
        const double start = Service<host::Clock>().Time();
        while (!CanContinue() && Service<host::Clock>().Time() < start + 20) app.AdvanceFrame();
        return Service<host::Clock>().Time() - start;
    }
    void Tap() {
        host::Finger().TapImmediately(host::Finger::GetCenter(FindNode("btnConfirm")));
        app.AdvanceFrame();
    }
    void ContinueToExperience() {
        WaitUntilContinuable();
        Tap();
    }
    /// Returns the stage on which creatures with a new level appear.
    static CharStutasReplaceEnv& GetCreatureStage() {
        return dynamic_cast<CharStutasReplaceEnv&>(*EnvReplaceMgr::Instance().GetCurrent());
    }
    static std::string GetPushedScreen() {
        return dynamic_cast<PushedScene&>(*SceneManager::Instance().getScene()).push;
    }

    BattleResultData result;
    SoundCounter sounds;
    /// A canvas in the battle scene.
    host::Ref<host::Node> page;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    host::Ref<BattleResultPopup> popup;
};

TEST_F(Result, EarlyTapAfterVictoryIsIgnored) {
    ShowVictory();
    Tap();
    EXPECT_NEAR(WaitUntilContinuable(), cooldown, 0.05);
}

TEST_F(Result, EarlyTapAfterDefeatIsIgnored) {
    StartBattle(PVE);
    ShowResult();
    Tap();
    EXPECT_NEAR(WaitUntilContinuable(), cooldown, 0.05);
}

// Rewards

TEST_F(Result, ManyRewardsDoNotCoverPrompt) {
    constexpr int rewardCount = 12;
    result.items.assign(rewardCount, {.id = Def::LpPotion, .quantity = 1});
    ShowVictory();
    WaitUntilContinuable();
    const host::Node& rewards = FindNode("PageHandle/ItemGroup/ItemLayout");
    EXPECT_EQ(rewards.ChildCount(), rewardCount);
    EXPECT_GT(ScreenBounds(rewards).min.y, ScreenBounds(FindNode("Next")).max.y);
}

TEST_F(Result, TrophiesComeBeforeOtherRewards) {
    result.items = {coins};
    result.deltaTrophies = 7;
    ShowVictory();
    EXPECT_THAT(GetRewardCounts(), ElementsAre("x7", "x340"));
}

TEST_F(Result, OnlyEggsHaveEggIcon) {
    constexpr int32_t cindleId = 1, cindleItem = 11;
    const auto creature = CreateRuvo("creature", cindleId);
    const auto egg = CreateRuvo("egg", cindleId, RuvoStatus::kLocateEgg);
    result.items = {{cindleItem, Def::ItemCategory::Ruvo, 1, creature},
                    {cindleItem, Def::ItemCategory::Ruvo, 1, egg}};
    ShowVictory();
    const auto eggIcons = FindNode("PageHandle/ItemGroup/ItemLayout")
                              .GetAllInChildren<GameCharacterGridViewItemCell_Egg>();
    ASSERT_EQ(eggIcons.size(), 2u);
    EXPECT_FALSE(eggIcons[0]->GetNode().IsActive());
    EXPECT_TRUE(eggIcons[1]->GetNode().IsActive());
}

TEST_F(Result, StarsShowCompletedMissions) {
    result.rewardMask = Def::RewardMask::kFirstMissionClear | Def::RewardMask::kThirdRewardClear;
    ShowVictory();
    const std::string stars = "PageHandle/ItemGroup/StarGroup/";
    EXPECT_TRUE(FindNode(stars + "0/Image").IsActive());
    EXPECT_FALSE(FindNode(stars + "1/Image").IsActive());
    EXPECT_TRUE(FindNode(stars + "2/Image").IsActive());
}

TEST_F(Result, OnlyGainedTrophiesPlayFanfare) {
    StartBattle(PVPAggression);
    result.isWin = true;
    result.items = {coins};
    ShowResult();
    EXPECT_EQ(sounds.fanfareCount, 0);

    result.deltaTrophies = 7;
    ShowResult();
    EXPECT_EQ(sounds.fanfareCount, 1);
}

TEST_F(Result, LostTrophiesPlayNoFanfare) {
    StartBattle(PVPAggression);
    result.items = {coins};
    result.deltaTrophies = -2;
    ShowResult();
    EXPECT_EQ(sounds.fanfareCount, 0);
}

TEST_F(Result, TeamOfTwoIsCentred) {
    ShowVictory({{cindle, 10}, {toastoise, 10}});
    EXPECT_NEAR((GetPortraitX("Left") + GetPortraitX("Middle")) / 2, GetScreenCenterX(), 1);
}

TEST_F(Result, TeamOfThreeIsCentred) {
    ShowVictory({{cindle, 10}, {toastoise, 10}, {flarrot, 10}});
    EXPECT_NEAR(GetPortraitX("Middle"), GetScreenCenterX(), 1);
}

// Experience

TEST_F(Result, ExperienceIsAddedOnSecondPage) {
    // Levels 2, 3 and 4 start at 100, 300 and 600 experience.
    SetExp(cindle, 25 + 425);
    ShowVictory({{cindle, 425}});
    const auto& bar =
        *FindNode("PageHandle/RuvoGroup/Ruvo (0)/ExpGroup/bar/Image").Get<host::Image>();
    EXPECT_EQ(GetShownLevel(), "Lv 1");
    EXPECT_EQ(GetShownExp(), "Exp 25/100");
    EXPECT_EQ(bar.FillAmount(), 0.25f);

    ContinueToExperience();
    WaitUntilContinuable();
    EXPECT_EQ(GetShownLevel(), "Lv 3");
    EXPECT_EQ(GetShownExp(), "Exp 150/300");
    EXPECT_FLOAT_EQ(bar.FillAmount(), 0.5f);
}

TEST_F(Result, ExperienceRisesLevelByLevel) {
    SetExp(cindle, 50 + 400);
    ShowVictory({{cindle, 400}});
    ContinueToExperience();
    std::vector<std::string> levels{GetShownLevel()};
    for (int frame = 0; frame < 1000 && !CanContinue(); ++frame) {
        app.AdvanceFrame();
        if (GetShownLevel() != levels.back()) levels.push_back(GetShownLevel());
    }
    EXPECT_THAT(levels, ElementsAre("Lv 1", "Lv 2", "Lv 3"));
    EXPECT_EQ(sounds.levelUpCount, 2);
}

TEST_F(Result, ExperienceBarPausesAtEachNewLevel) {
    SetExp(cindle, 50 + 400);
    ShowVictory({{cindle, 400}});
    ContinueToExperience();
    // The bar starts and ends half full, and is filled once in between.
    constexpr double fullBar = 0.5, filling = (0.5 + 1 + 0.5) * fullBar, pause = 0.5;
    EXPECT_NEAR(WaitUntilContinuable(), pageChange + filling + 2 * pause + cooldown, 0.1);
}

TEST_F(Result, NoTimeIsLostWithoutExperience) {
    ShowVictory();
    ContinueToExperience();
    EXPECT_NEAR(WaitUntilContinuable(), pageChange + cooldown, 0.1);
}

TEST_F(Result, ReleasedCreaturesAreSkipped) {
    SetExp(cindle, 50 + 400);
    ShowVictory({{"released", 9}, {cindle, 400}});
    EXPECT_EQ(GetShownExp(), "Exp 50/100") << "Cindle should be the first";
    EXPECT_FALSE(FindNode("PageHandle/RuvoGroup/Ruvo (1)").IsActive());
}

TEST_F(Result, ReleasedCreaturesDoNotBlockExperience) {
    SetExp(cindle, 50 + 400);
    ShowVictory({{"released", 9}, {cindle, 400}});
    ContinueToExperience();
    WaitUntilContinuable();
    EXPECT_TRUE(CanContinue());
    EXPECT_EQ(GetShownExp(), "Exp 150/300");
}

TEST_F(Result, LevelDependsOnSpecies) {
    constexpr int32_t exp = 110, gained = 10;
    SetExp(cindle, exp + gained);
    ShowVictory({{cindle, gained}});
    EXPECT_EQ(GetShownLevel(), "Lv 2");

    // For this species, level 4 starts at 110 experience, and level 5 at 175.
    SetExp(toastoise, exp + gained);
    ShowVictory({{toastoise, gained}});
    EXPECT_EQ(GetShownLevel(), "Lv 4");
    EXPECT_EQ(GetShownExp(), "Exp 0/65");
}

TEST_F(Result, ExperienceStaysCentredAfterResizing) {
    ShowVictory({{cindle, 10}});
    constexpr Vector2 wideScreen(1366, 700);
    Service<host::Screen>().Resize(wideScreen);
    ContinueToExperience();
    WaitUntilContinuable();
    EXPECT_NEAR(host::Finger::GetCenter(FindNode("PageHandle/RuvoGroup")).x, wideScreen.x / 2, 1);
}

TEST_F(Result, LevelledUpCreaturesAreShownBeforeLeaving) {
    for (const char* const uid : {cindle, flarrot, willowump}) SetExp(uid, 50 + 300);
    constexpr int32_t tooLittle = 10;
    ShowVictory({{cindle, 300}, {flarrot, tooLittle}, {willowump, 300}});
    ContinueToExperience();
    WaitUntilContinuable();
    for (const char* const model : {"cindle", "willowump"}) {
        Tap();
        WaitUntilContinuable();
        const auto* const creature = GetCreatureStage().CurrentRuvo();
        ASSERT_TRUE(creature);
        EXPECT_EQ(creature->GetNode().Name(), model);
    }
    Tap();
    WaitForScene();
    EXPECT_EQ(GetPushedScreen(), "DungeonSelectLayer");
}

TEST_F(Result, LevelledUpCreatureCelebratesForTwoSeconds) {
    SetExp(cindle, 50 + 300);
    ShowVictory({{cindle, 300}});
    ContinueToExperience();
    WaitUntilContinuable();
    EXPECT_FALSE(GetCreatureStage().GetNode().IsActive());
    Tap();
    EXPECT_TRUE(GetCreatureStage().GetNode().IsActive());
    EXPECT_NEAR(WaitUntilContinuable(), 2, 0.1);
    const auto* const creature = GetCreatureStage().CurrentRuvo();
    ASSERT_TRUE(creature);
    EXPECT_EQ(creature->PlayingAnimation(), Def::AnimatType::Win);
}

// Defeats

TEST_F(Result, PlayerReturnsToPreviousScreenAfterDefeat) {
    for (const auto& [mode, previousScreen] :
         {std::pair(PVE, "DungeonSelectLayer"), std::pair(PVPAggression, "GameAggressionLayer"),
          std::pair(PVPRescue, "GameInvitationLayer")}) {
        SCOPED_TRACE(previousScreen);
        OpenScene("Fight");
        StartBattle(mode);
        result.ruvoExp = {{cindle, 10}};
        ShowResult();
        WaitUntilContinuable();
        Tap();
        EXPECT_FALSE(CanContinue());
        WaitForScene();
        EXPECT_EQ(GetPushedScreen(), previousScreen);
    }
}

TEST_F(Result, DefeatHasNoRewards) {
    result.items = {coins};
    result.ruvoExp = {{cindle, 10}};
    for (const auto mode : {PVE, PVPAggression, PVPRescue}) {
        StartBattle(mode);
        ShowResult();
        EXPECT_FALSE(FindNode("PageHandle").IsActive());
    }
}

TEST_F(Result, LostTrophiesAreShown) {
    StartBattle(PVPAggression);
    result.deltaTrophies = -2;
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("Trophies lost: 2\n"));
    result.isDraw = true;
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("Trophies lost: 2\n")) << "after a draw";
}

TEST_F(Result, AdviceAfterDefeatDependsOnMode) {
    StartBattle(PVE);
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("To level up your team"));
    StartBattle(PVPRealTime);
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("Learn which orbs your skills need."));
}

TEST_F(Result, DefeatWithoutBallsIsExplained) {
    constexpr int32_t levelWithBallLimit = 913, limit = 200;
    Battle& battle = StartBattle(PVE);
    battle.battleClearMgr = GetClearConditions(levelWithBallLimit);
    battle.battleClearMgr.AddCurrentCount(ClearType::kLimitBallKillAll, limit + 1);
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("No orbs left!"));
}

TEST_F(Result, DefeatAfterLastRoundIsExplained) {
    constexpr int32_t levelWithRoundLimit = 303, limit = 9;
    Battle& battle = StartBattle(PVE);
    battle.battleClearMgr = GetClearConditions(levelWithRoundLimit);
    battle.currentRound = limit + 1;
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("That was the last round"));
}

TEST_F(Result, DrawIsExplained) {
    StartBattle(PVPRealTime);
    result.isDraw = true;
    ShowResult();
    EXPECT_EQ(GetAdvice(), "Nobody won this time.");
}

TEST_F(Result, DrawAfterLastRoundIsExplained) {
    Battle& battle = StartBattle(PVPRealTime);
    battle.currentRound = battle.maxRound;
    result.isDraw = true;
    ShowResult();
    EXPECT_THAT(GetAdvice(), StartsWith("That was the last round"));
}

/// A fixture with the full-screen result. The team consists of a single creature in the second
/// slot.
struct ResultScreen : Result {
    ResultScreen() {
        RegisterWaitingComponents();
        SetExp(cindle, 350);
        constexpr int32_t firstTeam = 0, secondSlot = 1;
        Me().Teams().SetTeam({});
        Me().Teams().UpdateTeamMember(firstTeam, secondSlot, cindle);
        screen = host::CreateFromTemplate("UILayer/BattleResultLayer", page.Get())
                     .Get<BattleResultLayer>();
    }
    void SetResult() {
        screen->SetData(
            {{BattleResultLayer::kRewardData, result}, {BattleResultLayer::kGameBattleMode, PVE}});
    }
    host::Node& Find(const std::string& path) { return *screen->GetNode().Find(path); }

    host::Ref<BattleResultLayer> screen;
};

TEST_F(ResultScreen, TrophiesReplaceCoinsAndExperience) {
    const std::string rewards = "Container/Content/Container/ItemContainer/";
    const auto& firstReward = *Find(rewards + "Item/txtCoin").Get<host::Text>();
    result.deltaCoin = 340;
    SetResult();
    EXPECT_EQ(firstReward.GetText(), "340");
    EXPECT_TRUE(Find(rewards + "Item2").IsActive());

    result.deltaTrophies = 7;
    SetResult();
    EXPECT_EQ(firstReward.GetText(), "7");
    EXPECT_FALSE(Find(rewards + "Item2").IsActive());
}

TEST_F(ResultScreen, EachItemHasACell) {
    result.items.resize(3);
    SetResult();
    app.AdvanceFrame();
    EXPECT_EQ(screen->GetNode().GetAllInChildren<BattleResultGridViewItem>().size(), 3u);
}

TEST_F(ResultScreen, OnlyUsedSlotsAreShown) {
    SetResult();
    EXPECT_FALSE(Find("Container/MemberGroup/m (0)/Content").IsActive());
    EXPECT_TRUE(Find("Container/MemberGroup/m (1)/Content").IsActive());
}

TEST_F(ResultScreen, SkipButtonStaysUntilAllBarsHaveStopped) {
    // Only the creature gains experience, so the player's bar stops first.
    Me().SetExp(500);
    result.ruvoExp = {{cindle, 300}};
    SetResult();
    screen->Show();
    app.RunFor(0.5);
    EXPECT_TRUE(Find("btnSkip").IsActive());
    app.RunFor(5);
    EXPECT_FALSE(Find("btnSkip").IsActive());
}

TEST_F(ResultScreen, SkipButtonCompletesExperienceBars) {
    result.ruvoExp = {{cindle, 300}};
    SetResult();
    screen->Show();
    app.RunFor(0.2);
    const auto& level = *Find("Container/MemberGroup/m (1)/Content/txtLv").Get<host::Text>();
    EXPECT_EQ(level.GetText(), "Lv1");
    host::Finger().Tap(Find("btnSkip"));
    app.AdvanceFrame();
    EXPECT_EQ(level.GetText(), "Lv3");
    EXPECT_FALSE(Find("btnSkip").IsActive());
}

/// A fixture with the details of a creature that has risen from 50 to 350 experience.
struct ResultDetails : Result {
    ResultDetails() {
        RegisterWaitingComponents();
        SetExp(cindle, 50 + 300);
        details = host::CreateFromTemplate("Pieces/battleDetail", page.Get())
                      .Get<RuvoDetailBattleResult>();
        details->SetRuvo(Me().Ruvos().getRuvo(cindle), 300, [this](bool isEnd) {
            events.push_back((isEnd ? "ends at level " : "reaches level ") +
                             GetDetail("Level/txtLv"));
        });
    }
    std::string GetDetail(const char* path) const {
        return details->GetNode().Find(path)->Get<host::Text>()->GetText();
    }

    host::Ref<RuvoDetailBattleResult> details;
    std::vector<std::string> events;
};

TEST_F(ResultDetails, ShowMissingExperienceForNextLevel) {
    constexpr int32_t startOfLevel2 = 100, startOfLevel4 = 600;
    EXPECT_EQ(GetDetail("Exp/txtExp"), std::to_string(startOfLevel2 - 50));
    details->StartExpAnimation();
    app.RunFor(3);
    EXPECT_EQ(GetDetail("Exp/txtExp"), std::to_string(startOfLevel4 - 350));
}

TEST_F(ResultDetails, ReportEachLevel) {
    details->StartExpAnimation();
    app.RunFor(3);
    EXPECT_THAT(events, ElementsAre("reaches level 2", "reaches level 3", "ends at level 3"));
}

}  // namespace
}  // namespace ruvo
