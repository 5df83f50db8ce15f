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

struct Result : Game {
    /// Creatures of the player. The levels of Cindle and Flarrot start at 0, 100, 300 and 600
    /// experience.
    static constexpr const char *cindle = "r1", *toastoise = "r2", *flarrot = "r3",
                                *willowump = "r5";
    static constexpr bool victory = true, defeat = false;
    /// The time from the start of a page until the player can continue, in seconds.
    static constexpr double cooldown = 0.5;
    /// The time in which the experience page slides in and waits, in seconds.
    static constexpr double pageChange = 0.3 + 0.3;

    Result() {
        Json tables = ReadStaticData();
        tables["exp1"] = {0, 100, 300, 600};
        Service<StaticDataContainer>().Load(tables);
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
    void OpenScene(const char* name) {
        SceneManager::Instance().replaceScene(name);
        WaitForScene();
    }
    void WaitForScene() { app.RunFor(1.2); }

    /// Ends a battle, and opens the result popup. `changeBattle` can change how the battle ended.
    void ShowResult(Def::GameBattleMode mode, BattleResultData result,
                    const std::function<void(Battle&)>& changeBattle = {}) {
        if (const auto* const previousBattle = MainGameMgr::TryGetInstance())
            previousBattle->GetNode().DestroyImmediate();
        BattleSetup setup = MakeRandomBattle(1);
        setup.gameMode = mode;
        auto& battle = host::CreateNode("Battle").Add<MainGameMgr>();
        battle.Init(setup, {stage, display, services});
        if (changeBattle) changeBattle(battle.GetBattle());
        const auto& ownedRuvos = Me().Ruvos();
        RuvoList team;
        for (const RuvoExp& expGain : result.ruvoExp) {
            if (auto ruvo = ownedRuvos.getRuvo(expGain.ruvoid)) team.push_back(std::move(ruvo));
        }
        popup = host::CreateFromTemplate("Prefab/HUD/BattleResultPopup").Get<BattleResultPopup>();
        popup->PreloadAssets(team);
        popup->GetNode().SetActive(false);
        popup->setData({{BattleResultPopup::kResultData, std::move(result)}});
        popup->Show();
        popup->Init();
    }
    void ShowResult(Def::GameBattleMode mode, bool isWin, std::vector<RuvoExp> expGains = {}) {
        BattleResultData result;
        result.isWin = isWin;
        result.ruvoExp = std::move(expGains);
        ShowResult(mode, std::move(result));
    }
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
    static std::string GetPushedScreen() {
        return dynamic_cast<PushedScene&>(*SceneManager::Instance().getScene()).push;
    }

    SoundCounter sounds;
    /// A canvas in the battle scene.
    host::Ref<host::Node> page;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    host::Ref<BattleResultPopup> popup;
};

TEST_F(Result, FitsAnyNumberOfRewards) {
    constexpr int rewardCount = 12;
    BattleResultData result;
    result.isWin = true;
    result.items.assign(rewardCount, {.id = Def::LpPotion, .quantity = 1});
    ShowResult(PVE, std::move(result));
    WaitUntilContinuable();
    const auto& rewards = *host::RectTransform::Of(&FindNode("PageHandle/ItemGroup/ItemLayout"));
    const auto& prompt = *host::RectTransform::Of(&FindNode("Next"));
    EXPECT_EQ(rewards.GetNode().ChildCount(), rewardCount);
    EXPECT_GT(rewards.LocalToScreen(rewards.GetRect().min).y,
              prompt.LocalToScreen(prompt.GetRect().max).y)
        << "the rewards cover the prompt to continue";
}

TEST_F(Result, ExperienceBarFillsLevelByLevel) {
    SetExp(cindle, 350);
    ShowResult(PVPAggression, victory, {{cindle, 300}});
    const auto& bar =
        *FindNode("PageHandle/RuvoGroup/Ruvo (0)/ExpGroup/bar/Image").Get<host::Image>();
    EXPECT_EQ(GetShownLevel(), "Lv 1");
    EXPECT_EQ(GetShownExp(), "Exp 50/100");
    EXPECT_EQ(bar.FillAmount(), 0.5f);

    // This tap comes too early, so it does nothing.
    Tap();
    EXPECT_NEAR(WaitUntilContinuable(), cooldown, 0.05);

    Tap();
    // The bar fills up twice, with a pause after each time, and then to a sixth.
    constexpr double fullBar = 0.5, pause = 0.5;
    constexpr double animation = fullBar / 2 + pause + fullBar + pause + fullBar / 6;
    EXPECT_NEAR(WaitUntilContinuable(), pageChange + animation + cooldown, 0.1);
    EXPECT_EQ(GetShownLevel(), "Lv 3");
    EXPECT_EQ(GetShownExp(), "Exp 50/300");
    EXPECT_NEAR(bar.FillAmount(), 1 / 6.0, 0.001);
    EXPECT_EQ(sounds.levelUpCount, 2);
}

TEST_F(Result, ReleasedCreaturesAreSkipped) {
    SetExp(cindle, 350);
    ShowResult(PVPAggression, victory, {{"released", 9}, {cindle, 300}});
    EXPECT_EQ(GetShownExp(), "Exp 50/100") << "Cindle is shown first";
    EXPECT_FALSE(FindNode("PageHandle/RuvoGroup/Ruvo (1)").IsActive());

    ContinueToExperience();
    WaitUntilContinuable();
    EXPECT_EQ(GetShownExp(), "Exp 50/300");
    EXPECT_TRUE(CanContinue()) << "the popup waits for the released creature";
}

TEST_F(Result, EachSpeciesHasItsOwnExperienceCurve) {
    // For this species, level 4 starts at 110 experience.
    SetExp(toastoise, 120);
    ShowResult(PVPAggression, victory, {{toastoise, 10}});
    EXPECT_EQ(GetShownLevel(), "Lv 4");
    EXPECT_EQ(GetShownExp(), "Exp 0/65");
}

TEST_F(Result, CanContinueWithoutExperience) {
    ShowResult(PVE, victory);
    ContinueToExperience();
    EXPECT_NEAR(WaitUntilContinuable(), pageChange + cooldown, 0.1) << "there is no bar to fill";
}

TEST_F(Result, LevelledUpCreaturesAreShownBeforeLeaving) {
    for (const char* const uid : {cindle, flarrot, willowump}) SetExp(uid, 350);
    // Flarrot doesn't reach a new level.
    ShowResult(PVE, victory, {{cindle, 300}, {flarrot, 10}, {willowump, 300}});
    ContinueToExperience();
    WaitUntilContinuable();
    const auto& creatureStage =
        dynamic_cast<CharStutasReplaceEnv&>(*EnvReplaceMgr::Instance().GetCurrent());
    EXPECT_FALSE(creatureStage.GetNode().IsActive());

    for (const char* const model : {"cindle", "willowump"}) {
        Tap();
        constexpr double levelUpCooldown = 2;
        EXPECT_NEAR(WaitUntilContinuable(), levelUpCooldown, 0.1);
        EXPECT_EQ(creatureStage.CurrentRuvo()->GetNode().Name(), model);
        EXPECT_EQ(creatureStage.CurrentRuvo()->PlayingAnimation(), Def::AnimatType::Win);
    }

    Tap();
    WaitForScene();
    EXPECT_EQ(GetPushedScreen(), "DungeonSelectLayer");
}

TEST_F(Result, TeamOfAnySizeIsCentred) {
    const float center = Service<host::Screen>().Size().x / 2;
    const auto getPortraitX = [&](const std::string& slot) {
        return host::Finger::GetCenter(FindNode("Title/Team/" + slot + "/Icon")).x;
    };
    ShowResult(PVE, victory, {{cindle, 10}, {toastoise, 10}});
    EXPECT_NEAR((getPortraitX("Left") + getPortraitX("Middle")) / 2, center, 1);

    ShowResult(PVE, victory, {{cindle, 10}, {toastoise, 10}, {flarrot, 10}});
    EXPECT_NEAR(getPortraitX("Middle"), center, 1);
}

TEST_F(Result, ExperienceStaysCentredAfterResizing) {
    ShowResult(PVE, victory, {{cindle, 10}});
    constexpr Vector2 wideScreen(1366, 700);
    Service<host::Screen>().Resize(wideScreen);
    ContinueToExperience();
    WaitUntilContinuable();
    EXPECT_NEAR(host::Finger::GetCenter(FindNode("PageHandle/RuvoGroup")).x, wideScreen.x / 2, 1);
}

TEST_F(Result, OnlyGainedTrophiesPlayFanfare) {
    struct Case {
        bool isWin;
        int32_t trophies, fanfareCount;
    };
    for (const auto& [isWin, trophies, fanfareCount] :
         {Case{victory, 7, 1}, Case{victory, 0, 0}, Case{defeat, -2, 0}}) {
        BattleResultData result;
        result.isWin = isWin;
        result.deltaTrophies = trophies;
        result.items = {{.id = 1, .category = Def::ItemCategory::Coins, .quantity = 340}};
        sounds.fanfareCount = 0;
        ShowResult(PVPAggression, std::move(result));
        EXPECT_EQ(sounds.fanfareCount, fanfareCount) << trophies << " trophies";
    }
}

TEST_F(Result, RewardsShowCountsAndHideEggContents) {
    using Def::ItemCategory;
    BattleResultData result;
    result.isWin = true;
    result.deltaTrophies = 7;
    // Items 11 and 14 are creatures of species 1 and 4.
    result.items = {{11, ItemCategory::Ruvo, 1, CreateRuvo("creature", 1)},
                    {14, ItemCategory::Ruvo, 1, CreateRuvo("egg", 4, RuvoStatus::kLocateEgg)},
                    {1, ItemCategory::Coins, 340}};
    ShowResult(PVE, std::move(result));

    const host::Node& cells = FindNode("PageHandle/ItemGroup/ItemLayout");
    std::vector<std::string> rewards;
    for (int i = 0; i < cells.ChildCount(); ++i) {
        const host::Node& cell = cells.Child(i);
        const auto& egg = *cell.GetInChildren<GameCharacterGridViewItemCell_Egg>();
        const std::string count = cell.Find("Count/Text")->Get<host::Text>()->GetText();
        rewards.push_back(egg.GetNode().IsActive() ? "egg " + count : count);
    }
    EXPECT_THAT(rewards, ElementsAre("x7", "x1", "egg x1", "x340")) << "trophies come first";
}

TEST_F(Result, StarsShowCompletedMissions) {
    BattleResultData result;
    result.isWin = true;
    result.rewardMask = Def::RewardMask::kFirstMissionClear | Def::RewardMask::kThirdRewardClear;
    ShowResult(PVE, std::move(result));
    const auto hasStar = [&](const std::string& mission) {
        return FindNode("PageHandle/ItemGroup/StarGroup/" + mission + "/Image").IsActive();
    };
    EXPECT_TRUE(hasStar("0"));
    EXPECT_FALSE(hasStar("1"));
    EXPECT_TRUE(hasStar("2"));
}

TEST_F(Result, DefeatSkipsTheRewardPages) {
    for (const auto& [mode, previousScreen] :
         {std::pair(PVE, "DungeonSelectLayer"), std::pair(PVPAggression, "GameAggressionLayer"),
          std::pair(PVPRescue, "GameInvitationLayer")}) {
        SCOPED_TRACE(previousScreen);
        ShowResult(mode, defeat, {{cindle, 10}});
        EXPECT_FALSE(FindNode("PageHandle").IsActive());

        // This tap comes too early, so it does nothing.
        Tap();
        EXPECT_NEAR(WaitUntilContinuable(), cooldown, 0.05);

        Tap();
        EXPECT_FALSE(CanContinue());
        WaitForScene();
        EXPECT_EQ(GetPushedScreen(), previousScreen);
        OpenScene("Fight");
    }
}

TEST_F(Result, DefeatShowsLostTrophies) {
    BattleResultData result;
    result.deltaTrophies = -2;
    for (const bool isDraw : {false, true}) {
        result.isDraw = isDraw;
        ShowResult(PVPAggression, result);
        EXPECT_THAT(GetTextAt("Lost/Advice"), StartsWith("Trophies lost: 2\n"))
            << (isDraw ? "after a draw" : "after a defeat");
    }
}

TEST_F(Result, DefeatTextMatchesTheBattle) {
    const auto setLevel = [](Battle& battle, int32_t id) {
        const auto& data = Service<StaticDataContainer>();
        battle.battleClearMgr = BattleClearManager(data.GetDungeonLevelDataByID(id));
    };
    const auto changeNothing = [](Battle&) {};
    const auto exceedBallLimit = [&](Battle& battle) {
        constexpr int32_t levelWithBallLimit = 913, limit = 200;
        setLevel(battle, levelWithBallLimit);
        battle.battleClearMgr.AddCurrentCount(ClearType::kLimitBallKillAll, limit + 1);
    };
    const auto exceedRoundLimit = [&](Battle& battle) {
        constexpr int32_t levelWithRoundLimit = 303, limit = 9;
        setLevel(battle, levelWithRoundLimit);
        battle.currentRound = limit + 1;
    };
    const auto reachLastRound = [](Battle& battle) {
        constexpr int32_t lastRound = 20;
        battle.currentRound = lastRound;
    };

    constexpr bool lost = false, drawn = true;
    struct Case {
        Def::GameBattleMode mode;
        bool isDraw;
        std::function<void(Battle&)> changeBattle;
        std::string key;
    };
    for (const auto& [mode, isDraw, changeBattle, key] :
         {Case{PVE, lost, changeNothing, "advice"}, Case{PVE, lost, exceedBallLimit, "noBalls"},
          Case{PVE, lost, exceedRoundLimit, "lastRound"},
          Case{PVPRealTime, lost, changeNothing, "duelAdvice"},
          Case{PVPRealTime, drawn, reachLastRound, "lastRound"},
          Case{PVPRealTime, drawn, changeNothing, "drawn"}}) {
        BattleResultData result;
        result.isDraw = isDraw;
        ShowResult(mode, std::move(result), changeBattle);
        EXPECT_EQ(GetTextAt("Lost/Advice"), LanguageMgr::getText("battle/result/" + key));
    }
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
    void SetResult(const BattleResultData& result) {
        screen->SetData(
            {{BattleResultLayer::kRewardData, result}, {BattleResultLayer::kGameBattleMode, PVE}});
    }
    host::Node& Find(const std::string& path) { return *screen->GetNode().Find(path); }

    host::Ref<BattleResultLayer> screen;
};

TEST_F(ResultScreen, ShowsTrophiesOrCoinsAndExperience) {
    const std::string rewards = "Container/Content/Container/ItemContainer/";
    const auto getFirstReward = [&] {
        return Find(rewards + "Item/txtCoin").Get<host::Text>()->GetText();
    };
    const auto showsExperience = [&] { return Find(rewards + "Item2").IsActive(); };
    BattleResultData result;
    // The grid with these items can only fail by throwing an exception.
    result.items.resize(3);
    result.deltaCoin = 340;
    result.deltaTrophies = 7;
    SetResult(result);
    EXPECT_EQ(getFirstReward(), "7");
    EXPECT_FALSE(showsExperience());

    result.deltaTrophies = 0;
    SetResult(result);
    EXPECT_EQ(getFirstReward(), "340");
    EXPECT_TRUE(showsExperience());
}

TEST_F(ResultScreen, SkipButtonCompletesExperienceBars) {
    // The player's bar is partly filled, but only the creature gains experience.
    Me().SetExp(500);
    BattleResultData result;
    result.ruvoExp = {{cindle, 300}};
    SetResult(result);
    screen->Show();
    EXPECT_FALSE(Find("Container/MemberGroup/m (0)/Content").IsActive()) << "the slot is empty";
    const auto& level = *Find("Container/MemberGroup/m (1)/Content/txtLv").Get<host::Text>();
    EXPECT_EQ(level.GetText(), "Lv1");

    // The player's bar has finished, while the creature's bar is still filling.
    app.RunFor(0.5);
    EXPECT_TRUE(Find("btnSkip").IsActive());

    host::Finger().Tap(Find("btnSkip"));
    app.AdvanceFrame();
    EXPECT_FALSE(Find("btnSkip").IsActive());
    EXPECT_EQ(level.GetText(), "Lv3");
}

TEST_F(Result, DetailsCountDownToNextLevel) {
    RegisterWaitingComponents();
    SetExp(cindle, 350);
    auto& details =
        *host::CreateFromTemplate("Pieces/battleDetail", page.Get()).Get<RuvoDetailBattleResult>();
    const auto getText = [&](const char* path) {
        return details.GetNode().Find(path)->Get<host::Text>()->GetText();
    };
    std::vector<std::string> events;
    details.SetRuvo(Me().Ruvos().getRuvo(cindle), 300, [&](bool isEnd) {
        events.push_back((isEnd ? "ends at level " : "reaches level ") + getText("Level/txtLv"));
    });
    EXPECT_EQ(getText("Exp/txtExp"), "50") << "level 2 starts at 100";

    details.StartExpAnimation();
    app.RunFor(3);
    EXPECT_THAT(events, ElementsAre("reaches level 2", "reaches level 3", "ends at level 3"));
    EXPECT_EQ(getText("Exp/txtExp"), "250") << "level 4 starts at 600";
}

}  // namespace
}  // namespace ruvo
